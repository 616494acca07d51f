#include "editions/slalom/JudgeSheets.h"
#include "core/Text.h"
#include "results/Penalties.h"

void JudgeSheets::BeginPrinting()
{
    bib = results->GetColumnIndex("Dossard");
    boat = results->GetColumnIndex("Bateau");
    category = results->GetColumnIndex("Code_categorie");
    rawTime = results->GetRunColumn("Tps_chrono", Run());
    time = results->GetRunColumn("Tps", Run());
    const PenaltyColumns columns(*results, Run());
    penalties = columns.total;
    gates = columns.gates;
    judged = columns.judged;
    for (std::vector<int>* known : {&gates, &judged})
        if (!IsGateByGate(*base)) std::ranges::fill(*known, -1);
}

void JudgeSheets::WriteBox(const PageRect& place, const BandFont& font, char align, const QString& text)
{
    DrawFrame(doc, place);
    if (!text.isEmpty()) WriteCell(doc, place.Shrunk(10, 0), font, align, text);
}

void JudgeSheets::WriteLines(const PageRect& place, const BandFont& font, const CellLines& lines)
{
    const int count = LineCount({&lines, 1}), bottom = std::min(place.bottom, place.top + count * font.Height());
    WriteCell(doc, {place.left, place.top, place.right, bottom}, font, font.align, lines, count);
}

std::array<QString, 3> JudgeSheets::TotalsOf(int row) const
{
    const auto timeText = [&](int column) {
        return table->GetCellInt(row, column) ? table->GetCell(row, column) : QString();
    };
    return {timeText(rawTime), gates.empty() ? QString() : PrintedText(*table, row, penalties), timeText(time)};
}

// ---- Two on a page

static constexpr int sheetMargin = 50;

void CReportCanoe2Fiches::EveryRow(int row)
{
    if (row > 0 && row % 2 == 0) PageBreak();
    PageRect frame = body;
    const int middle = body.left + body.Width() / 2;
    if (row % 2 == 0) frame.right = middle - sheetMargin;
    else frame.left = middle + sheetMargin;
    DrawFrame(doc, frame);

    sheet = frame.Shrunk(sheetMargin, 0);
    y = sheet.top;
    PrintBoat(row);
    if (!gates.empty()) PrintGates(row);
    PrintTotals(row);
}

PageRect CReportCanoe2Fiches::Next(int height)
{
    const PageRect line = NextLine(height);
    return {sheet.left, line.top, sheet.right, line.bottom};
}

void CReportCanoe2Fiches::PrintBoat(int row)
{
    const BandFont &font = fonts.headerPlus, bold = font.Bold();
    const auto writeAfterBlank = [&](const QString& text) {
        y += font.Height();
        WriteCell(doc, Next(font.Height()), font, font.align, text);
    };
    writeAfterBlank("Dossard : " + PrintedText(*table, row, bib));
    y += font.Height();

    const QString name = table->GetCell(row, boat);
    const bool isTeam = results->nbBoats > 1;
    const CellLines names = isTeam ? CellLines{SplitToArray(name, '/', true)} : bold.Lines(name, sheet.Width());
    WriteLines(Next(font.Height() * (isTeam ? std::min(int(names.lines.size()), 6) : 3)), bold, names);
    WriteCell(doc, Next(font.Height()), font, font.align, table->GetCell(row, category));
    writeAfterBlank("Manche : " + QString::number(Run()));
}

// The lines leave room for a pen, and close up where the totals would not fit below them.
void CReportCanoe2Fiches::PrintGates(int row)
{
    const int nbGates = int(gates.size()), nbBoats = int(judged.size()) / nbGates;
    const int ofTotals = 6 * fonts.everyRow.Height() + fonts.headerPlus.Height() + sheetMargin;
    const int height = std::clamp((sheet.bottom - y - ofTotals) / (nbGates + 1), 1, fonts.everyRow.Height() * 3 / 2);
    const int width = (sheet.Width() + sheetMargin) / (nbBoats + 1);
    for (int gate = 0; gate <= nbGates; ++gate) {
        PageRect cell = Next(height);
        cell.right -= nbBoats * width;
        WriteBox(cell, fonts.everyRow.Bold(gate == 0), 'C', gate == 0 ? "Portes" : QString::number(gate));
        for (int member = 1; member <= nbBoats; ++member) {
            cell.left = std::exchange(cell.right, cell.right + width);
            const QString text = gate == 0
                                     ? (nbBoats == 1 ? "Pénalités" : "Equipier ") + QString::number(member)
                                     : PrintedText(*table, row, judged[size_t((gate - 1) * nbBoats + member - 1)]);
            WriteBox(cell, fonts.everyRow.Bold(gate == 0 || text.toInt() > 0), 'C', text);
        }
    }
}

