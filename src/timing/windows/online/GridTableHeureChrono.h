#pragma once
#include "timing/RunTiming.h"
#include "timing/windows/online/TimingGrid.h"

/// The sequences of one channel, where the operator corrects bibs and times, and what can be done from one of them.
class CGridTableHeureChrono : public TimingGrid {
public:
    CGridTableHeureChrono(RunTiming& timing, Channel channel);
    void Load(const QString& section);
    void ShowRow(int row, bool awaitsBib);
    void GoToMissingBib();
    bool EditBibOfRow();   // from a cell of the row where nothing can be typed; false: the cursor is elsewhere
    int TakeSelectedSeq(); // -1: none. An edit ends first, as the rows may change now

    // ---- With a dialog, on the selected sequence or the last

    void DuplicateSeries();
    void MassStart(int seq = -1);

protected:
    QString GetCellText(int row, int column) const override;
    void mousePressEvent(QMouseEvent* event) override;
    bool TakesKeyboard(const QMouseEvent& click) const override;
    bool TakesText(int row, int column) const override;
    void EditCell(int row, int column) override;
    void OnEndEdit(GridEditResult& result) override;
    void StoreText(const QString& column, const QString& text) override;
    void ContinueEdit(QKeyEvent& key) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void ShowContextMenu(QPoint position) override;

private:
    void ChangeMassStart();
    void GenerateTheoreticalStarts();
    void CopySequences();
    void FindBib(const QString& column);

    RunTiming& timing;
    const Channel channel;
    int editedSeq = -1;
    bool isFromBeside = false; // the edit of a bib, which an hour may have been meant to be
};
