#pragma once
#include "pagelib/base/RfwMemoryStream.h"
#include "pagelib/core/DocData.h"
#include "pagelib/tyx.h"

/// The frame of every C function: it finds what a handle stands for, answers 0 for a dead one, and lets no exception
/// reach the host.
///
///     int32_t TyxGetPageCount(TyxHandle doc)
///     {
///         return OnDocument(doc, [](DocData& document) { return document.layout.GetPageCount(); });
///     }
namespace tyx {

/// For the handle of a `Target`, or of a class derived from it; `work` also gets the document that it belongs to.
template <class Target, class Work, class Result = std::invoke_result_t<Work, Target&, DocData&>>
Result On(TyxHandle handle, Work work) noexcept
{
    const HandleTarget::Found found = HandleTarget::Find(handle);
    auto* target = dynamic_cast<Target*>(found.target);
    if (!target || !found.document) return Result();
    const auto document = found.document->shared_from_this(); // the host may close it in a notification
    try {
        return work(*target, *document);
    } catch (const std::exception&) {
        document->lastError = TyxError::Failed;
        return Result();
    }
}

template <class Work> auto OnDocument(TyxHandle doc, Work work) noexcept
{
    return On<DocData>(doc, [&](DocData& document, DocData&) { return work(document); });
}

/// For what can fail: `work` answers its error or leaves it in the document, and the host gets 1 when there is none.
template <class Work> std::int32_t Attempt(TyxHandle doc, Work work) noexcept
{
    return OnDocument(doc, [&](DocData& document) {
        document.lastError = TyxError::None;
        if constexpr (std::is_same_v<decltype(work(document)), TyxError>) document.lastError = work(document);
        else work(document);
        return document.lastError == TyxError::None;
    });
}

struct HostStream : HandleTarget, RfwMemoryStream {};
inline HostStream* FindStream(TyxStream handle) { return dynamic_cast<HostStream*>(HandleTarget::Find(handle).target); }

/// The library owns what the host has made until it is released, or the library ends.
TyxHandle Keep(std::shared_ptr<HandleTarget> target, DocData* document);
void Release(HandleTarget& target);

inline std::string_view TextOf(const char* text) { return text ? text : ""; }

/// Without a buffer the size becomes what is needed; with one, what was copied. Both count the final zero.
void CopyText(std::string_view text, char* buffer, std::int32_t* size);

}
