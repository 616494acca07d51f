#include "timing/run/LastWords.h"
#include "core/Number.h"
#include "devices/link/InfoTrameTCPIP.h"
#include "results/Penalties.h"
#include "timing/impulses/NetTime.h"

static constexpr const char* table = "Resultat_Manche_Parole";

// ---- Stored

QString LastWords::OfRun() const
{
    return QString(" From %1 Where Code_evenement = %2 And Code_manche = %3").arg(table).arg(competition).arg(run);
}

void LastWords::Load(int number)
{
    run = number;
    words.clear();
    enum { Bib, Subject, Day, Hour, Replaced };
    const auto stored = driver.SelectTable("Select Dossard, Sujet, Jour, Heure, Tps_chrono" + OfRun());
    for (int row = 0; stored && row < stored->GetNbRows(); ++row)
        Note({{stored->GetCellInt(row, Bib),
            stored->GetCellInt(row, Subject),
            stored->GetCellInt(row, Day) * qint64(millisecondsPerDay) + stored->GetCellInt(row, Hour),
            stored->GetCellInt(row, Replaced)}});
}

bool LastWords::Store(const std::vector<Word>& all) const
{
    constexpr size_t together = 1000; // a server takes as long for one, and each boat has some twenty gates
    QStringList rows;
    for (size_t i = 0; i < all.size(); ++i) {
        const auto& [bib, subject, hour, replaced] = all[i];
        rows << QString("(%1, %2, %3, %4, %5, %6, %7)")
                    .arg(competition)
                    .arg(run)
                    .arg(bib)
                    .arg(subject)
                    .arg(hour / millisecondsPerDay)
                    .arg(hour % millisecondsPerDay)
                    .arg(replaced);
        const bool isFull = rows.size() == together || i + 1 == all.size();
        if (isFull &&
            !driver.Execute(
                QString(
                    "Replace Into %1 (Code_evenement, Code_manche, Dossard, Sujet, Jour, Heure, Tps_chrono) Values ")
                    .arg(table) +
                std::exchange(rows, {}).join(", ")))
            return false;
    }
    return true;
}

bool LastWords::StoreClear() const { return driver.Execute("Delete" + OfRun()) && Store({{0, Start, Now()}}); }

// ---- Known

void LastWords::Note(const std::vector<Word>& all)
{
    for (const Word& word : all) words[{word.bib, word.subject}] = word;
}

qint64 LastWords::Now() const
{
    const QDateTime now = clock();
    return now.date().toJulianDay() * millisecondsPerDay + now.time().msecsSinceStartOfDay();
}

int LastWords::GetAge(qint64 hour) const { return Saturated(std::max(Now() - hour, qint64(1))); }

std::vector<LastWords::Word> LastWords::GetAll() const
{
    std::vector<Word> all;
    for (const auto& [key, word] : words) all.push_back(word);
    return all;
}

LastWords::Word LastWords::Find(int bib, int subject) const
{
    const auto found = words.find({bib, subject});
    return found == words.end() ? Word{bib, subject, 0} : found->second;
}

bool LastWords::IsNews(int bib, int subject, qint64 hour) const
{
    const qint64 start = subject == Time ? 0 : Find(bib, Start).hour;
    return hour > std::max({Find(bib, subject).hour, start, Find(0, Start).hour}) + onItsWay;
}

bool LastWords::WasSaidBefore(int bib, int subject, qint64 hour) const
{
    const qint64 said = Find(bib, subject).hour;
    return said > 0 && said < hour;
}

// ---- Of gates

static int PenaltyAt(const QString& penalties, int position)
{
    return position >= 0 && position < penalties.size() ? PenaltyOf(penalties[position]).value_or(-1) : -1;
}

LastWords::Word LastWords::Judge(const Word& gate, const QString& before, qint64 start) const
{
    const int known = PenaltyAt(before, gate.subject);
    const Word last = Find(gate.bib, gate.subject);
    const bool isOfThisStart = last.hour > std::max(start, GetBeginning(gate.bib));
    return {gate.bib, gate.subject, gate.hour, known > 0 ? known : isOfThisStart ? last.replaced : 0};
}

int LastWords::GetPenalty(const Word& gate, const QString& penalties)
{
    const int seconds = PenaltyAt(penalties, gate.subject);
    return seconds == 0 && gate.replaced == 0 ? LateFrame::Presumed : seconds;
}

bool LastWords::IsPenaltyNews(const Word& gate, int told, const QString& penalties) const
{
    const int known = PenaltyAt(penalties, gate.subject);
    if (told == LateFrame::Presumed && known >= 0) return false;
    const bool givesWay = known == 0 && told >= 0 && Find(gate.bib, gate.subject).replaced == 0;
    return givesWay ? gate.hour > GetBeginning(gate.bib) + onItsWay : IsNews(gate.bib, gate.subject, gate.hour);
}

std::function<bool(qsizetype)> LastWords::JudgedSince(int bib, qint64 hour) const
{
    return [=, this](qsizetype gate) { return Find(bib, int(gate)).hour >= hour; };
}
