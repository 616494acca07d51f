#include "core/Number.h"
#include "data/values/SqlText.h"
#include "exchange/FileValues.h"
#include "exchange/Sections.h"
#include "results/FreestyleHeats.h"
#include "results/Points.h"
#include "results/RunTimes.h"
#include "results/SqlTableChrono.h"
#include <QRegularExpression>
#include <QSet>

static constexpr const char* boatColumns = "Code_coureur;Code_embarcation;Code_age;Code_categorie;Club;Numero_club;"
                                           "Comite_dept;Numero_comite_dept;Comite_reg;Numero_comite_reg;Point;Dossard";
static constexpr const char* memberColumns = "Matric;Nom;Prenom;Sexe;Naissance";

// ---- Reading: a line is a boat with its bib, its crew and then its runs

namespace {

/// Where the values of a run stand among its fields, after its state and its time; -1: nowhere.
struct RunLayout {
    int size, penalty, total, start, rank;
    int (*parseState)(const QString& state);
};
constexpr RunLayout slalomRun{7, 3, 4, 5, 6, ParseRunState}, otherRun{4, -1, -1, 2, 3, ParseRunState},
    oldRun{7, 3, 4, -1, 6, ParseOldRunState}, onlyTotal{0, -1, -1, -1, -1, nullptr};

class Boats {
public:
    explicit Boats(PceImport& file, const RunLayout* layout = nullptr) : file(file), layout(layout)
    {
        const auto stored = base.driver.SelectTable(
            "Select Code_coureur From Resultat Where Code_evenement = " + QString::number(competition));
        for (int row = 0; stored && row < stored->GetNbRows(); ++row) known.insert(KeyOf(stored->GetCell(row, 0)));
    }

    void Add(const QStringList& texts, qsizetype least)
    {
        CSqlRecord& boat = boats->GetRecord();
        boat.SetNull();
        boat.SetLong("Code_evenement", competition);
        boat.SetString("Code_coureur", texts.value(0));
        const QString code = boat.GetString("Code_coureur"); // as far as it is stored
        // As many members as announced, as far as the line has any.
        const qsizetype most = std::max<qsizetype>((texts.size() - firstMember + 4) / 5, 1),
                        members = std::clamp<qsizetype>(LeadingInt(texts.value(firstMember - 1)), 1, most);
        const QStringList crew = texts.mid(firstMember, members * 5), rest = texts.mid(firstMember + members * 5);
        const bool completes = layout && file.registered.contains(code),
                   isCut = layout && file.lines.IsCut() && rest.size() < base.nbRuns * layout->size;
        if (texts.size() < least || code.isEmpty() || isCut || (known.contains(KeyOf(code)) && !completes))
            return file.Reject("Inscription incorrecte à la ligne %-d");
        known.insert(KeyOf(code));
        if (layout) file.registered.remove(code);
        else file.registered.insert(code);

        const bool keepsCrew = completes && crew.join("").isEmpty() &&
                               base.driver.Select("Select * From Resultat" + boats->WhereClause(-1), boat);
        SetFields(boatFields, texts.mid(0, firstMember - 1));
        for (const char* column : {"Code_pays", "Nation"}) boat.SetString(column, "FRA");
        if (!keepsCrew) AddCrew(code, crew, int(members));
        if (completes && !keepsCrew) newCrews << SqlText(code);
        if (layout == &onlyTotal) {
            SetTime(boat, "Tps", ParseRunTime(rest.value(0), 10));
            boat.SetString("Cltc", rest.value(1));
        } else if (layout) AddRuns(code, rest);
        boats->AddRow();
    }

    bool Store()
    {
        file.Count();
        Transaction transaction(base.driver);
        return base.driver.FlushAllRows(*boats) && DeleteReplacedCrews() && base.driver.FlushAllRows(*crews) &&
               base.driver.FlushAllRows(*runs) &&
               (competition != file.created || (RestoreStartSeconds(base) && StoreKindOfTotal())) && SetLabels() &&
               transaction.Commit();
    }

private:
    static constexpr qsizetype firstMember = 13;

    // A server takes codes that differ only in letter case, accents or blanks at their end for the same.
    QString KeyOf(const QString& code) const
    {
        static const QRegularExpression ignored("\\p{Mn}| +$");
        if (base.driver.GetCode() != CSqlDriver::MySql) return code;
        return code.normalized(QString::NormalizationForm_D).remove(ignored).toCaseFolded();
    }

