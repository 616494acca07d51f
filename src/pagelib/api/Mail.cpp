// The mail of a document.
#include "pagelib/preview/mail/Mail.h"
#include "pagelib/api/Call.h"
#include "pagelib/preview/Dialogs.h"
#include "pagelib/preview/mail/MailSettings.h"

using namespace tyx;

static void OnMail(TyxHandle doc, auto work)
{
    OnDocument(doc, [&](DocData& document) { work(MailSettings::Of(document)); });
}

int32_t TyxIsMAPIInstalled(TyxHandle doc)
{
    return Attempt(doc, [](DocData&) { return IsMailAvailable() ? TyxError::None : TyxError::MailNotAvailable; });
}

int32_t TyxMailDoc(TyxHandle doc)
{
    return Attempt(doc, [](DocData& document) { SendDocumentMail(document, OwnerOfDialogs(document)); });
}

// A mail program takes no mail to send unseen, and chooses its sender itself.
void TyxSetMailWithDialog(TyxHandle, int32_t) {}
void TyxSetMailSender(TyxHandle, const char*) {}

void TyxSetMailSubject(TyxHandle doc, const char* subject)
{
    OnMail(doc, [&](MailSettings& mail) { mail.subject = TextOf(subject); });
}

void TyxSetMailText(TyxHandle doc, const char* text)
{
    OnMail(doc, [&](MailSettings& mail) { mail.text = TextOf(text); });
}

void TyxAddMailReceiver(TyxHandle doc, const char* address, int32_t type)
{
    OnMail(doc, [&](MailSettings& mail) { mail.AddReceiver(std::string(TextOf(address)), type); });
}

void TyxClearMailReceivers(TyxHandle doc)
{
    OnMail(doc, [](MailSettings& mail) { mail.receivers.clear(); });
}

void TyxAddMailAttachment(TyxHandle doc, const char* path, const char* name)
{
    OnMail(doc, [&](MailSettings& mail) { mail.Add({std::string(TextOf(path)), std::string(TextOf(name))}); });
}

void TyxClearMailAttachments(TyxHandle doc)
{
    OnMail(doc, [](MailSettings& mail) { mail.attachments.clear(); });
}
