#include "exchange/LineReader.h"
#include "core/Text.h"

void LineReader::SetText(const QString& newText, bool withComments)
{
    *this = {};
    text = newText;
    hasComments = withComments;
}

std::optional<QString> LineReader::HeaderName(QStringView line)
{
    const qsizetype end = line.indexOf(u']');
    if (!line.startsWith(u'[') || end < 0) return {};
    return line.mid(1, end - 1).toString();
}

bool LineReader::Next(bool skipEmpty, bool stopAtHeader)
{
    line.clear();
    while (at < text.size()) {
        const qsizetype end = text.indexOf('\n', at);
        const QStringView found = QStringView(text).mid(at, end < 0 ? -1 : end - at).trimmed();
        if (stopAtHeader && HeaderName(found)) return false;
        at = end < 0 ? text.size() : end + 1;
        ++number;
        if ((hasComments && found.startsWith(u'#')) || (skipEmpty && found.isEmpty())) continue;
        line = found.toString();
        return true;
    }
    return false;
}

bool LineReader::ReadHeader()
{
    const auto name = Next(true, false) ? HeaderName(line) : std::nullopt;
    section = name.value_or(QString());
    return name.has_value();
}

bool LineReader::ReadValue() { return Next(false, false); }
bool LineReader::ReadLine() { return Next(false, true); }
bool LineReader::ReadRow() { return Next(true, true); }

bool LineReader::AtEnd() const { return !LineReader(*this).Next(true, false); }

int LineReader::CountLines() const
{
    LineReader ahead = *this;
    int count = 0;
    while (ahead.ReadLine()) ++count;
    return count;
}

QStringList LineReader::Fields() const { return line.size() > 100000 ? QStringList() : SplitToArray(line, ';'); }