    // The crew that raced may be smaller than the one that was registered.
    bool DeleteReplacedCrews()
    {
        return newCrews.isEmpty() ||
               base.driver.Execute("Delete From Resultat_Equipe Where Code_evenement = " +
                                   QString::number(competition) + " And Code_coureur In (" + newCrews.join(", ") + ")");
    }

    void AddCrew(const QString& code, const QStringList& texts, int members)
    {
        CSqlRecord &member = crews->GetRecord(), &boat = boats->GetRecord();
        const auto fields = GetFields(*crews, memberColumns);
        QStringList names;
        QSet<QString> sexes;
        for (int m = 0; m < members; ++m) {
            member.SetNull();
            member.SetLong("Code_evenement", competition);
            member.SetString("Code_coureur", code);
            member.SetString("Numero", QString::number(m + 1));
            SetFields(fields, texts.mid(m * 5, 5));
            crews->AddRow();
            names << texts.mid(m * 5 + 1, 2).join(' ').trimmed();
            sexes << member.GetString("Sexe");
            if (boat.IsNull("An")) boat.SetString("An", member["Naissance"]->Format("%4Y"));
        }
        boat.SetString("Bateau", names.join(" / "));
        if (sexes.size() == 1) boat.SetString("Sexe", *sexes.begin());
    }

    void AddRuns(const QString& code, const QStringList& texts)
    {
        CSqlRecord& run = runs->GetRecord();
        std::vector<int> times;
        for (int r = 0; r < base.nbRuns; ++r) {
            const auto text = [&](int field) { return field < 0 ? QString() : texts.value(r * layout->size + field); };
            const int time = ParseRunTime(text(1), unit);
            run.SetNull();
            run.SetLong("Code_evenement", competition);
            run.SetString("Code_coureur", code);
            run.SetLong("Code_manche", r + 1);
            SetTime(run, "Tps_chrono", time ? time : layout->parseState(text(0)));
            run.SetString("Penalite", text(layout->penalty));
            SetTime(run, "Tps", ParseRunTime(text(layout->total), unit));
            times.push_back(run.GetLong(layout->total < 0 ? "Tps_chrono" : "Tps"));
            SetTime(run, "Heure_depart", ParseStartTime(text(layout->start)));
            run.SetString("Rang", text(layout->rank));
            runs->AddRow();
        }
        const QString total = texts.value(base.nbRuns * layout->size);
        if (total.isEmpty() || SumOfRuns(times) == BestOfRuns(times)) return;
        hasSums |= ParseRunTime(total, unit) == SumOfRuns(times);
        hasBestRuns |= ParseRunTime(total, unit) == BestOfRuns(times);
    }

    // The settings of the file do not say how the totals are made, but the totals do.
    bool StoreKindOfTotal()
    {
        if (hasSums == hasBestRuns) return true;
        file.saysTotal = true;
        return base.driver.Execute(QString("Update Epreuve Set Calcul_Total = '%1' Where Id = %2")
                .arg(hasSums ? 'S' : 'M')
                .arg(base.GetIdEpreuve()));
    }

    bool SetLabels()
    {
        static constexpr struct {
            const char *progress, *column, *code;
        } labels[] = {{"Mise à jour des Ages ", "Age", "Code_age"},
            {"Mise à jour des Catégories ", "Categorie", "Code_categorie"},
            {"Mise à jour des Embarcations ", "Embarcation", "Code_embarcation"}};
        for (const auto& [progress, column, code] : labels) {
            file.Say(progress);
            if (!base.driver.Execute(
                    QString("Update Resultat Set %1 = coalesce((Select Libelle From %1 Where Code = %2), %1) "
                            "Where Code_evenement = %3")
                        .arg(column, code)
                        .arg(competition)))
                return false;
        }
        return true;
    }

    PceImport& file;
    CBase& base = file.base;
    const RunLayout* layout; // none for registrations
    const int competition = base.GetIdEvenement();
    const int unit = GetUnit();
    QSet<QString> known;  // what is stored of a boat stays, and so does its first line
    QStringList newCrews; // codes, quoted, of the registered boats whose line names their crew anew
    bool hasSums = false, hasBestRuns = false; // among the totals
    const std::unique_ptr<CSqlTable> boats = NewTable(base, "Resultat"), crews = NewTable(base, "Resultat_Equipe"),
                                     runs = NewTable(base, "Resultat_Manche");
    const std::vector<CSqlField*> boatFields = GetFields(*boats, boatColumns);

    // Of the times that are written as a number.
    int GetUnit() const
    {
        const QString format = base.GetTableRecord("Epreuve")->GetString("Format_precision");
        return layout == &otherRun && format.startsWith("[P") ? GetFormatPrecision(format) : 10;
    }
};

}

