#pragma once
#include "pagelib/base/RfwStream.h"

namespace tyx {

class DocData;
class FileDictionary;

/// The age of a native file. Before version 4, lengths were tenths of a millimetre and offsets had 32 bits.
struct StoredFormat {
    int version, level;

    int Scaled(int stored) const { return version < 4 ? Saturated(stored * std::int64_t(1000)) : stored; }
    int ReadLength(RfwStream& in) const { return Scaled(in.ReadInt32()); }
    Point ReadPoint(RfwStream& in) const { return {ReadLength(in), ReadLength(in)}; }
    Rect ReadRect(RfwStream& in) const { return {ReadLength(in), ReadLength(in), ReadLength(in), ReadLength(in)}; }
    std::int64_t ReadOffset(RfwStream& in) const
    {
        return version < 4 ? std::uint32_t(in.ReadInt32()) : in.ReadInt64();
    }
};

/// Where an object reads or writes its record. Only the current format is ever written. A reader that finds its
/// record impossible makes the stream not good.
struct StreamContext : StoredFormat {
    RfwStream& stream;
    DocData& document;
    FileDictionary* dictionary = nullptr; // files have one from version 4 on
    std::string fileName{};               // from whose folder the names of other files count
};

}
