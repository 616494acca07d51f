#include "competition/PasteImport.h"
#include "competition/BibList.h"
#include "competition/BoatCode.h"
#include "competition/Deletion.h"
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
    PastedBoats(CBase& base, const std::vector<Target>& targets)
        : base(base), targets(targets), boats(*base.GetTable("Resultat")->CopyStructure())
    {
        base.driver.LoadTable(boats, "Select * From Resultat" + ofCompetition + ForUpdate(base.driver));
        for (; registered < boats.GetNbRows(); ++registered)
            rows.insert(boats.GetCell(registered, "Code_coureur"), registered);
    }

    const CSqlTable& GetBoats() const { return boats; }
    bool IsNew(const QString& code) const { return rows.value(code, registered) >= registered; }
    QString GetCategory(const QString& code) const { return boats.GetCell(rows[code], "Code_categorie"); }

    // A number that no boat has, on a line without a name: nobody could tell whom it means.
    bool IsNobody(const QString& code, const CSqlTable& pasted, int pastedRow) const
    {
        return !rows.contains(code) && CellOf(pasted, pastedRow, targets, "Bateau").isEmpty() &&
               !CellOf(pasted, pastedRow, targets, "Code_coureur").isEmpty();
    }

    // Answers whether a boat that was registered loses something by it, other than a bib or a time.
    bool Add(const QString& code, const CSqlTable& pasted, int pastedRow)
    {
        CSqlRecord& boat = boats.GetRecord();
        if (!rows.contains(code)) rows.insert(code, boats.AddRow(CSqlRecord()));
        boats.CopyRowToRecord(rows[code]);
        const CSqlRecord before = boat;

        QStringList columns{
            "Nation", "Categorie", "Embarcation", "Age", "Code_categorie", "Code_embarcation", "Code_age"};
        std::map<int, Values> runs;
        for (const auto& [from, column, run] : targets)
            if (run) runs[run][column] = RunValue(column, pasted.GetCell(pastedRow, from).simplified());
            else if (column != "Code_coureur")
                SetColumn(boat, *columns.insert(columns.end(), column), CellOf(pasted, pastedRow, targets, column));
        FollowEachOther(before, boat);
        boats.CopyRecordToRow(rows[code]);

        for (const QString& column : columns) runs[0][column] = boat.GetSqlValue(column);
        for (const auto& [run, values] : runs) Change(run, code, values);
        const QString names = boat.GetString("Bateau"); // the same again must not cost the crew its licences
        if (!names.isEmpty() && names != before.GetString("Bateau")) crews[code] = names;
        return !IsNew(code) && std::ranges::any_of(columns, [&](const QString& column) {
            return column != "Dossard" && !before.IsNull(column) && boat.GetString(column) != before.GetString(column);
        });
    }

    bool Write()
    {
        return std::ranges::all_of(changes, [this](const auto& each) { return each.second.Write(base.driver); }) &&
               WriteCrews();
    }

