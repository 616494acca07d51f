// Layout mode of CDiagramEditor: picking, drawing, moving and resizing.
#include "designer/editor/DiagramEditor.h"
#include "report/entities/ReportEntityPicture.h"

static constexpr int tremor = 3; // pixels of the screen: a click that slips so far moves nothing

Guides CDiagramEditor::GetGuides() const
{
    Guides guides;
    if (snapToGrid) guides.grid = gridSize;
    if (restraint == InsidePage) guides.bounds = {0, 0, VirtualSize().width(), VirtualSize().height()};
    if (restraint == InsideMargins) guides.bounds = WithinMargins();
    return guides;
}

void CDiagramEditor::BecomeIdle()
{
    state = State::Idle;
    drag = {};
    drawingTemplate.reset();
    viewport()->unsetCursor();
    viewport()->update();
}

void CDiagramEditor::StartDrawingObject(std::unique_ptr<CDiagramEntity> model)
{
    BecomeIdle();
    drawingTemplate = std::move(model);
    state = State::Drawing;
    viewport()->setCursor(Qt::CrossCursor);
}

// ---- Mouse

void CDiagramEditor::PressInLayout(QPoint point, bool toggles)
{
    if (!page) return;
    const QPoint onPage = ScreenToPage(point);
    drag = {};
    drag.from = drag.to = onPage;
    if (state == State::Drawing) return Place(onPage);

    std::tie(drag.entity, drag.handle) = MarkerAt(point);
    if (!drag.entity) drag.entity = Pick(point, toggles);
    const CDiagramEntity* held = drag.entity;
    if (held) drag.grip = onPage - TopLeftOf(held->GetRect());
    state = drag.handle != Handle::None ? State::Resizing
            : held                      ? State::Moving
            : GetSelectCount() == 0     ? State::Banding
                                        : State::Idle;
    viewport()->setCursor(LayoutCursor(point));
    Refresh();
}

std::pair<CDiagramEntity*, Handle> CDiagramEditor::MarkerAt(QPoint point) const
{
    std::pair<CDiagramEntity*, Handle> found{};
    for (CDiagramEntity* entity : Selected())
        if (const Handle handle = HandleAt(*entity, PageToScreen(entity->GetRect()), point); handle != Handle::None)
            found = {entity, handle};
    return found;
}

// Selects what a click means, and answers what the mouse then holds.
CDiagramEntity* CDiagramEditor::Pick(QPoint point, bool toggles)
{
    CDiagramEntity* picked = TopmostAt(point, [](const CDiagramEntity& entity) { return entity.dockable; });
    if (toggles) {
        if (picked) picked->Select(!picked->IsSelected());
        return nullptr;
    }
    CDiagramEntity* selected = TopmostAt(point, [](const CDiagramEntity& entity) { return entity.IsSelected(); });
    if (selected && GetSelectCount() > 1) return selected;
    SelectOnly(picked);
    return picked;
}

void CDiagramEditor::Place(QPoint pagePoint)
{
    const Guides guides = GetGuides();
    if (guides.IsOutsideRestraint(pagePoint)) return BecomeIdle();
    const QPoint corner = guides.RestrainPoint(guides.Snap(pagePoint));
    drawingTemplate->SetRect({corner.x(), corner.y(), corner.x(), corner.y()});
    Change([this] { drag.entity = &page->Add(std::move(drawingTemplate)); });
    SelectOnly(drag.entity);
    drag.handle = Handle::BottomRight;
    drag.hasBegun = drag.isNew = true;
    state = State::Resizing;
}

void CDiagramEditor::Drag(QPoint point)
{
    if (state == State::Idle || state == State::Drawing) return;
    const auto beyond = [](int at, int length) { return at < 0 ? -10 : at > length ? 10 : 0; };
    ScrollBy({beyond(point.x(), viewport()->width()), beyond(point.y(), viewport()->height())});
    drag.to = ScreenToPage(point);
    viewport()->update();
    if (state == State::Banding) return;
    if (!drag.hasBegun && (drag.to - drag.from).manhattanLength() * zoom < tremor) return;
    if (!std::exchange(drag.hasBegun, true)) Change([] {});
    if (state == State::Moving) MoveSelection(drag.to);
    else ResizeSelection(drag.to);
}

void CDiagramEditor::MoveSelection(QPoint pagePoint)
{
    const Guides guides = GetGuides();
    const auto selected = Selected();
    if (selected.empty()) return;
    const QPoint wanted = guides.Snap(pagePoint - drag.grip) - TopLeftOf(drag.entity->GetRect());
    const QPoint offset = guides.RestrainMove(ExtentOf(selected), wanted);
    for (CDiagramEntity* entity : selected) entity->MoveRect(offset.x(), offset.y());
}

