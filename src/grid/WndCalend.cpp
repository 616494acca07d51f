#include "grid/WndCalend.h"
#include "data/values/Date.h"

constexpr int margin = 10, cellHeight = 20, leastWidth = 24;
constexpr int weeks = 6, firstWeek = 2; // below the title and the names of the days

CWndCalend::CWndCalend(QWidget* parent) : QWidget(parent), previous(this), next(this)
{
    const std::tuple<QToolButton&, Qt::ArrowType, const char*, int> buttons[] = {
        {previous, Qt::LeftArrow, "Mois précédent", -1}, {next, Qt::RightArrow, "Mois suivant", 1}};
    for (const auto& [button, arrow, name, step] : buttons) {
        button.setArrowType(arrow);
        button.setAccessibleName(name);
        button.setAutoRepeat(true);
        button.setFocusPolicy(Qt::NoFocus);
        connect(&button, &QToolButton::clicked, this, [this, step = step] { ChangeMonth(step); });
    }
}

QSize CWndCalend::sizeHint() const
{
    return {2 * margin + 7 * leastWidth + 2, (firstWeek + weeks) * cellHeight + margin + 2};
}

void CWndCalend::SetDay(int number)
{
    day = number;
    const DateTime date = DayNumberToDate(day);
    first = day - (date.day - 1);
    first -= first % 7;
    update();
}

void CWndCalend::Select(int number)
{
    day = number;
    update();
    Q_EMIT DayChanged(day);
}

void CWndCalend::ChangeMonth(int step)
{
    DateTime date = DayNumberToDate(day);
    date.month += step;
    if (date.month < 1 || date.month > 12) {
        date.year += step;
        date.month = step < 0 ? 12 : 1;
    }
    if (date.year < 1900) return;
    SetDay(DateToDayNumber(date.year, date.month, std::min(date.day, GetDaysInMonth(date.year, date.month))));
    Q_EMIT DayChanged(day);
}

bool CWndCalend::OnKey(int key)
{
    const int column = (day - first) % 7, row = (day - first) / 7;
    const auto go = [this](bool possible, int days) {
        if (possible) Select(day + days);
        return true;
    };
    switch (key) {
    case Qt::Key_PageUp: return ChangeMonth(-1), true;
    case Qt::Key_PageDown: return ChangeMonth(1), true;
    case Qt::Key_Left: return go(column > 0, -1);
    case Qt::Key_Right: return go(column < 6, 1);
    case Qt::Key_Up: return go(row > 0, -7);
    case Qt::Key_Down: return go(row < weeks - 1, 7);
    default: return false;
    }
}

QRect CWndCalend::CellAt(int row, int column) const
{
    const int cellWidth = (width() - 2 * margin - 2) / 7;
    return {margin + 2 + column * cellWidth, row * cellHeight + 2, cellWidth, cellHeight};
}

void CWndCalend::mousePressEvent(QMouseEvent* event)
{
    for (int i = 0; i < 7 * weeks; ++i)
        if (CellAt(firstWeek + i / 7, i % 7).contains(event->position().toPoint())) {
            Select(first + i);
            Q_EMIT Picked();
            return;
        }
}

void CWndCalend::resizeEvent(QResizeEvent*)
{
    previous.setGeometry(2, 2, 16, 16);
    next.setGeometry(width() - 18, 2, 16, 16);
}

void CWndCalend::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    const DateTime month = DayNumberToDate(first + 24);
    const auto colour = [this](QPalette::ColorRole role) { return palette().color(role); };
    const QRect title(0, 0, width(), cellHeight);
    painter.fillRect(rect(), colour(QPalette::Base));
    painter.fillRect(title, colour(QPalette::Highlight));
    painter.setPen(colour(QPalette::HighlightedText));
    painter.drawText(title, Qt::AlignCenter, FormatDate(month, "%aM %4Y"));

    painter.setPen(colour(QPalette::Highlight));
    const char* const names[] = {"Lu.", "Ma.", "Me.", "Je.", "Ve.", "Sa.", "Di."};
    for (int column = 0; column < 7; ++column) painter.drawText(CellAt(1, column), Qt::AlignCenter, names[column]);
    painter.drawLine(margin, firstWeek * cellHeight, width() - margin, firstWeek * cellHeight);

    for (int i = 0; i < 7 * weeks; ++i) {
        const QRect cell = CellAt(firstWeek + i / 7, i % 7);
        const DateTime date = DayNumberToDate(first + i);
        const bool selected = first + i == day;
        if (selected) {
            painter.setBrush(colour(QPalette::Highlight));
            painter.setPen(Qt::NoPen);
            painter.drawRoundedRect(cell.adjusted(1, 1, -1, -1), 5, 5);
        }
        QFont face = font();
        face.setBold(selected);
        painter.setFont(face);
        painter.setPen(selected                    ? colour(QPalette::HighlightedText)
                       : date.month == month.month ? colour(QPalette::ButtonText)
                                                   : palette().color(QPalette::Disabled, QPalette::ButtonText));
        painter.drawText(cell, Qt::AlignCenter, QString::number(date.day));
    }
}
