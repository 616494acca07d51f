#include "pagelib/api/Call.h"
#include <mutex>

namespace tyx {

namespace {

struct Kept {
    std::mutex mutex;
    std::map<const HandleTarget*, std::shared_ptr<HandleTarget>> targets;
} kept;

}

TyxHandle Keep(std::shared_ptr<HandleTarget> target, DocData* document)
{
    const TyxHandle handle = target->IssueHandle(document);
    const std::lock_guard lock(kept.mutex);
    kept.targets.emplace(target.get(), target);
    return handle;
}

void Release(HandleTarget& target)
{
    target.RevokeHandle();
    const std::lock_guard lock(kept.mutex);
    kept.targets.erase(&target);
}

void CopyText(std::string_view text, char* buffer, std::int32_t* size)
{
    if (!size || (buffer && *size <= 0)) return;
    if (buffer) {
        text = text.substr(0, *size - 1);
        buffer[text.copy(buffer, text.size())] = '\0';
    }
    *size = std::int32_t(text.size() + 1);
}

}
