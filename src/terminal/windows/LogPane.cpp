#include "terminal/windows/LogPane.h"
#include <QtWidgets>

static constexpr int pieceLength = 1000;
static constexpr int mostLines = 2'000'000; // each costs as much memory as a hundred characters
static constexpr int continuation = 1;      // the user state of a block that goes on with the line above it

LogPane::LogPane()
{
    setReadOnly(true);
    setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
    setUndoRedoEnabled(false);
    setTabChangesFocus(true);
    setAccessibleName("Log");
}

// ---- Growing

void LogPane::Append(const LogText& text)
{
    QScrollBar &down = *verticalScrollBar(), &across = *horizontalScrollBar();
    QTextCursor end(document());
    end.movePosition(QTextCursor::End);
    const bool follows = down.value() == down.maximum();
    const bool isEndVisible = follows && viewport()->rect().contains(cursorRect(end).center());
    const int left = across.value(), anchor = textCursor().anchor(), caret = textCursor().position();
    const QTextCursor top(firstVisibleBlock());
    const int linesIntoTop = down.value() - top.block().firstLineNumber();
    const bool touchesEnd = std::max(anchor, caret) == end.position();

    Insert(text);
    if (touchesEnd) Select(anchor, caret); // else the new text would carry them along
    DropOldest();

    // The top of an empty last line was carried along too, but then the log follows anyway.
    down.setValue(follows ? down.maximum() : top.block().firstLineNumber() + linesIntoTop);
    across.setValue(left);
    if (!isEndVisible) return;
    const int x = left + cursorRect(end).right(), margin = 8;
    across.setValue(x + margin - viewport()->width());
}

void LogPane::Insert(const LogText& text)
{
    QTextCursor end(document());
    end.movePosition(QTextCursor::End);
    int length = end.block().length() - 1;
    end.beginEditBlock();
    for (const LogRun& run : text) {
        QTextCharFormat format;
        format.setForeground(QColor(QRgb(run.colour)));
        for (qsizetype from = 0, at = 0; at <= run.text.size(); ++at) {
            if (at == run.text.size()) end.insertText(run.text.mid(from), format);
            else if (run.text[at] == '\n') length = 0;
            else if (++length > pieceLength) {
                end.insertText(run.text.mid(from, at - from) + '\n', format);
                end.block().setUserState(continuation);
                from = at;
                length = 1;
            }
        }
    }
    end.endEditBlock();
}

void LogPane::DropOldest()
{
    const QTextDocument& log = *document();
    int kept = 0;
    if (const int excess = log.characterCount() - 1 - mostCharacters; excess > 0)
        kept = log.findBlock(excess - 1).blockNumber() + 1;
    kept = std::min(std::max(kept, log.blockCount() - mostLines), log.blockCount() - 1);
    QTextCursor oldest(document());
    oldest.setPosition(log.findBlockByNumber(kept).position(), QTextCursor::KeepAnchor);
    oldest.removeSelectedText();
}

// ---- Reading

LogText LogPane::Text(Scope scope, Pieces pieces) const
{
    if (scope == Scope::All) return Between(0, document()->characterCount() - 1, pieces);
    return Between(textCursor().selectionStart(), textCursor().selectionEnd(), pieces);
}

LogText LogPane::Between(int from, int to, Pieces pieces) const
{
    LogText text;
    auto colour = LogRun::Info;
    for (QTextBlock block = document()->findBlock(from); block.isValid() && block.position() <= to;
         block = block.next()) {
        if (block.position() > from && (pieces == Pieces::Apart || block.userState() != continuation))
            AddRun(text, "\n", colour);
        for (auto part = block.begin(); !part.atEnd(); ++part) {
            const QTextFragment fragment = part.fragment();
            const int start = fragment.position();
            colour = LogRun::Colour(fragment.charFormat().foreground().color().rgb() & RGB_MASK);
            AddRun(text, fragment.text().left(std::max(to - start, 0)).mid(std::max(from - start, 0)), colour);
        }
    }
    return text;
}

// Where a character of the joined text stands in the document.
int LogPane::PositionOf(qsizetype index) const
{
    for (QTextBlock block = document()->begin(); block.isValid(); block = block.next()) {
        const int length = block.length() - (block.next().userState() == continuation ? 1 : 0);
        if (index < length) return block.position() + int(index);
        index -= length;
    }
    return document()->characterCount() - 1;
}

void LogPane::Select(int anchor, int position)
{
    QTextCursor selection(document());
    selection.setPosition(anchor);
    selection.setPosition(position, QTextCursor::KeepAnchor);
    setTextCursor(selection);
}

bool LogPane::Find(const Search& search)
{
    const qsizetype from = PlainText(Between(0, textCursor().selectionEnd(), Pieces::Joined)).size();
    const qsizetype found = search.FindIn(PlainText(Text(Scope::All)), from);
    if (found >= 0) Select(PositionOf(found), PositionOf(found + search.text.size()));
    return found >= 0;
}

void LogPane::Copy() { QApplication::clipboard()->setText(PlainText(Text(ChosenScope()))); }

QMimeData* LogPane::createMimeDataFromSelection() const
{
    auto data = std::make_unique<QMimeData>();
    data->setText(PlainText(Text(Scope::Selection)));
    return data.release();
}