bool ReadRegistrations(PceImport& file)
{
    if (!file.HasCompetition()) return false;
    file.isOurs = false; // whatever it says: the program writes results
    Boats boats(file);
    while (file.lines.ReadRow()) {
        QStringList texts = file.Fields();
        const qsizetype size = texts.size();
        if (size >= 12) texts.insert(11, ""); // there are no bibs yet
        boats.Add(texts, 12);
    }
    return boats.Store();
}

bool ReadResults(PceImport& file)
{
    if (!file.HasCompetition()) return false;
    const QString activity = file.base.GetCodeActivite();
    Boats boats(file, activity == "FRE" ? &onlyTotal : activity == "SLA" ? &slalomRun : &otherRun);
    while (file.lines.ReadLine() && !file.lines.Line().isEmpty()) boats.Add(file.Fields(), 12);
    return boats.Store();
}

bool ReadOldResults(PceImport& file)
{
    if (!file.HasCompetition()) return false;
    Boats boats(file, &oldRun);
    while (file.lines.ReadRow()) {
        QStringList texts = file.Fields();
        if (texts.size() > 1) texts.removeAt(1); // it says nothing
        boats.Add(texts, 13);
    }
    return boats.Store();
}

// ---- Writing

namespace {

std::unique_ptr<CSqlTableChrono> LoadResults(CBase& base)
{
    const bool isLong = !QStringList{"SLA", "FRE"}.contains(base.GetCodeActivite());
    std::unique_ptr<CSqlTableChrono> results(isLong ? new CSqlTableChronoLD : new CSqlTableChrono);
    results->LoadEveryBoat(base);
    return results;
}

// The number of members and their fields, by the code of the boat.
QHash<QString, QStringList> LoadCrews(CBase& base)
{
    const auto members = base.driver.SelectTable(QString(
        "Select Code_coureur, Matric, Nom, Prenom, Sexe, Naissance From Resultat_Equipe Where Code_evenement = %1 "
        "Order By Code_coureur, length(Numero), Numero")
            .arg(base.GetIdEvenement()));
    QHash<QString, QStringList> crews;
    for (int row = 0; members && row < members->GetNbRows(); ++row) {
        QStringList& crew = crews[members->GetCell(row, 0)];
        if (crew.isEmpty()) crew << "0";
        crew[0] = QString::number(crew[0].toInt() + 1);
        for (int c = 1; c < members->GetNbColumns(); ++c) crew << members->GetCell(row, c);
    }
    return crews;
}

QString TimeText(int time, const QString& format)
{
    if (time > 0) return FormatChrono(time, format).replace('h', ':');
    const QString status = FormatChrono(time, {});
    return status.isEmpty() ? "Nt" : status;
}

QString TimeFormat(const CSqlTableChrono& results) // that of a sea marathon always has its hours
{
    QString format = results.GetTimeFormat();
    return results.activity == "MER" ? format.replace("%-1h%-1m%2s", "%1h:%2m:%2s") : format;
}

/// What each boat did in the runs, and its total; those of freestyle have a section of their own.
class RunTexts {
public:
    explicit RunTexts(const CSqlTableChrono& results)
        : results(results), format(TimeFormat(results)), isSlalom(results.IsSlalom())
    {
        const int nbRuns = results.IsFreestyle() ? 0 : results.nbRuns;
        const bool bestRunCounts = isSlalom && results.bestRunCounts;
        for (int r = 1; r <= nbRuns; ++r) {
            const auto column = [&](const char* name) { return results.GetColumnIndex(name + QString::number(r)); };
            runs.push_back({column("Tps"),
                column("Tps_chrono"),
                column("PenaM"),
                column("Penalite"),
                column("Heure_depart"),
                column("Rang")});
        }
        total = results.GetColumnIndex(nbRuns == 1 ? "Tps1" : bestRunCounts ? "@BEST_TIME" : "Tps");
        rank = results.GetColumnIndex(bestRunCounts ? "@BEST_TIME_CLTC" : "Cltc");
    }

    QStringList Of(int row) const
    {
        QStringList texts;
        for (const Run& run : runs) {
            const int time = results.GetCellInt(row, run.time);
            texts << GetRunState(time) << TimeText(results.GetCellInt(row, run.raw), format);
            if (isSlalom)
                texts << results.GetCell(row, run.penalty) << results.GetCell(row, run.penalties)
                      << TimeText(time, totalFormat);
            texts << FormatChrono(results.GetCellInt(row, run.start), "[P9000]%ok0%2hh%2m:%2s")
                  << results.GetCell(row, run.rank);
        }
        return texts << TimeText(results.GetCellInt(row, total), isSlalom ? totalFormat : format)
                     << results.GetCell(row, rank);
    }

private:
    static constexpr const char* totalFormat = "[P10]%xs,%2f";
    struct Run {
        int time, raw, penalty, penalties, start, rank;
    };
    const CSqlTable& results;
    QString format;
    bool isSlalom;
    std::vector<Run> runs;
    int total, rank;
};

}

