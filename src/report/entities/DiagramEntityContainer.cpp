#include "report/entities/DiagramEntityContainer.h"
#include "report/entities/PageText.h"
#include <atomic>
#include <map>

static constexpr int copyOffset = 10;

static int NewGroup()
{
    static std::atomic<int> last;
    return ++last;
}

CDiagramEntityContainer::CDiagramEntityContainer(DocumentObjects& document, int pageNumber)
    : document(document), pageNumber(pageNumber)
{}

// ---- The list

CDiagramEntity* CDiagramEntityContainer::GetAt(int position) const
{
    return position >= 0 && position < GetSize() ? objects[position] : nullptr;
}

int CDiagramEntityContainer::Find(const CDiagramEntity* entity) const
{
    const auto found = std::ranges::find(objects, entity);
    return found == objects.end() ? -1 : int(found - objects.begin());
}

CDiagramEntity& CDiagramEntityContainer::Add(std::unique_ptr<CDiagramEntity> entity)
{
    entity->index = int(document.byIndex.size());
    entity->parent = this;
    objects.push_back(entity.get());
    modified = true;
    return *document.byIndex.emplace_back(std::move(entity));
}

void CDiagramEntityContainer::RemoveAt(int position)
{
    if (!GetAt(position)) return;
    const auto entity = std::move(document.byIndex[objects[position]->index]);
    objects.erase(objects.begin() + position);
    modified = true;
    document.removing(*entity);
}

void CDiagramEntityContainer::RemoveAllSelected()
{
    for (int position = GetSize() - 1; position >= 0; --position)
        if (GetAt(position) && GetAt(position)->selected) RemoveAt(position);
}

void CDiagramEntityContainer::RemoveAll()
{
    while (!objects.empty()) RemoveAt(GetSize() - 1);
}

void CDiagramEntityContainer::Clear()
{
    RemoveAll();
    ClearUndo();
    ClearRedo();
    modified = false;
}

void CDiagramEntityContainer::Duplicate(const CDiagramEntity* entity)
{
    if (Find(entity) >= 0) Add(entity->Clone()).MoveRect(copyOffset, copyOffset);
}

void CDiagramEntityContainer::Move(int from, int to)
{
    CDiagramEntity* entity = GetAt(from);
    if (!entity || !GetAt(to)) return;
    objects.erase(objects.begin() + from);
    objects.insert(objects.begin() + to, entity);
    modified = true;
}

void CDiagramEntityContainer::Up(const CDiagramEntity* entity) { Move(Find(entity), Find(entity) + 1); }
void CDiagramEntityContainer::Down(const CDiagramEntity* entity) { Move(Find(entity), Find(entity) - 1); }
void CDiagramEntityContainer::Front(const CDiagramEntity* entity) { Move(Find(entity), GetSize() - 1); }
void CDiagramEntityContainer::Bottom(const CDiagramEntity* entity) { Move(Find(entity), 0); }

// ---- Selection and groups

std::vector<CDiagramEntity*> CDiagramEntityContainer::Selected() const
{
    std::vector<CDiagramEntity*> selected;
    std::ranges::copy_if(objects, std::back_inserter(selected), &CDiagramEntity::IsSelected);
    return selected;
}

void CDiagramEntityContainer::SelectAll()
{
    for (CDiagramEntity* entity : objects) entity->selected = true;
}

void CDiagramEntityContainer::UnselectAll()
{
    for (CDiagramEntity* entity : objects) entity->selected = false;
}

void CDiagramEntityContainer::SelectGroup(int group)
{
    for (CDiagramEntity* entity : objects)
        if (entity->group == group) entity->selected = true;
}

void CDiagramEntityContainer::Group()
{
    const int group = NewGroup();
    for (CDiagramEntity* entity : Selected()) entity->group = group;
}

void CDiagramEntityContainer::Ungroup()
{
    for (CDiagramEntity* entity : Selected()) entity->group = 0;
}

CDiagramEntity* CDiagramEntityContainer::EditableFrom(int position, int step) const
{
    while (GetAt(position) && !GetAt(position)->editable) position += step;
    return GetAt(position);
}

