#include "editions/reports/CommonColumns.h"
#include "core/Number.h"
#include "data/values/Status.h"

int EnsureColumn(CSqlTable& table, const CSqlField& field)
{
    const int column = table.GetColumnIndex(field.GetName(), Qt::CaseInsensitive);
    return column >= 0 ? column : table.AddColumn(field);
}

QString OfRun(const char* name, int run) { return QString(name).replace("%1", QString::number(run)); }

QString ReplaceMacros(QString order, std::span<const MacroName> macros, int run)
{
    for (const auto& [macro, name] : macros) order.replace(macro, OfRun(name, run));
    return order;
}

void ResolveAliases(ReportDefinition& layout)
{
    static const std::pair<QRegularExpression, const char*> aliases[] = {
        {QRegularExpression(R"(\bIdentite\b)"), "Bateau"},
        {QRegularExpression(R"(\bComite\b)"), "Comite_reg"},
        {QRegularExpression(R"(\bPtsT\b)"), "Pts"},
        {QRegularExpression(R"(\bCode_course\b)"), "Code_evenement"},
        {QRegularExpression(R"(\bModif(?=\d))"), "Modif_manuel"}};
    for (const auto& [alias, name] : aliases) {
        layout.orderBy.replace(alias, name);
        layout.rupture.replace(alias, name);
        for (CEditionCourse& entry : layout.columns) entry.code.replace(alias, name);
    }
}

// ---- Crews

static const QString crewPrefix = "@2LIGNES_";

static void FillCrewColumns(CSqlTableChrono& results)
{
    static constexpr const char* details[] = {"IDENTITE_CONCURRENT",
        "NAISSANCE_CONCURRENT",
        "PAGAIE_EVI",
        "PAGAIE_MER",
        "PAGAIE_ECA",
        "ETAT",
        "CERTIFICAT_APS",
        "CERTIFICAT_CK",
        "NOM",
        "PRENOM"};
    const auto columnsOf = [&](int member) {
        std::vector<int> columns;
        for (const QString detail : details) {
            const QString name = crewPrefix + detail + OfRun("_%1", member);
            columns.push_back(EnsureColumn(
                results, detail.startsWith("NAISSANCE") ? CSqlField(CSqlDate(), name) : CSqlField(CSqlString(), name)));
        }
        return columns;
    };
    if (results.GetColumn(crewPrefix + details[0] + "_1")) return;
    std::vector<std::vector<int>> columns{columnsOf(1)};

    CSqlTable members;
    for (const char* name : {"Code", "Nom", "Prenom", "EVI", "MER", "ECA", "Etat", "APS", "CK"})
        members.AddColumn({CSqlString(), name});
    members.AddColumn({CSqlDate(), "Naissance"});
    CBase& base = *results.base;
    base.driver.LoadTable(members,
        "Select e.Code_coureur, e.Nom, e.Prenom, c.Pagaie_EVI, c.Pagaie_MER, c.Pagaie_ECA, c.Etat, "
        "c.Etat_certificat_APS, c.Etat_certificat_CK, e.Naissance "
        "From Resultat_Equipe e Left Join Liste_Coureur c On c.Matric = e.Matric Where e.Code_evenement = " +
            QString::number(base.GetIdEvenement()) + " Order By Length(e.Numero), e.Numero");

    QHash<QString, QString> paddles;
    const auto paddle = [&](const QString& code) {
        return paddles.contains(code) ? paddles[code] : paddles[code] = base.GetPagaieLabel(code);
    };
    const QHash<QString, int> rows = results.GetRowsByCode();
    std::vector<size_t> sizes(size_t(results.GetNbRows()));
    for (int i = 0; i < members.GetNbRows(); ++i) {
        const auto cell = [&](int column) { return members.GetCell(i, column); };
        const int row = rows.value(cell(0), -1);
        if (row < 0) continue;
        const size_t member = sizes[size_t(row)]++;
        if (member == columns.size()) columns.push_back(columnsOf(int(member) + 1));
        const QString texts[] = {(cell(1) + " " + cell(2)).trimmed(),
            cell(9),
            paddle(cell(3)),
            paddle(cell(4)),
            paddle(cell(5)),
            cell(6),
            cell(7),
            cell(8),
            cell(1),
            cell(2)};
        for (size_t d = 0; d < std::size(texts); ++d) results.SetCellString(row, columns[member][d], texts[d]);
    }
}

