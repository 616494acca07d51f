#pragma once
#include "devices/port/PortChrono.h"

inline constexpr const char* boardFolder = "Tableau"; // drivers, page templates and scripts

/// One of the nine boards of the settings file. The first is a line board or a script; the others are scripts, which
/// follow a script.
struct BoardSettings {
    static constexpr int count = 9;
    explicit BoardSettings(int number); // from 1, as it is stored
    bool Save() const;

    /// All that its section holds: the keys that Save writes as it spells them, any other in capitals.
    QList<std::pair<QString, QString>> ReadKeys() const;

    QString section;  // "Tableau", "Tableau2"
    QString dll, ini; // names of files in boardFolder; both empty without a board
    bool usesPort;
    PortSettings port;

    bool simulates;
    int nbLines, nbColumns; // of the simulator
    bool foldsLines;        // the board lays a long line over several rows

    bool IsScript() const { return ini.endsWith(".lua", Qt::CaseInsensitive); }
};

QString FindBoardFile(const QString& name); // empty when there is none
QStringList ListPresentations();            // page templates and scripts, by name
