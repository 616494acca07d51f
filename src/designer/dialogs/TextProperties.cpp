#include "designer/dialogs/TextProperties.h"
#include "designer/dialogs/FontDialog.h"

// ---- Field

CReportFieldProperties::CReportFieldProperties(CReportEntityField& field, QWidget* parent)
    : CDiagramPropertyDlg(6011, &field, parent), field(field)
{
    Build("Field properties",
        Row("Name", &name),
        Group("Justification", &justification),
        Row(&chooseFont, Gap),
        Row(&ok, Gap, &cancel));
    connect(&chooseFont, &QPushButton::clicked, this, [this] { ChooseFont(letters, this, 10); });
}

void CReportFieldProperties::SetValues()
{
    name.setText(field.title);
    justification.SetValue(field.alignment);
    letters = field.font;
}

void CReportFieldProperties::Apply()
{
    field.title = name.text();
    EntitySettings().font = field.font = letters;
    EntitySettings().alignment = field.alignment = justification.Value();
}

// ---- Label

CReportLabelProperties::CReportLabelProperties(CReportEntityLabel* label, QWidget* parent)
    : CDiagramPropertyDlg(6004, label, parent), label(label)
{
    cancel.SetText("Annuler");
    information.setReadOnly(true);
    information.resize(460, information.sizeHint().height());
    Build("Propriétés Label",
        Row("Nom", &information),
        Row("Libellé", &text),
        label ? Item() : Row("largeur", &columnWidth),
        label ? Item() : Row("Format", &format),
        Row(&ok, Gap, &cancel));
    text.setFocus();
}

void CReportLabelProperties::SetValues()
{
    if (label) SetWholeText(text, label->GetText());
    ShowPlace();
}

void CReportLabelProperties::ShowPlace()
{
    if (!label) return;
    const auto [left, top, right, bottom] = label->GetRect();
    information.setText("Name=" + label->title +
                        QString(",Id=%1,FontSize=%2,left=%3,right=%4,top=%5,bottom=%6")
                            .arg(label->GetIndex())
                            .arg(label->font.size)
                            .arg(left)
                            .arg(right)
                            .arg(top)
                            .arg(bottom));
}

void CReportLabelProperties::Apply()
{
    if (label && text.isModified()) label->Correct(text.text());
}
