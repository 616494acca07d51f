#include "grid/ComboTable.h"

CComboTable::CComboTable(QWidget* parent) : TypingCombo(parent), list(new CGridCtrlTable)
{
    SetDropDown(list);
    list->SetListMode(true);
    list->SetHoverTracking(true);
    list->setFocusPolicy(Qt::NoFocus);
    list->setFrameShape(QFrame::NoFrame);
    list->singleRow = true;
    list->headerSort = list->dragColumns = list->trackFocusCell = list->frameFocusCell = false;
    list->onNotice = [this](GridDispInfo& notice) {
        if (notice.code == NM_CLICK && list->TableRow(notice.row) >= 0) {
            hidePopup();
            Choose(list->TableRow(notice.row));
        }
        if (notice.code == NM_RCLICK)
            QMetaObject::invokeMethod(
                this,
                [this] {
                    hidePopup(); // a dialog cannot stand above it
                    if (list->ChooseColumns(this)) showPopup();
                },
                Qt::QueuedConnection);
        return 0;
    };
    connect(this, &QComboBox::editTextChanged, this, &CComboTable::FollowText);
}

void CComboTable::SetTable(CSqlTable* newTable, const QString& key, const QString& shown, int limit)
{
    table = newTable;
    keyColumn = table ? table->GetColumnIndex(key, Qt::CaseInsensitive) : -1;
    current = -1;
    if (table) list->SetTable(table, shown.isEmpty() ? FindVisibleColumns(*table) : FindColumns(*table, shown));
    else list->SetTable(nullptr);
    const CSqlField* field = table ? table->GetColumn(keyColumn) : nullptr;
    if (limit < 0 && field && field->GetData().GetTypeName() == QLatin1String("char"))
        limit = field->GetData().GetSize() - 1;
    if (limit > 0) maxLength = limit;
    if (field) setMinimumContentsLength(std::clamp(field->GetWidth(), 6, 25));
    SetText(lineEdit()->text());
    FollowText();
}

void CComboTable::Refresh()
{
    current = -1;
    list->Refresh();
    FollowText();
}

// ---- The current row

int CComboTable::GetCurrentRow() const { return table && current < table->GetNbRows() ? current : -1; }

void CComboTable::SetCurrentRow(int row)
{
    current = table && row < table->GetNbRows() ? row : -1;
    SetText(current < 0 ? QString() : table->GetCell(current, keyColumn));
}

int CComboTable::SelectByValue(const QString& text)
{
    SetText(text);
    return GetCurrentRow();
}

// "reg" finds "Régional".
static bool BeginsWithoutAccents(const QString& key, const QString& text)
{
    const auto plain = [](QChar letter) {
        const QString parts = letter.decomposition();
        return (parts.isEmpty() ? letter : parts[0]).toLower();
    };
    return key.size() >= text.size() &&
           std::equal(text.begin(), text.end(), key.begin(), [&](QChar a, QChar b) { return plain(a) == plain(b); });
}

// An equal text wins over one that only begins so, and among equals the row that is current.
int CComboTable::FindRow(const QString& text) const
{
    if (!table || keyColumn < 0 || text.isEmpty()) return -1;
    enum Match { None, Similar, Begins, Equal, Same };
    const auto match = [&](int row) {
        const QString key = table->GetCell(row, keyColumn);
        if (key == text) return Same;
        if (exactMatch) return None;
        if (!key.startsWith(text, Qt::CaseInsensitive)) return BeginsWithoutAccents(key, text) ? Similar : None;
        return key.size() == text.size() ? Equal : Begins;
    };
    int found = GetCurrentRow();
    Match best = found < 0 ? None : match(found);
    if (best == None) found = -1;
    for (int row = 0; row < table->GetNbRows() && best != Same; ++row)
        if (const Match now = match(row); now > best) {
            best = now;
            found = row;
        }
    return found;
}

void CComboTable::FollowText()
{
    current = FindRow(lineEdit()->text());
    if (IsDroppedDown()) ShowInList();
}

void CComboTable::Complete()
{
    if (!completes) return;
    const QString typed = lineEdit()->text().trimmed();
    SetCurrentRow(GetCurrentRow());
    if (current < 0 && !typed.isEmpty()) Q_EMIT Refused("Aucun choix de la liste ne commence par \"" + typed + "\" !");
}

void CComboTable::Choose(int row)
{
    SetCurrentRow(row);
    lineEdit()->selectAll();
    Q_EMIT Changed();
}

// ---- The list

QSize CComboTable::Prepare()
{
    list->Refresh();
    list->AutoSize(3);
    const int bar = list->verticalScrollBar()->sizeHint().width();
    return {list->GetColumnsWidth() + bar, list->GetRowsHeight()};
}

void CComboTable::OnDroppedDown()
{
    list->FillWidth();
    ShowInList();
}

void CComboTable::ShowInList()
{
    list->SetCurrentRow(GetCurrentRow());
    list->EnsureRowVisible(std::max(GetCurrentRow(), 0));
}

bool CComboTable::OnDropDownKey(int key)
{
    const int row = list->GetCurrentRow(), count = table ? table->GetNbRows() : 0; // the mouse may have moved it
    const CCellBlock seen = list->VisibleCells();
    const int page = std::max(seen.maxRow - seen.minRow, 1);
    const auto go = [&](int step) {
        if (count > 0) Choose(std::clamp(row + step, 0, count - 1));
        return true;
    };
    switch (key) {
    case Qt::Key_Up: return go(-1);
    case Qt::Key_Down: return go(1);
    case Qt::Key_PageUp: return go(-page);
    case Qt::Key_PageDown: return go(page);
    case Qt::Key_Home: return go(-count);
    case Qt::Key_End: return go(count);
    case Qt::Key_Return:
    case Qt::Key_Enter:
        hidePopup();
        if (row >= 0) Choose(row);
        return true;
    default: return false;
    }
}
