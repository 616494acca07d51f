#include "timing/run/Judgements.h"
#include "Notices.h"
#include "timing/Race.h"

namespace {

/// What one computer knows of boat 1, whose first start was at ten.
class Judgement : public RaceBase {
public:
    Judgement() { words.Load(1); }

    using Event = std::function<void(Judgements&, QString&)>;
    Event Judged(int minutes, int position, int penalty)
    {
        return [=, this](Judgements& judgements, QString& text) {
            judgements.Learn(text, {1, position, words.Before(-minutes * 60000), penalty});
        };
    }
    Event StartsAgain(int minutes)
    {
        return [=, this](Judgements& judgements, QString& text) {
            judgements.StartAgain(text, 1, ten, words.Before(-minutes * 60000));
        };
    }
    QString Learn(const std::vector<const Event*>& events)
    {
        driver.Execute("Delete From Resultat_Manche_Dit");
        QString text(nbGates, ' ');
        for (const Event* event : events) {
            Judgements judgements(words, {1});
            (*event)(judgements, text);
            EXPECT_TRUE(judgements.Store());
        }
        return text.replace(' ', '.');
    }

    static constexpr int nbGates = 3;
    LastWords words{driver, 1, [this] { return now; }};
};

}

TEST(Judgements, GiveTheSamePenaltiesInWhateverOrderTheyAreLearnt)
{
    Judgement race;
    const std::vector<Judgement::Event> events{race.Judged(1, 0, 50),
        race.Judged(2, 0, 0), // by somebody who saw the 50
        race.Judged(1, 1, 50),
        race.Judged(2, 1, LateFrame::Presumed), // by somebody who did not
        race.Judged(4, 2, 2),
        race.StartsAgain(3)};
    for (const auto& [count, penalties] : {std::pair(5, "052"), {6, "..2"}}) {
        std::vector<const Judgement::Event*> order;
        for (int i = 0; i < count; ++i) order.push_back(&events[size_t(i)]);
        do EXPECT_EQ(race.Learn(order), penalties);
        while (std::ranges::next_permutation(order).found && !testing::Test::HasFailure());
    }
}

TEST(Judgements, AStartThatWasAnotherBoatsGivesWayToTheRealOne)
{
    Judgement race;
    const auto judged = race.Judged(1, 0, 50), filled = race.Judged(3, 1, LateFrame::Presumed),
               since = race.Judged(6, 2, 2), seems = race.StartsAgain(2), starts = race.StartsAgain(5);
    const Judgement::Event doesNot = [](Judgements& judgements, QString& text) {
        judgements.TakeStartBack(text, 1, ten);
    };
    EXPECT_EQ(race.Learn({&judged, &seems, &filled}), ".0.");
    EXPECT_EQ(race.Learn({&judged, &seems, &filled, &starts, &since}), "..2");
    EXPECT_EQ(race.Learn({&judged, &seems, &filled, &starts, &since, &doesNot}), "502");
}

TEST(Judgements, AZeroThatWaitedIsNotTakenForALaterOneOfSomebodyElse)
{
    Judgement race;
    const auto judged = race.Judged(-2, 0, 50), filled = race.Judged(0, 0, LateFrame::Presumed);
    const Judgement::Event corrected = [&](Judgements& judgements, QString& text) {
        judgements.Judge(text, {1, 0, race.words.Before(60000), LateFrame::Presumed});
    };
    EXPECT_EQ(race.Learn({&judged, &filled, &corrected}), "0..");
}
