#include "competition/PasteImport.h"
#include "competition/BibList.h"
#include "competition/BoatCode.h"
#include "competition/BoatRecognition.h"
#include "competition/Deletion.h"
#include "competition/PastedCategories.h"
#include "competition/Registration.h"
#include "competition/StartSettings.h"
#include "core/Number.h"
#include "core/Text.h"
#include "data/engines/LiveWrites.h"
#include "data/values/Chrono.h"
#include "data/values/SqlText.h"
#include "data/values/StatusText.h"
#include "results/BoardTimeFormat.h"
#include "results/KeyedRow.h"
#include <algorithm>
#include <map>

namespace {

/// What is pasted, boat by boat. It is written at the end, and together: a server takes as long for one.
class PastedBoats {
public:
    PastedBoats(CBase& base, const CSqlTable& pasted, const std::vector<Target>& targets, const WhoIsWho& who)
        : base(base), pasted(pasted), targets(targets), who(who), boats(*base.GetTable("Resultat")->CopyStructure())
    {
        base.driver.LoadTable(boats, "Select * From Resultat" + ofCompetition + ForUpdate(base.driver));
        for (; registered < boats.GetNbRows(); ++registered) {
            boats.CopyRowToRecord(registered);
            known.emplace_back(boats.GetRecord());
        }
        const auto members =
            base.driver.SelectTable("Select Code_coureur From Resultat_Equipe" + ofCompetition +
                                    " And Coalesce(Matric, Prenom, Sexe, Naissance, Tps_chrono) Is Not Null");
        for (int row = 0; members && row < members->GetNbRows(); ++row) entered << members->GetCell(row, 0);
        const auto runs = base.driver.SelectTable("Select Code_coureur, Code_manche, Tps_chrono From Resultat_Manche" +
                                                  ofCompetition + " And Tps_chrono <> 0");
        for (int row = 0; runs && row < runs->GetNbRows(); ++row)
            times.insert({runs->GetCell(row, 0), runs->GetCellInt(row, 1)}, runs->GetCellInt(row, 2));
        nextExternal = base.GetMaxExtNumber() + 1; // of those that no other station can add to any more
        for (int line = 0; line < pasted.GetNbRows(); ++line) {
            pastedBibs.insert(LeadingInt(NumberText(GetCell(line, "Dossard"))));
            pastedNumbers.insert(GetCell(line, "Code_coureur"));
        }
        for (int line = 0; line < pasted.GetNbRows(); ++line) {
            CSqlRecord& boat = boats.GetRecord();
            boat.SetNull();
            boat.SetString("Code_coureur", GetNumber(line));
            Fill(boat, line);
            lines.emplace_back(boat);
        }
        matches = FindBoats(known, lines);
        index = BoatIndex(known);
    }

    const std::vector<BoatIdentity>& GetBoats() const { return known; } // the new ones come last
    bool IsNew(int boat) const { return boat >= registered; }
    int GetBib(int boat) const { return boats.GetCellInt(boat, "Dossard"); }
    QString GetStoredCode(int boat) const { return IsNew(boat) ? QString() : boats.GetCell(boat, "Code_coureur"); }
    bool IsPasted(int bib) const { return bib > 0 && pastedBibs.contains(bib); }

