#include "pagelib/devices/pictures/BinaryImageCache.h"
#include "pagelib/devices/pictures/ImageDataSourceList.h"
#include <list>
#include <map>
#include <mutex>

namespace tyx::BinaryImageCache {

namespace {

constexpr std::int64_t kilobyte = 1024;
using Key = std::pair<const Image*, int>;

struct Cache {
    using Entries = std::list<std::pair<Key, Bitmap>>;

    Entries::iterator Drop(Entries::iterator entry)
    {
        usedBytes -= entry->second.GetByteCount();
        places.erase(entry->first);
        return entries.erase(entry);
    }

    void Trim(std::int64_t bytesNeeded)
    {
        for (auto entry = entries.begin(); entry != entries.end() && maxBytes - usedBytes < bytesNeeded;)
            entry = entry->second.IsShared() ? std::next(entry) : Drop(entry);
    }

    std::mutex mutex;
    Entries entries; // the last was used last
    std::map<Key, Entries::iterator> places;
    std::int64_t maxBytes = 16384 * kilobyte, usedBytes = 0;
};
[[gnu::init_priority(101)]] Cache cache; // outlives every image

}

void SetCacheSize(int kilobytes)
{
    const bool keepsAll = kilobytes <= 0 && ImageDataSourceList::IsAnyDocumentOpen();
    const std::lock_guard lock(cache.mutex);
    cache.maxBytes = std::max(kilobytes, 0) * kilobyte;
    if (!keepsAll) cache.Trim(INT64_MAX);
}

int GetCacheSize()
{
    const std::lock_guard lock(cache.mutex);
    return int(cache.maxBytes / kilobyte);
}

int GetCacheUsed()
{
    const std::lock_guard lock(cache.mutex);
    return Saturated(cache.usedBytes / kilobyte);
}

Bitmap Find(const Image& image, int variant)
{
    const std::lock_guard lock(cache.mutex);
    const auto place = cache.places.find({&image, variant});
    if (place == cache.places.end()) return {};
    cache.entries.splice(cache.entries.end(), cache.entries, place->second);
    return place->second->second;
}

void Register(const Image& image, int variant, const Bitmap& bitmap)
{
    const std::lock_guard lock(cache.mutex);
    const Key key{&image, variant};
    cache.Trim(bitmap.GetByteCount());
    cache.places[key] = cache.entries.emplace(cache.entries.end(), key, bitmap);
    cache.usedBytes += bitmap.GetByteCount();
}

void Trim(std::int64_t bytesNeeded)
{
    const std::lock_guard lock(cache.mutex);
    cache.Trim(bytesNeeded);
}

void Forget(const Image& image)
{
    const std::lock_guard lock(cache.mutex);
    auto place = cache.places.lower_bound({&image, INT32_MIN});
    while (place != cache.places.end() && place->first.first == &image) cache.Drop(place++->second);
}

}