void WriteResults(LineWriter& lines, CBase& base, bool withPoints)
{
    const auto results = LoadResults(base);
    CSqlTableChrono& boats = *results;
    if (boats.IsFreestyle()) RankFreestyleOverall(boats); // a boat may have another category since, or be gone
    else if (withPoints) ComputeRacePoints(boats);
    boats.OrderBy("Dossard, Code_coureur");

    const RunTexts runs(boats);
    const QHash<QString, QStringList> crews = LoadCrews(base);
    const std::vector<int> columns = boats.ParseColumnList(QString(boatColumns).replace(';', ','));
    const int name = boats.GetColumnIndex("Bateau"), points = boats.GetColumnIndex("@POINT_COURSE");

    lines.WriteHeader("resultats");
    for (int row = 0; row < boats.GetNbRows(); ++row) {
        QStringList texts;
        for (int column : columns) texts << boats.GetCellData(row, column)->Format();
        texts << crews.value(texts[0], {"1", "", boats.GetCell(row, name), "", "", ""}) << runs.Of(row);
        if (withPoints) texts << boats.GetCell(row, points);
        lines.WriteRow(texts);
    }
    lines.WriteValue();
}

// ---- Scores of freestyle: a line for each judge of each run of each heat, with the figures that he saw

// Other programs write no tie values, only the places that followed from them.
static bool StoreTieValues(CBase& base)
{
    enum { Boat, Level, Category, Total, Place };
    const QString competition = QString::number(base.GetIdEvenement());
    const auto scores = base.driver.SelectTable(
        "Select m.Code_coureur, m.Code_manche, r.Code_categorie, m.Total_freestyle, r.Cltc From Resultat_Manche m "
        "Join Resultat r On r.Code_evenement = m.Code_evenement And r.Code_coureur = m.Code_coureur "
        "Where m.Total_freestyle Is Not Null And Coalesce(m.Tps_chrono, 0) <> -600 And r.Cltc > 0 "
        "And m.Code_evenement = " +
        competition + " Order By m.Code_manche, r.Cltc Desc");
    QSet<QString> ranked; // the last level of a boat comes first, and its place is from there
    QMap<QStringList, std::vector<int>> equal;
    for (int row = 0; scores && row < scores->GetNbRows(); ++row) {
        const auto text = [&](int column) { return scores->GetCell(row, column); };
        if (ranked.contains(text(Boat))) continue;
        ranked << text(Boat);
        equal[{text(Level), text(Category), text(Total)}].push_back(row);
    }
    for (const std::vector<int>& rows : std::as_const(equal)) {
        const auto placeOf = [&](int row) { return scores->GetCellInt(row, Place); };
        if (placeOf(rows.front()) == placeOf(rows.back())) continue;
        for (int value = 0, before = 0; const int row : rows) {
            value += std::exchange(before, placeOf(row)) != placeOf(row);
            if (!base.driver.Execute(QString("Update Resultat_Manche Set Clt_chrono = %1 Where Code_evenement = %2 "
                                             "And Code_manche = %3 And Code_coureur = ")
                                         .arg(value)
                                         .arg(competition)
                                         .arg(scores->GetCellInt(row, Level)) +
                                     SqlText(scores->GetCell(row, Boat))))
                return false;
        }
    }
    return true;
}