    struct Line {
        int boat = -1; // none: nobody could tell which one it means
        BoatMatch::Kind match = BoatMatch::New;
        bool isTwin = false;                       // of a line further up
        QString registered, both;                  // the boat that it may be: its code, and its names beside the line's
        bool losesBib = false, losesOther = false; // a registered boat; a time is neither
    };
    Line Add(int line) // in their order
    {
        const auto& [match, found, twin] = matches[size_t(line)];
        const BoatIdentity& said = lines[size_t(line)];
        Line result;
        result.match = match;
        result.isTwin = twin >= 0;
        if (match != BoatMatch::Unknown) {
            if (found >= 0) result.registered = GetStoredCode(found);
            if (found >= 0) result.both = NameBoth(known[size_t(found)], said);
            const bool isKnown =
                match == BoatMatch::Same || (match == BoatMatch::Alike && who.contains({line, result.registered}));
            result.boat = !isKnown ? AddBoat(said) : found >= 0 ? found : added[size_t(twin)];
        }
        added.push_back(result.boat);
        if (result.boat < 0) return result;

        boats.CopyRowToRecord(result.boat);
        CSqlRecord& boat = boats.GetRecord();
        const CSqlRecord before = boat;
        const QStringList columns = Fill(boat, line);
        boats.CopyRecordToRow(result.boat);
        KeepChanges(before, boat, columns);
        KeepRuns(boat.GetString("Code_coureur"), line);
        const auto loses = [&](const QString& column) {
            const QString was = before.GetString(column), is = boat.GetString(column);
            return !IsNew(result.boat) && !was.isEmpty() &&
                   (column == "Bateau" ? !IsSamePerson(was, is) : BareCode(was) != BareCode(is));
        };
        result.losesBib = loses("Dossard") && !boat.IsNull("Dossard");
        result.losesOther =
            std::ranges::any_of(columns, [&](const QString& column) { return column != "Dossard" && loses(column); });

        const QString code = boat.GetString("Code_coureur");
        const bool isProvisional = code.startsWith("EXT") || code.startsWith("TMP"); // no code of the federation
        if (isProvisional && IsNumber(said.number) && said.number != known[size_t(result.boat)].number &&
            !IsNew(result.boat) && !licences.contains(code))
            if (const QString licence = MakeCode(said); !licence.startsWith("EXT")) licences[code] = licence;
        boat.SetString("Code_coureur", licences.value(code, code));
        known[size_t(result.boat)] = BoatIdentity(boat);
        index.Add(known[size_t(result.boat)], size_t(result.boat));
        return result;
    }

    // The new codes of boats that had none, or a wrong one.
    const QMap<QString, QString>& GetLicences() const { return licences; }

    // As it is shown: the measured one may be more precise.
    bool HasTime(const QString& code, int run, const QString& text) const
    {
        return FormatChrono(times.value({code, run}), timeFormat) == FormatChrono(ReadTime(text), timeFormat);
    }

    bool Write() { return WriteChanges() && WriteCrews(); }

    bool WriteTimes()
    {
        changes.clear();
        for (const auto& [whose, text] : given.asKeyValueRange())
            if (const auto& [code, run] = whose; !HasTime(code, run, text)) {
                const int time = ReadTime(text);
                const char* manual = time == ChronoNone ? "null" : "'X'"; // as one that is typed
                Change(run, code, {{"Tps_chrono", QString::number(time)}, {"Modif_manuel", manual}});
            }
        return WriteChanges();
    }

private:
    using Values = QMap<QString, QString>; // by column, as SQL has them

    QString GetCell(int line, const QString& column) const { return CellOf(pasted, line, targets, column); }

    QString GetNumber(int line) const
    {
        constexpr int longestOfLine = 3; // clubs number their lines
        const QString number = GetCell(line, "Code_coureur");
        const bool isOfLine = IsNumber(number) && number.size() <= longestOfLine && !GetCell(line, "Bateau").isEmpty();
        return isOfLine ? QString() : number;
    }

    QString MakeCode(const BoatIdentity& line)
    {
        bool isKnown = false, isTaken = false;
        for (const size_t boat : index.Find(line)) {
            if (known[boat].number != line.number) continue;
            isKnown = true;
            isTaken |= !known[boat].IsOfOtherType(line);
        }
        if (!line.number.isEmpty() && !isKnown)
            if (const QString code = PastedBoatCode(line.code, nextExternal); !licences.contains(code)) return code;
        if (IsNumber(line.number) && !isTaken) return line.type + line.number; // the canoe of who has a kayak
        QString code;
        do code = PastedBoatCode({}, nextExternal);
        while (pastedNumbers.contains(code));
        return code;
    }

    int AddBoat(const BoatIdentity& line)
    {
        CSqlRecord& boat = boats.GetRecord();
        boat.SetNull();
        boat.SetString("Code_coureur", MakeCode(line));
        known.emplace_back(boat);
        return boats.AddRow();
    }

    // Answers the columns that the line may change.
    QStringList Fill(CSqlRecord& boat, int line)
    {
        const CSqlRecord before = boat;
        QStringList columns{
            "Nation", "Categorie", "Embarcation", "Age", "Code_categorie", "Code_embarcation", "Code_age"};
        for (const Target& target : targets)
            if (!target.run && target.column != "Code_coureur")
                SetColumn(boat, *columns.insert(columns.end(), target.column), GetCell(line, target.column));
        categories.Complete(before, boat);
        return columns;
    }

