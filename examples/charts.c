/* The twelve kinds of chart, upright and with a rotated grid, in charts.pdf. */
#include <stdio.h>
#include <tyx.h>

static TyxHandle EntriesByYear(TyxHandle doc)
{
    static const char* const boats[] = {"Kayak", "Cano\xE9", "Biplace"};
    static const char* const years[] = {"2021", "2022", "2023", "2024", "2025"};
    static const double entries[3][5] = {{120, 150, 135, 180, 200}, {60, 75, 90, 85, 110}, {25, 20, 40, 30, 45}};

    TyxHandle data = TyxChartDataCreate(doc, 3, 5);
    for (int boat = 0; boat < 3; ++boat) {
        TyxChartDataAddLegend(doc, data, boats[boat]);
        TyxChartDataSetLineStyle(doc, data, boat, TYX_PEN_SOLID + boat);
        TyxChartDataSetPointType(doc, data, boat, TYX_POINT_SQUARE + boat);
        for (int year = 0; year < 5; ++year) TyxChartDataAddValue(doc, data, boat, entries[boat][year]);
    }
    for (int year = 0; year < 5; ++year) TyxChartDataAddXLabel(doc, data, years[year]);
    TyxChartDataSetHatchStyle(doc, data, 2, TYX_HATCH_FORWARD);
    TyxChartDataSetXAxisTitle(doc, data, "Saison");
    TyxChartDataSetYAxisTitle(doc, data, "Embarcations");
    return data;
}

int main(void)
{
    TyxHandle doc = TyxOpenDoc(NULL, "Charts", 0);
    TyxHandle data = EntriesByYear(doc);
    TyxSetChartTitle(doc, "Inscriptions");
    TyxSetChartSubTitle(doc, "Coupe de l'Ain");
    TyxSetChartFootNote(doc, "Sans les courses par \xE9quipes");
    TyxSetChartXLabelState(doc, TYX_LABELS_OF_DATA);

    for (int i = 0; i < 24; ++i) {
        if (i > 0 && i % 6 == 0) TyxPageBreak(doc);
        TyxSetChartGridRotation(doc, i < 12 ? 0 : 900);
        TyxSetChartLegendPosition(doc, i % 8);
        TyxChart(doc, 0.7 + i % 2 * 10, 2 + i % 6 / 2 * 8.5, -9.6, -8, data, i % 12);
    }

    const int isWritten = TyxWriteDoc(doc, "charts.pdf");
    if (!isWritten) printf("error %d\n", (int)TyxGetLastError(doc));
    TyxCloseDoc(doc);
    return !isWritten;
}
