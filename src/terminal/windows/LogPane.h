#pragma once
#include "terminal/LogText.h"
#include <QPlainTextEdit>

/// The log on the screen. It follows its end unless the user has scrolled away, and drops its oldest lines when it is
/// full. Qt would take seconds to lay out a very long line, so such a line is shown in pieces; they are joined again
/// for whatever is copied, found or saved.
class LogPane : public QPlainTextEdit {
public:
    enum class Scope { All, Selection };
    enum class Pieces { Joined, Apart };

    LogPane();

    void Append(const LogText& text);
    LogText Text(Scope scope, Pieces pieces = Pieces::Joined) const;
    Scope ChosenScope() const { return textCursor().hasSelection() ? Scope::Selection : Scope::All; }

    void Copy();                     // all, when nothing is selected
    bool Find(const Search& search); // selects the next match after the selection

    int mostCharacters = 16'000'000;

protected:
    QMimeData* createMimeDataFromSelection() const override;

private:
    void Insert(const LogText& text);
    void DropOldest();
    void Select(int anchor, int position);
    LogText Between(int from, int to, Pieces pieces) const;
    int PositionOf(qsizetype index) const;
};