    void SetColumn(CSqlRecord& boat, const QString& column, const QString& text)
    {
        if (column == "Dossard" && NumberText(text).isEmpty() && !IsPasted(boat.GetLong(column))) return;
        if (boat[column].GetData().IsNumeric()) return boat.SetString(column, NumberText(text));
        boat.SetString(column, categories.SpellingOf(column, text));
        if (column == "Code_pays") boat.SetString("Nation", text);
    }

    int ReadTime(const QString& text) const { return ReadPastedTime(text, timeFormat).value_or(ChronoNone); }

    QString RunValue(const QString& column, const QString& text) const
    {
        CSqlField value = *base.GetTable("Resultat_Manche")->GetColumn(column);
        value->SetString(text);
        return value->GetSqlValue();
    }

    void KeepChanges(const CSqlRecord& before, const CSqlRecord& boat, const QStringList& columns)
    {
        const QString code = boat.GetString("Code_coureur"), names = boat.GetString("Bateau");
        Values values;
        for (const QString& column : columns) values[column] = boat.GetSqlValue(column);
        Change(0, code, values);
        const QString were = before.GetString("Bateau");
        if (!names.isEmpty() && names != were && !(entered.contains(code) && IsSamePerson(names, were)))
            crews[code] = names;
    }

    // An empty cell changes nothing: two people may fill in a half each.
    void KeepRuns(const QString& code, int line)
    {
        for (const auto& [from, column, run] : targets) {
            const QString text = pasted.GetCell(line, from).simplified();
            if (!run || text.isEmpty()) continue;
            if (column == "Tps_chrono") given[{code, run}] = text;
            else Change(run, code, {{column, RunValue(column, text)}});
        }
    }

    void Change(int run, const QString& code, const Values& values) // 0: the boat itself
    {
        KeyedRows rows(run ? "Resultat_Manche" : "Resultat", base.GetIdEvenement(), values.keys());
        if (run) rows = rows.With("Code_manche", run);
        changes.try_emplace({run, values.keys()}, rows).first->second.Set(code, values.values());
    }

    bool WriteChanges() const
    {
        return std::ranges::all_of(changes, [this](const auto& each) { return each.second.Write(base.driver); });
    }

    bool WriteCrews()
    {
        if (crews.isEmpty()) return true;
        const auto members = base.GetTable("Resultat_Equipe")->CopyStructure();
        CSqlRecord& member = members->GetRecord();
        for (const auto& [code, names] : crews.asKeyValueRange())
            for (int number = 0; const QString& name : CrewOf(names)) {
                member.SetNull();
                member.SetLong("Code_evenement", base.GetIdEvenement());
                member.SetString("Code_coureur", code);
                member.SetString("Numero", QString::number(++number));
                member.SetString("Nom", name);
                members->AddRow();
            }
        return base.driver.Execute("Delete From Resultat_Equipe" + ofCompetition + " And Code_coureur In (" +
                                   SqlTexts(crews.keys()) + ")") &&
               base.driver.InsertAllRows(*members);
    }

    CBase& base;
    const CSqlTable& pasted;
    const std::vector<Target>& targets;
    const WhoIsWho who;
    const QString ofCompetition = " Where Code_evenement = " + QString::number(base.GetIdEvenement()),
                  timeFormat = GetRunTimeFormat(base);
    QMap<std::pair<QString, int>, QString> given; // times, by code and run: of several lines the last one counts
    PastedCategories categories{base, targets};
    CSqlTable boats;                           // as they are to be
    int registered = 0;                        // those that were before
    QHash<std::pair<QString, int>, int> times; // that they have, by code and run
    std::vector<BoatIdentity> known;           // all of them
    BoatIndex index;                           // of these
    std::vector<BoatIdentity> lines;
    std::vector<BoatMatch> matches;
    std::vector<int> added; // the boats of the lines until now
    QSet<int> pastedBibs;
    QSet<QString> pastedNumbers;
    QMap<QString, QString> licences;
    int nextExternal;
    std::map<std::pair<int, QStringList>, KeyedRows> changes; // by run and columns
    QMap<QString, QString> crews;                             // new names
    QSet<QString> entered; // boats of whose crew more than names is known: spelled otherwise, they keep that
};

/// New boats for two with one paddler each, by club and category: the lines of a crew may be two.
class HalfCrews {
public:
    void Add(const BoatIdentity& boat)
    {
        if (boat.type.mid(1, 1) == "2" && CountPaddlers(boat.name) == 1 && boat.licences.size() < 2)
            alone[{BareCode(boat.club), boat.category}] << boat.name;
    }
    QStringList ListPairs() const
    {
        QStringList pairs;
        for (const auto& [where, names] : alone)
            for (qsizetype first = 0; first + 1 < names.size(); first += 2)
                pairs << names[first] + " / " + names[first + 1];
        return pairs;
    }

private:
    std::map<std::pair<QString, QString>, QStringList> alone;
};

}

