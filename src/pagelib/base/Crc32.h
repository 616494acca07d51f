#pragma once
#include <cstdint>
#include <string_view>

namespace tyx {

/// CRC-32/MPEG-2: not reflected and without a final XOR, so not the one of zlib.
std::uint32_t Crc32Update(std::string_view bytes, std::uint32_t crc = 0xFFFFFFFF);

}
