#include "pagelib/preview/Dialogs.h"
#include "pagelib/core/DocData.h"
#include "pagelib/devices/Application.h"
#include "pagelib/preview/Texts.h"
#include <QMessageBox>

namespace tyx {

QWidget* OwnerOfDialogs(const DocData& document)
{
    QWidget* preview = document.view ? document.view->GetShownWindow() : nullptr;
    return preview ? preview : document.host.GetParent();
}

void ShowError(const DocData& document, const QString& text)
{
    if (!CanShowWindows()) return;
    const Modal<QMessageBox> box(
        QMessageBox::Critical, GuiText(document, TextId::Error), text, QMessageBox::NoButton, OwnerOfDialogs(document));
    box->setTextFormat(Qt::PlainText);
    box->addButton(GuiText(document, TextId::Ok), QMessageBox::AcceptRole);
    box->exec();
}

}
