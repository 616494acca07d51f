#pragma once
#include "pagelib/core/DrawingState.h"
#include "pagelib/core/StreamContext.h"

/// A pen in the record of a shape.
namespace tyx {

inline Pen ReadPen(const StreamContext& in)
{
    const int size = in.version < 4 ? in.Scaled(std::uint16_t(in.stream.ReadInt16())) : in.stream.ReadInt32();
    return {size, in.stream.ReadByte(), Color(in.stream.ReadInt32())};
}

inline void WritePen(const Pen& pen, RfwStream& stream)
{
    stream.WriteInt32(pen.size);
    stream.WriteByte(pen.style);
    stream.WriteInt32(pen.color);
}

}
