#include "pagelib/preview/mail/Mail.h"
#include "pagelib/devices/Application.h"
#include "pagelib/preview/Dialogs.h"
#include "pagelib/preview/mail/MailFiles.h"
#include "pagelib/preview/mail/MailProgram.h"
#include <atomic>
#include <QMessageBox>

namespace tyx {

namespace {

constinit std::atomic_flag hasFailedBefore;

TyxError Refuse(const DocData& document, QWidget* owner)
{
    if (!hasFailedBefore.test_and_set() && document.host.GetParent() && CanShowWindows())
        Modal<QMessageBox>(
            QMessageBox::Critical, "ERROR:", "MAPI is not properly setup on this machine!", QMessageBox::Ok, owner)
            ->exec();
    return TyxError::MailNotAvailable;
}

TyxError Send(DocData& document)
try {
    const MailSettings settings = MailSettings::Of(document); // a copy: the host may be asked to paint meanwhile
    MailFiles files(document);
    for (const MailSettings::Attachment& attachment : settings.attachments)
        if (const TyxError error = files.Add(attachment); error != TyxError::None) return error;
    if (!OpenDraft(settings.GetAddress(), files.GetPaths())) return TyxError::MailFailed;
    files.Keep();
    return TyxError::None;
} catch (const std::exception&) {
    return TyxError::Failed;
}

}

bool IsMailAvailable()
{
    static const bool isAvailable = FindMailProgram();
    return isAvailable;
}

void SendDocumentMail(DocData& document, QWidget* owner)
{
    document.lastError = IsMailAvailable() ? Send(document) : Refuse(document, owner);
}

}