private:
    using Values = QMap<QString, QString>; // by column, as SQL has them

    void SetColumn(CSqlRecord& boat, const QString& column, const QString& text)
    {
        if (boat[column].GetData().IsNumeric()) return boat.SetString(column, NumberText(text));
        boat.SetString(column, SpellingOf(column, text));
        if (column == "Code_pays") boat.SetString("Nation", text);
    }

    // What is not in the lists yet is spelled as it first was here.
    QString SpellingOf(const QString& column, const QString& text)
    {
        if (!column.startsWith("Code_")) return text;
        QString& spelling = spellings[{column, BareCode(text)}];
        if (spelling.isEmpty()) spelling = KnownSpelling(base, column, text);
        return spelling;
    }

    // Of a code and its label, the one that was not pasted follows the other.
    void FollowEachOther(const CSqlRecord& before, CSqlRecord& boat)
    {
        const auto isPasted = [&](const QString& column) {
            return std::ranges::any_of(targets, [&](const Target& target) { return target.column == column; });
        };
        for (const char* label : {"Categorie", "Embarcation", "Age"}) {
            const QString code = "Code_" + QString(label).toLower(), text = boat.GetString(label);
            const CSqlTable& list = *base.GetTable(label);
            const auto find = [&](const char* column, const QString& wanted) {
                for (int row = 0, at = list.GetColumnIndex(column); row < list.GetNbRows(); ++row)
                    if (!list.GetCell(row, at).compare(wanted, Qt::CaseInsensitive)) return row;
                return -1;
            };
            if (!isPasted(label) && boat.GetString(code) != before.GetString(code)) {
                const int row = find("Code", boat.GetString(code));
                boat.SetString(label, row < 0 ? QString() : list.GetCell(row, "Libelle")); // row -1 holds the title
            }
            if (!isPasted(label) || isPasted(code) || text.isEmpty()) continue;
            const QString spelled = SpellingOf(code, text); // a sheet may have either
            const int row = std::max(find("Libelle", text), find("Code", spelled));
            if (row >= 0) {
                boat.SetString(code, list.GetCell(row, "Code"));
                boat.SetString(label, list.GetCell(row, "Libelle"));
            } else if (code == "Code_categorie" && !IsCut(boat[code], spelled))
                boat.SetString(code, spelled); // the club's own
        }
        // A list that has the codes of its ages as well, as those of this program do, means its categories as they stand.
        const bool hasCode = isPasted("Code_categorie");
        if (hasCode != isPasted("Categorie") && !isPasted("Code_age"))
            TakeAge(before, boat, boat.GetString(hasCode ? "Code_categorie" : "Categorie"));
    }

    // "Senior" beside K1H is no category but an age.
    void TakeAge(const CSqlRecord& before, CSqlRecord& boat, const QString& category)
    {
        const QString type = boat.IsNull("Code_embarcation") ? TypeOfCategory(base, before.GetString("Code_categorie"))
                                                             : boat.GetString("Code_embarcation");
        const QString age = FindAge(base, category);
        if (type.isEmpty() || age.isEmpty()) return;
        QString& known = usual[{type, age}];
        if (known.isEmpty()) known = UsualCategory(base, type, age);
        if (known.isEmpty()) return; // the race has its own
        const bool saysNothingNew = !before.IsNull("Code_categorie") && before.GetString("Code_age") == age &&
                                    before.GetString("Code_embarcation") == boat.GetString("Code_embarcation");
        boat.SetString("Code_age", age);
        boat.SetString("Age", base.GetAgeLibelle(age));
        boat.SetString("Code_categorie", saysNothingNew ? before.GetString("Code_categorie") : known);
        boat.SetString("Categorie", saysNothingNew ? before.GetString("Categorie") : base.GetCategorieLibelle(known));
    }

    QString RunValue(const QString& column, const QString& text) const
    {
        if (column == "Tps_chrono") return QString::number(ReadPastedTime(text, timeFormat).value_or(ChronoNone));
        CSqlField value = *base.GetTable("Resultat_Manche")->GetColumn(column);
        value->SetString(text);
        return value->GetSqlValue();
    }

    void Change(int run, const QString& code, const Values& values) // 0: the boat itself
    {
        KeyedRows rowsOfRun(run ? "Resultat_Manche" : "Resultat", base.GetIdEvenement(), values.keys());
        if (run) rowsOfRun = rowsOfRun.With("Code_manche", run);
        changes.try_emplace(run, rowsOfRun).first->second.Set(code, values.values());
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
    const std::vector<Target>& targets;
    const QString ofCompetition = " Where Code_evenement = " + QString::number(base.GetIdEvenement()),
                  timeFormat = GetRunTimeFormat(base);
    CSqlTable boats;    // as they are to be
    int registered = 0; // those that were before
    QHash<QString, int> rows;
    QHash<std::pair<QString, QString>, QString> spellings, usual; // by column and text, by type and age
    std::map<int, KeyedRows> changes;                             // by run
    QMap<QString, QString> crews;                                 // the new names of a boat
};

}

