#include "pagelib/core/HandleTarget.h"
#include <mutex>
#include <unordered_map>
#include <utility>

namespace tyx {

namespace {

struct Table {
    std::mutex mutex;
    std::unordered_map<std::uintptr_t, HandleTarget::Found> targets;
    std::uintptr_t last = 0;
};

[[gnu::init_priority(101)]] Table table; // made first, so that it outlives the documents that a host leaves open

}

void* HandleTarget::IssueHandle(DocData* document)
{
    const std::lock_guard lock(table.mutex);
    number = ++table.last;
    table.targets[number] = {this, document};
    return GetHandle();
}

void HandleTarget::RevokeHandle()
{
    if (!number) return;
    const std::lock_guard lock(table.mutex);
    table.targets.erase(std::exchange(number, 0));
}

HandleTarget::Found HandleTarget::Find(void* handle)
{
    const std::lock_guard lock(table.mutex);
    const auto found = table.targets.find(reinterpret_cast<std::uintptr_t>(handle));
    return found == table.targets.end() ? Found() : found->second;
}

}
