// How long the user waits for a dialog of 25 controls, beside the same controls in a plain dialog of Qt.
#include "Bench.h"
#include "ui/Window.h"

namespace {

struct Controls {
    QLineEdit edits[10];
    QComboBox combos[5];
    QCheckBox checks[4];
    QDateEdit dates[2];
    QTableWidget table{10, 6};
    QPlainTextEdit remark;
};

struct PlainDialog : QDialog {
    PlainDialog()
    {
        auto* rows = new QFormLayout(this);
        for (QWidget& edit : controls.edits) rows->addRow("Nom", &edit);
        for (QWidget& combo : controls.combos) rows->addRow("Club", &combo);
        for (QWidget& check : controls.checks) rows->addRow("", &check);
        for (QWidget& date : controls.dates) rows->addRow("Date", &date);
        rows->addRow(&controls.table);
        rows->addRow("Remarque", &controls.remark);
        rows->addRow(&ok, &cancel);
    }
    Controls controls;
    QPushButton ok{"Valider"}, cancel{"Annuler"};
};

struct ResizingDialog : CResizingDialog {
    ResizingDialog() : CResizingDialog(1, nullptr)
    {
        auto& [edits, combos, checks, dates, table, remark] = controls;
        Build("Paramètres",
            Row(Column(Row("Nom", &edits[0]), Row("Nom", &edits[1]), Row("Nom", &edits[2]), Row("Nom", &edits[3])),
                Column(Row("Nom", &edits[4]), Row("Nom", &edits[5]), Row("Nom", &edits[6]), Row("Nom", &edits[7])),
                Column(Row("Nom", &edits[8]), Row("Nom", &edits[9]), Row("Club", &combos[0]), Row("Club", &combos[1]))),
            Row("Club", &combos[2], "Club", &combos[3], "Club", &combos[4]),
            Group("Options", Row(&checks[0], &checks[1], &checks[2], &checks[3])),
            Row("Début", &dates[0], "Fin", &dates[1]),
            &table,
            Row("Remarque", &remark),
            Row(&ok, Gap, &cancel));
        AddAnchor(Wide | High, &table);
        AddAnchor(Bottom, &remark, &ok);
        AddAnchor(Right | Bottom, &cancel);
    }
    Controls controls;
};

template <class Dialog> void Open()
{
    Dialog dialog;
    dialog.show();
    dialog.grab();
}

}

void Measure()
{
    Compare("open a dialog of 25 controls / a plain QDialog", Open<ResizingDialog>, Open<PlainDialog>, AtMost(20));
}
