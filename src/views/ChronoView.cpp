#include "views/ChronoView.h"

CChronoView::CChronoView(int limit) : limit(limit)
{
    lines.setAccessibleName("Journal");
    lines.setFocusPolicy(Qt::NoFocus);
    lines.setUniformItemSizes(true);
    lines.setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    lines.setTextElideMode(Qt::ElideMiddle); // a line ends with its time and rank: a long name gives way
    StackPane(*this, caption, lines);
    showsLast.setSingleShot(true);
    showsLast.callOnTimeout([this] { lines.setCurrentRow(lines.count() - 1); });
}

void CChronoView::Insert(int row, const QString& text, int bib)
{
    auto item = std::make_unique<QListWidgetItem>(text);
    item->setToolTip("<p>" + text.toHtmlEscaped() + "</p>"); // the pane may be too narrow for it
    item->setData(Qt::UserRole, bib);
    if (bib >= 0) boats.insert(bib, item.get());
    lines.insertItem(row, item.release());
}

void CChronoView::AddLine(const QString& text, const CellColours& colours)
{
    InsertBib(-1, text);
    if (!colours.background.isValid()) return;
    const CellColours readable = Readable(colours);
    lines.item(0)->setForeground(readable.text);
    lines.item(0)->setBackground(readable.background);
    lines.clearSelection(); // it would hide them
}

void CChronoView::InsertBib(int bib, const QString& text)
{
    Insert(0, text, bib);
    lines.setCurrentRow(0);
    if (lines.count() <= limit) return;
    boats.remove(lines.item(limit)->data(Qt::UserRole).toInt());
    lines.model()->removeRow(limit);
}

void CChronoView::AppendBib(int bib, const QString& text)
{
    Insert(lines.count(), text, bib);
    showsLast.start(); // once for a whole start list
}

void CChronoView::RemoveBib(int bib)
{
    if (const QListWidgetItem* item = boats.take(bib)) lines.model()->removeRow(lines.row(item));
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
