// The paper, the pages and the objects of a document.
#include "report/ReportDocument.h"
#include "report/entities/ReportEntityLabel.h"
#include "report/entities/ReportEntityPicture.h"

ReportDocument::ReportDocument()
{
    objects.removing = [this](CDiagramEntity& object) { Q_EMIT Removing(&object); };
    GetPage(1);
    ResetPosition();
}

ReportDocument::~ReportDocument() { blockSignals(true); } // its window may be half gone

void ReportDocument::Reset()
{
    Q_EMIT LeavingPage();
    currentPage = visualPage = 1;
    simulation = objects.fitsAllTexts = wasModified = false;
    RemoveAllPages();
    savedStyles.clear();
    namedStyles.clear();
    ResetPosition();
}

// Whoever shows a page has let go of it before it is destroyed.
void ReportDocument::RemoveAllPages()
{
    auto old = std::exchange(pages, {});
    Q_EMIT PagesChanged();
    old.clear();
    if (pages.empty()) objects.byIndex.clear();
}

// ---- Paper

void ReportDocument::SetUnit(int mode)
{
    unit = mode == UNIT_PIXEL ? UNIT_PIXEL : UNIT_10MM;
    objects.fontsInPixels = unit == UNIT_PIXEL;
    UpdateVirtualSize();
}

void ReportDocument::SetViewSize(QSize pixels)
{
    if (std::exchange(viewSize, pixels) != pixels && unit == UNIT_PIXEL) UpdateVirtualSize();
}

int ReportDocument::ToPixels(int length) const
{
    return unit == UNIT_PIXEL ? Bounded(length) : Rounded(length * double(dpi) / 254);
}
int ReportDocument::FromPixels(int pixels) const { return Bounded(unit == UNIT_PIXEL ? pixels : pixels * 254LL / dpi); }

void ReportDocument::SetPaperFormat(int code)
{
    paper = code;
    UpdateVirtualSize();
}

void ReportDocument::SetOrientation(int value)
{
    orientation = value == Landscape ? Landscape : Portrait;
    UpdateVirtualSize();
}

static QSize WithinPaperLimits(QSize size)
{
    return size.expandedTo({100, 100}).boundedTo({50'000, 50'000});
} // as a PDF's

QSize ReportDocument::GetPaperSize() const
{
    switch (paper) {
    case A2: return {4200, 5940};
    case A3: return {2970, 4200};
    case A4: return {2100, 2970};
    case A5: return {1480, 2100};
    default: return WithinPaperLimits({paper & 0xFFFF, paper >> 16 & 0xFFFF});
    }
}

QSize ReportDocument::GetPageSize() const
{
    if (unit == UNIT_PIXEL) return viewSize;
    return orientation == Landscape ? GetPaperSize().transposed() : GetPaperSize();
}

QSize ReportDocument::GetVirtualSize() const { return {ToPixels(GetPageWidth()), ToPixels(GetPageHeight())}; }

QSizeF ReportDocument::GetPageMillimetres() const
{
    return QSizeF(WithinPaperLimits(unit == UNIT_PIXEL ? viewSize * 254 / dpi : GetPageSize())) / 10;
}

void ReportDocument::UpdateVirtualSize()
{
    for (const auto& page : pages) page->virtualSize = GetVirtualSize();
    Q_EMIT PaperChanged();
}

// ---- Pages

CDiagramEntityContainer* ReportDocument::FindPage(int number) const
{
    return number >= 1 && number <= GetPageCount() ? pages[number - 1].get() : nullptr;
}

CDiagramEntityContainer& ReportDocument::GetPage(int number)
{
    number = std::clamp(number, 1, maxPages);
    while (GetPageCount() < number) {
        auto& page = *pages.emplace_back(std::make_unique<CDiagramEntityContainer>(objects, GetPageCount() + 1));
        page.margins = style.margins;
        page.virtualSize = GetVirtualSize();
        if (GetPageCount() == number) Q_EMIT PagesChanged();
    }
    return *pages[number - 1];
}

bool ReportDocument::SetCurrentPage(int number)
{
    if (!FindPage(number)) return false;
    currentPage = number;
    return true;
}

bool ReportDocument::SetVisualPage(int number)
{
    if (FindPage(number)) Q_EMIT LeavingPage(); // to which a script may answer by removing the pages
    if (!FindPage(number)) return false;
    visualPage = number;
    wasModified = IsModified();
    FindPage(number)->modified = false; // leaving it again is a matter of new changes only
    Q_EMIT PagesChanged();
    return true;
}

bool ReportDocument::PageBreak()
{
    if (GetPageCount() == maxPages) return false;
    currentPage = GetPageCount() + 1;
    GetPage(currentPage);
    ResetPosition();
    return true;
}

void ReportDocument::SetPageMargins(int number, const PageMargins& margins)
{
    GetPage(number).margins = {
        Bounded(margins.left), Bounded(margins.right), Bounded(margins.top), Bounded(margins.bottom)};
    if (number == visualPage) Q_EMIT PaperChanged();
}

bool ReportDocument::IsModified() const
{
    return wasModified || std::ranges::any_of(pages, [](const auto& page) { return page->modified; });
}

void ReportDocument::MarkSaved()
{
    wasModified = false;
    for (const auto& page : pages) page->modified = false;
}

// ---- Style

int ReportDocument::SaveContext()
{
    savedStyles.push_back(style);
    return int(savedStyles.size()) - 1;
}

bool ReportDocument::RestoreContext(int index)
{
    if (index < 0 || index >= std::ssize(savedStyles)) return false;
    style = savedStyles[index];
    return true;
}

// ---- Objects

int ReportDocument::AddObject(std::unique_ptr<CDiagramEntity> object)
{
    if (simulation) return -1;
    CDiagramEntityContainer& page = GetPage(currentPage);
    const bool wasModified = page.modified;
    const int id = page.Add(std::move(object)).GetIndex();
    page.modified = wasModified;
    return id;
}

CDiagramEntity* ReportDocument::GetObjectAt(int id) const
{
    return id >= 0 && id < GetObjectCount() ? objects.byIndex[id].get() : nullptr;
}

QString ReportDocument::GetObjectText(int id) const { return GetObjectAt(id) ? GetObjectAt(id)->GetText() : QString(); }

bool ReportDocument::SetObjectText(int id, const QString& text)
{
    if (auto* label = GetObjectAs<CReportEntityLabel>(id)) label->SetText(text);
    else if (auto* picture = GetObjectAs<CReportEntityPicture>(id)) picture->SetFileName(text);
    else return false;
    return true;
}

bool ReportDocument::SetObjectPenSize(int id, int size)
{
    if (auto* label = GetObjectAs<CReportEntityLabel>(id)) label->border.width = size;
    else if (auto* picture = GetObjectAs<CReportEntityPicture>(id))
        picture->border.on = (picture->border.width = size) > 0;
    else return false;
    return true;
}
