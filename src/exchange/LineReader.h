#pragma once
#include <optional>
#include <QStringList>

/// The lines of an exchange file: sections that begin with a line "[name]" and hold either one value a line, in a fixed
/// order, or rows of fields that end with ";". Lines are trimmed; those that begin with "#" are comments, except in a backup.
///
///     while (lines.ReadHeader())
///         while (lines.ReadRow()) Use(lines.Section(), lines.Fields());
class LineReader {
public:
    void SetText(const QString& text, bool withComments = true); // with either line end

    bool ReadHeader(); // the next line that is not empty; false at the end, or when it is no header
    bool ReadValue();  // any line, empty ones too; false at the end
    bool ReadLine();   // the same within the section: false before the next header as well
    bool ReadRow();    // the next line of the section that is not empty

    bool AtEnd() const;                                                      // only empty lines and comments are left
    bool IsCut() const { return at == text.size() && !text.endsWith('\n'); } // the line is the last and has no end
    bool EndsInRow() const { return !text.endsWith('\n') && !text.endsWith(';'); }
    int CountLines() const; // what ReadLine would still give
    const QString& Line() const { return line; }
    const QString& Section() const { return section; }
    int Number() const { return number; } // of the line, from 1; comments and empty lines count
    QStringList Fields() const;           // "a;;b;" has three; a line longer than any boat has none

    static std::optional<QString> HeaderName(QStringView line); // of "[name]"

private:
    bool Next(bool skipEmpty, bool stopAtHeader);

    QString text, line, section;
    qsizetype at = 0;
    int number = 0;
    bool hasComments = true;
};
