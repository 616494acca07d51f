// The opening of a report, its columns, groups and rows.
#include "editions/reports/ReportCourse.h"
#include "core/Folders.h"
#include "core/Notify.h"
#include "core/Number.h"
#include "core/Profile.h"
#include "core/Text1252.h"
#include "data/ExportName.h"
#include "editions/reports/CommonColumns.h"
#include "editions/settings/LayoutFile.h"
#include "report/DocumentWindow.h"
#include "report/drawing/MissingPictures.h"
#include "report/drawing/PictureFile.h"
#include "results/BoatCategories.h"
#include "results/ListOrder.h"
#include "results/Progress.h"
#include <numeric>

static bool Refuse(const QString& why)
{
    Notify(why, "Edition", Icon::Warning);
    return false;
}

// ---- Opening

bool CReportCourse::OpenEdition(const QString& code, CSqlTableChrono& race, const ReportOptions& given)
{
    table = results = &race;
    base = race.base;
    options = given;
    if (!Open(code)) return false;
    competitionName = CompetitionName(*base);
    exportName = ExportName(*base);

    const int run = ResultRun(), runOfPhase = layout.orderBy.contains("MANCHE_RUN") ? base->currentFreestyleRun : 0;
    if (const bool ofRun = layout.orderBy.contains("@MANCHE"); ofRun || layout.orderBy.contains("@COURSE")) {
        layout.rupture = ofRun ? OfRun("Tps%1", Run()) : "Tps";
        layout.orderBy = layout.rupture + (ofRun ? OfRun(",Rang%1", Run()) : ",Dossard");
    }
    // Gaps within a group need the groups, and an order may name a column that a macro adds.
    FindGroupColumn();
    if (groupColumn == results->GetColumnIndex("Club")) UniteClubs(*results);
    ApplyOrder();
    PrepareColumnsAndOrder();
    FindGroupColumn();
    ApplyOrder();
    if (const QStringList unknown = UnknownInOrder(); !unknown.isEmpty())
        Refuse("« Ordre de Tri » : aucune colonne ne s'appelle " + unknown.join(", ") + ".");
    if (isResult) progress = DescribeProgress(options.entrants ? *options.entrants : *results, run, runOfPhase);
    return true;
}

bool CReportCourse::Open(const QString& code)
{
    if (results->GetNbRows() == 0) return Refuse("Aucun bateau à éditer.");
    const QString name = EditionFileName(*base, options.sharedFile);
    if (!file.OpenOwn(name) && options.sharedFile) return Refuse("Fichier " + name + " introuvable.");

    layout = ReadLayout(file, code);
    const std::vector<CEditionCourse> ofAllRaces = layout.columns;
    FitToRuns(layout, *results);
    if (options.editLayout) {
        const std::vector<CEditionCourse> before = layout.columns;
        if (!options.editLayout(layout, *results)) return false;
        ReportDefinition own = layout;
        if (own.columns == before) own.columns = ofAllRaces; // the next one may have more runs
        MarkAdded(layout.columns, before);
        if (!options.sharedFile && !WriteLayout(file, code, own)) Refuse("Impossible d'écrire " + file.GetFileName());
    }
    ResolveAliases(layout);
    title = code;
    subtitle = layout.titre.isEmpty() ? options.label : layout.titre;
    return true;
}

void CReportCourse::FindGroupColumn()
{
    groupColumn = layout.rupture == "@TPS_MANCHE" ? results->GetRunColumn("Tps", Run())
                                                  : results->GetColumnIndex(layout.rupture, Qt::CaseInsensitive);
}

// An order says the same words as the columns. Those that are not printed are prepared beside them.
void CReportCourse::PrepareColumnsAndOrder()
{
    std::vector<CEditionCourse>& entries = layout.columns;
    const size_t nbPrinted = entries.size();
    const QStringList words = UnknownInOrder();
    std::vector<size_t> places;
    for (const QString& word : words) {
        places.push_back(size_t(std::ranges::find(entries, word, &CEditionCourse::code) - entries.begin()));
        if (places.back() == entries.size()) entries.push_back({word, 0, {}, {}});
    }
    PrepareColumns();
    for (qsizetype i = 0; i < words.size(); ++i)
        if (const auto sources = SourcesOf(*results, entries[places[size_t(i)]].code); !sources.empty())
            layout.orderBy.replace(
                QRegularExpression(QRegularExpression::escape(words[i]) + "\\b"), results->GetColumnName(sources[0]));
    entries.resize(nbPrinted);
}

