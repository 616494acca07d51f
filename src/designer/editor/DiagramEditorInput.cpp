// The mouse and the keys of CDiagramEditor as far as both modes share them, and view mode.
#include "designer/editor/DiagramEditor.h"
#include "designer/editor/DiagramMenu.h"
#include "report/entities/ReportEntityLabel.h"

static constexpr int notch = 120;      // of the wheel
static constexpr int panningRest = 16; // around where panning began

// ---- Both modes

void CDiagramEditor::wheelEvent(QWheelEvent* event)
{
    const QPoint turn = event->angleDelta();
    if (event->modifiers() & Qt::ControlModifier)
        return ZoomAround(zoom + zoomStep * turn.y() / notch, event->position().toPoint());
    if (event->modifiers() & Qt::ShiftModifier || std::abs(turn.x()) > std::abs(turn.y()))
        return ScrollSteps(*horizontalScrollBar(), -double(turn.x() + turn.y()) / notch);

    QScrollBar& bar = *verticalScrollBar();
    const bool isAtEnd = bar.value() == (turn.y() < 0 ? bar.maximum() : 0);
    wheelBeyondPage = isAtEnd && !layoutMode ? wheelBeyondPage - turn.y() : 0;
    ScrollSteps(bar, -double(turn.y()) / notch);
    if (std::abs(wheelBeyondPage) < notch) return;
    const int step = std::exchange(wheelBeyondPage, 0) > 0 ? 1 : -1;
    const CDiagramEntityContainer* left = page;
    Q_EMIT PageWanted(step);
    if (page != left && step < 0) bar.setValue(bar.maximum()); // reading goes on where that page ends
}

void CDiagramEditor::mousePressEvent(QMouseEvent* event)
{
    mouse = event->pos();
    const bool wasPanning = panningOrigin.has_value();
    StopPanning();
    if (event->button() == Qt::MiddleButton && !wasPanning) {
        panningOrigin = mouse;
        panning.start(10, this);
        viewport()->update();
    }
    if (event->button() == Qt::RightButton) BecomeIdle();
    if (event->button() != Qt::LeftButton) return;
    setFocus();
    EndInPlaceEdit();
    if (layoutMode) PressInLayout(mouse, event->modifiers() & Qt::ControlModifier);
    else PressInView(mouse);
}

static Qt::CursorShape PanningCursor(QPoint away)
{
    if (std::abs(away.x()) <= panningRest) return Qt::SizeVerCursor;
    if (std::abs(away.y()) <= panningRest) return Qt::SizeHorCursor;
    return (away.x() > 0) == (away.y() > 0) ? Qt::SizeFDiagCursor : Qt::SizeBDiagCursor;
}

void CDiagramEditor::mouseMoveEvent(QMouseEvent* event)
{
    mouse = event->pos();
    if (layoutMode) Drag(mouse);
    else Hover(InteractiveAt(mouse));
    viewport()->setCursor(panningOrigin ? PanningCursor(mouse - *panningOrigin)
                          : layoutMode  ? LayoutCursor(mouse)
                          : hovered     ? Qt::PointingHandCursor
                                        : Qt::ArrowCursor);
    Q_EMIT MouseMoved(mouse, state != State::Idle);
}

void CDiagramEditor::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton && layoutMode && state != State::Drawing) EndDrag();
}

void CDiagramEditor::mouseDoubleClickEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton && layoutMode) ShowProperties();
    else mousePressEvent(event);
}

bool CDiagramEditor::viewportEvent(QEvent* event)
{
    if (event->type() == QEvent::Leave) {
        Hover(nullptr);
        Q_EMIT MouseMoved({}, false);
    }
    return QAbstractScrollArea::viewportEvent(event);
}

void CDiagramEditor::contextMenuEvent(QContextMenuEvent* event)
{
    if (!layoutMode) return event->ignore(); // it is the window's
    CDiagramEntity* under = TopmostAt(event->pos(), [](const CDiagramEntity&) { return true; });
    if (under && !under->IsSelected()) SelectOnly(under);
    QMenu menu(this);
    if (under && under == OnlySelected()) FillEntityMenu(menu, *this);
    else FillEditorMenu(menu, *this, ScreenToPage(event->pos()));
    menu.exec(event->globalPos());
}

void CDiagramEditor::keyPressEvent(QKeyEvent* event)
{
    StopPanning();
    if (event->key() == Qt::Key_Plus) SetZoom(zoom + zoomStep);
    else if (event->key() == Qt::Key_Minus) SetZoom(zoom - zoomStep);
    else event->setAccepted(layoutMode ? OnLayoutKey(*event) : OnViewModeKey(*event));
}

void CDiagramEditor::timerEvent(QTimerEvent* event)
{
    if (event->timerId() != panning.timerId()) return QAbstractScrollArea::timerEvent(event);
    const QPoint away = mouse - *panningOrigin;
    ScrollBy({away.x() / panningRest, away.y() / panningRest});
}

void CDiagramEditor::StopPanning()
{
    panning.stop();
    if (std::exchange(panningOrigin, {})) viewport()->update();
}

// ---- View mode

CDiagramEntity* CDiagramEditor::InteractiveAt(QPoint point) const
{
    return TopmostAt(point, [](const CDiagramEntity& entity) { return entity.clickable || entity.editable; });
}

