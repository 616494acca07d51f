#include "script/machine/LuaHandles.h"

LuaHandle LuaHandles::Add(Entry entry)
{
    static quintptr last = 0; // of all machines
    return entries.emplace(LuaHandle(++last), std::move(entry)).first->first;
}

const void* LuaHandles::Find(LuaHandle handle, const std::type_info& kind, bool asConst) const
{
    const auto found = entries.find(handle);
    if (found == entries.end()) return nullptr;
    const Entry& entry = found->second;
    return *entry.kind == kind && (asConst || !entry.isConst) ? entry.find() : nullptr;
}

// Out of the map first: a destructor may let events in, and with them the script.
void LuaHandles::Release(LuaHandle handle) { entries.extract(handle); }

void LuaHandles::TakeBack(const void* object)
{
    while (const auto node = byAddress.extract(object)) Release(node.mapped());
}
