#pragma once
#include "pagelib/core/objects/TyxObject.h"
#include <memory>
#include <vector>

namespace tyx {

/// A coordinate that stands for an edge. Any other negative one is a width or a height.
enum PositionCode {
    Free = -1, // left to the object
    LastLeft = -2,
    LastRight = -3,
    OutLeft = -4,
    OutRight = -5,
    LastTop = -6,
    LastBottom = -7,
    OutTop = -8,
    OutBottom = -9,
};

struct TyxPage {
    Size size;
    bool landscape = false;
    int paperBin = -1;
    Rect outRect;                                    // inside the margins
    Rect lastPosition;                               // of the object placed last
    Size renderedSize;                               // of what was measured last without being placed
    std::vector<std::unique_ptr<TyxObject>> objects; // in the order in which they are drawn

    const int* FindEdge(int code) const; // null for what is no edge
    void SetEdge(int code, int position);
    void SetPaperBin(int bin) { paperBin = bin == 255 ? -1 : bin; } // a document holds it in a byte
    Rect Resolve(Rect rect) const; // its edges, widths and heights become positions; what is free stays so
};

}