PasteOverlap FindOverlap(CBase& base, const CSqlTable& pasted, const CSqlTable& registered)
{
    const std::vector<Target> targets = TargetsOf(base, pasted, registered);
    const bool hasCategory = std::ranges::any_of(targets,
        [](const Target& target) { return target.column == "Code_categorie" || target.column == "Categorie"; });
    const bool hasBib = std::ranges::any_of(targets, [](const Target& target) { return target.column == "Dossard"; });
    const auto identity = [&](const QString& name, const QString& category) {
        return NameWords(name).join(' ') + (hasCategory ? '\n' + category.toCaseFolded() : QString());
    };
    PastedBoats preview(base, targets);
    const CSqlTable boats = preview.GetBoats();
    QSet<QString> known;
    QMap<QString, int> bibs; // these two by code
    QHash<QString, QString> names;
    for (int row = 0; row < boats.GetNbRows(); ++row) {
        const QString code = boats.GetCell(row, "Code_coureur"), name = boats.GetCell(row, "Bateau");
        known.insert(identity(name, boats.GetCell(row, "Code_categorie")));
        bibs[code] = boats.GetCellInt(row, "Dossard");
        names[code] = name.isEmpty() ? code : name;
    }

    PasteOverlap overlap;
    QStringList categories = ListKnownCategories(base);
    QSet<QString> listed;
    QSet<int> pastedBibs;
    std::map<int, QStringList> timed, wearers; // who gets a time, by run; who wears a bib
    for (int row = 0; row < pasted.GetNbRows(); ++row) {
        const auto cell = [&](const char* column) { return CellOf(pasted, row, targets, column); };
        const QString name = cell("Bateau"), bib = NumberText(cell("Dossard")), given = cell("Code_coureur");
        int none = 0;
        const bool isNew = given.isEmpty();
        const QString code = isNew ? QString("\n%1").arg(row) : PastedBoatCode(given, none);
        if (preview.IsNobody(code, pasted, row)) {
            overlap.unknown << given;
            continue;
        }
        const bool losesSomething = preview.Add(code, pasted, row);
        const QString category = preview.GetCategory(code), boat = isNew ? identity(name, category) : code;
        if (!name.isEmpty()) names[code] = name;
        else if (!names.contains(code)) names[code] = isNew ? QString("ligne %1").arg(row + 1) : code;
        if ((!isNew || !name.isEmpty()) && listed.contains(boat)) overlap.twice << names[code];
        listed.insert(boat);
        if (isNew && !name.isEmpty() && known.contains(boat)) overlap.boats << name;
        if (losesSomething) overlap.changed << names[code];
        if (category.isEmpty() && preview.IsNew(code)) overlap.uncategorised << names[code];
        if (name.isEmpty() && preview.IsNew(code)) overlap.unnamed << names[code];
        if (!category.isEmpty() && !categories.contains(category)) {
            overlap.categories << category;
            categories << category;
        }
        overlap.bibs += !bib.isEmpty() && bibs.value(code) > 0 && bibs[code] != LeadingInt(bib);
        if (hasBib) bibs[code] = LeadingInt(bib); // an empty cell takes it away
        if (!bib.isEmpty()) pastedBibs.insert(bibs[code]);
        for (const Target& target : targets)
            if (target.column == "Tps_chrono" && target.run && !isNew) timed[target.run] << code;
    }
    for (const auto& [code, bib] : bibs.asKeyValueRange())
        if (pastedBibs.contains(bib) && names[code] != unnamedBoat) wearers[bib] << names[code];
    overlap.sharedBibs = ListSharedBibs(wearers);
    for (const auto& [code, bib] : bibs.asKeyValueRange())
        if (bib > 0 && wearers[bib] == QStringList(names[code]))
            overlap.wearers.push_back({bib, code.startsWith('\n') ? QString() : code, names[code]});
    for (const auto& [run, codes] : timed) overlap.times += CountTimed(base, base.GetIdEvenement(), codes, run);
    return overlap;
}

QStringList PasteOverlap::ListQuestions() const
{
    QStringList questions;
    const auto ask = [&](qsizetype count, const char* about, const QStringList& which, const char* question) {
        if (count)
            questions << QString("%1 : %2.\n").arg(about).arg(count) + (QStringList(which) << question).join('\n');
    };
    const auto askOf = [&](const QStringList& which, const char* about, const char* question) {
        ask(which.size(), about, {NameSome(which)}, question);
    };
    const char* goOn = "Voulez-vous continuer ?";
    askOf(unknown,
        "Numéros qu'aucun bateau inscrit ne porte, et sans nom",
        "Ces lignes ne seront pas inscrites. Voulez-vous continuer ?");
    askOf(categories, "Catégories inconnues", "Leurs bateaux seront classés à part. Voulez-vous continuer ?");
    askOf(uncategorised, "Bateaux sans catégorie", "Ils n'auront pas d'heure de départ. Voulez-vous continuer ?");
    askOf(unnamed, "Bateaux sans nom", "Le titre des noms est « Bateau » ou « Nom ». Voulez-vous continuer ?");
    askOf(
        boats, "Bateaux déjà inscrits, sous le même nom et dans la même catégorie", "Les inscrire une seconde fois ?");
    askOf(twice, "Bateaux qui figurent plusieurs fois dans la liste", goOn);
    askOf(changed, "Bateaux déjà inscrits, que la liste changera", goOn);
    askOf(sharedBibs, "Dossards que plusieurs bateaux porteront", goOn);
    ask(bibs, "Dossards qui seront remplacés", {}, goOn);
    ask(times, "Temps qui seront remplacés", {}, goOn);
    return questions;
}

bool ImportPasted(CBase& base, const CSqlTable& pasted, const CSqlTable& registered, const GivenBibs::RanWith& ranWith)
{
    const std::vector<Target> targets = TargetsOf(base, pasted, registered);
    const auto import = [&] {
        PastedBoats boats(base, targets);
        int nextExternal = base.GetMaxExtNumber() + 1; // of those that no other station can add to any more
        for (int row = 0; row < pasted.GetNbRows(); ++row) {
            const QString code = PastedBoatCode(CellOf(pasted, row, targets, "Code_coureur"), nextExternal);
            if (!boats.IsNobody(code, pasted, row)) boats.Add(code, pasted, row);
        }
        return boats.Write();
    };
    const GivenBibs given(base, FindOverlap(base, pasted, registered).wearers);
    return given.Store(ranWith, [&] { return KeepStarts(base, import); });
}
