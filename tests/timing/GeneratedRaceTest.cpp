// Races of random impulses, corrections and mishaps, against a reckoning that knows only the stored rows.
#include "Notices.h"
#include "timing/Timing.h"

using enum Channel;

namespace {

constexpr int nbBoats = 25;

// The database's own: every net time from Resultat_Chrono.
const char* reckoning =
    "Select * From (Select r.Code_coureur, Case "
    "When a.Heure = -500 And Not (Coalesce(d.Heure, 0) > 0 And d.Seq > a.Seq) Then -500 " // it did not start again
    "When d.Heure = -600 Then -600 "
    "When d.Heure > 0 And a.Heure > d.Heure Then a.Heure - d.Heure - (a.Heure - d.Heure) % 10 Else 0 End As Net From "
    "Resultat r "
    "Left Join Resultat_Chrono d On d.Origine = 'D' And d.Dossard = Cast(r.Dossard As Char) "
    "Left Join Resultat_Chrono a On a.Origine = 'A' And a.Dossard = Cast(r.Dossard As Char)) t "
    "Where Net != 0 Order By Length(Code_coureur), Code_coureur";

/// Answers how many impulses of the device it made.
int Play(Timing& race, Random& random)
{
    const auto any = [&](int count) { return random.Next() % count; };
    const auto anySeq = [&](Channel channel) {
        const CSqlTable& table = race->GetSequences(channel);
        return table.GetCellInt(any(table.GetNbRows() + 1), "Seq");
    };
    int nbImpulses = 0;
    std::optional<Transaction> longOperation;
    for (int step = 0, time = ten; step < 150; ++step, time += 1500 + any(20000)) {
        const Channel channel = any(2) ? Start : Finish;
        switch (any(14)) {
        case 0: race->EditBib(channel, anySeq(channel), QString::number(1 + any(nbBoats))); break;
        case 1: race->CancelLastBib(channel); break;
        case 2: race->Duplicate(channel, anySeq(channel)); break;
        case 3: channel == Start ? race->MarkAbsent() : race->MarkAbandon(); break;
        case 4: race->SetEditing(any(2)); break;
        case 5: race->SetBibText(channel, QString::number(1 + any(nbBoats))); break;
        case 6:
            if (longOperation || any(3)) longOperation.reset();
            else longOperation.emplace(race.driver);
            break;
        default: race.Record(channel == Start ? 'H' : 'F', time), ++nbImpulses;
        }
    }
    longOperation.reset();
    race->Close();
    return nbImpulses;
}

void Check(Timing& race, quint32 seed)
{
    SCOPED_TRACE(seed);
    Random random(seed);
    race.Open();
    const int nbImpulses = Play(race, random);
    EXPECT_EQ(race.answers, QString(nbImpulses, '+'));
    EXPECT_EQ(race.driver.SelectInt("Select Count(*) From Resultat_Chrono Where Provenance = ' '"), nbImpulses);
    EXPECT_EQ(race.Times(), race.Query(reckoning));
    EXPECT_GT(race.Times().count(','), 3);
    for (const auto& [channel, origin] : {std::pair(Start, "D"), {Finish, "A"}})
        EXPECT_EQ(race.Shown(channel), race.Rows(origin));

    const auto state = [&] {
        return race.Times() +
               race.Query("Select Seq, Origine, Heure, Provenance, Dossard From Resultat_Chrono Order By Seq");
    };
    const QString before = state();
    race.driver.Execute("Delete From Resultat_Chrono; Delete From Resultat_Manche");
    race.Open();
    race->ImportSequences(race.BackupPath());
    EXPECT_EQ(state(), before) << "rebuilt from the backup file";
}

}

TEST(GeneratedRace, KeepsEveryImpulseAndAgreesWithTheDatabasesReckoning)
{
    for (quint32 seed = 1; seed <= 6; ++seed) {
        Timing race(nbBoats);
        Check(race, seed);
    }
}

TEST(MySqlGeneratedRace, AsOnAServer)
{
    Timing race(nbBoats, CSqlDriver::MySql);
    Check(race, 7);
}
