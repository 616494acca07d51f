#include "timing/windows/tools/ToolBarOuvreur.h"
#include "timing/tools/MedalLimits.h"
#include "ui/Colours.h"

// A value on its own piece of paper, which is there before the value is.
static CLabel* Cell(CLabel& label, const QString& name, const QColor& ground = Colours::paper)
{
    label.SetBkColor(ground).SetFontBold(true);
    label.setAccessibleName(name);
    label.setTextFormat(Qt::PlainText);
    label.setAlignment(Qt::AlignCenter);
    label.setMargin(3);
    label.setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    return &label;
}

CToolBarOuvreur::CToolBarOuvreur(CBase& base, QWidget* parent) : FloatingBar(5022, parent), base(base)
{
    auto* rows = new QVBoxLayout(&content);
    rows->setContentsMargins({});
    rows->addLayout(&line);
    rows->addLayout(&table);
    PlaceOuvreur();
    PlaceMedals();
    content.resize(420, content.sizeHint().height()); // no wider than the lists, on a laptop
    Build("Info Ouverture", &content);
    AddAnchor(Wide, &content);
    setFixedHeight(sizeHint().height());
    Refresh();
}

void CToolBarOuvreur::PlaceOuvreur()
{
    for (const auto& [caption, value, share] :
        {std::tuple{"Ouvreur", &ouvreur, 5}, {"H", &handicap, 2}, {"T", &time, 3}, {"B", &baseTime, 3}}) {
        line.addWidget(new QLabel(caption, &content));
        line.addWidget(Cell(*value, caption), share);
    }
}

void CToolBarOuvreur::PlaceMedals()
{
    table.setSpacing(2);
    table.addWidget(new QLabel("%", &content), 1, 0);
    table.addWidget(new QLabel("Tps ", &content), 2, 0);
    for (MedalColumn& column : columns) {
        const int at = table.columnCount();
        table.addWidget(Cell(column.label, QString("L%1").arg(at), Colours::header), 0, at);
        table.addWidget(Cell(column.bound, QString("P%1").arg(at)), 1, at);
        table.addWidget(Cell(column.limit, QString("T%1").arg(at)), 2, at);
    }
}

void CToolBarOuvreur::Refresh()
{
    const MedalLimits limits(base);
    ouvreur.setText(limits.ouvreur);
    handicap.setText(limits.handicap.trimmed());
    time.setText(limits.time);
    baseTime.setText(limits.baseTime);
    for (size_t i = 0; i < columns.size(); ++i) {
        auto& [label, bound, limit] = columns[i];
        const bool exists = i < limits.medals.size();
        for (CLabel* cell : {&label, &bound, &limit}) cell->setVisible(exists);
        table.setColumnStretch(int(i) + 1, exists);
        if (!exists) continue;
        label.setText(limits.medals[i].label);
        bound.setText(limits.medals[i].bound.trimmed());
        limit.setText(limits.medals[i].limit);
    }
}
