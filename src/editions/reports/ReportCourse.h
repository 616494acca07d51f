#pragma once
#include "core/Clock.h"
#include "editions/ReportDefinition.h"
#include "editions/reports/Cells.h"
#include "editions/reports/ColumnWidths.h"
#include "editions/reports/ReportTbl.h"
#include "editions/settings/EditionSettings.h"
#include "results/SqlTableChrono.h"

/// What a chooser hands to every report that it opens. A report knows no window: it asks through these.
struct ReportOptions {
    std::function<RdiDoc(const QString& title)> openDocument;
    std::function<bool(const QString& question)> ask = {};                            // without it: no
    std::function<bool(ReportDefinition&, const CSqlTable& results)> editLayout = {}; // false: print nothing

    QString label = {};                       // in the list; the subtitle of a layout without Titre
    bool preview = true;                      // else the document goes to the printer at once, and is closed
    bool sharedFile = true;                   // else the personal one, which keeps what editLayout confirmed
    QString exportFile = {}, separator = "|"; // the printed columns as a text too
    Clock clock = SystemClock;
    const CSqlTable* nonFinalists = nullptr;   // for @CLTC_QUALIFFINALE
    const CSqlTableChrono* entrants = nullptr; // with those whom a result leaves out: they may still change it
};

/// A report of a race in the columns, order, groups and fonts of its layout, under the header of the competition. An
/// activity adds its macros.
///
///     CReportResultatCanoe report;
///     if (report.OpenEdition("SLALOM_RESULTAT_COURSE", results, options)) report.Print();
class CReportCourse : public CReportTbl {
public:
    /// Reads the layout, adds its columns to the results and sorts them. The run is the current one of their base. False,
    /// and told, without boats or without the file.
    virtual bool OpenEdition(const QString& code, CSqlTableChrono& results, const ReportOptions& options);

    /// Opens the document, which outlives the report. False, and told, when the margins leave no room.
    bool Print();

protected:
    // ---- Opening

    virtual void PrepareColumns() = 0;  // turns the macros of layout.columns into columns of the results
    virtual void SortByOrderText() = 0; // by layout.orderBy, whose macros become column names
    void FindGroupColumn();
    void ApplyOrder();
    void AskPageBreaks(); // between the groups, when there are any
    int Run() const { return base->currentRun; }
    QString RunLabel() const; // " Manche N°2"

    CBase* base = nullptr;
    CSqlTableChrono* results = nullptr;
    ReportOptions options;
    ReportDefinition layout;
    int groupColumn = -1;
    bool isResult = false; // groups of a time are headed by their status, if they have one
    QString progress;      // what it tells before the end
    QString competitionName, exportName;

    // ---- Printing

    void Header() override;
    void EveryRow(int row) override;
    void Trailer() override;
    int TrailerHeight() const override;
    PageMargins MarginsOf(int page) const override { return page == 1 ? layout.firstMargins : layout.nextMargins; }
    virtual void BeginPrinting() {}                       // the table has all its columns: look them up here
    virtual QStringList PointsLine() const { return {}; } // how the race points came out, side by side in the header
    virtual void PrintColumnTitles();
    virtual QString GroupHeading(int row) const;
    virtual bool IsPageFull(int row) const; // by SautLigne

    void BeginRow(int row, int height); // the heading of a new group; a new page unless both fit
    void PrintCells(const std::vector<CellLines>& cells, const BandFont& font, bool byColumn = false); // one for each
    int RowHeight() const;
    QString PrintingTime() const; // "26-05-2024 à 14h05:09"

    struct PrintedColumn {
        CEditionCourse entry;
        char align;
        std::vector<int> sources; // in the table: one, or one for each member of a crew
        QStringList texts = {};   // what one that holds texts says, each once; not of a crew
        int width = 0;            // that holds nearly all it says, and its title; 0: it is empty
        int left = 0, right = 0;
        std::optional<BandFont> font = {}; // of all its texts; numbers, and the members of a crew, shrink as they need
    };
    std::vector<PrintedColumn> printed;
    struct {
        BandFont everyRow, everyRowSmall, rupture, header, headerPlus, trailer;
    } fonts;

private:
    bool Open(const QString& code);
    void PrepareColumnsAndOrder();
    QStringList UnknownInOrder() const;
    void MeasureFonts();
    void TellMissingPictures() const;
    bool HasRoom() const;
    int ResultRun() const; // by whose times the boats stand; 0: the total
    void FindPrintedColumns();
    int WidthOfMost(const QStringList& texts, int percent) const;
    std::vector<WantedWidth> WantedWidths(bool isTight) const;
    void PlaceColumns();
    void PrintGroupBreak(int row, int height);
    void PrintHeading(const QString& text);
    void Export() const;

    void PrintBackground();
    void PrintText(const BandFont& font, const QString& text, int inset = 0, char align = 'C');
    void PrintHeaderPlus();
    void PrintOfficials();
    void PrintPointsLine();
    void PrintReminder();
    QString SelectionCaption() const;
    QString EventText(const QString& field) const;
    QString PointsValidity() const;

    CEditionSettings file;
    QString heading;          // under which the last row stands
    QString banner, validity; // of the footer
    QDateTime printingTime;
};

/// A cell as a report shows it: empty for what stands for no value.
QString PrintedText(const CSqlTable& table, int row, int column);
