#include "competition/windows/Filtrage.h"
#include "competition/CompetitorFilter.h"

namespace {

struct Field {
    Criterion::Kind kind;
    const char *caption, *column, *name;          // the name is that of the message
    enum { Codes, Listed, Names } values = Codes; // those of the boats are listed; a part of a name will do
};

constexpr Field criteria[] = {{Criterion::Range, "Par Point", "Point", "Point"},
    {Criterion::Range, "Par Année de Naissance", "An", "Année de Naissance"},
    {Criterion::Equal, "Par Sexe", "Sexe", ""},
    {Criterion::List, "Par Catégorie", "Code_categorie", "Catégorie", Field::Listed},
    {Criterion::List, "Par  Nation", "Nation", "Nation"},
    {Criterion::List, "Par  Embarcation", "Code_embarcation", "Embarcation", Field::Listed},
    {Criterion::List, "Par Club", "Club", "Club", Field::Names},
    {Criterion::List, "Par Division", "Division", "Groupe"},
    {Criterion::List, "Par Equipe", "Equipe", "Equipe"},
    {Criterion::List, "Par  Critères", "Critere", "Critère"},
    {Criterion::Range, "Par  Dossard", "Dossard", "Dossard"},
    {Criterion::List, "Par  Bateau", "Bateau", "Bateau", Field::Names}};

}

static QStringList ListValues(const CSqlTable& boats, const char* column)
{
    QStringList values;
    for (int row = 0, at = boats.GetColumnIndex(column); row < boats.GetNbRows(); ++row)
        values << boats.GetCell(row, at);
    values.removeDuplicates();
    values.removeAll({});
    values.sort();
    return values;
}

// Any text, or one of those that stand in the column.
static QComboBox* MakeCombo(const QStringList& values)
{
    auto combo = std::make_unique<QComboBox>();
    combo->setEditable(true);
    combo->setCompleter(nullptr); // several can be typed
    combo->addItems(values);
    combo->setCurrentIndex(-1);
    return combo.release();
}

CFiltrage::CFiltrage(const CSqlTable& boats, bool hasTitle, QWidget* parent)
    : CResizingDialog(1033, parent), boats(boats)
{
    std::vector<Item> columns[2];
    const int boxes = QCheckBox(criteria[1].caption).sizeHint().width(); // the widest
    for (const auto& [kind, caption, column, name, values] : criteria) {
        Line line{new QCheckBox(caption, this), {}};
        if (kind == Criterion::Equal) line.fields = {new Choice({"Hommes", "Dames"}, Qt::Horizontal)};
        else if (kind == Criterion::Range) line.fields = {new QLineEdit(this), new QLineEdit(this)};
        else if (values == Field::Listed) line.fields = {MakeCombo(ListValues(boats, column))};
        else line.fields = {new QLineEdit(this)};
        line.on->setMinimumSize(boxes, title.sizeHint().height()); // so that the rows of both halves line up
        for (QWidget* field : line.fields) {
            field->setParent(this); // now, so that Tab leads from its box to it
            field->setEnabled(false);
            connect(line.on, &QCheckBox::toggled, field, &QWidget::setEnabled);
            if (auto* edit = qobject_cast<QLineEdit*>(field)) {
                edit->setMaxLength(kind == Criterion::Range ? 10 : 132);
                edit->resize(kind == Criterion::Range ? 80 : 200, edit->sizeHint().height()); // two beside each other
            }
        }
        columns[lines.size() / 6].push_back(kind == Criterion::Range
                                                ? Row(line.on, "De", line.fields[0], "à", line.fields[1])
                                                : Row(line.on, line.fields[0]));
        lines.push_back(std::move(line));
    }
    auto* titleCaption = new QLabel("Titre", this);
    titleCaption->setMinimumWidth(boxes);
    title.setEnabled(hasTitle);
    Build("Filtrage des Concurrents",
        Row(Item(Item::Block, columns[0]), Item(Item::Block, columns[1])),
        Row(titleCaption, &title),
        &keepsPrevious,
        Row(&ok, Gap, &cancel));
    AddKey("F2", &ok);
    for (size_t i = 0; i < lines.size(); ++i) // "De" and "à" alone would not tell of what
        for (QWidget* field : lines[i].fields)
            field->setAccessibleName(QString("%1 %2").arg(criteria[i].name, field->accessibleName()).trimmed());
}

void CFiltrage::accept()
{
    std::vector<Criterion> chosen;
    for (size_t i = 0; i < lines.size(); ++i) {
        if (!lines[i].on->isChecked()) continue;
        const auto& [kind, caption, column, name, values] = criteria[i];
        if (kind == Criterion::Equal) {
            chosen.push_back({kind, column, static_cast<Choice*>(lines[i].fields[0])->Value() ? "F" : "M", {}});
            continue;
        }
        QStringList texts;
        for (QWidget* field : lines[i].fields) {
            texts << field->metaObject()->userProperty().read(field).toString();
            if (!texts.last().isEmpty()) continue;
            field->setFocus();
            const char* which = kind == Criterion::List ? "" : texts.size() == 1 ? "Min " : "Max ";
            return Tell(this, QString("Zone %1 %2Vide !").arg(name, which), "Information Filtrage");
        }
        if (values == Field::Names) texts[0] = CompleteNames(texts[0], ListValues(boats, column));
        chosen.push_back({kind, column, texts.value(0), texts.value(1)});
    }
    filter = MakeFilter(chosen);
    if (!filter.isEmpty() && !boats.SelectRows(filter))
        return Tell(this, "Ce filtre est incorrect : " + filter, "Information Filtrage");
    CResizingDialog::accept();
}
