#pragma once
#include <cstdint>

namespace tyx {

/// The modules of each codeword in the three clusters, without the first of the 17, which is always dark.
extern const std::uint16_t pdf417Patterns[3][929];

}
