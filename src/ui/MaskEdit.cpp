#include "ui/MaskEdit.h"

QValidator::State OneLine::validate(QString& text, int&) const
{
    static const QRegularExpression breaks("[\\t\\r\\n]+");
    if (text.contains(breaks)) text = text.replace(breaks, " ").trimmed();
    return Acceptable;
}

QValidator::State Capitals::validate(QString& text, int& caret) const
{
    OneLine::validate(text, caret);
    text = text.toUpper();
    return Acceptable;
}

QValidator::State WholeNumber::validate(QString& text, int& caret) const
{
    OneLine::validate(text, caret);
    const auto isDigit = [](QChar typed) { return typed >= '0' && typed <= '9'; };
    return std::all_of(text.begin() + (withSign && text.startsWith('-')), text.end(), isDigit) ? Acceptable : Invalid;
}

CMaskEdit::CMaskEdit(QWidget* parent) : QLineEdit(parent)
{
    connect(this, &QLineEdit::cursorPositionChanged, this, [this] { tooLarge.clear(); });
    connect(this, &QLineEdit::textEdited, this, &CMaskEdit::TakePasted);
}

void CMaskEdit::SetMask(const QString& newMask, const QString& newLayout, const QString& initial, const QString& more)
{
    mask = newMask;
    layout = newLayout.size() == mask.size() ? newLayout : QString();
    extra = more;
    setMaxLength(mask.isEmpty() ? 32767 : int(mask.size()));
    setAttribute(Qt::WA_InputMethodEnabled, mask.isEmpty()); // so that every character comes as a key
    setInputMethodHints(TakesDigit(0) ? Qt::ImhPreferNumbers : Qt::ImhNone);
    if (!mask.isEmpty()) setText(initial.isNull() ? QString(layout).replace('_', ' ') : initial);
}

QString CMaskEdit::GetText() const
{
    QString read = text();
    if (std::none_of(read.begin(), read.end(), [](QChar shown) { return shown.isDigit(); })) return read;
    for (qsizetype at = 0; at < read.size(); ++at)
        if (read[at] == ' ' && TakesDigit(at)) read[at] = '0';
    return read;
}

// Behind the last place no key would be taken.
void CMaskEdit::mouseReleaseEvent(QMouseEvent* event)
{
    QLineEdit::mouseReleaseEvent(event);
    if (!mask.isEmpty() && !hasSelectedText() && cursorPosition() >= mask.size()) selectAll();
}

// The value is one word: typing starts at its first place, not in the group under the mouse.
void CMaskEdit::mouseDoubleClickEvent(QMouseEvent* event)
{
    QLineEdit::mouseDoubleClickEvent(event);
    if (!mask.isEmpty()) selectAll();
}

void CMaskEdit::keyPressEvent(QKeyEvent* event)
{
    const QString typed = event->text();
    if (mask.isEmpty() || isReadOnly()) QLineEdit::keyPressEvent(event);
    else if (event->key() == Qt::Key_Insert || event->key() == Qt::Key_Delete) event->accept();
    else if (event->key() == Qt::Key_Backspace) EraseBack();
    else if (event->matches(QKeySequence::Paste)) // as if it were typed: 1530 must not become 15 minutes
        for (const QChar pasted : QGuiApplication::clipboard()->text().trimmed()) Type(pasted);
    else if (!typed.isEmpty() && typed[0].isPrint()) Type(typed[0]);
    else QLineEdit::keyPressEvent(event);
}

// The same by the mouse, which has already replaced the text: "9:30" in place of "__h__:__" is an hour, and not 9 minutes.
void CMaskEdit::TakePasted(const QString& text)
{
    if (isTyping || layout.isEmpty() || text.isEmpty() || text.size() == mask.size()) return;
    setText(whenReplaced.isEmpty() ? QString(layout).replace('_', ' ') : whenReplaced);
    setCursorPosition(0);
    for (const QChar typed : text.trimmed()) Type(typed);
}