void CDiagramEditor::ResizeSelection(QPoint pagePoint)
{
    const Guides guides = GetGuides();
    CDiagramEntity& entity = *drag.entity;
    const QPoint corner = guides.RestrainPoint(guides.Snap(pagePoint));
    if (drag.isNew) { // in whichever direction it is drawn
        const QPoint start = guides.RestrainPoint(guides.Snap(drag.from));
        return entity.SetRectFromCorners({start.x(), start.y(), corner.x(), corner.y()});
    }
    const auto before = [this](const CDiagramEntity& each) {
        return drag.before.try_emplace(&each, each.GetRect()).first->second;
    };
    const PageRect after = Resized(before(entity), drag.handle, corner, entity.minimumSize, entity.maximumSize);
    for (CDiagramEntity* each : Selected()) each->SetRect(ResizedAlike(before(*each), before(entity), after));
}

PageRect CDiagramEditor::Band() const
{
    const PageRect band = PageRect{drag.from.x(), drag.from.y(), drag.to.x(), drag.to.y()}.Ordered();
    return band.Shrunk(band.Width() ? 0 : -1, band.Height() ? 0 : -1);
}

void CDiagramEditor::EndDrag()
{
    if (state == State::Banding)
        for (CDiagramEntity* entity : page->GetData())
            if (entity->dockable && entity->visible && entity->BodyInRect(Band())) entity->Select(true);
    if (state == State::Moving && drag.hasBegun)
        for (CDiagramEntity* entity : Selected()) entity->SetRect(GetGuides().Placed(entity->GetRect(), {}));
    if (drag.isNew) FinishDrawing(*drag.entity);
    else if (drag.hasBegun) FollowInProperties();
    BecomeIdle();
    Refresh();
}

// A mere click would leave something that has no size, and a picture is nothing without its file.
void CDiagramEditor::FinishDrawing(CDiagramEntity& drawn)
{
    const PageRect place = drawn.GetRect();
    if (std::max(std::abs(place.Width()), std::abs(place.Height())) * zoom < tremor) {
        const PageRect usual{place.left, place.top, place.left + dpi, place.top + (IsLine(drawn) ? 0 : dpi / 2)};
        drawn.SetRect(GetGuides().Placed(usual, {}));
    }
    if (dynamic_cast<CReportEntityPicture*>(&drawn)) ShowProperties();
}

Qt::CursorShape CDiagramEditor::LayoutCursor(QPoint point) const
{
    if (state == State::Drawing || drag.isNew) return Qt::CrossCursor;
    if (drag.entity) return GetCursor(*drag.entity, drag.handle);
    const auto [entity, handle] = MarkerAt(point);
    return entity ? GetCursor(*entity, handle) : Qt::ArrowCursor;
}

// ---- Keys

bool CDiagramEditor::OnLayoutKey(const QKeyEvent& key)
{
    using Page = CDiagramEntityContainer;
    const bool shift = key.modifiers() & Qt::ShiftModifier, control = key.modifiers() & Qt::ControlModifier;
    switch (key.key()) {
    case Qt::Key_Escape: BecomeIdle(); return true;
    case Qt::Key_Left: Nudge({-1, 0}, shift); return true;
    case Qt::Key_Right: Nudge({1, 0}, shift); return true;
    case Qt::Key_Up: Nudge({0, -1}, shift); return true;
    case Qt::Key_Down: Nudge({0, 1}, shift); return true;
    case Qt::Key_Delete: shift ? Cut() : DeleteAllSelected(); return true;
    case Qt::Key_Insert: shift ? Paste() : DuplicateSelected(); return true;
    case Qt::Key_PageUp: ReorderSelected(control ? &Page::Front : &Page::Up); return true;
    case Qt::Key_PageDown: ReorderSelected(control ? &Page::Bottom : &Page::Down); return true;
    }
    static const std::map<int, void (CDiagramEditor::*)()> withControl{
        {Qt::Key_Return, &CDiagramEditor::ShowProperties},
        {Qt::Key_Enter, &CDiagramEditor::ShowProperties},
        {Qt::Key_A, &CDiagramEditor::SelectAll},
        {Qt::Key_X, &CDiagramEditor::Cut},
        {Qt::Key_C, &CDiagramEditor::Copy},
        {Qt::Key_V, &CDiagramEditor::Paste},
        {Qt::Key_Z, &CDiagramEditor::Undo},
        {Qt::Key_Y, &CDiagramEditor::Redo}};
    const auto command = withControl.find(key.key());
    if (!control || command == withControl.end()) return false;
    (this->*command->second)();
    return true;
}

void CDiagramEditor::Nudge(QPoint direction, bool resizes)
{
    const auto selected = Selected();
    if (selected.empty()) return;
    const Guides guides = GetGuides();
    const QPoint step(direction.x() * guides.KeyStep(zoom).x(), direction.y() * guides.KeyStep(zoom).y());
    const QPoint offset = guides.RestrainMove(ExtentOf(selected), step);
    Change([&] {
        for (CDiagramEntity* entity : selected) {
            const PageRect rect = entity->GetRect();
            const QPoint corner = guides.RestrainPoint(guides.Snap(QPoint(rect.right, rect.bottom) + step));
            entity->SetRect(
                resizes ? PageRect{rect.left, rect.top, corner.x(), corner.y()} : guides.Placed(rect, offset));
        }
    });
}
