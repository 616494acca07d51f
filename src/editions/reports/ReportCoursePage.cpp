// The header and the footer of a report.
#include "core/Profile.h"
#include "editions/reports/ReportCourse.h"

static constexpr int logoWidth = 300, logoHeight = 250, bannerHeight = 200, aboveFooter = 20;

// ---- Header

void CReportCourse::Header()
{
    PlaceColumns();
    PrintBackground();
    if (RdiGetCurrentPage(doc) > 1 && !layout.entetePlusToutesPages) PrintReminder();
    else if (layout.entetePlus) PrintHeaderPlus();
    else {
        PrintText(fonts.header, SelectionCaption());
        PrintText(fonts.header, subtitle);
        PrintText(fonts.headerPlus, progress);
        y += fonts.everyRow.Height();
    }
    PrintColumnTitles();
    if (!heading.isEmpty()) PrintHeading(heading + " (suite)");
}

void CReportCourse::PrintBackground()
{
    const auto orMargin = [](int edge, int margin) { return edge < 0 ? margin : edge; };
    const PageRect& place = layout.imageRect;
    DrawLogo(doc,
        {orMargin(place.left, body.left),
            orMargin(place.top, body.top),
            orMargin(place.right, body.right),
            orMargin(place.bottom, body.bottom)},
        layout.image);
    for (const auto& logo : file.PlaceLogos(RdiGetCurrentPage(doc), {RdiGetPageWidth(doc), RdiGetPageHeight(doc)}))
        DrawLogo(doc, logo.place, logo.file);
}

QString CReportCourse::SelectionCaption() const
{
    const CSqlTableChrono::Selection& selection = results->selection;
    if (selection.condition.isEmpty()) return selection.caption.trimmed();
    return selection.title.isEmpty() ? "Sélection" : selection.title.trimmed(); // places may count from its first boat
}

QString CReportCourse::EventText(const QString& field) const
{
    return base->GetTableRecord("Evenement")->GetString(field);
}

void CReportCourse::PrintText(const BandFont& font, const QString& text, int inset, char align)
{
    if (text.isEmpty()) return;
    const CellLines lines = font.Lines(text, body.Width() - 2 * inset);
    const int count = LineCount({&lines, 1});
    WriteCell(doc, NextLine(count * font.Height()).Shrunk(inset, 0), font, align, lines, count);
}

// A page that is pinned up alone still tells which race it belongs to.
void CReportCourse::PrintReminder()
{
    const PageRect band = NextLine(fonts.rupture.Height());
    const QString name = progress.isEmpty() ? subtitle : subtitle + " - " + progress.section(" :", 0, 0);
    const int split = band.right - std::min(fonts.rupture.Width(name), band.Width() / 2);
    WriteCell(doc, {band.left, band.top, split - 30, band.bottom}, fonts.rupture.Unframed(), 'L', competitionName);
    WriteCell(doc, {split, band.top, band.right, band.bottom}, fonts.rupture.Unframed(), 'R', name);
    y += 10;
}

static QString InLanguage(int language, const char* french, const char* bilingual)
{
    return language == 0 ? french : language == 1 ? bilingual : "";
}

void CReportCourse::PrintHeaderPlus()
{
    const int top = y, width = std::min(logoWidth, body.Width() / 5), inset = width + 20;
    const int gap = fonts.everyRow.Height() / 2;
    DrawLogo(doc, {body.left, top, body.left + width, top + logoHeight}, "logos/Orpa.jpg", 'L');
    DrawLogo(doc, {body.right - width, top, body.right, top + logoWidth}, profile().Text("Edition", "Logo2"), 'R');

    const CSqlField& date = *base->GetTableField("Evenement", "Date_debut");
    PrintText(fonts.header, competitionName, inset);
    PrintText(fonts.headerPlus, date->Format(layout.dateFormat.isEmpty() ? "%2D/%2M/%4Y" : layout.dateFormat), inset);
    y += gap;
    PrintText(fonts.header, subtitle, inset);
    PrintText(fonts.header, SelectionCaption(), inset);
    PrintText(fonts.headerPlus, progress, inset);
    y += gap;
    PrintText(fonts.everyRow, InLanguage(layout.entetePlusLangue, "Organisateur", "Organisation"), inset);
    if (const QString organiser = base->GetOrganiserName(); !organiser.isEmpty())
        PrintText(fonts.headerPlus, organiser, inset);
    else y += fonts.headerPlus.Height();
    y = std::max(y, top + logoWidth) + gap / 2;

    PrintOfficials();
    PrintPointsLine();
    for (const QString& paragraph : EventText("Remarque").split('\n', Qt::SkipEmptyParts)) {
        constexpr int leastForBoats = 10; // lines
        const auto lines = int(fonts.everyRow.Lines(paragraph, body.Width()).lines.size());
        if (!Fits((lines + leastForBoats) * fonts.everyRow.Height())) break;
        PrintText(fonts.everyRow, paragraph.trimmed(), 0, 'L');
    }
    y += gap;
}

