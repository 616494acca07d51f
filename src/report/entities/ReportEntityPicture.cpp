#include "report/entities/ReportEntityPicture.h"
#include "report/drawing/PageCanvas.h"
#include "report/drawing/PictureFile.h"
#include "report/entities/PageText.h"

static int WidthFor(int height, QSize shape) { return Bounded(qint64(height) * shape.width() / shape.height()); }
static int HeightFor(int width, QSize shape) { return WidthFor(width, shape.transposed()); }

void CReportEntityPicture::SetFileName(const QString& name)
{
    fileName = name;
    image.reset();
}

const PictureFile* CReportEntityPicture::Image() const
{
    if (!image) image = PictureFile::Load(fileName);
    return image.get();
}

void CReportEntityPicture::AdjustHeightToImage(bool reload)
{
    if (reload) image = PictureFile::Load(fileName);
    if (!Image()) return;
    PageRect place = GetRect();
    place.bottom = place.top + HeightFor(place.Width(), image->size);
    SetRect(place);
}

void CReportEntityPicture::AdjustWidthToImage()
{
    if (!Image()) return;
    PageRect place = GetRect();
    place.right = place.left + WidthFor(place.Height(), image->size);
    SetRect(place);
}

PageRect CReportEntityPicture::GetImageRect() const
{
    PageRect place = GetRect();
    if (!Image()) return place;
    const auto centre = [](int& from, int& to, int size) {
        if (size >= to - from) return;
        from += (to - from - size) / 2;
        to = from + size;
    };
    if (adjustMode == ADJUST_PICTURE_NIL)
        return PageRect{0, 0, image->size.width(), image->size.height()}.Moved(place.left, place.top);
    if (adjustMode == ADJUST_PICTURE_WIDTH) centre(place.left, place.right, WidthFor(place.Height(), image->size));
    if (adjustMode == ADJUST_PICTURE_HEIGHT) centre(place.top, place.bottom, HeightFor(place.Width(), image->size));
    return place;
}

void CReportEntityPicture::Draw(PageCanvas& canvas) const
{
    DrawBackground(canvas);
    if (fileName.isEmpty()) return;
    if (!Image()) return canvas.MissingImage(fileName);
    const PageRect place = GetImageRect();
    if (!place.ToQRect().isEmpty() && canvas.Shows(place)) canvas.Image(place, *image);
}

// The last four numbers are only for the eye: whole centimetres on an upright A4 page.
QString CReportEntityPicture::OwnFields() const
{
    const auto coarse = [](int pixels) { return int(PixelsToCentimetres(pixels)) * 100; };
    const PageRect& edges = GetRect();
    const PageRect place{coarse(edges.left), coarse(edges.top), coarse(edges.right), coarse(edges.bottom)};
    const QPoint offset = OffsetFromAnchor(anchor, place, {2100, 2970});
    return PageFields(border.on, PixelsToCentimetres(border.width), border.style, border.color, fileName, anchor) +
           PageFields(offset.x(), offset.y(), place.Width(), place.Height());
}

void CReportEntityPicture::ReadOwnFields(TokenReader& fields)
{
    border = {fields.Flag(), CentimetresToPixels(fields.Double()), fields.Int(), fields.Int()};
    SetFileName(fields.Text());
    anchor = fields.Int();
}

QPoint OffsetFromAnchor(int anchor, const PageRect& place, QSize page)
{
    QPoint offset(place.left, place.top);
    if (anchor == 2 || anchor == 6 || anchor == 9) offset.rx() -= (page.width() - place.Width()) / 2;
    if (anchor >= 3 && anchor <= 5) offset.rx() = page.width() - place.right;
    if (anchor == 4 || anchor == 8 || anchor == 9) offset.ry() -= (page.height() - place.Height()) / 2;
    if (anchor >= 5 && anchor <= 7) offset.ry() = page.height() - place.bottom;
    return offset;
}
