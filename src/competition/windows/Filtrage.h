#pragma once
#include "data/tables/SqlTable.h"
#include "ui/Window.h"

/// Asks for criteria on registered boats:
///
///     CFiltrage dialog(boats, false, this);
///     if (dialog.exec()) Show(boats.Select(dialog.filter));
class CFiltrage : public CResizingDialog {
public:
    CFiltrage(const CSqlTable& boats, bool hasTitle, QWidget* parent);
    void accept() override;
    QString filter; // which CSqlTable::Select can read; empty: all boats
    QLineEdit title;
    QCheckBox keepsPrevious{"Conserver le Filtre Précédent"};

private:
    struct Line {
        QCheckBox* on;
        std::vector<QWidget*> fields;
    };
    const CSqlTable& boats;
    std::vector<Line> lines;
};