CMaskEdit::Answer CMaskEdit::Check(qsizetype at, QChar typed) const
{
    const auto require = [](bool fits) { return fits ? Answer::Taken : Answer::Wrong; };
    const auto upTo = [typed](int most) {
        const int digit = typed.digitValue();
        return digit < 0 ? Answer::Wrong : digit > most ? Answer::Refused : Answer::Taken;
    };
    if (at >= mask.size()) return Answer::Wrong;
    if (IsFixed(at)) return Answer::Refused;
    if (extra.contains(typed)) return Answer::Taken;
    const bool isSign = typed == '+' || typed == '-', isSpace = typed == ' ';
    switch (const char16_t rule = mask[at].unicode()) {
    case '?': return require(typed.isLetter() || isSpace);
    case 'L': return require(typed.isLetter());
    case 'A': return require(typed.isLetterOrNumber());
    case 'a': return require(typed.isLetterOrNumber() || isSpace);
    case '{': return require(typed.isDigit() || isSpace || isSign);
    case '[': return require(isSpace || isSign);
    case '}': return Answer::Taken;
    case '!': return typed.isDigit() ? Answer::Refused : require(isSpace);
    default:
        if (rule >= '0' && rule <= '9') return upTo(rule - '0');
        if (rule < '"' || rule > '+') return Answer::Wrong;
        return upTo(at > 0 && at <= text().size() && text()[at - 1] == mask[at - 1] ? rule - '"' : 9);
    }
}

bool CMaskEdit::TakesDigit(qsizetype at) const
{
    return Check(at, '0') == Answer::Taken && Check(at, ' ') != Answer::Taken && Check(at, 'a') != Answer::Taken;
}

void CMaskEdit::Overwrite(qsizetype at, QChar character)
{
    const QScopedValueRollback typing(isTyping, true);
    setSelection(int(at), 1);
    insert(character);
}

void CMaskEdit::Type(QChar typed)
{
    const int at = hasSelectedText() ? selectionStart() : cursorPosition();
    const Answer answer = Check(at, typed);
    const QString before = std::exchange(tooLarge, answer == Answer::Refused && typed.isDigit() ? typed : QString());
    const bool beginsHour = typed.isDigit() && QStringView(layout).mid(at, 3) == u"__h"; // 93000 is half past nine
    if (answer == Answer::Refused && !beginsHour) return;
    if (answer == Answer::Wrong && !IsSeparator(typed)) return QApplication::beep();
    if (!whenReplaced.isEmpty() && selectedText() == text()) setText(whenReplaced);
    setCursorPosition(at);
    if (answer == Answer::Taken) Put(typed);
    else CloseGroup(answer == Answer::Refused ? QString(typed) : before);
}

void CMaskEdit::Put(QChar character)
{
    Overwrite(cursorPosition(), character);
    while (IsFixed(cursorPosition())) Overwrite(cursorPosition(), layout[cursorPosition()]);
}

bool CMaskEdit::IsSeparator(QChar typed) const
{
    return !layout.isEmpty() && (QStringLiteral(":hH").contains(typed) || (typed != '_' && layout.contains(typed)));
}

// The digits before the caret move to the end of their group, behind zeros.
void CMaskEdit::CloseGroup(const QString& lastDigit)
{
    const int at = cursorPosition();
    int first = at, end = at;
    while (first > 0 && TakesDigit(first - 1)) --first;
    while (TakesDigit(end)) ++end;
    const QString digits = text().mid(first, at - first) + lastDigit;
    if (digits.isEmpty() && first > 0) return; // the group before was full, and has closed by itself
    if (digits.size() >= end - first && !lastDigit.isEmpty()) return QApplication::beep(); // no other place for it
    setCursorPosition(first);
    for (const QChar digit : digits.rightJustified(end - first, '0'))
        if (Check(cursorPosition(), digit) == Answer::Taken) Put(digit);
}

void CMaskEdit::EraseBack()
{
    int at = cursorPosition() - 1;
    while (at >= 0 && IsFixed(at)) --at;
    if (hasSelectedText() || at < 0) return QApplication::beep();
    Overwrite(at, ' ');
    setCursorPosition(at);
}

CChronoEdit::CChronoEdit(QWidget* parent) : QLineEdit(parent) { setMaxLength(16); }

int CChronoEdit::Value() const { return text() == FormatChrono(value, format) ? value : ParseChrono(text(), format); }

void CChronoEdit::SetValue(int time)
{
    value = time;
    setText(FormatChrono(value, format));
}

void CChronoEdit::focusOutEvent(QFocusEvent* event)
{
    QLineEdit::focusOutEvent(event);
    if (event->reason() != Qt::PopupFocusReason) SetValue(Value()); // after its own menu the typing goes on
}
