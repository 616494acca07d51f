#include "report/entities/DiagramEntity.h"
#include "report/drawing/PageCanvas.h"
#include "report/entities/DiagramEntityContainer.h"
#include "report/entities/PageText.h"
#include "report/style/ArvContext.h"

static int Limited(int size, int minimum, int maximum)
{
    if (minimum != -1) size = std::max(size, minimum);
    return maximum == -1 ? size : std::min(size, maximum);
}

std::unique_ptr<CDiagramEntity> CDiagramEntity::Copy() const
{
    return std::unique_ptr<CDiagramEntity>(new CDiagramEntity(*this));
}

std::unique_ptr<CDiagramEntity> CDiagramEntity::Clone() const
{
    auto clone = Copy();
    clone->index = -1;
    clone->parent = nullptr;
    clone->section.clear();
    return clone;
}

int CDiagramEntity::GetPageNumber() const { return parent ? parent->GetPageNumber() : -1; }

void CDiagramEntity::SetRect(const PageRect& edges)
{
    rect = {Bounded(edges.left), Bounded(edges.top), Bounded(edges.right), Bounded(edges.bottom)};
    rect.right = rect.left + Limited(rect.Width(), minimumSize.width(), maximumSize.width());
    rect.bottom = rect.top + Limited(rect.Height(), minimumSize.height(), maximumSize.height());
}

void CDiagramEntity::SetRectFromCorners(const PageRect& corners) { SetRect(corners.Ordered()); }

bool CDiagramEntity::BodyInRect(const PageRect& area) const
{
    return QRectF(rect.Ordered().ToQRect()).intersects(area.Ordered().ToQRect());
}

void CDiagramEntity::Select(bool on)
{
    selected = on;
    if (on && group && parent) parent->SelectGroup(group);
}

void CDiagramEntity::SetStyle(const CArvContext& style)
{
    section = style.section;
    background = style.background;
}

void CDiagramEntity::Draw(PageCanvas& canvas) const { canvas.Box(rect, {}, {.on = true}); }

void CDiagramEntity::DrawBackground(PageCanvas& canvas) const
{
    if (selected && canvas.view.highlight) canvas.Fill(rect, {'S', ToColorRef(canvas.view.highlight->ground)});
    else if (background.mode != 'T') canvas.Fill(rect, background);
}

QString CDiagramEntity::GetString() const
{
    const QString edges = PageFields(double(rect.left), double(rect.top), double(rect.right), double(rect.bottom));
    return GetTypeName() + ':' + edges.mid(1) + ',' + EscapeTitle(title) + PageField(group) + OwnFields();
}

bool CDiagramEntity::FromString(const QString& line)
{
    const auto [type, rest] = SplitHeader(line);
    TokenReader fields(rest, ',');
    if (type != GetTypeName() || fields.Count() < 6) return false;
    SetRectFromCorners({fields.Int(), fields.Int(), fields.Int(), fields.Int()});
    title = UnescapeTitle(fields.Raw());
    group = fields.Int();
    ReadOwnFields(fields);
    return true;
}

bool CDiagramLine::BodyInRect(const PageRect& area) const
{
    const PageRect& ends = GetRect();
    const QRect inside = area.Ordered().ToQRect();
    const int steps = std::max({std::abs(ends.Width()), std::abs(ends.Height()), 1});
    for (int step = 0; step <= steps && !inside.isEmpty(); ++step) {
        const double part = double(step) / steps;
        if (inside.contains(ends.left + qRound(part * ends.Width()), ends.top + qRound(part * ends.Height())))
            return true;
    }
    return false;
}

void CDiagramLine::Draw(PageCanvas& canvas) const { canvas.Line(GetRect(), {}); }
