#pragma once
#include "editions/freestyle/ReportFreestyle.h"
#include "editions/freestyle/RunDetail.h"

/// The sheet of one boat in the current run: for each judge a grid of the figures and bonuses that he saw, to the left and
/// to the right.
class CReportFreestyleJugesDetail : public CReportResultatFreestyle {
public:
    explicit CReportFreestyleJugesDetail(QString boat) : boat(std::move(boat)) {} // its Code_coureur
    bool OpenEdition(const QString& code, CSqlTableChrono& results, const ReportOptions& options) override;

protected:
    void Header() override;
    void EveryRow(int row) override;
    void Trailer() override {}
    int TrailerHeight() const override { return 0; }

private:
    struct Box {
        int width;
        char align;
        QString text;
    };
    void PrintJudge(int number, const RunDetail::Judge& judge);
    void PrintHeads(const QString& name);
    void PrintFigure(const RunDetail::Judge& judge, const RunDetail::Move& figure);
    void PrintLine(const std::vector<Box>& boxes, const BandFont& font, bool framed = false);
    int LineHeight(const BandFont& font) const { return font.Height() + 8; }
    int SheetWidth() const;
    QString Given(double value) const;

    const QString boat;
    RunDetail detail;
    int belowHeader = 0;
};
