#include "designer/dialogs/ExListBox.h"

CExListBox::CExListBox(const QString& names, const QString& numbers)
{
    setAccessibleName(names);
    setHeaderLabels({names, numbers});
    setRootIsDecorated(false);
    headerItem()->setTextAlignment(1, Qt::AlignRight | Qt::AlignVCenter);
    header()->setSectionsMovable(false);
    header()->setStretchLastSection(false);
    header()->setSectionResizeMode(0, QHeaderView::Stretch);
}

void CExListBox::AddString(const QString& name, const QString& number)
{
    auto* line = new QTreeWidgetItem(this, {name, number});
    line->setTextAlignment(1, Qt::AlignRight | Qt::AlignVCenter);
}

void CExListBox::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Delete) Q_EMIT DeletePressed();
    else QTreeWidget::keyPressEvent(event);
}

void CExListBox::mousePressEvent(QMouseEvent* event)
{
    QTreeWidget::mousePressEvent(event);
    dragged = event->button() == Qt::LeftButton ? indexAt(event->pos()).row() : -1;
}

void CExListBox::mouseMoveEvent(QMouseEvent* event)
{
    QTreeWidget::mouseMoveEvent(event);
    if (dragged >= 0) viewport()->setCursor(Qt::SizeVerCursor);
}

void CExListBox::mouseReleaseEvent(QMouseEvent* event)
{
    QTreeWidget::mouseReleaseEvent(event);
    viewport()->unsetCursor();
    const int from = std::exchange(dragged, -1), to = indexAt(event->pos()).row();
    if (from >= 0 && to >= 0 && from != to) Q_EMIT Dragged(from, to);
}
