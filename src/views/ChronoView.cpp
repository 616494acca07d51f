#include "views/ChronoView.h"

namespace {

enum Role { Boat = Qt::UserRole, IsMessage };

class MessageWrap : public QStyledItemDelegate {
    using QStyledItemDelegate::QStyledItemDelegate;
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override
    {
        QStyledItemDelegate::initStyleOption(option, index);
        if (index.data(IsMessage).toBool()) option->features |= QStyleOptionViewItem::WrapText;
    }
};

}

CChronoView::CChronoView(int limit) : limit(limit)
{
    lines.setItemDelegate(new MessageWrap(&lines));
    lines.setAccessibleName("Journal");
    lines.setFocusPolicy(Qt::NoFocus);
    lines.setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    lines.setTextElideMode(Qt::ElideMiddle); // a line ends with its time and rank: a long name gives way
    StackPane(*this, caption, lines);
    showsLast.setSingleShot(true);
    showsLast.callOnTimeout([this] { lines.setCurrentRow(lines.count() - 1); });
}

void CChronoView::Insert(int row, const QString& text, int boat)
{
    auto item = std::make_unique<QListWidgetItem>(text);
    item->setToolTip("<p>" + text.toHtmlEscaped() + "</p>"); // the pane may be too narrow for it
    item->setData(Boat, boat);
    Fit(*item);
    if (boat >= 0) boats.insert(boat, item.get());
    lines.insertItem(row, item.release());
}

// Each item is told its size: the thousandth line must come as fast as the first.
void CChronoView::Fit(QListWidgetItem& item) const
{
    constexpr int margin = 8, scrollBar = 16;
    const int height = lines.fontMetrics().height();
    const QRect room(0, 0, std::max(width() - margin - scrollBar, 100), 100 * height);
    const bool isMessage = item.data(IsMessage).toBool();
    item.setSizeHint(
        {0, 2 + (isMessage ? lines.fontMetrics().boundingRect(room, Qt::TextWordWrap, item.text()).height() : height)});
}

void CChronoView::resizeEvent(QResizeEvent* event)
{
    QWidget::resizeEvent(event);
    for (int row = 0; row < lines.count(); ++row) Fit(*lines.item(row));
}

void CChronoView::AddLine(const QString& text, const CellColours& colours)
{
    if (colours.background.isValid()) AddMessage(text, colours);
    else InsertBoat(-1, text);
}

void CChronoView::AddMessage(const QString& text, const CellColours& colours)
{
    InsertBoat(-1, text);
    lines.item(0)->setData(IsMessage, true);
    Fit(*lines.item(0));
    if (!colours.background.isValid()) return;
    const CellColours readable = Readable(colours);
    lines.item(0)->setForeground(readable.text);
    lines.item(0)->setBackground(readable.background);
    lines.clearSelection(); // it would hide them
}

void CChronoView::InsertBoat(int boat, const QString& text)
{
    Insert(0, text, boat);
    lines.setCurrentRow(0);
    if (lines.count() <= limit) return;
    boats.remove(lines.item(limit)->data(Boat).toInt());
    lines.model()->removeRow(limit);
}

void CChronoView::AppendBoat(int boat, const QString& text)
{
    Insert(lines.count(), text, boat);
    showsLast.start(); // once for a whole start list
}

void CChronoView::RemoveBoat(int boat)
{
    if (const QListWidgetItem* item = boats.take(boat)) lines.model()->removeRow(lines.row(item));
}

void StackPane(QWidget& pane, CWndBanner& strip, QFrame& content)
{
    strip.setFixedHeight(strip.fontMetrics().height() + 4);
    content.setFrameShape(QFrame::NoFrame);
    content.setMinimumHeight(1); // any pane may give its room to the others
    QFont compact = content.font();
    compact.setPixelSize(12);
    content.setFont(compact);
    auto* rows = new QVBoxLayout(&pane);
    rows->setContentsMargins({});
    rows->setSpacing(0);
    rows->addWidget(&strip);
    rows->addWidget(&content);
}
