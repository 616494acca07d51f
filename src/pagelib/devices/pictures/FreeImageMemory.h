#pragma once
#include <FreeImage.h>
#include <memory>
#include <string_view>

namespace tyx {

using FreeImageMemory = std::unique_ptr<FIMEMORY, decltype(&FreeImage_CloseMemory)>;

/// Lets FreeImage read bytes, which it neither copies nor changes; or, without any, write its own.
inline FreeImageMemory OpenMemory(std::string_view bytes = {})
{
    const auto data = reinterpret_cast<BYTE*>(const_cast<char*>(bytes.data()));
    return {FreeImage_OpenMemory(data, DWORD(bytes.size())), FreeImage_CloseMemory};
}

}
