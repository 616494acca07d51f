#pragma once
#include "pagelib/core/DocData.h"

namespace tyx {

/// What the host's notification Print tells.
enum class PrintEvent { Aborted, Start, Ended, SetupFailed, Query, Ready };

inline int Send(const DocData& document, PrintEvent event)
{
    return document.host.Send(TyxHostMessage::Print, int(event));
}
inline void Post(const DocData& document, PrintEvent event) { document.host.Post(TyxHostMessage::Print, int(event)); }

}