QStringList CReportCourse::UnknownInOrder() const
{
    static const QRegularExpression direction(R"(\s+(ASC|DESC)\s*$)", QRegularExpression::CaseInsensitiveOption);
    QStringList unknown;
    for (QString word : layout.orderBy.split(',')) {
        word = word.remove(direction).trimmed();
        if (!word.isEmpty() && !results->GetColumn(word)) unknown << word;
    }
    return unknown;
}

void CReportCourse::ApplyOrder()
{
    if (layout.orderBy.isEmpty()) return;
    FillCategoryRankTexts(*results, layout.columns);
    SortByOrderText();
}

int CReportCourse::ResultRun() const
{
    static const QRegularExpression ofRun(R"(\bTps(\d+)\b)");
    return layout.orderBy.contains("MANCHE") ? Run() : ofRun.match(layout.orderBy).captured(1).toInt();
}

void CReportCourse::AskPageBreaks()
{
    if (groupColumn >= 0 && options.ask && options.ask("Saut de Page entre chaque rupture ?")) layout.pageBreak = true;
}

QString CReportCourse::RunLabel() const { return QString(" %1 N°").arg(layout.manche) + QString::number(Run()); }

// ---- The document

static void SetPaper(ReportDocument& document, const ReportDefinition& layout)
{
    using enum ReportDocument::Paper;
    document.SetPaperFormat(layout.paper == A3 || layout.paper == A5 ? layout.paper : A4);
    document.SetOrientation(layout.portrait ? ReportDocument::Portrait : ReportDocument::Landscape);
}

bool CReportCourse::Print()
{
    MeasureFonts();
    banner = profile().Text("Edition", "Bandeau");
    if (!banner.isEmpty() && !PictureFile::Load(banner)) banner.clear();
    validity = PointsValidity();
    printingTime = options.clock();
    if (!HasRoom()) return Refuse("Les marges ne laissent pas de place sur la page.");

    doc = options.openDocument(subtitle.isEmpty() ? title : subtitle);
    if (!doc) return false;
    doc->subject = exportName;
    SetPaper(*doc, layout);
    FindPrintedColumns();
    BeginPrinting();
    CReportTbl::Print();
    if (options.preview) {
        RdiRefreshDoc(doc);
        TellMissingPictures();
    } else {
        RdiPrintDoc(doc, false);
        RdiCloseDoc(doc);
    }
    Export();
    return true;
}

void CReportCourse::TellMissingPictures() const
{
    QStringList names{layout.image};
    for (const int page : {1, 2})
        for (const QStringList& line : file.GetLogoLines(file.GetPageLogos(page))) names << line[CEditionSettings::Ref];
    if (const QString missing = DescribeMissingPictures(names); !missing.isEmpty() && doc->window)
        doc->window->CloseProgress(missing);
}

void CReportCourse::MeasureFonts()
{
    BandFont rows(layout.fntEveryRow);
    layout.quadrillage |= std::exchange(rows.isFramed, false); // the frames of rows touch each other
    fonts = {rows,
        layout.fntEveryRowSmall.isEmpty() ? rows.Resized(-2) : BandFont(layout.fntEveryRowSmall),
        layout.fntRupture,
        layout.fntHeader,
        layout.fntHeaderPlus,
        layout.fntTrailer};
}

bool CReportCourse::HasRoom() const
{
    constexpr int least = 500;
    ReportDocument paper;
    SetPaper(paper, layout);
    return std::ranges::all_of(std::array{layout.firstMargins, layout.nextMargins}, [&](const PageMargins& margins) {
        return std::min({margins.left, margins.right, margins.top, margins.bottom}) >= 0 &&
               paper.GetPageWidth() - margins.left - margins.right >= least &&
               paper.GetPageHeight() - margins.top - margins.bottom - TrailerHeight() >= least;
    });
}

