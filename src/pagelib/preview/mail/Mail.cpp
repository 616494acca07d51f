#include "pagelib/preview/mail/Mail.h"

namespace tyx {

bool IsMailAvailable() { return false; }

void SendDocumentMail(DocData& document, QWidget*) { document.lastError = TyxError::MailNotAvailable; }

}
