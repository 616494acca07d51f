#pragma once
#include "editions/slalom/ReportCanoe.h"

/// The forms on which judges note the penalties and times of the current run. What is known already is filled in.
class JudgeSheets : public CReportCanoe {
protected:
    void BeginPrinting() override;
    void Header() override {}
    void Trailer() override {}
    int TrailerHeight() const override { return 0; }

    void WriteBox(const PageRect& place, const BandFont& font, char align, const QString& text);
    void WriteLines(const PageRect& place, const BandFont& font, const CellLines& lines); // closer, if need be
    std::array<QString, 3> TotalsOf(int row) const; // the time, the penalties, their sum
    QString PrintedOn() const { return "imprimé le : " + PrintingTime(); }

    int bib = -1, boat = -1, category = -1;
    // The columns of each gate; of each boat of a team at each gate. -1 where only totals are given.
    std::vector<int> gates, judged;

private:
    int rawTime = -1, penalties = -1, time = -1;
};

/// A sheet for each boat, two side by side on a page.
class CReportCanoe2Fiches : public JudgeSheets {
protected:
    void EveryRow(int row) override;

private:
    PageRect Next(int height); // line of the sheet
    void PrintBoat(int row);
    void PrintGates(int row);
    void PrintTotals(int row);
    PageRect sheet; // within its frame
};

/// Ten boats across a landscape page, a line for each gate.
class CReportCanoe10Fiches : public JudgeSheets {
public:
    bool OpenEdition(const QString& code, CSqlTableChrono& results, const ReportOptions& options) override;

protected:
    void EveryRow(int row) override;

private:
    static constexpr int boatsOnPage = 10, labels = -1;
    PageRect Place(int column, int line, int nbLines = 1) const;
    PageRect HeadOf(int column) const;
    PageRect PlaceOfTotal(int column, int index) const;
    void PrintFrame();
    void PrintBoat(int row, const PageRect& head);
};