void CReportCourse::Export() const
{
    if (options.exportFile.isEmpty()) return;
    QString text;
    for (int row = -1; row < table->GetNbRows(); ++row) {
        QStringList cells;
        for (const PrintedColumn& column : printed) {
            QStringList members;
            for (int source : column.sources) members << PrintedText(*table, row, source);
            members.removeAll("");
            cells << QString(row < 0 ? column.entry.label : members.join(" / ")).replace(options.separator, " ");
        }
        text += cells.join(options.separator) + "\r\n";
    }
    if (!SaveFile(options.exportFile, To1252(text))) Refuse("Impossible d'écrire " + options.exportFile);
}

// ---- Columns

// A few long names do not make the others narrow: they go on below.
int CReportCourse::WidthOfMost(const QStringList& texts, int percent) const
{
    std::vector<int> widths;
    for (const QString& text : texts) widths.push_back(fonts.everyRow.Width(text));
    std::ranges::sort(widths);
    return widths.empty() ? 0 : widths[std::min(widths.size() * size_t(percent) / 100, widths.size() - 1)];
}

static constexpr int ofName = 10; // from so many characters on

void CReportCourse::FindPrintedColumns()
{
    printed.clear();
    for (CEditionCourse entry : layout.columns) {
        std::vector<int> sources = SourcesOf(*table, entry.code);
        if (sources.empty()) continue;
        if (entry.value == 0) entry.value = std::clamp(table->GetColumn(sources[0])->GetWidth(), 3, 30);
        PrintedColumn& column = printed.emplace_back(entry, AlignOf(entry.justification), std::move(sources));
        for (int source : column.sources)
            for (int row = 0; row < table->GetNbRows(); ++row) column.texts << PrintedText(*table, row, source);
        column.texts.removeDuplicates();
        column.texts.removeOne("");
        const bool isName = column.align == 'L' && entry.value >= ofName; // a category has no second line
        column.width = WidthOfMost(column.texts, isName ? 90 : 100);
        if (column.width > 0) column.width = std::max(column.width, fonts.everyRow.Bold().Width(entry.label));
        if (column.width == 0 && !entry.isAdded && !entry.code.startsWith("@VIDE"))
            printed.pop_back(); // nobody has it yet, or at all
        else if (column.sources.size() > 1 || !table->GetColumn(column.sources[0])->GetData().IsText())
            column.texts.clear();
    }
}

static constexpr int columnGap = 20;

// Names and clubs share the room by what they have to say. When it is tight, numbers and times take no more than they need.
std::vector<WantedWidth> CReportCourse::WantedWidths(bool isTight) const
{
    const int character = fonts.everyRow.Width(QString(10, 'X')) / 10;
    std::vector<WantedWidth> wanted;
    for (const PrintedColumn& column : printed) {
        int given = column.entry.value;
        if (given > 0 && !column.texts.isEmpty() && column.width > qint64(given) * character * 3 / 2)
            given = std::max(given, ofName); // or its texts would be too small to read
        const bool isElastic = given >= ofName && column.align == 'L';
        int width = given < 0 ? -given : Bounded(qint64(given) * character);
        if (column.width > 0 && isElastic) width = std::clamp(column.width, width / 2, width * 3 / 2);
        else if (column.width > 0 && isTight) width = std::min(column.width, width);
        wanted.push_back({width + columnGap, isElastic});
    }
    return wanted;
}

// Each column has half the gap at either side.
void CReportCourse::PlaceColumns()
{
    std::vector<WantedWidth> wanted = WantedWidths(false);
    const auto add = [](int sum, const WantedWidth& column) { return sum + column.width; };
    if (std::accumulate(wanted.begin(), wanted.end(), 0, add) > body.Width()) wanted = WantedWidths(true);
    const std::vector<int> widths = FillWidth(wanted, body.Width());
    int x = body.left;
    for (size_t i = 0; i < printed.size(); ++i) {
        printed[i].left = x;
        printed[i].right = x += widths[i];
        if (!printed[i].texts.isEmpty())
            printed[i].font = fonts.everyRow.ForAll(printed[i].texts, widths[i] - columnGap);
    }
}

int CReportCourse::RowHeight() const { return fonts.everyRow.Height() + (layout.quadrillage ? 4 : 0); }

