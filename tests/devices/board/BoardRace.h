#pragma once
#include "core/Folders.h"
#include "devices/board/BoardTemplate.h"
#include "devices/Boards.h"
#include "Fixture.h"
#include "PseudoTerminal.h"
#include <QDir>

/// What a board sees of a timing window: bibs 7, 12 and 3 in start order, of which only 12 has finished run 2.
struct BoardRace : IBoardHost {
    BoardRace()
    {
        results.AddColumn({CSqlChar(60), "Bateau"});
        for (const char* name : {"Dossard", "Rang2", "Ordre", "PenaM1"}) results.AddColumn({CSqlLong(), name});
        for (const char* name : {"Tps_chrono1", "Tps_chrono2", "Tps1", "Tps2"})
            results.AddColumn({CSqlChrono(), name, "[P10]%xs,%2f"});
        results.AddColumn({CSqlLong(), "Clt2"});
        const QList<QStringList> boats{{"DUPONT", "7", "1", "", "", "-500", "", "-500"},
            {"DUPONT Jean", "12", "2", "", "4", "60000", "65430", "64000", "67430", "1"},
            {"LÉVY Anne/ROUX Zoé", "3", "3"}};
        for (const QStringList& boat : boats) {
            const int row = results.AddRow();
            for (int column = 0; column < boat.size(); ++column)
                if (!boat[column].isEmpty()) results.GetCellData(row, column)->SetPlainText(boat[column]);
        }
        auto ranking = std::make_unique<CSqlTable>(results);
        ranking->SetName("ChronoOrder");
        ranking->SwapRows(0, 1);
        database.base.AddTable(std::move(ranking));
    }

    CBase& GetBase() override { return database.base; }
    CSqlTable& GetChronoGeneral() override { return results; }
    int GetRun() const override { return 2; }
    bool HasTime(int bib, const QString& column) const override { return bib == 12 && column == "Tps2"; }
    int GetPenalty(int) const override { return 2; }
    void Log(const QString& text) override { log << text; }
    void LogLink(const QString& text, bool works) override { (works ? log : errors) << text; }

    Database database;
    CSqlTable results;
    QStringList log, errors;
};

inline BoardTemplate ReadTemplate(const QString& text)
{
    const QTemporaryDir folder;
    SaveFile(folder.filePath("Essai.ini"), text.toUtf8());
    return LoadTemplate(folder.filePath("Essai.ini"));
}

/// Puts a file into the folder of boards of a Station's home, and answers its path.
inline QString WriteBoardFile(const QString& name, const QString& text)
{
    const QString path = HomeFolder() + "Tableau/" + name;
    QDir().mkpath(HomeFolder() + "Tableau");
    return SaveFile(path, text.toUtf8()) ? path : QString();
}

/// A board of the shipped brand at the end of a cable.
struct BoardCable : PseudoTerminal {
    using PseudoTerminal::PseudoTerminal;

    QStringList Frames() // "2 DUPONT": those that came since the last call
    {
        QStringList frames;
        for (bytes += Receive(0); bytes.size() >= 71; bytes.remove(0, 71))
            frames << QString("%1 %2").arg(bytes[1] - '@').arg(QString::fromLatin1(bytes.mid(5, 64))).simplified();
        return frames;
    }
    bool Shows(const QString& frame)
    {
        return WaitUntil([&] { return Frames().contains(frame); });
    }
    QByteArray bytes;
};

/// The driver of TrialBoard.cpp among the user's own, for as long as this lives.
struct TrialBoard {
    TrialBoard() { QFile::copy(FindFile("Trial/NetworkBoard.so"), (QDir().mkpath(QFileInfo(path).path()), path)); }
    ~TrialBoard() { QFile::remove(path), Calls(); }
    static QString Calls() // since the last time
    {
        const QString calls = QString::fromLatin1(qgetenv("TRIAL_CALLS"));
        return qunsetenv("TRIAL_CALLS"), calls;
    }
    const QString path = HomeFolder() + "Tableau/Reseau.so";
};
