#include "editions/menu/ExportWays.h"
#include "core/Folders.h"
#include "core/Text.h"

using enum CArvReportEnv::OutputKind;

std::span<const ExportWay> ExportWays()
{
    using enum ExportWay::Content;
    static constexpr const char *ascii = "Fichier ASCII", *html = "Fichier HTML";
    static constexpr ExportWay ways[]{{ascii, "Données brutes uniquement (Séparateur Tabulation)", Text, '\t', Rows},
        {ascii, "Titre et données brutes (Séparateur Tabulation)", Text, '\t', TitleAndRows},
        {ascii, "Toutes les données (Séparateur Tabulation)", Text, '\t', Everything},
        {ascii, "Données brutes uniquement (Séparateur Point-Virgule)", Text, ';', Rows},
        {ascii, "Titre et données brutes (Séparateur Point-Virgule)", Text, ';', TitleAndRows},
        {ascii, "Toutes les données (Séparateur Point-Virgule)", Text, ';', Everything},
        {html, "Données brutes uniquement", Html, '\t', Rows},
        {html, "Titre et données brutes", Html, '\t', TitleAndRows},
        {html, "Toutes les données", Html, '\t', Everything},
        {nullptr, "Fichier Excel", Excel, '\t', Everything}};
    return ways;
}

CArvReportEnv ExportWay::EnvironmentFor(const QString& key) const
{
    const char* extension = kind == Text ? ".txt" : kind == Html ? ".html" : ".xls";
    CArvReportEnv environment{kind, separator, TemporaryFolder() + MakeValidFileName(key) + extension};
    if (content != Everything) environment.sections << key;
    if (content == TitleAndRows) environment.sections << key + "::LABEL" << "Header";
    return environment;
}
