#pragma once
#include "Fixture.h"
#include "results/SqlTableChrono.h"
#include <random>

/// A timed race with all that a real one has: officials, start times, long names, crews, accents, ties and every status.
/// The boats wear the bibs from 101 on.
class FullRace : public Database {
public:
    struct Shape {
        QString activity = "SLA";
        int runs = 2, gates = 25, boats = 120;
        bool bestRunCounts = false;
        int seconds = 95; // of a good run
    };
    struct Boat {
        int bib;
        QString category;
        QStringList crew;
        std::vector<int> times; // of its runs with their penalties, or a status
    };

    explicit FullRace(const Shape& shape, CSqlDriver::Code engine = CSqlDriver::Sqlite) : Database(engine), shape(shape)
    {
        Transaction transaction(driver);
        AddEvent();
        for (int i = 0; i < shape.boats; ++i) AddEntry(i);
        transaction.Commit();
        base.ReloadCatalogue();
        base.SelectEvenement(1);
        base.InitCurrentEvent();
    }

    CSqlTableChrono Load()
    {
        CSqlTableChrono slalom;
        CSqlTableChronoLD other;
        CSqlTableChrono& results = shape.activity == "SLA" ? slalom : other;
        results.LoadEveryBoat(base);
        return results;
    }

    const Shape shape;
    std::vector<Boat> boats;

private:
    static constexpr struct {
        const char *code, *label;
        int upToPercent, members;
    } categories[] = {{"C1HS", "Canoë homme senior", 12, 1},
        {"C2HS", "Canoë biplace homme senior", 22, 2},
        {"K1DS", "Kayak dame senior", 40, 1},
        {"K1HS", "Kayak homme senior", 97, 1},
        {"K1PAT", "Patrouille kayak", 100, 3}};

