#include "data/documents/IniDocument.h"
#include "core/Folders.h"
#include "core/Number.h"
#include "core/Text.h"
#include "core/Text1252.h"
#include <algorithm>
#include <QFile>

static QString Name(const QString& text) { return text.trimmed().toUpper(); }

static bool IsHeader(const QString& line) { return line.size() > 2 && line.startsWith('[') && line.endsWith(']'); }

static bool OpensBlock(const QString& line)
{
    return !line.startsWith(';') && line.mid(line.indexOf('=')).startsWith("={") && !line.endsWith('}');
}

// The line that closes the block which begins at `first`, or `first` itself when there is none.
static qsizetype EndOfBlock(const QStringList& lines, qsizetype first)
{
    if (!OpensBlock(lines[first])) return first;
    for (qsizetype i = first + 1; i < lines.size() && !OpensBlock(lines[i]); ++i)
        if (lines[i].startsWith('}')) return i;
    return first;
}

bool CIniDocument::Open(const QString& name)
{
    Save();
    fileName = name;
    return LoadFile();
}

bool CIniDocument::LoadFile()
{
    sections.assign(1, {});
    modified = false;
    QFile file(fileName);
    if (fileName.isEmpty() || !file.open(QIODevice::ReadOnly)) return false;
    const QByteArray bytes = file.readAll();
    QString text = From1252(bytes);
    isUtf8 = To1252(text) != bytes;
    lineEnd = text.contains("\r\n") ? "\r\n" : "\n";

    QStringList lines = text.remove('\r').split('\n');
    if (lines.last().isEmpty()) lines.removeLast();
    for (QString& line : lines) line = line.trimmed();
    for (qsizetype i = 0; i < lines.size(); ++i) {
        const qsizetype end = EndOfBlock(lines, i);
        Line line{lines.mid(i, end - i + 1).join('\n')};
        i = end;
        if (IsHeader(line.text)) sections.push_back({Name(line.text.mid(1, line.text.size() - 2)), {}});
        else if (const qsizetype equals = line.text.indexOf('='); equals > 0 && !line.text.startsWith(';')) {
            if (sections.size() == 1) continue; // a key without section is nobody's
            line.key = Name(line.text.left(equals));
            line.value = line.text.mid(equals + 1);
        }
        sections.back().lines.push_back(line);
    }
    return true;
}

bool CIniDocument::Save(bool force)
{
    if (fileName.isEmpty() || (!modified && !force)) return false;
    QString text;
    for (const Section& section : sections)
        for (const Line& line : section.lines)
            if (!line.deleted) text += QString(line.text).replace("\n", lineEnd) + lineEnd;
    if (!SaveFile(fileName, isUtf8 ? text.toUtf8() : To1252OrUtf8(text))) return false;
    modified = false;
    return true;
}

// ---- Reading

int CIniDocument::Find(const QString& section) const
{
    const QString name = Name(section);
    for (size_t i = sections.size(); i-- > 1;)
        if (!name.isEmpty() && sections[i].name == name) return int(i);
    return -1;
}

const CIniDocument::Line* CIniDocument::FindKey(const QString& section, const QString& key) const
{
    const int at = Find(section);
    const QString name = Name(key);
    if (at < 0 || name.isEmpty()) return nullptr;
    const auto& lines = sections[size_t(at)].lines;
    const auto line = std::ranges::find_if(lines, [&](const Line& l) { return l.key == name && IsKey(l); });
    return line == lines.end() ? nullptr : &*line;
}

QString CIniDocument::GetString(const QString& section, const QString& key, const QString& missing) const
{
    const Line* line = FindKey(section, key);
    return line ? line->value : missing;
}

int CIniDocument::GetInt(const QString& section, const QString& key, int missing) const
{
    const QString value = GetString(section, key);
    return value.isEmpty() ? missing : LeadingInt(value);
}

QStringList CIniDocument::GetSubString(const QString& section, const QString& key, QChar separator, bool trim) const
{
    return SplitToArray(GetString(section, key), separator, trim);
}

