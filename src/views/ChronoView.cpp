#include "views/ChronoView.h"

CChronoView::CChronoView(int limit) : limit(limit)
{
    lines.setAccessibleName("Journal");
    lines.setFocusPolicy(Qt::NoFocus);
    lines.setUniformItemSizes(true);
    lines.setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    StackPane(*this, caption, lines);
}

void CChronoView::AddLine(const QString& text)
{
    lines.insertItem(0, text);
    lines.item(0)->setToolTip("<p>" + text.toHtmlEscaped() + "</p>"); // the pane may be too narrow for it
    lines.setCurrentRow(0);
    if (lines.count() > limit) lines.model()->removeRow(limit);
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