// A name that is missing is written there by hand.
void CReportCourse::PrintOfficials()
{
    const auto label = [&](const char* french, const char* bilingual) {
        return InLanguage(layout.entetePlusLangue, french, bilingual);
    };
    const QString designers = label("Traceur(s): ", "Course Designers / Traceurs: ") + base->GetCourseDesignerName(),
                  judge = base->GetChiefJudgeName();
    const PageRect band = NextLine(fonts.everyRow.Height());
    const int middle = band.left + band.Width() / 2;
    if (results->IsSlalom()) WriteCell(doc, {band.left, band.top, middle, band.bottom}, fonts.everyRow, 'L', designers);
    WriteCell(doc,
        {middle, band.top, band.right, band.bottom},
        fonts.everyRow,
        judge.isEmpty() ? 'L' : 'R',
        label("Juge Arbitre : ", "ChieffJudge / Juge Arbitre: ") + judge);
}

void CReportCourse::PrintPointsLine()
{
    const QStringList texts = PointsLine();
    if (texts.isEmpty()) return;
    y += 6;
    const PageRect band = NextLine(fonts.everyRow.Height() + 6);
    const int width = band.Width() / int(texts.size());
    for (int i = 0; i < texts.size(); ++i) {
        const int left = band.left + i * width;
        WriteCell(doc, {left, band.top, left + width, band.bottom}, fonts.everyRow, 'C', texts[i]);
    }
    for (int edge : {band.top, band.bottom}) DrawRule(doc, band.left, band.right, edge);
    y += 6;
}

// ---- Footer

int CReportCourse::TrailerHeight() const
{
    return layout.piedPage ? aboveFooter + (banner.isEmpty() ? 0 : bannerHeight) + fonts.trailer.Height() : 0;
}

QString CReportCourse::PrintingTime() const { return printingTime.toString("dd-MM-yyyy 'à' HH'h'mm:ss"); }

QString CReportCourse::PointsValidity() const
{
    if (!results->GetColumn("@POINT_COURSE") && !results->GetColumn("Point_course")) return {};
    const CSqlTable* dates = base->GetTable("Liste_Bateaux_Validite");
    const CSqlData* date = dates ? dates->GetCellData(0, dates->GetColumnIndex("Date_validite")) : nullptr;
    return "Validité des points : " + (date ? date->Format("%2D/%2M/%4Y") : QString());
}

void CReportCourse::Trailer()
{
    if (!layout.piedPage) return;
    RdiSetSection(doc, "Trailer");
    const int top = body.bottom - fonts.trailer.Height(), middle = body.left + body.Width() / 2;
    const int underBanner = top - aboveFooter / 3; // it does not touch the letters
    DrawLogo(doc, {body.left, underBanner - bannerHeight, body.right, underBanner}, banner);
    if (!validity.isEmpty()) WriteCell(doc, {body.left, top, middle, body.bottom}, fonts.trailer, 'L', validity);
    const QString stamp = QString("Le %1  /  Page n°%2").arg(PrintingTime()).arg(RdiGetCurrentPage(doc));
    WriteCell(doc, {middle, top, body.right, body.bottom}, fonts.trailer, 'R', stamp);
    DrawRule(doc, body.left, body.right, body.bottom);
}
