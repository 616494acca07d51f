#include "Bench.h"
#include "Fixture.h"
#include "timing/freestyle/Judging.h"

// A note reads the whole competition twice: it must still be stored before the next one is typed.
void Measure()
{
    constexpr int nbBoats = 100;
    Database database;
    CBase& base = database.base;
    database.AddCompetition("FRE");
    Transaction filling(database.driver);
    for (int bib = 1; bib <= nbBoats; ++bib) database.AddBoat(QString::number(bib), bib, bib % 2 ? "K1H" : "K1D");
    Require(filling.Commit(), "the boats");
    JudgingSettings settings;
    settings.rules = ProposeRules(base, settings);
    std::erase_if(settings.rules, [](const LevelRule& rule) { return rule.level > 2 && rule.level != firstLevel; });
    Require(SaveJudgingSettings(base, settings), "the settings");

    Judging judging(base);
    for (int note = 0; note < nbBoats * 6; ++note)
        Require(judging.SetNote(QString::number(note / 6 + 1), note % 2 + 1, note % 3 + 1, note % 19), "the notes");
    int note = 0;
    Compare(
        "a freestyle note, 100 boats",
        [&] { judging.SetNote("1", 1, 1, ++note); },
        [&] { database.driver.Execute("Update Resultat_Notation Set Note = Note + 1 Where Code_coureur = '2'"); });
}
