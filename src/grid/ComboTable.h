#pragma once
#include "grid/GridCtrlTable.h"
#include "grid/TypingCombo.h"

/// A combo box over the rows of a table, which drop down as a grid. Its text is that of the key column; while the user types,
/// the first row that begins like the text becomes the current one.
///
///     club.SetTable(&clubs, "Libelle", "Libelle,Code");
///     club.SetText("Eaux vives");
///     connect(&club, &CComboTable::Changed, this, [this] { ShowClub(club.GetCurrentRow()); });
///
/// The rows belong to the caller, who may change them in answer to Opening, or calls Refresh afterwards.
class CComboTable : public TypingCombo {
    Q_OBJECT
public:
    explicit CComboTable(QWidget* parent = nullptr);

    /// Shows these columns of the table, or the visible ones. What is typed is at most `limit` long, or fits the key column.
    void SetTable(CSqlTable* table, const QString& key, const QString& shown = {}, int limit = -1);
    void Refresh();

    int GetCurrentRow() const; // -1: no row has this text
    void SetCurrentRow(int row);
    int SelectByValue(const QString& text); // the text stands there even when no row has it: -1

    bool completes = true; // a text that begins no row is refused when the focus leaves; else it stays as it was typed
    bool exactMatch = false; // only a row with the same text counts

protected:
    void Complete() override;
    QSize Prepare() override;
    void OnDroppedDown() override;
    bool OnDropDownKey(int key) override;

private:
    int FindRow(const QString& text) const;
    void FollowText();
    void Choose(int row);
    void ShowInList();

    CSqlTable* table = nullptr;
    int keyColumn = -1, current = -1;
    CGridCtrlTable* const list;
};
