#pragma once
#include "views/PaneGrid.h"

/// A grid over a table of RunTiming. It never writes into its table: what was typed goes to StoreText.
class TimingGrid : public PaneGrid {
    Q_OBJECT
public:
    TimingGrid();
    void GoTo(int row, const QString& column = "Dossard");
    int FindText(const QString& column, const QString& text) const; // the first row; -1 without one

Q_SIGNALS:
    void TextDropped(const QString& text); // it is no value, or is not to replace another

protected:
    /// Once an edit is over and has changed the text.
    virtual void StoreText(const QString& /*column*/, const QString& /*text*/) {}
    void Drop(const QString& text);
    QString textBefore; // of the cell that is being edited

    void EditCell(int row, int column) override;
    bool FinishTyping() override;
    void OnEndEdit(GridEditResult& result) override;
};
