#include "pagelib/api/Call.h"
#include "pagelib/core/objects/Line.h"
#include "pagelib/core/objects/VEllipse.h"
#include "pagelib/core/objects/VPie.h"
#include "pagelib/core/objects/VPolygon.h"

using namespace tyx;

template <class Shape> static void Place(TyxHandle doc, double x1, double y1, double x2, double y2, auto... more)
{
    OnDocument(doc, [&](DocData& document) {
        document.layout.Append(std::make_unique<Shape>(document, document.ToInternalRect(x1, y1, x2, y2), more...));
    });
}

template <class Shape> static TyxHandle BeginPoints(TyxHandle doc, int count)
{
    return OnDocument(doc, [&](DocData& document) {
        auto shape = std::make_unique<Shape>(document, count);
        const TyxHandle handle = shape->IssueHandle(&document);
        document.layout.Append(std::move(shape));
        return handle;
    });
}

void TyxLine(TyxHandle doc, double x1, double y1, double x2, double y2) { Place<Line>(doc, x1, y1, x2, y2); }
void TyxBox(TyxHandle doc, double x1, double y1, double x2, double y2) { Place<Frame>(doc, x1, y1, x2, y2); }
void TyxEllipse(TyxHandle doc, double x1, double y1, double x2, double y2) { Place<VEllipse>(doc, x1, y1, x2, y2); }

void TyxPie(TyxHandle doc, double x1, double y1, double x2, double y2, int32_t beginAngle, int32_t endAngle)
{
    Place<VPie>(doc, x1, y1, x2, y2, VPie::Angles{beginAngle, endAngle});
}

TyxHandle TyxPolyLine(TyxHandle doc, int32_t pointCount) { return BeginPoints<PolyLine>(doc, pointCount); }
TyxHandle TyxPolygon(TyxHandle doc, int32_t pointCount) { return BeginPoints<VPolygon>(doc, pointCount); }

TyxHandle TyxAddPolyPoint(TyxHandle doc, TyxHandle polyLine, double x, double y)
{
    return On<PolyLine>(polyLine, [&](PolyLine& shape, DocData& document) -> TyxHandle {
        if (document.GetHandle() != doc) return nullptr;
        shape.AddPoint({document.ToInternal(x), document.ToInternal(y)});
        return polyLine;
    });
}

TyxHandle TyxAddPolygonPoint(TyxHandle doc, TyxHandle polygon, double x, double y)
{
    return TyxAddPolyPoint(doc, polygon, x, y);
}