    void AddEvent()
    {
        AddCompetition(shape.activity, shape.runs, shape.gates);
        driver.Execute("Update Evenement Set Nom = 'Sélectif national des gorges de l''Ardèche', Date_debut = "
                       "'2024-05-26', Code_niveau = 'REG', Code_type_competition = 'N3', "
                       "Type_penalite = 1, Remarque = 'Débit : 12 m³/s. Réclamations reçues jusqu''à 17h30.'");
        driver.Execute(
            QString("Update Epreuve Set Format_precision = '[P10]%s.%2f', Nombre_de_bateau = 1, Calcul_Total = ") +
            (shape.bestRunCounts ? "'M'" : "'S'"));
        driver.Execute("Update Epreuve_Manche Set Heure_depart = 21600000 + 10800000 * Code_manche, "
                       "Duree_inter_depart = 45000");
        driver.Execute("Insert Into Type (Code_activite, Code_niveau, Code_type, Methode_calcul, X, Y, Z, W, TB, T, V) "
                       "Values ('" +
                       shape.activity + "', 'REG', 'N3', 1, 5, 2, 400, 100, 'O', 1, 10)");
        driver.Execute("Update Liste_Bateaux_Validite Set Date_validite = '2024-05-01'");
        driver.Execute("Replace Into Pagaie Values ('PAGR', 'Pagaie rouge', 5)");
        for (int run = 1; run <= shape.runs; ++run)
            for (int before = 0; const auto& category : categories) {
                const int start = 3'600'000 * (6 + 3 * run) + 45'000 * (before * shape.boats / 100 + before / 5);
                before = category.upToPercent;
                Insert("Epreuve_Manche_Categorie",
                    {{"Id", 1},
                        {"Code_manche", run},
                        {"Code_critere", category.code},
                        {"Heure_depart", start},
                        {"Duree_inter_depart", 45'000}});
            }
        int number = 0;
        for (const auto& [function, name] : {std::pair{"ORGA", "Canoë-kayak club de Vallon"},
                 {"TRACEUR", "MÜLLER Anaïs, ROCHE Théo"},
                 {"JUGEA", "LEFÈVRE Hélène"}})
            Insert("Evenement_Intervenant",
                {{"Code_evenement", 1}, {"Numero", ++number}, {"Code_fonction", function}, {"Identite", name}});
    }

    void AddEntry(int index)
    {
        static const QStringList clubs{"CK Vallon",
            "Eaux vives de l'Isère",
            "Les Pagayeurs du Léman",
            "Amicale laïque de canoë-kayak de Saint-Rémy-lès-Chevreuse",
            "Torrent Club"};
        const auto& category = *std::ranges::find_if(
            categories, [&](const auto& kind) { return index * 100 < kind.upToPercent * shape.boats; });
        Boat& boat = boats.emplace_back(Boat{101 + index, category.code, {}, {}});
        const QString code = "B" + QString::number(boat.bib);
        for (int member = 1; member <= category.members; ++member) boat.crew << AddMember(code, member);
        Insert("Resultat",
            {{"Code_evenement", 1},
                {"Code_coureur", code},
                {"Dossard", boat.bib},
                {"Bateau", boat.crew.join(" / ")},
                {"Code_categorie", category.code},
                {"Categorie", category.label},
                {"Code_embarcation", boat.category.left(3)},
                {"Code_age", "SEN"},
                {"Sexe", boat.category.contains('D') ? "D" : "H"},
                {"Club", clubs[index % clubs.size()]},
                {"Comite_reg", index % 2 ? "Bretagne" : "Auvergne-Rhône-Alpes"},
                {"Point", 20.5 + index * 37 % 400}});
        for (int run = 1; run <= shape.runs; ++run) boat.times.push_back(AddTime(code, index, run));
    }

    QString AddMember(const QString& code, int member)
    {
        static const QStringList names{
            "MARTIN", "LE GOFF", "N'GUYEN", "BŒUF", "ÉTIENNE", "[ROUX]", "DE LA TOUR D'AUVERGNE-LAURAGUAIS"};
        static const QStringList firstNames{"Zoé", "Jean-Baptiste", "Maël", "François", "Léa"};
        const int licence = ++people;
        const QString name = names[licence % names.size()], firstName = firstNames[licence % firstNames.size()];
        Insert("Liste_Coureur",
            {{"Matric", licence},
                {"Origine", "2024"},
                {"Etat", "Validée"},
                {"Pagaie_EVI", "PAGR"},
                {"Etat_certificat_CK", "OUI"}});
        Insert("Resultat_Equipe",
            {{"Code_evenement", 1},
                {"Code_coureur", code},
                {"Numero", member},
                {"Matric", licence},
                {"Nom", name},
                {"Prenom", firstName},
                {"Naissance", "1999/03/21"}});
        return name + " " + firstName;
    }

    // Each tenth boat paddles as the one before it.
    int AddTime(const QString& code, int index, int run)
    {
        static constexpr int statuses[] = {ChronoAbandon, ChronoAbsent, ChronoCapsized, ChronoDisqualified};
        if (index % 9 == 4 && (run == 1 || index % 2)) {
            AddRun(code, run, {{"Tps_chrono", statuses[index / 9 % 4]}});
            return statuses[index / 9 % 4];
        }
        std::mt19937 chance(unsigned(10 * (index - (index % 10 == 1)) + run));
        const int raw = shape.seconds * 1000 + int(chance() % unsigned(shape.seconds * 40)) * 10;
        QString gates;
        while (gates.size() < shape.gates) gates += chance() % 12 ? '0' : chance() % 8 ? '2' : '5';
        AddRun(code, run, {{"Tps_chrono", raw}, {"Penalite", gates}});
        for (int split = 1; split <= 2 && shape.gates == 0; ++split)
            Insert("Resultat_Inter",
                {{"Code_evenement", 1},
                    {"Code_coureur", code},
                    {"Code_manche", run},
                    {"Code_inter", split},
                    {"Tps_chrono", raw / 30 * 10 * split}});
        return raw + 1000 * int(2 * gates.count('2') + 50 * gates.count('5'));
    }

    int people = 0;
};