CDiagramEntity* CDiagramEntityContainer::NextEditable(const CDiagramEntity* entity) const
{
    const int position = Find(entity);
    return position < 0 ? nullptr : EditableFrom(position + 1, 1);
}

CDiagramEntity* CDiagramEntityContainer::PreviousEditable(const CDiagramEntity* entity) const
{
    return EditableFrom(Find(entity) - 1, -1);
}

// ---- Extents

QPoint CDiagramEntityContainer::GetStartPoint() const
{
    QPoint start(2000, 2000);
    for (const CDiagramEntity* entity : objects) {
        const PageRect edges = entity->rect.Ordered();
        start = {std::min(start.x(), edges.left), std::min(start.y(), edges.top)};
    }
    return start;
}

QSize CDiagramEntityContainer::GetTotalSize() const
{
    QSize end(0, 0);
    for (const CDiagramEntity* entity : objects) {
        const PageRect edges = entity->rect.Ordered();
        end = end.expandedTo({edges.right, edges.bottom});
    }
    const QPoint start = GetStartPoint();
    return end - QSize(start.x(), start.y());
}

// ---- The clipboard

void CDiagramEntityContainer::CopyAside(const std::vector<const CDiagramEntity*>& entities)
{
    ClearPaste();
    for (const CDiagramEntity* entity : entities) {
        CDiagramEntity& copy = *document.clipboard.emplace_back(entity->Clone());
        copy.selected = true;
        copy.MoveRect(copyOffset, copyOffset);
    }
}

void CDiagramEntityContainer::Copy(const CDiagramEntity* entity)
{
    if (entity) CopyAside({entity});
}

void CDiagramEntityContainer::Cut(const CDiagramEntity* entity)
{
    Copy(entity);
    Remove(entity);
}

void CDiagramEntityContainer::CopyAllSelected()
{
    const auto selected = Selected();
    CopyAside({selected.begin(), selected.end()});
}

void CDiagramEntityContainer::PasteMoved(QPoint by)
{
    std::map<int, int> newGroups{{0, 0}};
    for (const auto& copy : document.clipboard) {
        if (!newGroups.contains(copy->group)) newGroups[copy->group] = NewGroup();
        CDiagramEntity& pasted = Add(copy->Clone());
        pasted.group = newGroups[copy->group];
        pasted.MoveRect(by.x(), by.y());
    }
}

void CDiagramEntityContainer::Paste() { PasteMoved({}); }

void CDiagramEntityContainer::PasteAt(QPoint topLeft)
{
    QPoint corner(farthest, farthest);
    for (const auto& copy : document.clipboard)
        corner = {std::min(corner.x(), copy->rect.left), std::min(corner.y(), copy->rect.top)};
    PasteMoved(topLeft - corner);
}

// ---- Undo

CDiagramEntityContainer::CUndoItem CDiagramEntityContainer::State() const
{
    CUndoItem state{{}, virtualSize};
    for (const CDiagramEntity* entity : objects) state.objects.emplace_back(entity->Clone())->section = entity->section;
    return state;
}

void CDiagramEntityContainer::Snapshot()
{
    if (undoLevels == 0) return;
    ClearRedo();
    undoStack.push_back(State());
    if (undoLevels > 0 && std::ssize(undoStack) > undoLevels)
        undoStack.erase(undoStack.begin(), undoStack.end() - undoLevels);
}

void CDiagramEntityContainer::Restore(std::vector<CUndoItem>& from, std::vector<CUndoItem>& to)
{
    if (from.empty()) return;
    to.push_back(State());
    CUndoItem state = std::move(from.back());
    from.pop_back();
    RemoveAll();
    for (auto& entity : state.objects) Add(std::move(entity));
    virtualSize = state.virtualSize;
}

// ---- Page text

QString CDiagramEntityContainer::GetString() const
{
    return QString("paper:%1,%2;").arg(virtualSize.width()).arg(virtualSize.height());
}

bool CDiagramEntityContainer::FromString(const QString& line)
{
    const auto [type, rest] = SplitHeader(line);
    TokenReader fields(rest, ',');
    if (type != "paper" || fields.Count() != 2) return false;
    virtualSize = QSize{Bounded(fields.Int()), Bounded(fields.Int())}.expandedTo({0, 0});
    return true;
}
