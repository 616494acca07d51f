#pragma once
#include "pagelib/base/RfwFileStream.h"

namespace tyx {

/// All the bytes of a file; none when it cannot be read.
inline std::string ReadFontFile(const std::string& path)
{
    RfwFileStream file(path, RfwFileStream::Mode::Read);
    return file.ReadText(file.GetSize());
}

}