PasteOverlap FindOverlap(CBase& base, const CSqlTable& pasted, const CSqlTable& registered, const WhoIsWho& who)
{
    const std::vector<Target> targets = TargetsOf(base, pasted, registered);
    PastedBoats preview(base, pasted, targets, who);
    const std::vector<BoatIdentity> before = preview.GetBoats(), &boats = preview.GetBoats();
    const auto nameOf = [&](int boat) { // of one that was registered before
        return before[size_t(boat)].name.isEmpty() ? before[size_t(boat)].code : before[size_t(boat)].name;
    };

    PasteOverlap overlap;
    QStringList categories = ListKnownCategories(base);
    std::map<int, QString> listed;             // what they are called, by boat
    std::map<int, QStringList> timed, wearers; // who gets a time, by run; who wears a bib
    HalfCrews halfCrews;
    int nbKnown = 0;
    for (int row = 0; row < pasted.GetNbRows(); ++row) {
        const PastedBoats::Line line = preview.Add(row);
        if (line.boat < 0) {
            const QString number = CellOf(pasted, row, targets, "Code_coureur");
            overlap.unknown << (number.isEmpty() ? CellOf(pasted, row, targets, "Bateau") : number);
            continue;
        }
        const BoatIdentity& boat = boats[size_t(line.boat)];
        const bool isNew = preview.IsNew(line.boat), isListed = listed.contains(line.boat);
        QString& name = listed[line.boat];
        name = !boat.name.isEmpty() ? boat.name : isNew ? QString("ligne %1").arg(row + 1) : nameOf(line.boat);
        nbKnown += !isNew;
        if (isNew && !line.isTwin) halfCrews.Add(boat);
        if (line.match == BoatMatch::New && !line.isTwin) overlap.added << name;
        if (line.match == BoatMatch::Alike) overlap.alike[{row, line.registered}] = line.both;
        if (line.match == BoatMatch::OtherType) overlap.types << line.both;
        if (isListed || line.isTwin) overlap.twice << name;
        if (line.losesOther && line.match != BoatMatch::Alike) overlap.changed << name;
        if (boat.category.isEmpty() && isNew) overlap.uncategorised << name;
        if (boat.name.isEmpty() && isNew) overlap.unnamed << name;
        if (!boat.category.isEmpty() && !categories.contains(boat.category)) {
            overlap.categories << boat.category;
            categories << boat.category;
        }
        if (line.losesBib) overlap.bibs << name;
        for (const Target& target : targets)
            if (const QString text = pasted.GetCell(row, target.pasted).trimmed(),
                code = preview.GetStoredCode(line.boat);
                target.column == "Tps_chrono" && !isNew && !text.isEmpty() && !preview.HasTime(code, target.run, text))
                timed[target.run] << code;
    }
    for (int boat = 0; boat < int(boats.size()); ++boat) {
        const int bib = preview.GetBib(boat);
        if (!preview.IsPasted(bib) || boats[size_t(boat)].name == unnamedBoat) continue;
        wearers[bib] << (listed.contains(boat) ? listed[boat] : nameOf(boat));
        overlap.wearers.push_back({bib, preview.GetStoredCode(boat), wearers[bib].last()});
    }
    overlap.halves = halfCrews.ListPairs();
    const bool isThere = nbKnown > 1 && nbKnown >= overlap.added.size(); // at least half: it is not another club's
    if (!isThere) overlap.added.clear();
    overlap.sharedBibs = ListSharedBibs(wearers);
    std::erase_if(overlap.wearers, [&](const Boat& boat) { return wearers[boat.bib].size() > 1; });
    for (const auto& [run, codes] : timed) overlap.times += CountTimed(base, base.GetIdEvenement(), codes, run);
    return overlap;
}

static QString Question(qsizetype count, const char* about, const QStringList& which, const char* question)
{
    return QString("%1 : %2.\n").arg(about).arg(count) + (QStringList(which) << question).join('\n');
}

