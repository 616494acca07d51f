#include "grid/GridColumnsDlg.h"
#include "data/tables/SqlTable.h"

static bool Shows(const ColumnLayout& columns, int column)
{
    return std::any_of(columns.begin(), columns.end(), [=](const ShownColumn& c) { return c.column == column; });
}

// ---- One side

GridColumnList::GridColumnList(const QString& heading)
{
    setAccessibleName(heading);
    editable = dragRows = dragColumns = false;
    SetFixedRowCount();
    InsertColumn("", DrawRight);
    InsertColumn(heading, DrawLeft);
    SetFixedColumnCount();
    SetColumnWidth(0, 32);
    resize(220, 300);
}

void GridColumnList::Fill(const CSqlTable& table, const ColumnLayout& columns, const std::vector<int>& selected)
{
    ResetSelectedRange();
    SetRowCount(1 + int(columns.size()));
    for (int i = 0; i < int(columns.size()); ++i) {
        SetItemText(i + 1, 0, QString::number(i + 1));
        SetItemText(i + 1, 1, table.GetColumn(columns[size_t(i)].column)->GetTitle());
        GetCell(i + 1, 0)->format = DrawRight;
    }
    for (const int place : selected) selection.Add({place + 1, 1, place + 1, 1});
    if (!selected.empty()) SetFocusCell({selected.front() + 1, 1});
    Refresh();
}

std::vector<int> GridColumnList::GetSelected() const
{
    std::vector<int> places = selection.Rows(1);
    for (int& place : places) --place;
    return places;
}

// ---- Both dialogs

ColumnChooser::ColumnChooser(int templateId, QWidget* parent) : CResizingDialog(templateId, parent)
{
    connect(&add, &QPushButton::clicked, this, [this] { Add(); });
    connect(&remove, &QPushButton::clicked, this, [this] { Remove(); });
    connect(&up, &QPushButton::clicked, this, [this] { Move(-1); });
    connect(&down, &QPushButton::clicked, this, [this] { Move(1); });
    AddKey("F2", &ok);
    AddKey("F5", &add);
    AddKey("F6", &remove);
    AddKey("F7", &up);
    AddKey("F8", &down);
}

// ---- Order and widths

CGridCtrlColumnsDlg::CGridCtrlColumnsDlg(
    const CSqlTable& table, const ColumnLayout& shown, int characterWidth, QWidget* parent)
    : ColumnChooser(3000, parent), active(shown), table(table)
{
    for (int column = 0; column < table.GetNbColumns(); ++column)
        if (!Shows(shown, column)) available.push_back({column, table.GetColumn(column)->GetWidth() * characterWidth});

    auto* body = new QWidget(this); // both lists grow in it
    auto* places = new QGridLayout(body);
    places->setContentsMargins({});
    auto* between = new QVBoxLayout;
    between->addStretch();
    between->addWidget(&add);
    between->addWidget(&remove);
    between->addStretch();
    auto* below = new QHBoxLayout;
    auto* label = new QLabel("Largeur en Pixel");
    label->setBuddy(&width);
    for (QWidget* control : std::initializer_list<QWidget*>{&up, &down, label, &width}) below->addWidget(control);
    places->addWidget(&availableList, 0, 0, 2, 1);
    places->addLayout(between, 0, 1);
    places->addWidget(&activeList, 0, 2);
    places->addLayout(below, 1, 2);
    places->setColumnStretch(0, 1);
    places->setColumnStretch(2, 1);
    body->resize(body->sizeHint().expandedTo({0, 380}));
    Build("Colonnes", body, Row(&ok, Gap, &cancel));
    AddAnchor(Wide | High, body);
    AddAnchor(Bottom, &ok);
    AddAnchor(Right | Bottom, &cancel);
    width.required = false;

    connect(&width, &QLineEdit::textEdited, this, [this] {
        const int place = activeList.GetFocusCell().row - 1;
        if (place >= 0) active[size_t(place)].width = width.Value();
    });
    activeList.onNotice = [this](GridDispInfo& notice) {
        if (notice.code == GCN_SELCHANGED) ShowWidth();
        return 0;
    };
    Fill();
}

