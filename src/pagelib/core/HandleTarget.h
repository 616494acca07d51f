#pragma once
#include <cstdint>

namespace tyx {

class DocData;

/// Something that a host can hold by a handle. A handle is a number that is looked up and never given twice, so one
/// that outlives its target finds nothing.
class HandleTarget {
public:
    HandleTarget() = default;
    HandleTarget(const HandleTarget&) {} // a copy has no handle yet
    HandleTarget& operator=(const HandleTarget&) = delete;
    virtual ~HandleTarget() { RevokeHandle(); }

    void* IssueHandle(DocData* document); // once; the document that it belongs to, if any, outlives it
    void* GetHandle() const { return reinterpret_cast<void*>(number); }
    void RevokeHandle();

    struct Found {
        HandleTarget* target = nullptr;
        DocData* document = nullptr;
    };
    static Found Find(void* handle);

private:
    std::uintptr_t number = 0;
};

}
