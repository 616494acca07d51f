#pragma once
#include "pagelib/core/DrawingState.h"
#include "pagelib/core/HandleTarget.h"

namespace tyx {

/// What a document and a placed object share: the host sets these properties through the handle of either.
/// Null means that it has no such property.
class TyxBase : public HandleTarget {
public:
    virtual std::uint32_t& GetFlags() = 0; // of ObjectFlag
    virtual Pen* GetPen() { return nullptr; }
    virtual Fill* GetFill() { return nullptr; }
};

}
