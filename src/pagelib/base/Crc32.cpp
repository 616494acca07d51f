#include "pagelib/base/Crc32.h"
#include <array>

namespace tyx {

static constexpr auto table = [] {
    std::array<std::uint32_t, 256> remainders{};
    for (std::uint32_t byte = 0; byte < 256; ++byte) {
        std::uint32_t crc = byte << 24;
        for (int bit = 0; bit < 8; ++bit) crc = crc << 1 ^ (crc >> 31 ? 0x04C11DB7 : 0);
        remainders[byte] = crc;
    }
    return remainders;
}();

std::uint32_t Crc32Update(std::string_view bytes, std::uint32_t crc)
{
    for (const unsigned char byte : bytes) crc = crc << 8 ^ table[crc >> 24 ^ byte];
    return crc;
}

}
