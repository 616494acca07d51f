#include "editions/windows/ParamEdition.h"
#include "core/Number.h"

namespace {

struct ColumnItem : QListWidgetItem {
    ColumnItem(const QString& name, CEditionCourse column) : QListWidgetItem(name), column(std::move(column)) {}
    CEditionCourse column;
};

ColumnItem* Selected(const QListWidget& list) { return static_cast<ColumnItem*>(list.selectedItems().value(0)); }

const QStringList justifications{"", "R", "CE"};

int Millimetres(int tenths) { return (tenths + 5) / 10; }

}

CParamEdition::CParamEdition(ReportDefinition& definition, const CSqlTable& results, int nbRuns, QWidget* parent)
    : ColumnChooser(1040, parent), definition(definition)
{
    using D = ReportDefinition;
    texts = {{&orderBy, &D::orderBy},
        {&rupture, &D::rupture},
        {&image, &D::image},
        {&fntEveryRow, &D::fntEveryRow},
        {&fntHeader, &D::fntHeader},
        {&fntHeaderPlus, &D::fntHeaderPlus},
        {&fntTrailer, &D::fntTrailer},
        {&fntRupture, &D::fntRupture}};
    PageMargins &first = definition.firstMargins, &next = definition.nextMargins;
    margins = {{&left, {&first.left, &next.left}},
        {&right, {&first.right, &next.right}},
        {&topFirst, {&first.top}},
        {&topNext, {&next.top}},
        {&bottom, {&first.bottom, &next.bottom}}};
    checks = {{&entetePlus, &D::entetePlus},
        {&piedPage, &D::piedPage},
        {&portrait, &D::portrait},
        {&quadrillage, &D::quadrillage},
        {&pageBreak, &D::pageBreak}};

    code.setReadOnly(true);
    width.setMaxLength(5);
    available.setAccessibleName("Colonnes disponibles");
    printed.setAccessibleName("Colonnes éditées");
    for (QListWidget* list : {&available, &printed}) list->resize(320, 220);
    ok.SetText("Valider @F2@");
    cancel.SetText("Annuler @Esc@");
    Build("Configuration Edition",
        Group("Choix des Colonnes d'Edition", Row(&available, Column(Gap, &add, &remove, &up, &down, Gap), &printed)),
        Row(Column(Row("Code Interne", &code), Row("Libellé", &header), Row("Taille", &width)),
            Group("Justification", &justification),
            Column(Row("Ordre de Tri", &orderBy), Row("Rupture", &rupture), Row("Image de Fond", &image))),
        Row(Group("Marges (mm)",
                Row("Gauche", &left),
                Row("Droite", &right),
                Row("Haut (1ère Page)", &topFirst),
                Row("Haut (2ième Page)", &topNext),
                Row("Bas", &bottom)),
            Group("Fontes",
                Row("Normal", &fntEveryRow),
                Row("Titre", &fntHeader),
                Row("Titre Suppl.", &fntHeaderPlus),
                Row("Pied de Page", &fntTrailer),
                Row("Rupture", &fntRupture)),
            Column(&entetePlus, &piedPage, &portrait, &quadrillage, &pageBreak)),
        Row("Rupture Apres ", &sautLigne, "Coureur(s)"),
        Row(&ok, Gap, &cancel));

    connect(&printed, &QListWidget::itemSelectionChanged, this, [this] { ShowColumn(); });
    for (QLineEdit* edit : {&header, &width}) connect(edit, &QLineEdit::textEdited, this, [this] { StoreColumn(); });
    connect(&justification.buttons, &QButtonGroup::idClicked, this, [this] { StoreColumn(); });
    Fill(results, nbRuns);
}

void CParamEdition::Fill(const CSqlTable& results, int nbRuns)
{
    const std::vector<PrintableColumn> columns = PrintableColumns(nbRuns, results, definition.ofPhase);
    QHash<QString, QString> names;
    for (const PrintableColumn& column : columns) names.insert(column.code, column.name);
    QSet<QString> chosen;
    for (const CEditionCourse& column : definition.columns) {
        chosen.insert(column.code);
        printed.addItem(new ColumnItem(names.value(column.code, column.code), column));
    }
    for (const PrintableColumn& column : columns)
        if (!chosen.contains(column.code))
            available.addItem(
                new ColumnItem(column.name, {column.code, column.width, column.header, column.justification}));

    for (const auto& [edit, member] : texts) edit->setText(definition.*member);
    sautLigne.required = false;
    sautLigne.SetValue(std::max(definition.sautLigne, 0));
    for (const auto& [edit, lengths] : margins) {
        edit->required = false;
        edit->SetValue(Millimetres(*lengths.front()));
    }
    for (const auto& [box, member] : checks) box->setChecked(definition.*member);
    ShowColumn();
}

void CParamEdition::ShowColumn()
{
    const ColumnItem* item = Selected(printed);
    for (QWidget* control : std::initializer_list<QWidget*>{&header, &width, &justification}) control->setEnabled(item);
    const CEditionCourse column = item ? item->column : CEditionCourse();
    code.setText(column.code);
    header.setText(column.label);
    width.setText(item ? QString::number(column.value) : QString());
    justification.SetValue(std::max(0, int(justifications.indexOf(column.justification))));
}

void CParamEdition::StoreColumn()
{
    if (ColumnItem* item = Selected(printed))
        item->column = {
            item->column.code, LeadingInt(width.text()), header.text(), justifications[justification.Value()]};
}

void CParamEdition::TellNoneSelected() { Tell(this, "Aucune Colonne sélectionnée ! ", "Information"); }

void CParamEdition::MoveTo(QListWidget& target, QListWidget& source)
{
    const int row = source.row(Selected(source));
    if (row < 0) return TellNoneSelected();
    target.addItem(source.takeItem(row));
    target.setCurrentRow(target.count() - 1);
    source.setCurrentRow(std::min(row, source.count() - 1));
}

void CParamEdition::Move(int step)
{
    const int row = printed.row(Selected(printed)), to = row + step;
    if (row < 0) return TellNoneSelected();
    if (to < 0 || to >= printed.count()) return QApplication::beep();
    printed.insertItem(to, printed.takeItem(row));
    printed.setCurrentRow(to);
}

void CParamEdition::accept()
{
    definition.columns.clear();
    for (int row = 0; row < printed.count(); ++row)
        definition.columns.push_back(static_cast<ColumnItem*>(printed.item(row))->column);
    for (const auto& [edit, member] : texts) definition.*member = edit->text();
    definition.sautLigne = sautLigne.Value();
    for (const auto& [edit, lengths] : margins)
        if (edit->Value() != Millimetres(*lengths.front())) // else it keeps its tenths, and each page its own
            for (int* length : lengths) *length = 10 * edit->Value();
    for (const auto& [box, member] : checks) definition.*member = box->isChecked();
    CResizingDialog::accept();
}