std::vector<PasteOverlap::WhoQuestion> PasteOverlap::AskWhoIsWho() const
{
    const auto ask = [](const WhoIsWho& about, const QStringList& both) {
        return WhoQuestion{about,
            Question(both.size(),
                "Bateaux peut-être déjà inscrits",
                {NameSome(both)},
                "Même bateau ? « Non » en inscrit un autre.")};
    };
    if (alike.isEmpty()) return {};
    WhoQuestion all = ask(WhoIsWho(alike.keyBegin(), alike.keyEnd()), alike.values());
    if (alike.size() > 1)
        for (const auto& [pair, both] : alike.asKeyValueRange()) all.each.push_back(ask({pair}, {both}));
    return {all};
}

QStringList PasteOverlap::ListQuestions() const
{
    QStringList questions;
    const auto ask = [&](qsizetype count, const char* about, const QStringList& which, const char* question) {
        if (count) questions << Question(count, about, which, question);
    };
    const auto askOf = [&](const QStringList& which, const char* about, const char* question) {
        ask(which.size(), about, {NameSome(which)}, question);
    };
    const char* goOn = "Voulez-vous continuer ?";
    askOf(unknown,
        "Lignes dont on ne sait pas de quel bateau elles sont",
        "Elles ne seront pas inscrites. Voulez-vous continuer ?");
    askOf(
        categories, "Catégories inconnues", "Les bateaux de chacune seront classés ensemble. Voulez-vous continuer ?");
    askOf(uncategorised, "Bateaux sans catégorie", "Ils n'auront pas d'heure de départ. Voulez-vous continuer ?");
    askOf(unnamed, "Bateaux sans nom", "Le titre des noms est « Bateau » ou « Nom ». Voulez-vous continuer ?");
    askOf(halves,
        "Équipages peut-être écrits sur deux lignes",
        "Un équipage s'écrit sur une ligne : « NOM / NOM ». Voulez-vous continuer ?");
    askOf(added,
        "Nouveaux bateaux d'une liste déjà inscrite",
        "Si vous ne corrigez qu'un nom ou une embarcation, faites-le d'abord ici (F8). Voulez-vous continuer ?");
    askOf(types,
        "Déjà inscrits dans une autre embarcation",
        "Ils le seront aussi dans celle-ci. Voulez-vous continuer ?");
    askOf(twice,
        "Bateaux qui figurent plusieurs fois dans la liste",
        "La dernière ligne de chacun l'emporte. Une colonne « Embarcation » (K1H, C1H) distingue deux bateaux ; pour "
        "un SUP, laissez le numéro vide. Voulez-vous continuer ?");
    askOf(changed, "Bateaux déjà inscrits, que la liste changera", goOn);
    askOf(sharedBibs, "Dossards que plusieurs bateaux porteront", goOn);
    askOf(bibs, "Bateaux dont le dossard sera remplacé", goOn);
    ask(times, "Temps qui seront remplacés", {}, goOn);
    return questions;
}

bool ImportPasted(CBase& base, const CSqlTable& pasted, const CSqlTable& registered, const GivenBibs::RanWith& ranWith,
    const WhoIsWho& who)
{
    const std::vector<Target> targets = TargetsOf(base, pasted, registered);
    const bool exchangesRuns = !ranWith.empty();
    QMap<QString, QString> licences;
    std::optional<PastedBoats> boats;
    const auto import = [&] {
        boats.emplace(base, pasted, targets, who);
        for (int row = 0; row < pasted.GetNbRows(); ++row) boats->Add(row);
        licences = boats->GetLicences();
        return boats->Write() && (exchangesRuns || boats->WriteTimes());
    };
    const auto rename = [&](const QString& code) {
        return RenameBoat(base, base.GetIdEvenement(), code, licences[code]);
    };
    const auto write = [&] { return KeepStarts(base, import); };
    // Last, where boats exchange their runs: the times would go to the others with them.
    const auto writeTimes = [&] { return !exchangesRuns || boats->WriteTimes(); };
    const GivenBibs given(base, FindOverlap(base, pasted, registered, who).wearers);
    if (!given.Store(ranWith, write, writeTimes)) return false;
    Transaction transaction(base.driver); // of its own: until here, who gets another bib is known by his former code
    return std::ranges::all_of(licences.keys(), rename) && transaction.Commit();
}