void CDiagramEditor::PressInView(QPoint point)
{
    CDiagramEntity* entity = InteractiveAt(point);
    if (entity && entity->editable) Q_EMIT InputObject(entity);
    else if (entity) Q_EMIT ClickObject(entity);
}

void CDiagramEditor::Hover(CDiagramEntity* entity)
{
    if (entity == hovered) return;
    if (CDiagramEntity* left = std::exchange(hovered, nullptr)) Q_EMIT MouseLeaveObject(left);
    if (Holds(entity) && entity != edited) Q_EMIT MouseOverObject(hovered = entity);
}

bool CDiagramEditor::OnViewModeKey(const QKeyEvent& key)
{
    switch (key.key()) {
    case Qt::Key_Escape: CancelInPlaceEdit(); break;
    case Qt::Key_Return:
    case Qt::Key_Enter: EndInPlaceEdit(); break;
    case Qt::Key_PageUp: Q_EMIT PageWanted(-1); break;
    case Qt::Key_PageDown: Q_EMIT PageWanted(1); break;
    case Qt::Key_Home: verticalScrollBar()->triggerAction(QScrollBar::SliderToMinimum); break;
    case Qt::Key_End: verticalScrollBar()->triggerAction(QScrollBar::SliderToMaximum); break;
    case Qt::Key_Left: ScrollSteps(*horizontalScrollBar(), -1); break;
    case Qt::Key_Right: ScrollSteps(*horizontalScrollBar(), 1); break;
    case Qt::Key_Up: ScrollSteps(*verticalScrollBar(), -1); break;
    case Qt::Key_Down: ScrollSteps(*verticalScrollBar(), 1); break;
    default: return false;
    }
    return true;
}

bool CDiagramEditor::focusNextPrevChild(bool next)
{
    if (layoutMode || !page || !page->FirstEditable()) return QAbstractScrollArea::focusNextPrevChild(next);
    GoToInput(next);
    return true;
}

void CDiagramEditor::GoToInput(bool next)
{
    if (!page) return;
    CDiagramEntity* target = edited ? (next ? page->NextEditable(edited) : page->PreviousEditable(edited))
                                    : (next ? page->FirstEditable() : page->LastEditable());
    if (!target) return;
    EndInPlaceEdit();
    if (!Holds(target)) return;
    EnsureVisible(target->GetRect());
    Q_EMIT InputObject(target);
}

// ---- Typing over a text

static Qt::Alignment AlignmentOf(const CDiagramEntity& entity)
{
    const auto* label = dynamic_cast<const CReportEntityLabel*>(&entity);
    const int alignment = label ? label->alignment : TextAlign::Left;
    return alignment & TextAlign::Center  ? Qt::AlignHCenter
           : alignment & TextAlign::Right ? Qt::AlignRight
                                          : Qt::AlignLeft;
}

bool CDiagramEditor::StartInPlaceEdit(CDiagramEntity* entity, Qt::Alignment alignment, int limit)
{
    return OpenInPlace(entity, [&]() -> QWidget& {
        return input.FillEdit(entity->GetText(), alignment ? alignment : AlignmentOf(*entity), limit);
    });
}

bool CDiagramEditor::StartInPlaceCombo(CDiagramEntity* entity, const QStringList& items, bool listOnly)
{
    return OpenInPlace(entity, [&]() -> QWidget& { return input.FillCombo(entity->GetText(), items, listOnly); });
}

bool CDiagramEditor::OpenInPlace(CDiagramEntity* entity, const std::function<QWidget&()>& fill)
{
    constexpr int smallestReadable = 11;
    EndInPlaceEdit();
    if (!Holds(entity)) return false;
    CancelInPlaceEdit(); // the one whose text is being judged
    QFont letters = font();
    if (const auto* label = dynamic_cast<const CReportEntityLabel*>(entity)) {
        letters = label->FontAt(label->FitFontSize(label->GetRect().ToQRect().size(), "X"));
        letters.setPixelSize(std::max(smallestReadable, Rounded(zoom * letters.pixelSize())));
    }
    input.Show(fill(), PageToScreen(entity->GetRect().Ordered()).ToQRect(), letters);
    edited = entity;
    return true;
}

bool CDiagramEditor::SetInPlaceText(const QString& text)
{
    if (edited) input.SetText(text);
    return edited;
}

// Whoever judges the text may correct it, open another entity, or remove this one.
void CDiagramEditor::EndInPlaceEdit()
{
    if (!edited || saving) return;
    saving = edited;
    QString typed = input.Text();
    const bool keeps = keepsInput(*saving, typed);
    CDiagramEntity* entity = std::exchange(saving, nullptr);
    if (!entity) return;
    if (entity == edited) {
        typed = input.Text();
        CancelInPlaceEdit();
    }
    if (!keeps || typed == entity->GetText()) return;
    if (auto* label = dynamic_cast<CReportEntityLabel*>(entity)) label->Correct(typed);
    else entity->SetText(typed);
    entity->GetParent()->modified = true;
    Refresh();
}

void CDiagramEditor::CancelInPlaceEdit()
{
    if (std::exchange(edited, nullptr)) input.Hide();
}
