#pragma once
#include "timing/race/LongDistanceRules.h"
#include "timing/race/SlalomRules.h"
#include "timing/Timing.h"

struct RaceShape {
    const char* activity = "SLA";
    int nbGates = 5, nbBoats = 1;
    bool isGateByGate = true;
    CSqlDriver::Code engine = CSqlDriver::Sqlite;
};

/// The database of a race of two runs, whose boats are "B1" to "B12"; the odd ones are "K1H", the others "C1D".
class RaceBase : public Timing {
public:
    explicit RaceBase(const RaceShape& shape = {}) : Timing(12, shape.engine, shape.activity)
    {
        driver.Execute(
            QString("Update Epreuve Set Nombre_de_penalite = %1, Nombre_de_bateau = %2, Format_precision = '[P10]%s.%")
                .arg(shape.nbGates)
                .arg(shape.nbBoats) +
            "2f'");
        driver.Execute(QString("Update Evenement Set Type_penalite = %1").arg(int(shape.isGateByGate)));
        base.SelectEvenement(1);
    }

    QString Stored(int bib, const QString& columns = "Penalite", int run = 1) // blanks are dots
    {
        const QString query = "Select %1 From Resultat_Manche Where Code_coureur = 'B%2' And Code_manche = %3";
        const QString values = Query(query.arg(columns).arg(bib).arg(run));
        return columns == "Penalite" ? QString(values).replace(' ', '.') : values;
    }
};

/// A desk with its rules, and what they tell.
template <class Rules> struct Station {
    explicit Station(const CBase& base, Clock clock = SystemClock) : desk(base, std::move(clock))
    {
        QObject::connect(&desk, &RaceDesk::FrameToSend, [this](const CInfoTrameTCPIP& frame) {
            frames << QString("%1 %2 %3 %4").arg(frame.code).arg(frame.bib).arg(frame.time).arg(frame.extra);
        });
        QObject::connect(&desk, &RaceDesk::LineLogged, [this](const QString& text, LogKind kind) {
            (kind == LogKind::Error ? errors : lines) << text;
        });
        QObject::connect(&desk, &RaceDesk::Failed, [this](const QString& text) { failures << text; });
    }

    void Record(char code, int bib, int time, int extra = -1) { rules.OnTimingFrame({bib, -1, code, time, extra}); }
    void Frame(char code, int bib, int time, int extra = 0, int run = 1)
    {
        rules.OnNetworkFrame({1, bib, run, code, time, extra});
    }
    int Get(int bib, const char* column) const { return desk.GetInt(desk.FindRow(bib), column); }
    QString TakeFrames() { return std::exchange(frames, {}).join(", "); }

    QStringList frames, lines, errors, failures;
    RaceDesk desk;
    Rules rules{desk};
};
