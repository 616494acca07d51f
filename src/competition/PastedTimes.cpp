#include "competition/PastedTimes.h"
#include "data/Base.h"
#include "data/values/Chrono.h"
#include "data/values/StatusText.h"
#include "results/BoardTimeFormat.h"
#include <algorithm>
#include <QRegularExpression>

DoubtfulTimes FindDoubtfulTimes(const CBase& base, int run, const QStringList& texts)
{
    static const QRegularExpression decimals("[.,]\\d");
    const QString format = GetRunTimeFormat(base), activity = base.GetCodeActivite();
    const QString best = "Select Min(Tps_chrono) From Resultat_Manche Where Tps_chrono > 0 And Code_evenement = %1 And "
                         "Code_manche = %2";
    const int stored = base.driver.SelectInt(best.arg(base.GetIdEvenement()).arg(run));
    std::vector<int> times, sorted;
    for (const QString& text : texts) times.push_back(ReadPastedTime(text, format).value_or(ChronoNone));
    std::ranges::copy_if(times, std::back_inserter(sorted), [](int time) { return time > 0; });
    std::ranges::sort(sorted);
    const auto bestOfOthers = [&](int time) {
        return sorted.size() < 2 ? stored : time == sorted[0] ? sorted[1] : sorted[0];
    };

    const double middle = sorted.empty() ? 0 : sorted[sorted.size() / 2];

    DoubtfulTimes doubtful;
    for (size_t row = 0; row < times.size(); ++row) {
        const QString& text = texts[qsizetype(row)];
        const int time = times[row];
        const bool isTypedOtherwise = text.contains(decimals) && ReadTypedTime(text, format) != time;
        if (isTypedOtherwise || !IsLikelyTime(time, text, activity, stored) ||
            !IsLikelyTime(time, text, activity, bestOfOthers(time)))
            doubtful.emplace(qRound(std::max(time / middle, middle / time)),
                QString("Ligne %1 : « %2 », soit %3").arg(QString::number(row + 1), text, InUnits(time)));
    }
    return doubtful;
}
