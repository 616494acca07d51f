#include "report/output/PdfPage.h"
#include "core/Text1252.h"
#include "report/drawing/Typeface.h"
#include "report/style/Units.h"

static constexpr double pointsPerPixel = 72.0 / dpi;

static std::optional<QByteArray> WinAnsi(const QString& line)
{
    if (std::ranges::all_of(line, [](QChar c) { return c.unicode() <= 0xFF; })) return line.toLatin1();
    const QByteArray bytes = To1252(line);
    return FromPlain1252(bytes) == line ? std::optional(bytes) : std::nullopt;
}

PdfPage::PdfPage(PdfFile& file, QSizeF millimetres) : file(file), page(file.AddPage(millimetres * 72 / 25.4))
{
    Concat({pointsPerPixel, 0, 0, -pointsPerPixel, 0, millimetres.height() * 72 / 25.4});
}

PdfPage::Scope::Scope(PdfPage& page, const QTransform& transform, const std::optional<QRectF>& clip)
    : page(page), before(page.fill, page.font)
{
    page.LeaveText();
    page.haru.Page_GSave(page.page);
    if (clip) {
        page.haru.Page_Rectangle(page.page, clip->x(), clip->y(), clip->width(), clip->height());
        page.haru.Page_Clip(page.page);
        page.haru.Page_EndPath(page.page);
    }
    if (!transform.isIdentity()) page.Concat(transform);
}

PdfPage::Scope::~Scope()
{
    page.LeaveText();
    page.haru.Page_GRestore(page.page);
    std::tie(page.fill, page.font) = before;
}

void PdfPage::Concat(const QTransform& t)
{
    haru.Page_Concat(page, t.m11(), t.m12(), t.m21(), t.m22(), t.dx(), t.dy());
}

void PdfPage::LeaveText()
{
    if (std::exchange(isInText, false)) haru.Page_EndText(page);
}

void PdfPage::SetFill(ColorRef color)
{
    if (std::exchange(fill, color) == color) return;
    const QColor parts = ToQColor(color);
    haru.Page_SetRGBFill(page, parts.redF(), parts.greenF(), parts.blueF());
}

void PdfPage::Trace(const QPainterPath& path)
{
    QPointF start;
    for (int i = 0; i < path.elementCount(); ++i) {
        const auto at = path.elementAt(i);
        if (at.isMoveTo()) {
            haru.Page_MoveTo(page, at.x, at.y);
            start = at;
        } else if (at.isCurveTo()) {
            const auto second = path.elementAt(i + 1), end = path.elementAt(i + 2);
            haru.Page_CurveTo(page, at.x, at.y, second.x, second.y, end.x, end.y);
        } else if (at.isLineTo() && QPointF(at) == start) haru.Page_ClosePath(page); // so that it has a corner there
        else if (at.isLineTo()) haru.Page_LineTo(page, at.x, at.y);
    }
}

void PdfPage::Fill(const QRectF& area, ColorRef color)
{
    if (area.isEmpty()) return;
    LeaveText();
    SetFill(color);
    haru.Page_Rectangle(page, area.x(), area.y(), area.width(), area.height());
    haru.Page_Fill(page);
}

void PdfPage::Fill(const QPainterPath& path, ColorRef color)
{
    if (path.isEmpty()) return;
    LeaveText();
    SetFill(color);
    Trace(path);
    (path.fillRule() == Qt::WindingFill ? haru.Page_Fill : haru.Page_Eofill)(page);
}

void PdfPage::Stroke(const QPainterPath& path, ColorRef color, double width, const QList<qreal>& dashes)
{
    if (path.isEmpty()) return;
    LeaveText();
    std::vector<HPDF_UINT16> pattern;
    for (const qreal length : dashes)
        pattern.push_back(HPDF_UINT16(std::clamp(Rounded(length * width), 1, 100))); // its limit
    const QColor parts = ToQColor(color);
    haru.Page_SetRGBStroke(page, parts.redF(), parts.greenF(), parts.blueF());
    haru.Page_SetLineWidth(page, width);
    haru.Page_SetDash(page, pattern.data(), HPDF_UINT(pattern.size()), 0);
    Trace(path);
    haru.Page_Stroke(page);
}

void PdfPage::Text(const QString& line, QPointF start, const Typeface& face, QSizeF size, ColorRef color)
{
    constexpr int longest = 8000; // what libharu takes in any encoding, and more than any page shows
    const QString shown = line.left(longest);
    const auto winAnsi = WinAnsi(shown);
    const bool isInFile = face.HasAll(shown) && (face.file.isBold || !face.bold);
    const HPDF_Font wanted = isInFile ? file.FontFor(face, !winAnsi) : nullptr;
    if (!wanted) return Outlines(shown, start, face, size, color);

    SetFill(color);
    if (!std::exchange(isInText, true)) haru.Page_BeginText(page);
    if (std::exchange(font, wanted) != wanted) haru.Page_SetFontAndSize(page, font, 1); // libharu limits this size
    const double slant = face.italic && !face.file.isItalic ? 0.2 : 0;
    haru.Page_SetTextMatrix(page, size.width(), 0, slant * size.height(), -size.height(), start.x(), start.y());
    haru.Page_ShowText(page, (winAnsi ? *winAnsi : shown.toUtf8()).constData());
}

// What the screen takes from other fonts, or makes bold by itself, can be seen in the PDF though not searched.
void PdfPage::Outlines(const QString& line, QPointF start, const Typeface& face, QSizeF size, ColorRef color)
{
    constexpr int traced = 256;
    QPainterPath letters;
    letters.setFillRule(Qt::WindingFill);
    letters.addText(0, 0, face.Sized(traced), line);
    Fill(QTransform(size.width() / traced, 0, 0, size.height() / traced, start.x(), start.y()).map(letters), color);
}

void PdfPage::Image(const QRectF& area, const QImage& bitmap, const QByteArray& jpeg)
{
    const HPDF_Image image = area.isEmpty() || bitmap.isNull() ? nullptr : file.ImageFor(bitmap, jpeg);
    if (!image) return;
    const Scope placed(*this, {area.width(), 0, 0, -area.height(), area.left(), area.bottom()});
    haru.Page_ExecuteXObject(page, image);
}
