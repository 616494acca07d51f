#include "editions/config/LogoSheet.h"
#include "core/Number.h"
#include "report/drawing/PictureFile.h"
#include "report/entities/ReportEntityPicture.h"
#include "report/ReportDocument.h"

using enum CEditionSettings::LogoColumn;

LogoSheet::LogoSheet(ReportDocument& document, CEditionSettings& settings, const QString& section) : document(document)
{
    document.SetPaperFormat(settings.GetPageFormat());
    document.SetOrientation(settings.GetPageOrientation() == 2 ? ReportDocument::Landscape : ReportDocument::Portrait);
    document.SetPageMargins(
        1, {settings.GetMarginLeft(), settings.GetMarginRight(), settings.GetMarginTop(), settings.GetMarginBottom()});
    settings.LoadLogos(section);
    for (const QStringList& line : settings.GetLogoLines(section)) Add(line, settings);
    KeepProportions();
}

void LogoSheet::Add(const QStringList& line, const CEditionSettings& settings)
{
    constexpr QSize unreadable(dpi, dpi); // it can still be picked
    const auto image = PictureFile::Load(line[Ref]);
    const int row = int(loaded.size()), anchor = LeadingInt(line[Anchor]);
    const auto [left, top, right, bottom] =
        settings.PlaceLogo(row, image ? image->size : unreadable, {document.GetPageWidth(), document.GetPageHeight()});

    auto picture = std::make_unique<CReportEntityPicture>();
    picture->SetRect(
        {document.ToPixels(left), document.ToPixels(top), document.ToPixels(right), document.ToPixels(bottom)});
    picture->SetFileName(line[Ref]);
    picture->anchor = anchor >= 1 && anchor <= 9 ? anchor : 1;
    picture->border.on = false;
    picture->dockable = true;
    picture->section = "LOGO";
    picture->title = "LOGO" + QString::number(row + 1);
    loaded.insert(picture->title, {line, picture->GetRect(), picture->anchor});
    document.AddObject(std::move(picture));
}

std::vector<CReportEntityPicture*> LogoSheet::Pictures() const
{
    std::vector<CReportEntityPicture*> pictures;
    if (const CDiagramEntityContainer* page = document.FindPage(1))
        for (CDiagramEntity* entity : page->GetData())
            if (auto* picture = dynamic_cast<CReportEntityPicture*>(entity)) pictures.push_back(picture);
    return pictures;
}

void LogoSheet::KeepProportions()
{
    for (CReportEntityPicture* picture : Pictures()) {
        picture->adjustMode = ADJUST_PICTURE_WIDTH;
        if (picture->GetImageRect() == picture->GetRect()) picture->adjustMode = ADJUST_PICTURE_HEIGHT;
    }
}

// What stands nearer to the foot keeps its distance from there, on a page of any height.
static int NearestAnchor(int anchor, const PageRect& place, int pageHeight)
{
    const bool isAtFoot = place.top + place.bottom > pageHeight,
               isOpposite = isAtFoot ? anchor <= 3 : anchor >= 5 && anchor <= 7;
    return isOpposite ? 8 - anchor : anchor;
}

QStringList LogoSheet::LineOf(const CReportEntityPicture& picture) const
{
    const PageRect& now = picture.GetRect();
    const PageRect place{document.FromPixels(now.left),
        document.FromPixels(now.top),
        document.FromPixels(now.right),
        document.FromPixels(now.bottom)};
    const QSize page(document.GetPageWidth(), document.GetPageHeight());

    auto [line, before, former] = loaded.value(picture.title, {QStringList(Context + 1), {}, 0});
    const bool isChosen = picture.anchor != std::max(former, 1), // in its properties
        isMoved = now.top != before.top || now.bottom != before.bottom;
    const int anchor = isChosen || !isMoved ? picture.anchor : NearestAnchor(picture.anchor, place, page.height());
    const QPoint offset = OffsetFromAnchor(anchor, place, page);
    if (anchor != former) line[Anchor].setNum(anchor);
    if (isChosen || now.left != before.left || now.right != before.right) line[X].setNum(offset.x());
    if (isChosen || isMoved) line[Y].setNum(offset.y());
    if (picture.GetFileName() != line[Ref] || now.ToQRect().size() != before.ToQRect().size()) {
        line[Ref] = picture.GetFileName();
        line[Width].setNum(std::max(1, place.Width())); // 0 is its own size
        line[Height].setNum(std::max(1, place.Height()));
    }
    return line;
}

CEditionSettings::LogoLines LogoSheet::GetLines() const
{
    CEditionSettings::LogoLines lines;
    for (const CReportEntityPicture* picture : Pictures()) lines << LineOf(*picture);
    return lines;
}
