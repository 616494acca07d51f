#include "editions/freestyle/ReportFreestyleJugesDetail.h"

// Widths on a page that has room for them.
static constexpr int indent = 50, labelWidth = 400, sideWidth = 80, slotWidth = 2 * sideWidth, aroundRule = 20;

bool CReportFreestyleJugesDetail::OpenEdition(const QString& code, CSqlTableChrono& race, const ReportOptions& given)
{
    for (int row = race.GetNbRows() - 1, column = race.GetColumnIndex("Code_coureur"); row >= 0; --row)
        if (race.GetCell(row, column) != boat) race.RemoveRowAt(row);
    if (!CReportResultatFreestyle::OpenEdition(code, race, given)) return false;
    detail = RunDetail(*base, boat, Run(), base->currentFreestyleRun);
    return true;
}

// Every page tells whose marks it holds.
void CReportFreestyleJugesDetail::Header()
{
    const int width = SheetWidth();
    PrintLine({{width, 'L', "Etape : " + base->phaseLabel}}, fonts.headerPlus);
    PrintLine({{300, 'L', "Run : " + QString::number(base->currentFreestyleRun)},
                  {400, 'L', "Dossard : " + PrintedText(*table, 0, table->GetColumnIndex("Dossard"))},
                  {width - 700, 'L', "Nom : " + table->GetCell(0, "Bateau")}},
        fonts.headerPlus);
    belowHeader = y;
}

void CReportFreestyleJugesDetail::EveryRow(int row)
{
    for (int number = 0; const RunDetail::Judge& judge : detail.judges) PrintJudge(++number, judge);

    const QString total =
        table->GetCell(row, QString("Total_freestyle%1_%2").arg(Run()).arg(base->currentFreestyleRun));
    if (!Fits(aroundRule + LineHeight(fonts.headerPlus))) PageBreak();
    DrawRule(doc, body.left, body.right, NextLine(aroundRule).top + aroundRule / 2);
    PrintLine({{SheetWidth(), 'L', "TOTAL : " + total}}, fonts.headerPlus);
}

// A grid is parted only when no page can hold it, and the total of the run stays with the last one.
void CReportFreestyleJugesDetail::PrintJudge(int number, const RunDetail::Judge& judge)
{
    const QString name = "Juge" + QString::number(number);
    const int line = LineHeight(fonts.everyRow),
              closing = line + (number == std::ssize(detail.judges) ? aroundRule + LineHeight(fonts.headerPlus) : 0);
    if (y > belowHeader && !Fits(aroundRule + (int(detail.figures.size()) + 2) * line + closing)) PageBreak();
    PrintHeads(name);
    for (const RunDetail::Move& figure : detail.figures) {
        if (!Fits(line + closing)) {
            PageBreak();
            PrintHeads(name + " (suite)");
        }
        PrintFigure(judge, figure);
    }
    PrintLine({{400, 'L', "Entry Move : " + Given(judge.entryMove)},
                  {400, 'L', "Fluidité : " + Given(judge.fluidity)},
                  {600, 'L', judge.showBonus ? "Bonus spectacle : " + QString::number(*judge.showBonus) : QString()},
                  {SheetWidth() - 1400, 'R', "Total Juge : " + Given(judge.total)}},
        fonts.everyRow);
}

void CReportFreestyleJugesDetail::PrintHeads(const QString& name)
{
    DrawRule(doc, body.left, body.right, NextLine(aroundRule).top + aroundRule / 2);
    PrintLine({{labelWidth, 'L', name}}, fonts.everyRow.Bold());
    std::vector<Box> heads{
        {labelWidth, 'L', {}}, {sideWidth, 'C', "Pts"}, {sideWidth, 'C', "G"}, {sideWidth, 'C', "D"}};
    for (const RunDetail::Move& bonus : detail.bonuses) heads.push_back({slotWidth, 'C', bonus.label});
    heads.push_back({slotWidth, 'C', "Total"});
    PrintLine(heads, fonts.everyRow, true);
}

void CReportFreestyleJugesDetail::PrintFigure(const RunDetail::Judge& judge, const RunDetail::Move& figure)
{
    std::vector<Box> boxes{
        {labelWidth, 'L', figure.label}, {sideWidth, 'C', figure.points ? QString::number(*figure.points) : QString()}};
    const auto addSides = [&](int bonus) {
        const RunDetail::Sides sides = judge.marks.value({figure.code, bonus});
        for (bool isSeen : {sides.left, sides.right}) boxes.push_back({sideWidth, 'C', isSeen ? "X" : ""});
    };
    addSides(0);
    for (const RunDetail::Move& bonus : detail.bonuses) addSides(bonus.code);
    boxes.push_back({slotWidth, 'R', Given(double(detail.TotalOf(judge, figure)))});
    PrintLine(boxes, fonts.everyRow, true);
}

QString CReportFreestyleJugesDetail::Given(double value) const
{
    return detail.isJudged ? QString::number(value, 'g', 10) : QString();
}

int CReportFreestyleJugesDetail::SheetWidth() const
{
    constexpr int least = 1850;
    return std::max(labelWidth + 3 * sideWidth + (int(detail.bonuses.size()) + 1) * slotWidth, least);
}

// The whole sheet narrows when its bonuses would leave the margins.
void CReportFreestyleJugesDetail::PrintLine(const std::vector<Box>& boxes, const BandFont& font, bool framed)
{
    const PageRect band = NextLine(LineHeight(font));
    const double scale = std::min(double(band.Width() - indent) / SheetWidth(), 1.0);
    const auto at = [&](int x) { return band.left + indent + Rounded(x * scale); };
    int x = 0;
    for (const auto& [width, align, text] : boxes) {
        const PageRect place{at(x), band.top, at(x + width), band.bottom};
        x += width;
        if (framed) DrawFrame(doc, place);
        if (!text.isEmpty()) WriteCell(doc, place.Shrunk(std::min(10, place.Width() / 8), 0), font, align, text);
    }
}