bool ReadFreestyleRuns(PceImport& file)
{
    CBase& base = file.base;
    if (!file.HasCompetition()) return false;
    if (base.GetCodeActivite() != "FRE") {
        while (file.lines.ReadRow()) {}
        return true;
    }
    file.Say("Importation des runs ...");
    struct Rows {
        Rows(CBase& base, const char* name, const char* columns)
            : table(NewTable(base, name)), fields(GetFields(*table, columns)), competition(base.GetIdEvenement())
        {}
        void Add(const QStringList& texts)
        {
            table->GetRecord().SetNull();
            table->GetRecord().SetLong("Code_evenement", competition);
            SetFields(fields, texts);
            table->AddRow();
        }
        std::unique_ptr<CSqlTable> table;
        std::vector<CSqlField*> fields;
        int competition;
    };
    Rows heats(base, "Resultat_Manche", "Code_coureur;Code_manche;Dsq;Info;Tps_chrono;Total_freestyle"),
        runs(base, "Resultat_Manche_Run", "Code_coureur;Code_manche;Code_run;Total_freestyle"),
        judges(base,
            "Resultat_manche_run_juges",
            "Code_coureur;Code_manche;Code_run;Code_juge;Total_run_juge;Entry_move;Fluidite;Bonus_spectacle"),
        figures(base,
            "Resultat_manche_run_figure",
            "Code_coureur;Code_manche;Code_run;Code_juge;Code_figure;Code_bonus;Gauche;Droit;Points");

    QStringList heat, run;
    while (file.lines.ReadRow()) {
        const QStringList texts = file.Fields();
        const QStringList key = texts.mid(0, 4);
        if (texts.size() < 13 || key.contains("") || (file.lines.IsCut() && (texts.size() - 13) % 5 != 0)) {
            file.Reject("Resultat Run incorrecte à la ligne %-d");
            continue;
        }
        if (heat != key.mid(0, 2))
            heats.Add(key.mid(0, 2) + QStringList{texts[4], texts[5], texts[6].isEmpty() ? "" : "Abs", texts[7]});
        if (run != key.mid(0, 3)) runs.Add(key.mid(0, 3) + texts.mid(8, 1));
        heat = key.mid(0, 2);
        run = key.mid(0, 3);
        judges.Add(key + texts.mid(9, 4));
        for (qsizetype i = 13; i + 5 <= texts.size(); i += 5) figures.Add(key + texts.mid(i, 5));
    }
    Transaction transaction(base.driver);
    for (const Rows* rows : {&heats, &runs, &judges, &figures})
        if (!base.driver.FlushAllRows(*rows->table)) return false;
    return StoreTieValues(base) && transaction.Commit();
}

void WriteFreestyleRuns(LineWriter& lines, CBase& base)
{
    if (base.GetCodeActivite() != "FRE") return;
    const QString competition = QString::number(base.GetIdEvenement());
    // A heat without scores, that of an absent boat, has a line too.
    const auto scores = base.driver.SelectTable(QString(
        "Select k.Code_coureur, k.Code_manche, coalesce(r.Code_run, 1), coalesce(j.Code_juge, 1), m.Dsq, m.Info, "
        "Case When m.Tps_chrono = -600 Then 'Abs' Else '' End, m.Total_freestyle, r.Total_freestyle, "
        "j.Total_run_juge, j.Entry_move, j.Fluidite, j.Bonus_spectacle "
        "From (Select Code_coureur, Code_manche From Resultat_Manche Where Code_evenement = %1 Union "
        "Select Code_coureur, Code_manche From Resultat_Manche_Run Where Code_evenement = %1) k "
        "Left Join Resultat_Manche m On m.Code_evenement = %1 And m.Code_coureur = k.Code_coureur "
        "And m.Code_manche = k.Code_manche "
        "Left Join Resultat_Manche_Run r On r.Code_evenement = %1 And r.Code_coureur = k.Code_coureur "
        "And r.Code_manche = k.Code_manche "
        "Left Join Resultat_manche_run_juges j On j.Code_evenement = %1 And j.Code_coureur = k.Code_coureur "
        "And j.Code_manche = k.Code_manche And j.Code_run = r.Code_run "
        "Order By k.Code_manche Desc, k.Code_coureur, r.Code_run, j.Code_juge")
            .arg(competition));
    const auto figures = base.driver.SelectTable(
        QString("Select Code_coureur, Code_manche, Code_run, Code_juge, Code_figure, Code_bonus, Gauche, Droit, Points "
                "From Resultat_manche_run_figure Where Code_evenement = %1 Order By Code_figure, Code_bonus")
            .arg(competition));
    const auto cells = [](const CSqlTable& table, int row, int first, int count) {
        QStringList texts;
        for (int c = first; c < first + count; ++c) texts << table.GetCell(row, c);
        return texts;
    };
    QHash<QStringList, QStringList> figuresOf;
    for (int row = 0; figures && row < figures->GetNbRows(); ++row)
        figuresOf[cells(*figures, row, 0, 4)] += cells(*figures, row, 4, 5);

    lines.WriteHeader("resultats_run");
    for (int row = 0; scores && row < scores->GetNbRows(); ++row) {
        const QStringList texts = cells(*scores, row, 0, 13);
        lines.WriteRow(texts + figuresOf.value(texts.mid(0, 4)));
    }
}
