#include "timing/run/LastWords.h"
#include "core/Number.h"
#include "timing/impulses/NetTime.h"

static constexpr const char* table = "Resultat_Manche_Dit";

// ---- Stored

static QString OfBoats(const std::vector<int>& bibs)
{
    QStringList numbers;
    for (int bib : bibs) numbers << QString::number(bib);
    return "Dossard In (" + numbers.join(", ") + ")";
}

QString LastWords::OfRun() const
{
    return QString(" From %1 Where Code_evenement = %2 And Code_manche = %3").arg(table).arg(competition).arg(run);
}

LastWords::Words LastWords::ReadWhere(const QString& condition) const
{
    enum { Bib, Subject, Day, Hour, Value };
    const auto stored = driver.SelectTable("Select Dossard, Sujet, Jour, Heure, Valeur" + OfRun() + " And " +
                                           condition + " Order By Dossard, Sujet, Jour, Heure");
    if (!stored) return {};
    std::vector<Word> read;
    for (int row = 0; row < stored->GetNbRows(); ++row)
        read.push_back({stored->GetCellInt(row, Bib),
            stored->GetCellInt(row, Subject),
            stored->GetCellInt(row, Day) * qint64(millisecondsPerDay) + stored->GetCellInt(row, Hour),
            stored->GetCellInt(row, Value)});
    return read;
}

LastWords::Words LastWords::ReadNoted(const QString& condition) const
{
    return ReadWhere(QString("(Sujet = %1 Or Sujet <= %2 Or Dossard = 0)").arg(Time).arg(Measured) + condition);
}

void LastWords::Load(int number)
{
    run = number;
    words.clear();
    FollowClock();
    Follow();
}

static qint64 ToHour(const QDateTime& time)
{
    return time.date().toJulianDay() * millisecondsPerDay + time.time().msecsSinceStartOfDay();
}

bool LastWords::FollowClock()
{
    QDateTime common;
    if (!driver.GetEngine().ReadClock(common)) return false;
    if (common.isValid()) ahead = ToHour(common) - ToHour(clock());
    return true;
}

bool LastWords::Follow(const std::vector<int>& bibs)
{
    const auto read = ReadNoted(bibs.empty() ? "" : " And (Dossard = 0 Or " + OfBoats(bibs) + ")");
    if (read) Note(*read);
    return read.has_value();
}

LastWords::Words LastWords::Read(const std::vector<int>& bibs) const
{
    return bibs.empty() ? Words(std::in_place) : ReadWhere(OfBoats(bibs));
}

LastWords::Words LastWords::ReadJudged() const
{
    Words judged = ReadWhere(QString("Dossard > 0 And (Sujet >= 0 Or Sujet = %1)").arg(Start));
    if (judged) std::erase_if(*judged, [this](const Word& word) { return word.hour <= GetClear() + onItsWay; });
    return judged;
}

LastWords::Words LastWords::ReadTimes() const
{
    const Words read = ReadWhere(QString("Dossard > 0 And Sujet = %1").arg(Time));
    if (!read) return {};
    std::map<int, Word> last; // by bib
    for (const Word& word : *read)
        if (word.hour > GetClear()) last[word.bib] = word;
    Words times(std::in_place);
    for (const auto& [bib, word] : last) times->push_back(word);
    return times;
}

LastWords::Word LastWords::ReadLast(int bib, int subject) const
{
    const Words read = ReadWhere(QString("Dossard = %1 And Sujet = %2").arg(bib).arg(subject));
    return read && !read->empty() ? read->back() : Word{bib, subject, 0};
}

// One whose hour was wrong comes before the stored one, and would not be read.
bool LastWords::ForgetLater(const std::vector<Word>& all) const
{
    return std::ranges::all_of(all, [this](const Word& word) {
        const bool isLast = words.contains({word.bib, word.subject}) && word.hour < Get(word.bib, word.subject);
        return !isLast || driver.Execute("Delete" + OfRun() +
                                         QString(" And Dossard = %1 And Sujet = %2").arg(word.bib).arg(word.subject));
    });
}

bool LastWords::Store(const std::vector<Word>& all) const
{
    if (!ForgetLater(all)) return false;
    constexpr size_t together = 10'000; // a server takes as long for one, and each boat has some twenty gates
    QStringList rows;
    for (size_t i = 0; i < all.size(); ++i) {
        const auto& [bib, subject, hour, value] = all[i];
        rows << QString("(%1, %2, %3, %4, %5, %6, %7)")
                    .arg(competition)
                    .arg(run)
                    .arg(bib)
                    .arg(subject)
                    .arg(hour / millisecondsPerDay)
                    .arg(hour % millisecondsPerDay)
                    .arg(value);
        const bool isFull = rows.size() == together || i + 1 == all.size();
        if (isFull &&
            !driver.Execute(
                QString("Replace Into %1 (Code_evenement, Code_manche, Dossard, Sujet, Jour, Heure, Valeur) Values ")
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

qint64 LastWords::Now() const { return ToHour(clock()) + ahead; }

int LastWords::GetAge(qint64 hour) const { return Saturated(std::max(Now() - hour, qint64(1))); }

std::vector<LastWords::Word> LastWords::GetAll(const std::set<int>& subjects) const
{
    std::vector<Word> all;
    for (const auto& [key, word] : words)
        if (word.bib > 0 && subjects.contains(word.subject)) all.push_back(word);
    return all;
}

LastWords::Word LastWords::Find(int bib, int subject) const
{
    const auto found = words.find({bib, subject});
    return found == words.end() ? Word{bib, subject, 0} : found->second;
}

LastWords::Word LastWords::GetMeasured(int bib) const
{
    Word measured = Find(bib, Measured);
    if (measured.hour < std::max({GetClear(), Get(bib, Gone), Get(bib, Began)})) measured.value = 0;
    return measured;
}

bool LastWords::IsNews(const Word& word) const
{
    const Word known = Find(word.bib, word.subject);
    const bool isSame = word.value == known.value && word.hour <= known.hour + onItsWay;
    return !isSame && word.hour >= known.hour && word.hour > GetClear() + onItsWay;
}

bool LastWords::WasSaidBefore(int bib, int subject, qint64 hour) const
{
    const qint64 said = Get(bib, subject);
    return said > 0 && said < hour;
}