void CReportCanoe2Fiches::PrintTotals(int row)
{
    const auto write = [&](const PageRect& place, BandFont font, const QString& label, const QString& value) {
        DrawFrame(doc, place);
        const int middle = place.left + place.Width() / 2;
        WriteCell(doc, PageRect{middle, place.top, place.right, place.bottom}.Shrunk(10, 0), font, 'R', value);
        font.font.underline = true;
        WriteCell(doc, PageRect{place.left, place.top, middle, place.bottom}.Shrunk(10, 0), font, 'L', label);
    };
    const auto [raw, penalty, total] = TotalsOf(row);
    const int line = fonts.everyRow.Height();
    y += line;
    write(Next(line), fonts.everyRow, "Temps : ", raw);
    write(Next(line), fonts.everyRow, "Pénalités : ", penalty);
    write(Next(2 * line), fonts.headerPlus.Bold(), "Total : ", total);
    y += line;
    BandFont italic = fonts.headerPlus;
    italic.font.italic = true;
    WriteCell(doc, Next(italic.Height()), italic, 'C', PrintedOn());
}

// ---- Ten on a page

bool CReportCanoe10Fiches::OpenEdition(const QString& code, CSqlTableChrono& race, const ReportOptions& given)
{
    if (!JudgeSheets::OpenEdition(code, race, given)) return false;
    layout.portrait = false;
    return true;
}

// The labels take three units of width and each boat two. The gates begin at line 4; five lines follow them.
PageRect CReportCanoe10Fiches::Place(int column, int line, int nbLines) const
{
    constexpr int highest = 100;
    const int unit = body.Width() / (3 + 2 * boatsOnPage),
              height = std::min(body.Height() / (int(gates.size()) + 9), highest);
    const int right = body.left + (2 * column + 5) * unit, top = body.top + line * height;
    return {column == labels ? body.left : right - 2 * unit, top, right, top + nbLines * height};
}

// It takes most of the free line above it, or a crew could not be read.
PageRect CReportCanoe10Fiches::HeadOf(int column) const
{
    PageRect head = Place(column, 1, 3);
    head.top += head.Height() / 10;
    return head;
}

PageRect CReportCanoe10Fiches::PlaceOfTotal(int column, int index) const
{
    const PageRect lastGate = Place(column, 3 + int(gates.size()));
    const int down = (index + 1) * (lastGate.Height() + lastGate.Height() / 3);
    return {lastGate.left, lastGate.top + down, lastGate.right, lastGate.bottom + down};
}

void CReportCanoe10Fiches::PrintFrame()
{
    const BandFont& font = fonts.headerPlus;
    const int height = Place(labels, 0).Height();
    const QString run = base->nbRuns > 1 ? " - " + subtitle + RunLabel() : QString();
    WriteCell(doc, NextLine(height), font, font.align, competitionName + run);

    const PageRect corner = HeadOf(labels), inner = corner.Shrunk(10, 0);
    const int middle = corner.left + corner.Width() / 2, label = std::min(height, font.Height());
    DrawFrame(doc, corner);
    WriteCell(doc, {middle, corner.top, inner.right, corner.top + label}, font, 'R', "Dossards");
    if (!gates.empty()) {
        WriteCell(doc, {inner.left, corner.bottom - label, middle, corner.bottom}, font, 'L', "Portes");
        RdiLine(doc, corner.left, corner.top, corner.right, corner.bottom);
    }

    for (int gate = 1; gate <= int(gates.size()); ++gate)
        WriteBox(Place(labels, 3 + gate), font, font.align, QString::number(gate));
    int index = 0;
    for (const char* total : {"Temps", "Pénalités", "Total"})
        WriteBox(PlaceOfTotal(labels, index++), font, font.align, total);
    y = PlaceOfTotal(labels, 2).bottom;
    WriteCell(doc, NextLine(height), fonts.trailer, fonts.trailer.align, PrintedOn());
}

void CReportCanoe10Fiches::PrintBoat(int row, const PageRect& head)
{
    const BandFont ofBib("B S 10"), ofName("'Arial Narrow' S 6 CE");
    const PageRect inner = head.Shrunk(6, 2);
    const int belowBib = inner.top + std::min(ofBib.Height(), inner.Height() / 3);
    DrawFrame(doc, head);
    WriteCell(doc, {inner.left, inner.top, inner.right, belowBib}, ofBib, 'C', PrintedText(*table, row, bib));
    const QString names = table->GetCell(row, boat).replace(" /", ","); // a crew runs on, word by word
    WriteLines({inner.left, belowBib, inner.right, inner.bottom}, ofName, ofName.Lines(names, inner.Width()));
}

void CReportCanoe10Fiches::EveryRow(int row)
{
    const int column = row % boatsOnPage;
    if (column == 0 && row > 0) PageBreak();
    if (column == 0) PrintFrame();

    PrintBoat(row, HeadOf(column));
    int line = 4, index = 0;
    for (int gate : gates)
        WriteBox(Place(column, line++), fonts.everyRow, fonts.everyRow.align, PrintedText(*table, row, gate));
    for (const QString& total : TotalsOf(row))
        WriteBox(PlaceOfTotal(column, index++), fonts.headerPlus, fonts.headerPlus.align, total);
}
