#pragma once
#include "terminal/LogText.h"
#include <deque>
#include <QPlainTextEdit>

/// The log on the screen. It follows its end unless the user has scrolled away, and drops its oldest lines when it is
/// full. Qt would take seconds for a very long line or a very long text. So such a line is shown in pieces, and older
/// text lies on a shelf until the user scrolls up to it; whatever is copied, found or saved is whole again.
class LogPane : public QPlainTextEdit {
public:
    enum class Scope { All, Selection };
    enum class Pieces { Joined, Apart };

    LogPane();

    void Append(const LogText& text);
    void Clear();
    LogText Text(Scope scope, Pieces pieces = Pieces::Joined) const;
    Scope ChosenScope() const { return textCursor().hasSelection() ? Scope::Selection : Scope::All; }

    void SelectAll();
    void Copy();                     // all, when nothing is selected
    bool Find(const Search& search); // selects the next match after the selection

    int mostCharacters = 16'000'000;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    QMimeData* createMimeDataFromSelection() const override;

private:
    struct Part {
        LogText text;
        int size; // what it counts towards mostCharacters
    };

    static void Insert(QTextCursor& at, const LogText& text);
    bool Follows() const;
    void Shelve(int before);
    qsizetype Unshelve(); // the newest part; answers its length
    void OnScrolled();
    void DropOldest();
    void RemoveUpTo(int position);
    int End() const { return document()->characterCount() - 1; }
    void Select(int anchor, int position);
    LogText Between(int from, int to, Pieces pieces) const;
    int PositionOf(qsizetype index) const;

    std::deque<Part> shelf; // the oldest first
    int shelfSize = 0;
};
