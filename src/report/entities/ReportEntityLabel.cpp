#include "report/entities/ReportEntityLabel.h"
#include "report/drawing/PageCanvas.h"
#include "report/drawing/TextLayout.h"
#include "report/drawing/Typeface.h"
#include "report/entities/DiagramEntityContainer.h"
#include "report/entities/PageText.h"

static LineBreaks BreaksOf(const QString& text) { return text.contains('\n') ? LineBreaks::AtWords : LineBreaks::None; }

CReportEntityLabel::CReportEntityLabel() : CDiagramEntity({0, 0}) { font.size = 10; }

TextLook CReportEntityLabel::LookAt(int size) const
{
    return {font, GetParent() && GetParent()->GetDocument().fontsInPixels ? size : PointsToPixels(size)};
}

QFont CReportEntityLabel::FontAt(int size) const
{
    const TextLook look = LookAt(size);
    QFont sized = look.face->Sized(look.pixels);
    sized.setUnderline(font.underline);
    sized.setStrikeOut(font.strikeOut);
    return sized;
}

int CReportEntityLabel::FitFontSize(QSize room, const QString& sample) const
{
    const QSize usable = room - fitAllowance.expandedTo({0, 0});
    return LargestFitting(font.size, [&](int size) {
        const PageRect space{0, 0, usable.width(), usable.height()};
        return !PlacedText(sample, LookAt(size), space, alignment, BreaksOf(sample), rotation).overflows;
    });
}

QSize CReportEntityLabel::Inset() const
{
    return HasFrame() ? QSize(Bounded(borderSpacing), Bounded(borderSpacing)) : spacing;
}

PlacedText CReportEntityLabel::Placed() const
{
    const PageRect room = GetRect().Shrunk(Inset().width(), Inset().height());
    const bool fits = autoFit || (GetParent() && GetParent()->GetDocument().fitsAllTexts);
    const int size = fits ? FitFontSize({room.Width(), room.Height()}, text) : font.size;
    return {text, LookAt(size), room, alignment, BreaksOf(text), rotation};
}

bool CReportEntityLabel::IsWhole() const { return !Placed().overflows; }

void CReportEntityLabel::Correct(const QString& typed)
{
    const bool wasWhole = IsWhole();
    text = typed;
    if (wasWhole && !IsWhole()) autoFit = true;
}

void CReportEntityLabel::Draw(PageCanvas& canvas) const
{
    DrawBackground(canvas);
    if (HasFrame()) canvas.Box(GetRect(), border);
    if (!canvas.Shows(GetRect())) return;
    PlacedText placed = Placed();
    if (IsSelected() && canvas.view.highlight) placed.look.color = ToColorRef(canvas.view.highlight->text);
    canvas.Write(placed);
}

QString CReportEntityLabel::OwnFields() const { return PageField(font, alignment) + ';'; }
void CReportEntityLabel::ReadOwnFields(TokenReader& fields) { fields.ReadFont(font, alignment); }

void CReportEntityField::Draw(PageCanvas& canvas) const
{
    canvas.Write({title, {font, PointTenthsToPixels(font.size)}, GetRect(), alignment, LineBreaks::AtWords});
}

QString CReportEntityField::OwnFields() const { return PageField(font, alignment) + ';'; }
void CReportEntityField::ReadOwnFields(TokenReader& fields) { fields.ReadFont(font, alignment); }
