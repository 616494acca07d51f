#include "terminal/windows/FindDialog.h"
#include "terminal/windows/Appearance.h"

FindDialog::FindDialog(LogPane& log, QWidget* parent) : QDialog(parent), log(log)
{
    setWindowTitle("Find");
    text.setMaxLength(127);
    text.setMinimumWidth(220);
    auto* caption = new QLabel("Fi&nd what:", this);
    caption->setBuddy(&text);

    auto* grid = new QGridLayout(this);
    grid->setSizeConstraint(QLayout::SetFixedSize);
    grid->addWidget(caption, 0, 0);
    grid->addWidget(&text, 0, 1);
    grid->addWidget(&wholeWord, 1, 1);
    grid->addWidget(&matchCase, 2, 1);
    grid->addWidget(&next, 0, 2);
    grid->addWidget(&cancel, 1, 2);

    next.setDefault(true);
    next.setEnabled(false);
    connect(&text, &QLineEdit::textChanged, this, [this] { next.setEnabled(!text.text().isEmpty()); });
    connect(&next, &QPushButton::clicked, this, &FindDialog::FindNext);
    connect(&cancel, &QPushButton::clicked, this, &QDialog::reject);
}

void FindDialog::FindNext()
{
    if (!log.Find({text.text(), wholeWord.isChecked(), matchCase.isChecked()}))
        QMessageBox::information(this, productName, "Text not found");
}
