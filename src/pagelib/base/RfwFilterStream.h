#pragma once
#include "pagelib/base/RfwStream.h"

namespace tyx {

/// A stream that sits on a parent, which must outlive it. It is good exactly when its parent is.
class RfwFilterStream : public RfwStream {
public:
    explicit RfwFilterStream(RfwStream& parent) : parent(parent) {}

    std::int64_t Tell() const override { return parent.Tell(); }
    std::int64_t GetSize() const override { return parent.GetSize(); }
    void SeekSet(std::int64_t position) override { parent.SeekSet(position); }
    bool IsGood() const override { return parent.IsGood(); }
    void SetGood(bool good) override { parent.SetGood(good); }
    std::string GetName() const override { return parent.GetName(); }

protected:
    RfwStream& parent;
};

}
