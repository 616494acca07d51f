#include "editions/settings/LayoutFile.h"
#include "core/Folders.h"
#include "core/Number.h"
#include "editions/settings/EditionSettings.h"
#include "results/FinalRun.h"
#include <QFileInfo>

QString EditionFileName(const CBase& base, bool shared)
{
    const QString activity = base.GetCodeActivite(), name = "EDITION_" + activity;
    if (!shared) return name + ".PER";
    return name + (activity == "SLA" && BestRunCounts(base) ? "2.INI" : ".INI");
}

namespace {

// Every key but the columns, with the member that it stands for. Of two margins, that of page 1 is written.
void ForEachKey(auto& layout, auto visit)
{
    visit("Titre", layout.titre);
    visit("OrderBy", layout.orderBy);
    visit("Rupture", layout.rupture);
    visit("SautPage", layout.pageBreak);
    visit("SautLigne", layout.sautLigne);
    visit("Quadrillage", layout.quadrillage);
    visit("Manche", layout.manche);
    visit("InitInter", layout.initInter);
    visit("Portrait", layout.portrait);
    for (auto* margins : {&layout.nextMargins, &layout.firstMargins}) {
        visit("LeftMargin", margins->left);
        visit("RightMargin", margins->right);
        visit("BottomMargin", margins->bottom);
    }
    visit("TopMargin", layout.firstMargins.top);
    visit("TopMargin2", layout.nextMargins.top);
    visit("FntEveryRow", layout.fntEveryRow);
    visit("FntEveryRowSmall", layout.fntEveryRowSmall);
    visit("FntRupture", layout.fntRupture);
    visit("FntHeader", layout.fntHeader);
    visit("FntHeaderPlus", layout.fntHeaderPlus);
    visit("FntTrailer", layout.fntTrailer);
    visit("EntetePlus", layout.entetePlus);
    visit("EntetePlusToutesPages", layout.entetePlusToutesPages);
    visit("EntetePlusLangue", layout.entetePlusLangue);
    visit("PiedPage", layout.piedPage);
    visit("Image", layout.image);
    visit("ImageLeft", layout.imageRect.left);
    visit("ImageTop", layout.imageRect.top);
    visit("ImageRight", layout.imageRect.right);
    visit("ImageBottom", layout.imageRect.bottom);
}

// By their numbers, of which some may be missing.
std::map<int, QString> GetColumnKeys(const CIniDocument& file, const QString& section)
{
    static const QRegularExpression ofColumn("^COLUMN([1-9]\\d*)$");
    std::map<int, QString> keys;
    for (const QString& key : file.GetKeys(section))
        if (const auto match = ofColumn.match(key); match.hasMatch()) keys[match.captured(1).toInt()] = key;
    return keys;
}

std::vector<CEditionCourse> ReadColumns(const CIniDocument& file, const QString& section)
{
    std::vector<CEditionCourse> columns;
    for (const auto& [number, key] : GetColumnKeys(file, section)) {
        const QStringList items = file.GetSubString(section, key, '|', true);
        const QString name = items.value(0);
        columns.push_back({name, Bounded(LeadingInt(items.value(3))), items.value(1, name), items.value(2).toUpper()});
    }
    return columns;
}

ReportDefinition FromSettings(const CEditionSettings& file)
{
    ReportDefinition layout;
    layout.paper = file.GetPageFormat();
    layout.portrait = file.GetPageOrientation() != 2;
    layout.firstMargins = {
        file.GetMarginLeftFirst(), file.GetMarginRightFirst(), file.GetMarginTopFirst(), file.GetMarginBottomFirst()};
    layout.nextMargins = {file.GetMarginLeft(), file.GetMarginRight(), file.GetMarginTop(), file.GetMarginBottom()};
    layout.fntEveryRow = file.GetContextEveryRow();
    layout.fntRupture = file.GetContextRupture();
    layout.fntHeader = file.GetContextHeader();
    layout.fntHeaderPlus = file.GetContextFirstHeader();
    layout.fntTrailer = file.GetContextTrailer();
    layout.piedPage = true;
    layout.dateFormat = file.GetString("DEFAULT", "FormatDateCompetition").left(80);
    return layout;
}

}

void MarkAdded(std::vector<CEditionCourse>& columns, const std::vector<CEditionCourse>& before)
{
    for (CEditionCourse& column : columns) {
        const auto known = std::ranges::find(before, column.code, &CEditionCourse::code);
        column.isAdded = known == before.end() || known->isAdded;
    }
}

ReportDefinition ReadLayout(CEditionSettings& file, const QString& code)
{
    file.SetPrefix(code);
    ReportDefinition layout = FromSettings(file);
    for (const QString& section : {QString("DEFAULT"), code}) {
        ForEachKey(layout, [&]<class Value>(const char* key, Value& value) {
            if constexpr (std::is_same_v<Value, QString>) value = file.GetString(section, key, value).trimmed();
            else value = Value(Bounded(file.GetNumber(section, key, value)));
        });
        if (auto columns = ReadColumns(file, section); !columns.empty()) layout.columns = std::move(columns);
    }
    // The user's file begins as a copy of the shipped one, which holds his logos too.
    MarkAdded(
        layout.columns, ReadColumns(CIniDocument(ProgramFolder() + QFileInfo(file.GetFileName()).fileName()), code));
    return layout;
}

void FitToRuns(ReportDefinition& layout, const CSqlTable& results)
{
    static const QRegularExpression ofRun(R"(^(Tps|Tps_chrono|PenaM|Heure_depart)\d+$)");
    const bool hasGates = results.GetColumn("PenaM1-1");
    std::erase_if(layout.columns, [&](const CEditionCourse& entry) {
        const bool isPenalty = entry.code.startsWith("PenaM") || entry.code == "@PENALITE_MANCHE";
        return !entry.isAdded &&
               ((isPenalty && !hasGates) || (entry.code.contains(ofRun) && !results.GetColumn(entry.code)));
    });
    if (!results.GetColumn("Tps3")) return;
    for (CEditionCourse& entry : layout.columns) { // their times and penalties apart would leave no room for the names
        if (entry.isAdded || !entry.code.startsWith("Tps_chrono") || !entry.code.contains(ofRun)) continue;
        entry.code.remove("_chrono");
        entry.label.prepend("Total ");
    }
    std::erase_if(layout.columns, [&](const CEditionCourse& entry) {
        return !entry.isAdded && entry.code.startsWith("PenaM") && entry.code.contains(ofRun);
    });
}

bool WriteLayout(CEditionSettings& file, const QString& code, const ReportDefinition& layout)
{
    ForEachKey(layout, [&]<class Value>(const char* key, const Value& value) {
        if constexpr (std::is_same_v<Value, QString>) file.SetString(code, key, value);
        else file.SetInt(code, key, value);
    });
    int number = 0;
    for (CEditionCourse column : layout.columns) {
        const QStringList items{
            column.code, column.label.replace('|', '/'), column.justification, QString::number(column.value)};
        file.SetString(code, "Column" + QString::number(++number), items.join('|'));
    }
    for (const auto& [former, key] : GetColumnKeys(file, code))
        if (former > number) file.DeleteKey(code, key);
    return file.Save(true);
}
