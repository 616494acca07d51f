// Somebody types the judges' slips without looking up, and one key in 60 is left out, pressed twice, or another one beside
// it. No gate changes but those of that slip, unless its bib was mistyped; and of the gates that another judge hands in,
// none at all. RACES=500 SEED=7000 types those of that many races from that seed on.
#include "timing/DrawnRace.h"
#include "timing/windows/RaceWindow.h"

namespace {

class SlipTypist : public DrawnRace {
public:
    explicit SlipTypist(quint32 seed) : DrawnRace(seed)
    {
        for (int bib = 13; bib <= nbBoats; ++bib) race.AddBoat(QString("B%1").arg(bib), bib);
        race.Open();
    }

    void TypeHalves()
    {
        const int border = 6 + Any(7);
        const bool isReversed = OneIn(2);
        for (const bool isFirst : {!isReversed, isReversed}) {
            const int first = isFirst ? 1 : border + 1, last = isFirst ? border : nbGates;
            race.Type(QString("p%1\n%2\n").arg(first).arg(last));
            TypePile(first, last, '\n');
        }
    }

    void TypePile(int first, int last, QChar end)
    {
        std::vector<int> bibs;
        for (int bib = 1; bib <= nbBoats; ++bib) bibs.insert(bibs.begin() + Any(bib), bib);
        for (int former = 0; const int bib : bibs) {
            QString marks;
            for (int gate = first; gate <= last; ++gate) marks += "000000025"[Any(9)];
            const QStringList before = GetPenalties();
            const QString name = QString("%1\n").arg(bib), typedName = Mistype(name), typed = Mistype(marks + end);
            story << QString(typedName + typed).replace('\n', ' ');
            race.Type(typedName + typed);
            const QStringList after = GetPenalties();
            for (int other = 1; other <= nbBoats; ++other) {
                QString allowed = before[other - 1];
                const bool isOwn = other == bib || other == former || typedName != name; // that one may lack its end
                if (isOwn)
                    allowed.replace(first - 1, last - first + 1, after[other - 1].mid(first - 1, last - first + 1));
                EXPECT_EQ(after[other - 1], allowed) << "boat " << other << "\n" << Story().toStdString();
            }
            former = bib;
        }
    }

    static constexpr int nbGates = 18, nbBoats = 30;

private:
    QString Mistype(const QString& keys)
    {
        static const std::map<QChar, QString> beside{{'0', "12."},
            {'1', "024"},
            {'2', "0135"},
            {'3', "26.\n"},
            {'4', "157"},
            {'5', "2468"},
            {'6', "359+"},
            {'7', "48/"},
            {'8', "579*"},
            {'9', "68+-"},
            {'\n', "3.+"},
            {'*', "/-89"}};
        QString typed;
        for (const QChar key : keys) {
            const int fault = OneIn(60) ? Any(3) : -1;
            if (fault == 0) continue;
            const QString& others = beside.at(key);
            typed += fault == 2 ? others[Any(int(others.size()))] : key;
            if (fault == 1) typed += key;
        }
        return typed;
    }

    QStringList GetPenalties() const
    {
        QStringList penalties;
        for (int bib = 1; bib <= nbBoats; ++bib) penalties << race.GetFrame()->desk.GetPenalties(bib);
        return penalties;
    }

    RaceWindow race{{.nbGates = nbGates}};
};

}

TEST(RandomSlips, ChangeNoGateOfAnotherJudge)
{
    PlaySeeds(4, [](quint32 seed) { SlipTypist(seed).TypeHalves(); });
}

TEST(RandomSlips, ChangeNoOtherBoat)
{
    PlaySeeds(4, [](quint32 seed) { SlipTypist(seed).TypePile(1, SlipTypist::nbGates, '*'); });
}
