#include "pagelib/devices/pictures/ImageDataSourceList.h"
#include <mutex>
#include <unordered_map>

namespace tyx::ImageDataSourceList {

namespace {

constexpr std::size_t maxImages = 1024;

struct Registry {
    Image::Ptr FindOrCreate(ImageDataSource::Ptr source, const PictureRequest& request)
    {
        for (auto [entry, end] = images.equal_range(source->GetIdentity()); entry != end; ++entry) {
            const Image::Ptr image = entry->second.lock();
            if (!image) continue;
            if (image->request == request) return image;
            source = image->source;
        }
        const Image::Ptr image = Image::Create(source, request);
        if (!image) return nullptr;
        if (images.size() >= sweepAt) {
            std::erase_if(images, [](const auto& entry) { return entry.second.expired(); });
            sweepAt = 2 * images.size() + 64;
        }
        images.emplace(source->GetIdentity(), image);
        return image;
    }

    void Keep(const Image::Ptr& image)
    {
        kept[image] = ++requests;
        if (kept.size() > maxImages)
            kept.erase(std::ranges::min_element(kept, {}, [](const auto& entry) { return entry.second; }));
    }

    std::mutex mutex;
    std::unordered_multimap<std::string, std::weak_ptr<const Image>> images; // by their source's identity
    std::unordered_map<Image::Ptr, std::uint64_t> kept;                      // with when each was last asked for
    std::uint64_t requests = 0;
    std::size_t sweepAt = 0;
    std::atomic<int> documentCount = 0;
};
[[gnu::init_priority(102)]] Registry registry; // outlives every document, and ends before the cache

}

Image::Ptr GetImage(ImageDataSource::Ptr source, const PictureRequest& request)
{
    if (!source) return nullptr;
    const std::lock_guard lock(registry.mutex);
    const Image::Ptr image = registry.FindOrCreate(std::move(source), request);
    if (image && !image->source->HoldsItsBytes()) registry.Keep(image);
    return image;
}

OpenDocument::OpenDocument() { ++registry.documentCount; }

OpenDocument::~OpenDocument()
{
    const std::lock_guard lock(registry.mutex);
    --registry.documentCount;
    std::erase_if(registry.kept, [](const auto& entry) {
        return entry.first.use_count() == 1 && entry.first->source->GetKind() == ImageDataSource::Kind::Embedded;
    });
}

bool IsAnyDocumentOpen() { return registry.documentCount > 0; }

}
