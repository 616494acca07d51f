#pragma once
#include "editions/slalom/ReportCanoe.h"

/// The result of a timed race in the columns of its layout. The time of its only run is not printed twice.
class CReportResultatCanoe : public CReportCanoe {
public:
    CReportResultatCanoe() { isResult = true; }
    bool OpenEdition(const QString& code, CSqlTableChrono& results, const ReportOptions& options) override;
};

/// The result of the current run.
class CReportResultatMancheCanoe : public CReportCanoe {
public:
    CReportResultatMancheCanoe() { isResult = true; }
    bool OpenEdition(const QString& code, CSqlTableChrono& results, const ReportOptions& options) override;
};

using GatePenalties = std::vector<std::optional<int>>;
QStringList EveryGateText(const GatePenalties& gates);  // "0", "2", "50", "-"
QString PenalisedGatesText(const GatePenalties& gates); // "Pn°2:2, Pn°3:50"

/// A line for each boat and under it one for each run, with the penalty of every gate. A code that holds
/// "COMPLET_MANCHE" prints the current run alone. The columns of the layout only give titles.
class CReportResultatCompletCanoe : public CReportCanoe {
public:
    CReportResultatCompletCanoe() { isResult = true; }
    bool OpenEdition(const QString& code, CSqlTableChrono& results, const ReportOptions& options) override;

protected:
    void BeginPrinting() override;
    void PrintColumnTitles() override;
    void EveryRow(int row) override;
    virtual QStringList GateTexts(const GatePenalties& gates) const { return EveryGateText(gates); }

private:
    struct Field {
        int left, width; // on a page whose margins leave 1900
        char align;
    };
    using Fields = std::vector<Field>;
    using Line = std::vector<CellLines>; // a long text goes on below
    PageRect Place(const Field& field, const PageRect& band) const;
    Line SetLine(const Fields& fields, const QStringList& texts, const BandFont& font) const;
    void PrintLine(const Fields& fields, const Line& line, const BandFont& font);
    static const Fields boatFields;
    Fields runFields; // with one for each gate, or one for the penalised ones
    void SetRunFields();

    struct RunColumns {
        int number;
        int rank, raw, penalty, time;
        std::vector<int> gates;
    };
    Line RunLine(int row, const RunColumns& run) const;
    std::vector<RunColumns> runs;
    int rank = -1, bib = -1, boat = -1, age = -1, club = -1, time = -1;
    bool ofOneRun = false;
};

/// The same with the penalised gates only.
class CReportResultatCompletCanoeV2 : public CReportResultatCompletCanoe {
protected:
    QStringList GateTexts(const GatePenalties& gates) const override { return {PenalisedGatesText(gates)}; }
};