std::vector<int> SourcesOf(const CSqlTable& table, const QString& name)
{
    std::vector<int> sources;
    const auto add = [&](const QString& column) {
        const int index = table.GetColumnIndex(column, Qt::CaseInsensitive);
        if (index >= 0) sources.push_back(index);
        return index >= 0;
    };
    if (!add(name) && name.startsWith(crewPrefix))
        for (int member = 1; add(name + OfRun("_%1", member));) ++member;
    return sources;
}

// ---- Macros

QString PointValueText(const QString& points) { return "(" + points.rightJustified(4) + ")"; }

static void FillPointValues(CSqlTableChrono& results)
{
    const int from = results.GetColumnIndex("Point"), to = EnsureColumn(results, {CSqlString(), "@VALEURCLT"});
    for (int row = 0; row < results.GetNbRows(); ++row)
        if (!results.IsCellNull(row, from)) results.SetCellString(row, to, PointValueText(results.GetCell(row, from)));
}

bool ExpandCommonMacro(CEditionCourse& entry, CSqlTableChrono& results, int run)
{
    static constexpr MacroName renamed[] = {{"@TPS_MANCHE", "Tps%1"},
        {"@HEURE_DEPART_MANCHE", "Heure_depart%1"},
        {"@TPS_CHRONO_MANCHE", "Tps_chrono%1"},
        {"@PENALITE_MANCHE", "PenaM%1"},
        {"@DSQ_MANCHE", "Dsq%1"},
        {"@TPSC_MANCHE", "Tps-%1"},
        {"@RANG_MANCHE", "Rang%1"}};
    static constexpr MacroName texts[] = {{"@CLTCAT_MANCHE", "CltCat%1"},
        {"@CLTCAT_TOTAL", "CltCatT"},
        {"@CLTCATSMALL_MANCHE", "CltCatS%1"},
        {"@CLTCATSMALL_TOTAL", "CltCatST"},
        {"@NAISSANCE_CONCURRENT", "@NAISSANCE_CONCURRENT"}};
    QString& code = entry.code;
    const auto rename = [&](std::span<const MacroName> macros) {
        const auto found = std::ranges::find_if(macros, [&](const MacroName& rule) { return code == rule.macro; });
        if (found != macros.end()) code = OfRun(found->name, run);
        return found != macros.end();
    };
    if (rename(renamed)) return true;
    if (code == "Nom" || code == "Prenom") code = crewPrefix + code.toUpper(); // a boat has those of its members

    if (rename(texts)) EnsureColumn(results, {CSqlString(), code});
    else if (code.startsWith("@VIDE")) EnsureColumn(results, {CSqlString(), code = "@VIDE"});
    else if (code.startsWith(crewPrefix)) FillCrewColumns(results);
    else if (code == "@VALEURCLT") FillPointValues(results);
    else if (code == "@HEUREDEPART_ECART")
        EnsureColumn(results, {CSqlChrono(), code = OfRun("HeureDepartEcart%1", run), "[P1000]%2m'%2ss"});
    else return false;
    return true;
}

void FillCategoryRankTexts(CSqlTableChrono& results, const std::vector<CEditionCourse>& entries)
{
    const int category = results.GetColumnIndex("Code_categorie"), sex = results.GetColumnIndex("Sexe");
    for (const CEditionCourse& entry : entries) {
        if (!entry.code.startsWith("CltCat")) continue;
        const bool isSmall = entry.code.startsWith("CltCatS");
        const int from = results.GetRunColumn("Cltc", LeadingInt(entry.code.mid(isSmall ? 7 : 6))),
                  to = results.GetColumnIndex(entry.code);
        for (int row = 0; row < results.GetNbRows(); ++row) {
            const int rank = results.GetCellInt(row, from);
            QString text = QString::number(rank) + "/" + results.GetCell(row, category);
            if (!isSmall && !results.IsCellNull(row, sex)) text += "-" + results.GetCell(row, sex);
            results.SetCellString(row, to, rank > 0 ? text : QString());
        }
    }
}

QString StatusHeading(int time)
{
    if (time > 0) return {};
    const Status* status = FindStatus(GetChronoClass(time));
    return (status && status->IsOutcome() ? status : FindStatus(ChronoAbsent))->heading;
}
