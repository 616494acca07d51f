#include "views/race/GateFields.h"
#include "ui/Colours.h"

GateFields::GateFields(int count) : count(count)
{
    QPalette colours; // as the heading beside it
    colours.setColor(QPalette::Window, Colours::header);
    setPalette(colours);
    setAutoFillBackground(true);
    QFont large = font();
    large.setPixelSize(15);
    large.setBold(true);
    setFont(large);

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 10, 0);
    for (QWidget* part : std::initializer_list<QWidget*>{new QLabel("Portes"), &first, new QLabel("à"), &last})
        row->addWidget(part);
    first.SetValue(1);
    last.SetValue(count);
    first.setAccessibleName("Première porte");
    last.setAccessibleName("Dernière porte");

    for (NumberEdit* field : {&first, &last}) {
        field->setFixedWidth(36);
        field->setAlignment(Qt::AlignCenter);
        connect(field, &QLineEdit::textChanged, this, [this] {
            if (AreValid()) Q_EMIT Changed(first.Value(), last.Value());
        });
    }
    connect(&first, &QLineEdit::returnPressed, &last, [this] {
        last.setFocus();
        last.selectAll();
    });
    connect(&last, &QLineEdit::returnPressed, this, &GateFields::Left);
}

void GateFields::Open()
{
    first.setFocus();
    first.selectAll();
}
