#include "devices/board/BoardSettings.h"
#include "core/Folders.h"
#include "core/Profile.h"
#include "data/documents/IniDocument.h"
#include <QFileInfo>

BoardSettings::BoardSettings(int number) : section(number > 1 ? QString("Tableau%1").arg(number) : "Tableau")
{
    const auto text = [this](const char* key, const char* missing) { return profile().Text(section, key, missing); };
    const auto value = [this](const char* key, int missing = 0) { return profile().Number(section, key, missing); };
    dll = text("Dll", "");
    ini = text("Ini", "");
    usesPort = value("UsePortCom", 1) && !value("AutoConfig");
    port = {text("Port", "COM5"),
        text("Vitesse", "1200"),
        text("Bits", "8"),
        text("Parite", "N"),
        text("Stop", "2"),
        text("Flux", "NONE")};
    simulates = value("Simulation") == 1;
    nbLines = value("NbLignes");
    nbColumns = value("NbColonnes");
    foldsLines = value("Eridan") == 1;
}

bool BoardSettings::Save() const
{
    const bool isMoklu = QFileInfo(dll).completeBaseName().compare("moklu", Qt::CaseInsensitive) == 0;
    return profile().Write(section,
        {{"Dll", dll},
            {"Ini", ini},
            {"UsePortCom", usesPort},
            {"Port", port.port},
            {"Vitesse", port.rate},
            {"Bits", port.dataBits},
            {"Stop", port.stopBits},
            {"Parite", port.parity},
            {"Flux", port.flow},
            {"Simulation", simulates},
            {"Eridan", !isMoklu},
            {"NbLignes", nbLines},
            {"NbColonnes", nbColumns}});
}

QList<std::pair<QString, QString>> BoardSettings::ReadKeys() const
{
    static const QStringList spellings =
        QString("Dll Ini UsePortCom Port Vitesse Bits Stop Parite Flux Simulation Eridan NbLignes NbColonnes")
            .split(' ');
    QList<std::pair<QString, QString>> keys;
    for (const QString& key : CIniDocument(profile().Path()).GetKeys(section)) {
        const auto known = std::ranges::find(spellings, key, [](const QString& each) { return each.toUpper(); });
        keys.emplace_back(known == spellings.end() ? key : *known, profile().Text(section, key));
    }
    return keys;
}

QString FindBoardFile(const QString& name) { return FindFile(boardFolder + ("/" + name)); }

QStringList ListPresentations()
{
    QStringList names;
    for (const QString& path : ListFiles(boardFolder + QString("/*"))) {
        const QString name = QFileInfo(path).fileName(), capitals = name.toUpper();
        if (capitals.endsWith(".INI") || (capitals.endsWith(".LUA") && !capitals.startsWith("REQUIRE_"))) names << name;
    }
    return names;
}
