#pragma once
#include "pagelib/core/DocData.h"

class QWidget;

namespace tyx {

bool IsMailAvailable(); // found out once

/// Opens a draft in the user's mail program, with what the host has set, and leaves the outcome as the last error.
/// `owner`, which may be null, is what a message belongs to. The host is not told: that is the mail button's to do.
void SendDocumentMail(DocData& document, QWidget* owner);

}
