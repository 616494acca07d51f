#pragma once
#include <functional>
#include <map>
#include <memory>
#include <QPointer>
#include <typeinfo>
#include <unordered_map>

/// What a script holds of an object: a number that is never used twice, as a light user datum. None is nil.
enum class LuaHandle : quintptr { None };

/// The objects that one script can reach. A handle is looked up with its kind, the very class that it was made for, so one
/// that is stale, forged or of another kind finds nothing. One made for a const class finds only a const object.
///
///     LuaHandle own = handles.Own(std::make_unique<CSqlTable>());
///     LuaHandle shown = handles.Follow<const CSqlTable>([&view] { return view.GetRanking(); });
///     const CSqlTable* table = handles.Find<const CSqlTable>(own);
class LuaHandles {
public:
    /// It lives until its handle ends, or as long as the machine.
    template <class T> LuaHandle Own(std::unique_ptr<T> object)
    {
        if (!object) return LuaHandle::None;
        const LuaHandle handle = Lend(*object);
        entries[handle].owned = {
            object.release(), [](void* owned) { std::default_delete<T>()(static_cast<T*>(owned)); }};
        return handle;
    }

    /// The same handle each time. That of a QObject ends with it; any other is taken back before its object goes, unless
    /// `find` tells when it has gone.
    template <class T> LuaHandle Lend(T& object)
    {
        if constexpr (std::is_base_of_v<QObject, T>)
            return Lend(object, [alive = QPointer<T>(&object)] { return alive.data(); });
        else return Lend(object, [&object] { return &object; });
    }
    template <class T, class Finder> LuaHandle Lend(T& object, Finder find)
    {
        for (auto [at, end] = byAddress.equal_range(&object); at != end; ++at)
            if (Find<T>(at->second) == &object) return at->second;
        return byAddress.emplace(&object, Follow<T>(std::move(find)))->second;
    }

    /// It is asked for at each use; null: it is gone.
    template <class T, class Finder> LuaHandle Follow(Finder find)
    {
        return Add({&typeid(T), std::is_const_v<T>, [find]() -> const void* { return static_cast<T*>(find()); }});
    }

    template <class T> T* Find(LuaHandle handle) const
    {
        return static_cast<T*>(const_cast<void*>(Find(handle, typeid(T), std::is_const_v<T>)));
    }

    template <class T> std::map<LuaHandle, T*> FindAll() const // the oldest first
    {
        std::map<LuaHandle, T*> found;
        for (const auto& entry : entries)
            if (T* object = Find<T>(entry.first)) found.emplace(entry.first, object);
        return found;
    }

    /// What was owned is only lent from now on; null when it was not owned.
    template <class T> std::unique_ptr<T> Disown(T& object)
    {
        return std::unique_ptr<T>(static_cast<T*>(entries[Lend(object)].owned.release()));
    }

    void Release(LuaHandle handle);    // one that follows
    void TakeBack(const void* object); // what was lent, or owned: that one is destroyed

private:
    struct Entry {
        const std::type_info* kind = nullptr;
        bool isConst = false;
        std::function<const void*()> find;
        std::unique_ptr<void, void (*)(void*)> owned{nullptr, nullptr};
    };
    LuaHandle Add(Entry entry);
    const void* Find(LuaHandle handle, const std::type_info& kind, bool asConst) const;

    std::unordered_map<LuaHandle, Entry> entries;
    std::unordered_multimap<const void*, LuaHandle> byAddress;
};