void CGridCtrlColumnsDlg::Fill(const std::vector<int>& selected)
{
    availableList.Fill(table, available);
    activeList.Fill(table, active, selected);
    ShowWidth();
}

void CGridCtrlColumnsDlg::ShowWidth()
{
    const int row = activeList.GetFocusCell().row;
    const bool selected = row > 0 && activeList.IsRowSelected(row);
    width.setEnabled(selected);
    width.setText(selected ? QString::number(active[size_t(row - 1)].width) : QString());
}

void CGridCtrlColumnsDlg::Add()
{
    Transfer(availableList,
        available,
        active,
        "La sélection des Colonnes Disponibles est vide ! Ajout impossible !",
        "Information Ajout colonnes");
}

void CGridCtrlColumnsDlg::Remove()
{
    Transfer(activeList,
        active,
        available,
        "La sélection des Colonnes Actives est vide ! Suppression impossible !",
        "Information Suppression colonnes");
}

void CGridCtrlColumnsDlg::Transfer(
    GridColumnList& list, ColumnLayout& from, ColumnLayout& to, const QString& nothing, const QString& caption)
{
    const std::vector<int> selected = list.GetSelected();
    if (selected.empty()) return Tell(this, nothing, caption);
    for (const int place : selected) to.push_back(from[size_t(place)]);
    for (auto place = selected.rbegin(); place != selected.rend(); ++place) from.erase(from.begin() + *place);
    Fill();
}

void CGridCtrlColumnsDlg::Move(int step)
{
    std::vector<int> selected = activeList.GetSelected();
    if (selected.empty())
        return Tell(this,
            "La sélection des Colonnes Actives est vide ! Déplacement impossible !",
            "Information Déplacement colonnes");
    if (step > 0) std::reverse(selected.begin(), selected.end()); // the foremost goes first
    for (int& place : selected) {
        if (place + step < 0 || place + step >= int(active.size())) break;
        std::swap(active[size_t(place)], active[size_t(place + step)]);
        place += step;
    }
    Fill(selected);
}

// ---- Order alone

CArrangeGridColumns::CArrangeGridColumns(const CSqlTable& table, const std::vector<int>& shown, QWidget* parent)
    : ColumnChooser(3001, parent)
{
    const auto append = [&](QListWidget& list, int column) {
        auto* item = new QListWidgetItem(table.GetColumn(column)->GetTitle(), &list); // which owns it
        item->setData(Qt::UserRole, column);
    };
    for (const int column : shown)
        if (table.GetColumn(column)) append(shownList, column);
    for (int column = 0; column < table.GetNbColumns(); ++column)
        if (table.GetColumn(column)->GetFlags() & CSqlField::Visible &&
            std::find(shown.begin(), shown.end(), column) == shown.end())
            append(available, column);

    Build("Colonnes",
        Row(Column("Colonnes Disponibles", &available),
            Column(Gap, &add, &remove, Gap),
            Column("Colonnes Affichées", &shownList, Row(&up, Gap, &down))),
        Row(&ok, Gap, &cancel));
    AddAnchor(High, &available);
    AddAnchor(Wide | High, &shownList);
    AddAnchor(Bottom, &up, &ok);
    AddAnchor(Right | Bottom, &down, &cancel);
}

std::vector<int> CArrangeGridColumns::GetShown() const
{
    std::vector<int> columns;
    for (int i = 0; i < shownList.count(); ++i) columns.push_back(shownList.item(i)->data(Qt::UserRole).toInt());
    return columns;
}

void CArrangeGridColumns::Transfer(QListWidget& from, QListWidget& to)
{
    const int place = from.currentRow();
    if (place < 0) return Tell(this, "Aucune Colonne sélectionnée ! ", "Information");
    to.addItem(from.takeItem(place));
    to.setCurrentRow(to.count() - 1);
    from.setCurrentRow(std::min(place, from.count() - 1));
}

void CArrangeGridColumns::Move(int step)
{
    const int place = shownList.currentRow(), target = place + step;
    if (place < 0) return Tell(this, "Aucune Colonne sélectionnée ! ", "Information");
    if (target < 0 || target >= shownList.count()) return QApplication::beep();
    shownList.insertItem(target, shownList.takeItem(place));
    shownList.setCurrentRow(target);
}
