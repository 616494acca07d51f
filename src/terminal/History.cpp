#include "terminal/History.h"

static constexpr int mostLines = 50;

static QString Key(qsizetype number) { return "cmd" + QString::number(number); }

void History::Load(const Profile& file)
{
    for (int number = 1;; ++number) {
        const QString line = file.Text("History", Key(number));
        if (line.isEmpty()) return;
        Add(line);
    }
}

void History::Save(Profile& file) const
{
    Profile::Entries entries;
    for (auto line = lines.rbegin(); line != lines.rend(); ++line) entries.append({Key(entries.size() + 1), *line});
    file.ReplaceSection("History", entries);
}

void History::Add(const QString& line)
{
    lines.removeOne(line);
    lines.prepend(line);
    if (lines.size() > mostLines) lines.removeLast();
}

std::optional<QString> History::Complete(const QString& prefix)
{
    found = 0;
    return Browse(prefix, Older);
}

std::optional<QString> History::Browse(const QString& prefix, Step step)
{
    for (qsizetype tries = lines.size(); tries > 0; --tries) {
        found = found < 0 ? 0 : (found + step + lines.size()) % lines.size();
        if (lines[found].startsWith(prefix)) return lines[found];
    }
    found = -1;
    return {};
}
