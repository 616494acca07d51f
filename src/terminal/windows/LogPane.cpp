#include "terminal/windows/LogPane.h"
#include <QtWidgets>

static constexpr int pieceLength = 1000;
static constexpr int shownLength = 200'000, partLength = 30'000;
static constexpr int leastLineSize = 8; // a line costs memory however short it is
static constexpr int continuation = 1;  // the user state of a block that goes on with the line above it

LogPane::LogPane()
{
    setReadOnly(true);
    setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
    setUndoRedoEnabled(false);
    setTabChangesFocus(true);
    setAccessibleName("Log");
    connect(verticalScrollBar(), &QScrollBar::valueChanged, this, &LogPane::OnScrolled, Qt::QueuedConnection);
}

void LogPane::Clear()
{
    shelf.clear();
    shelfSize = 0;
    clear();
}

// ---- Growing

void LogPane::Append(const LogText& text)
{
    QScrollBar &down = *verticalScrollBar(), &across = *horizontalScrollBar();
    QTextCursor end(document());
    end.movePosition(QTextCursor::End);
    const bool follows = Follows();
    const bool isEndVisible = follows && viewport()->rect().contains(cursorRect(end).center());
    const int left = across.value(), anchor = textCursor().anchor(), caret = textCursor().position();
    const QTextCursor top(firstVisibleBlock());
    const int linesIntoTop = down.value() - top.block().firstLineNumber();
    const bool touchesEnd = std::max(anchor, caret) == end.position();

    Insert(end, text);
    if (touchesEnd) Select(anchor, caret); // else the new text would carry them along
    if (follows) Shelve(std::min(End() - shownLength, anchor == caret ? End() : std::min(anchor, caret)));
    DropOldest();

    // The top of an empty last line was carried along too, but then the log follows anyway.
    down.setValue(follows ? down.maximum() : top.block().firstLineNumber() + linesIntoTop);
    across.setValue(left);
    if (!isEndVisible) return;
    const int x = left + cursorRect(end).right(), margin = 8;
    across.setValue(x + margin - viewport()->width());
}

bool LogPane::Follows() const { return verticalScrollBar()->value() == verticalScrollBar()->maximum(); }

// A scroll bar that appears takes room too.
void LogPane::resizeEvent(QResizeEvent* event)
{
    const bool follows = Follows();
    QPlainTextEdit::resizeEvent(event);
    if (follows) verticalScrollBar()->setValue(verticalScrollBar()->maximum());
}

void LogPane::Insert(QTextCursor& at, const LogText& text)
{
    int length = at.positionInBlock();
    at.beginEditBlock();
    for (const LogRun& run : text) {
        QTextCharFormat format;
        format.setForeground(QColor(QRgb(run.colour)));
        qsizetype from = 0;
        for (qsizetype i = 0; i < run.text.size(); ++i) {
            length = run.text[i] == '\n' ? 0 : length + 1;
            if (length <= pieceLength) continue;
            at.insertText(run.text.mid(from, i - from) + '\n', format);
            at.block().setUserState(continuation);
            from = i;
            length = 1;
        }
        at.insertText(run.text.mid(from), format);
    }
    at.endEditBlock();
}

// ---- Older text

static int SizeOf(int characters, int lines) { return std::max(characters, leastLineSize * lines); }

void LogPane::Shelve(int before)
{
    QTextBlock first = document()->begin();
    while (first.position() + partLength <= before) {
        const QTextBlock next = document()->findBlock(first.position() + partLength);
        shelf.push_back({Between(first.position(), next.position(), Pieces::Joined),
            SizeOf(next.position() - first.position(), next.blockNumber() - first.blockNumber())});
        shelfSize += shelf.back().size;
        first = next;
    }
    RemoveUpTo(first.position());
}

qsizetype LogPane::Unshelve()
{
    const Part part = shelf.back();
    shelf.pop_back();
    shelfSize -= part.size;

    QTextCursor start(document());
    Insert(start, part.text);
    if (!start.atBlockStart()) {
        start.insertBlock();
        start.block().setUserState(continuation);
    }
    verticalScrollBar()->setValue(start.block().firstLineNumber());
    return PlainText(part.text).size();
}

void LogPane::OnScrolled()
{
    if (verticalScrollBar()->value() == 0 && !shelf.empty()) Unshelve();
}

void LogPane::DropOldest()
{
    const auto isOverfull = [this] { return shelfSize + SizeOf(End(), blockCount() - 1) > mostCharacters; };
    for (; isOverfull() && !shelf.empty(); shelf.pop_front()) shelfSize -= shelf.front().size;
    // Qt copies all its text after a removal, so a large part goes at once.
    while (isOverfull()) RemoveUpTo(document()->findBlockByNumber(blockCount() / 16 + 1).position());
}

void LogPane::RemoveUpTo(int position)
{
    QTextCursor oldest(document());
    oldest.setPosition(position, QTextCursor::KeepAnchor);
    oldest.removeSelectedText();
}

// ---- Reading

LogText LogPane::Text(Scope scope, Pieces pieces) const
{
    if (scope == Scope::Selection) return Between(textCursor().selectionStart(), textCursor().selectionEnd(), pieces);
    LogText text;
    for (const Part& part : shelf) {
        for (const LogRun& run : part.text) AddRun(text, run.text, run.colour);
        if (pieces == Pieces::Apart && !text.back().text.endsWith('\n')) text.back().text += '\n';
    }
    for (const LogRun& run : Between(0, End(), pieces)) AddRun(text, run.text, run.colour);
    return text;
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
    return End();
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
    const QString all = PlainText(Text(Scope::All));
    const auto indexOf = [&](int position) {
        return all.size() - PlainText(Between(position, End(), Pieces::Joined)).size();
    };
    const int start = textCursor().selectionEnd();
    const qsizetype found = search.FindIn(all, start == 0 ? 0 : indexOf(start));
    if (found < 0) return false;
    qsizetype shelved = indexOf(0);
    while (shelved > found) shelved -= Unshelve();
    Select(PositionOf(found - shelved), PositionOf(found - shelved + search.text.size()));
    return true;
}

void LogPane::SelectAll()
{
    while (!shelf.empty()) Unshelve();
    selectAll();
}

void LogPane::keyPressEvent(QKeyEvent* event)
{
    if (event->matches(QKeySequence::SelectAll)) SelectAll();
    else QPlainTextEdit::keyPressEvent(event);
}

void LogPane::Copy() { QApplication::clipboard()->setText(PlainText(Text(ChosenScope()))); }

QMimeData* LogPane::createMimeDataFromSelection() const
{
    auto data = std::make_unique<QMimeData>();
    data->setText(PlainText(Text(Scope::Selection)));
    return data.release();
}
