#include "designer/dialogs/SettingsDialogs.h"

CEditorSettingsDialog::CEditorSettingsDialog(QWidget* parent) : CResizingDialog(6009, parent)
{
    ok.SetText("OK");
    cancel.SetText("Annuler");
    for (NumberEdit* margin : {&left, &right, &top, &bottom}) margin->setAlignment(Qt::AlignRight);
    SetMargins({100, 100, 100, 100});
    Build("Marges",
        Group("Marges", Row("Gauche", &left, "Droite", &right), Row("Haut", &top, "Bas", &bottom)),
        Row(&ok, Gap, &cancel));
}

void CEditorSettingsDialog::SetMargins(const PageMargins& margins)
{
    left.SetValue(margins.left);
    right.SetValue(margins.right);
    top.SetValue(margins.top);
    bottom.SetValue(margins.bottom);
}

CEfsProperties::CEfsProperties(const QString& title, const QString& given, QWidget* parent)
    : CResizingDialog(6014, parent), text(given)
{
    ok.SetText("OK");
    cancel.SetText("Annuler");
    text.setAccessibleName("Fonte et Format");
    text.resize(420, text.sizeHint().height());
    Build(title.isEmpty() ? "Propriétés Fonte et Format" : title, &text, Row(&ok, Gap, &cancel));
}
