#pragma once
#include "data/tables/SqlTable.h"

/// An INI file in memory: "[section]" and "key=value", names without regard to case. It is written back line by line as it
/// was read, comments and unknown lines included, and at the latest when the document goes. A value may span lines:
///
///     Cols={
///     A;B;
///     }
class CIniDocument {
public:
    CIniDocument() = default;
    explicit CIniDocument(const QString& fileName) { Open(fileName); }
    CIniDocument(const CIniDocument&) = delete;
    CIniDocument& operator=(const CIniDocument&) = delete;
    virtual ~CIniDocument() { Save(); }

    bool Open(const QString& name); // false without such a file: the document is empty and can be saved as it
    bool LoadFile();                // again, without the changes since
    const QString& GetFileName() const { return fileName; }
    bool Save(bool force = false); // false when nothing was written
    bool IsModified() const { return modified; }

    QString GetString(const QString& section, const QString& key, const QString& missing = {}) const;
    int GetInt(const QString& section, const QString& key, int missing = 0) const;
    QStringList GetSubString(const QString& section, const QString& key, QChar separator, bool trim = false) const;
    bool HasSection(const QString& section) const { return Find(section) >= 0; }
    bool HasKey(const QString& section, const QString& key) const { return FindKey(section, key); }
    QStringList GetKeys(const QString& section) const; // in upper case, like the sections
    QStringList GetKeyValuePairs(const QString& section) const;
    QStringList GetSections() const;

    bool SetString(
        const QString& section, const QString& key, const QString& value); // false: no such name can be written
    bool SetInt(const QString& section, const QString& key, int value, const QString& format = "%-d");
    bool DeleteKey(const QString& section, const QString& key); // from the file; it can be read until the next load
    bool DeleteSection(const QString& section);                 // but for its comments

protected:
    void SaveAs(const QString& name) { fileName = name; } // from now on
    bool forgetsDeletedKeys = false;

private:
    struct Line {
        QString text;
        QString key = {}, value = {}; // without key: a header, a comment or what nobody knows
        bool deleted = false;
    };
    struct Section {
        QString name;
        std::vector<Line> lines;
    };
    bool IsKey(const Line& line) const { return !line.key.isEmpty() && !(line.deleted && forgetsDeletedKeys); }
    int Find(const QString& section) const; // the last of that name; -1: none
    const Line* FindKey(const QString& section, const QString& key) const;
    Line* FindKey(const QString& section, const QString& key)
    {
        return const_cast<Line*>(std::as_const(*this).FindKey(section, key));
    }

    QString fileName;
    std::vector<Section> sections{1}; // the first has no name: what stands before any header
    bool modified = false;
    bool isUtf8 = false;
    QString lineEnd = "\n";
};

/// A table as the value of a key: "{", a line feed, the cells, each with its separator, "}". Read back, its columns are
/// texts named Col0, Col1 ...
QString TableToText(const CSqlTable& table, QChar rowSeparator, QChar columnSeparator);
std::unique_ptr<CSqlTable> TextToTable(const QString& text, QChar rowSeparator, QChar columnSeparator, bool trim);
void SetTableCell(CSqlTable& table, int row, int column, const QString& text); // makes the rows and columns it needs
