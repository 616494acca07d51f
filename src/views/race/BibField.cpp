#include "views/race/BibField.h"
#include "ui/Keys.h"

BibField::BibField()
{
    QFont large = font();
    large.setPixelSize(26);
    large.setBold(true);
    setFont(large);
    setFixedWidth(130);
    setPlaceholderText("Dossard"); // which Qt hides under the cursor of a centred text
    setAccessibleName("Dossard");
    setInputMethodHints(Qt::ImhPreferNumbers);
}

void BibField::Open()
{
    Take();
    dropsNext = false;
    setFocus();
}

QString BibField::Take()
{
    const QString typed = text();
    clear();
    return typed;
}

static constexpr int shortestTime = 4; // digits: fewer are a bib

// Behind a refused one it is the right one, for totals are even, though a 5 may stand for 50. And a time is longer.
bool BibField::IsBibAgain(const QString& typed) const
{
    const int bib = typed.toInt();
    return typed.size() < shortestTime && ((bib > 10 && bib % 2 == 1) || awaitsTime(bib));
}

void BibField::Enter()
{
    const QString typed = Take();
    if (typed.isEmpty()) return;
    const bool isDropped = std::exchange(dropsNext, false) && !IsBibAgain(typed);
    Q_EMIT isDropped ? Dropped(typed) : Entered(typed);
}

void BibField::keyPressEvent(QKeyEvent* event)
{
    if (IsStar(*event)) {
        if (!text().isEmpty()) Q_EMIT Dropped(text());
        return Open();
    }
    if (event->key() == Qt::Key_Escape) dropsNext = false;
    if (event->key() == Qt::Key_Escape && !text().isEmpty()) clear();
    else if (event->key() == Qt::Key_Up || event->key() == Qt::Key_Down) Q_EMIT Left();
    else if (IsEnter(*event)) Enter();
    else QLineEdit::keyPressEvent(event);
}

// Behind a bib Tab is Enter. Behind a time it leads nowhere: marks may follow.
bool BibField::focusNextPrevChild(bool)
{
    if (text().size() < shortestTime) Enter();
    return true;
}

// Not under a menu or a dialog, behind which it is typed on.
void BibField::focusOutEvent(QFocusEvent* event)
{
    QLineEdit::focusOutEvent(event);
    const bool isClick = event->reason() == Qt::MouseFocusReason;
    if (isClick) Q_EMIT LeftByClick();
    if (isClick || event->reason() == Qt::OtherFocusReason) clear();
}
