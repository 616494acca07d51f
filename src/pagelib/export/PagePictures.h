#pragma once
#include "pagelib/core/DocData.h"

/// One page, or a part of it, as a metafile or a bitmap: in the drawing state's picture type, or else by the name.
namespace tyx {

TyxError WritePagePicture(DocData& document, const std::string& fileName, int page, std::optional<Rect> part = {});
TyxError WritePagePicture(DocData& document, RfwStream& stream, int page, std::optional<Rect> part = {});

}