void CReportCourse::PrintCells(const std::vector<CellLines>& cells, const BandFont& font, bool byColumn)
{
    const int count = LineCount(cells);
    const PageRect band = NextLine(count * RowHeight());
    for (size_t i = 0; i < printed.size(); ++i) {
        const PageRect place{printed[i].left, band.top, printed[i].right, band.bottom};
        const int inset = std::min(columnGap / 2, place.Width() / 4);
        const BandFont& own = byColumn && printed[i].font ? *printed[i].font : font;
        WriteCell(doc, place.Shrunk(inset, 0), own, printed[i].align, cells[i], count);
        if (layout.quadrillage) DrawFrame(doc, place);
    }
}

void CReportCourse::PrintColumnTitles()
{
    std::vector<CellLines> titles;
    for (const PrintedColumn& column : printed) titles.push_back({{column.entry.label}});
    PrintCells(titles, fonts.everyRow.Bold());
    if (!layout.quadrillage) DrawRule(doc, body.left, body.right, y);
}

// ---- Rows

QString PrintedText(const CSqlTable& table, int row, int column)
{
    const CSqlData* value = table.GetCellData(row, column);
    if (!value || value->IsNull() || (value->GetType() == CSqlData::Long && value->GetLong() == -1)) return {};
    return table.GetCell(row, column);
}

void CReportCourse::EveryRow(int row)
{
    std::vector<CellLines> cells;
    for (const PrintedColumn& column : printed) {
        CellLines& cell = cells.emplace_back();
        QStringList& lines = cell.lines;
        for (int source : column.sources) lines << PrintedText(*table, row, source);
        while (!lines.isEmpty() && lines.last().isEmpty()) lines.removeLast();
        if (lines.size() == 1 && column.font)
            cell = column.font->Lines(lines[0], column.right - column.left - columnGap, false);
    }
    BeginRow(row, LineCount(cells) * RowHeight());
    PrintCells(cells, fonts.everyRow, true);
    if (!layout.quadrillage) DrawRule(doc, body.left, body.right, y, hairGrey);
}

bool CReportCourse::IsPageFull(int) const { return layout.sautLigne > 0 && rowsOnPage >= layout.sautLigne; }

void CReportCourse::BeginRow(int row, int height)
{
    if (row + 2 == table->GetNbRows()) height *= 2; // the last one is not left alone on a page
    if (groupColumn >= 0) PrintGroupBreak(row, height);
    if (rowsOnPage > 0 && IsPageFull(row)) PageBreak();
    CheckPageBreak(height);
}

// ---- Groups

static constexpr int aboveHeading = 16;

QString CReportCourse::GroupHeading(int row) const
{
    const CSqlField& column = *table->GetColumn(groupColumn);
    if (isResult && qstrcmp(column->GetTypeName(), "chrono") == 0) {
        const int run = LeadingInt(column.GetName().mid(3));
        if (IsAmongResults(*table, row, run)) return {};
        return IsUnderway(*table, row, run) ? "EN COURSE" : StatusHeading(table->GetCellInt(row, groupColumn));
    }

    const QString value = PrintedText(*table, row, groupColumn).simplified();
    const QString label = column.GetName() == "Code_categorie" ? table->GetCell(row, "Categorie") : QString();
    const QString text = column.GetTitle() + " = " + value;
    return label.isEmpty() || label == value ? text : text + " - " + label;
}

void CReportCourse::PrintGroupBreak(int row, int height)
{
    const QString text = GroupHeading(row);
    if (text == heading) return;

    heading.clear(); // that group does not go on
    if (rowsOnPage > 0 && (layout.pageBreak || IsPageFull(row))) PageBreak();
    CheckPageBreak(aboveHeading + fonts.rupture.Height() + height);
    heading = text;
    if (!text.isEmpty()) PrintHeading(text);
}

void CReportCourse::PrintHeading(const QString& text)
{
    y += aboveHeading;
    const PageRect band = NextLine(fonts.rupture.Height());
    DrawShade(doc, band);
    if (fonts.rupture.isFramed) DrawFrame(doc, band);
    WriteCell(doc, band.Shrunk(columnGap / 2, 0), fonts.rupture.Unframed(), fonts.rupture.align, text);
}