QStringList CIniDocument::GetKeys(const QString& section) const
{
    QStringList keys;
    if (const int at = Find(section); at >= 0)
        for (const Line& line : sections[size_t(at)].lines)
            if (IsKey(line)) keys << line.key;
    return keys;
}

QStringList CIniDocument::GetKeyValuePairs(const QString& section) const
{
    QStringList pairs;
    if (const int at = Find(section); at >= 0)
        for (const Line& line : sections[size_t(at)].lines)
            if (IsKey(line)) pairs << line.key + "=" + line.value;
    return pairs;
}

QStringList CIniDocument::GetSections() const
{
    QStringList names;
    for (const Section& section : sections)
        if (!section.name.isEmpty()) names << section.name;
    return names;
}

// ---- Writing

// A value of several lines can only be read back as a block.
static QString Writable(QString value)
{
    value.remove('\r');
    const bool isBlock = value.startsWith("{\n") && value.endsWith('}');
    return isBlock ? value : value.replace('\n', ' ');
}

bool CIniDocument::SetString(const QString& section, const QString& key, const QString& text)
{
    const QString name = Name(section), keyName = Name(key), value = Writable(text);
    if (name.isEmpty() || name.contains('\n') || keyName.isEmpty() || keyName.contains('\n') || keyName.contains('=') ||
        QStringView(u";[}").contains(keyName[0]))
        return false;
    const Line line{keyName + "=" + value, keyName, value};
    if (Line* known = FindKey(section, key)) {
        if (known->value == value && !known->deleted) return true;
        *known = line;
        return modified = true;
    }
    int at = Find(section);
    if (at < 0) {
        at = int(sections.size());
        sections.push_back({name, {{"[" + name + "]"}}});
    }
    sections[size_t(at)].lines.push_back(line);
    return modified = true;
}

bool CIniDocument::SetInt(const QString& section, const QString& key, int value, const QString& format)
{
    return SetString(section, key, FormatNumber(format, qint64(value)));
}

bool CIniDocument::DeleteKey(const QString& section, const QString& key)
{
    if (Line* line = FindKey(section, key)) line->deleted = modified = true;
    return true;
}

bool CIniDocument::DeleteSection(const QString& section)
{
    const int at = Find(section);
    if (at < 0) return true;
    Section& found = sections[size_t(at)];
    found.name.clear();
    std::erase_if(found.lines, [](const Line& line) { return !line.text.isEmpty() && !line.text.startsWith(';'); });
    return modified = true;
}

// ---- Tables as values

QString TableToText(const CSqlTable& table, QChar rowSeparator, QChar columnSeparator)
{
    QString text = "{\n";
    for (int row = 0; row < table.GetNbRows(); ++row) {
        for (int column = 0; column < table.GetNbColumns(); ++column) {
            const QString cell = table.GetCell(row, column);
            text += QString(cell).replace(rowSeparator, ' ').replace(columnSeparator, ' ') + columnSeparator;
        }
        text += rowSeparator;
    }
    return text + "}";
}

std::unique_ptr<CSqlTable> TextToTable(const QString& text, QChar rowSeparator, QChar columnSeparator, bool trim)
{
    auto table = std::make_unique<CSqlTable>();
    QString item;
    int row = 0, column = 0;
    for (QChar c : text.size() < 4 ? QString() : text.mid(2, text.size() - 3)) {
        if (c != rowSeparator && c != columnSeparator) {
            item += c;
            continue;
        }
        if (trim) item = item.trimmed();
        if (c == columnSeparator || !item.isEmpty()) SetTableCell(*table, row, column++, item);
        item.clear();
        if (c == rowSeparator) {
            ++row;
            column = 0;
        }
    }
    return table;
}

void SetTableCell(CSqlTable& table, int row, int column, const QString& text)
{
    while (table.GetNbColumns() <= column) table.AddColumn({CSqlText(), "Col" + QString::number(table.GetNbColumns())});
    while (table.GetNbRows() <= row) table.AddRow();
    table.SetCellString(row, column, text);
}
