#include "pagelib/core/objects/Symbols.h"
#include "pagelib/core/DocData.h"

namespace tyx {

// ---- DataMatrix

DataMatrix::DataMatrix(const DocData& document, const Rect& requested, std::string_view data)
    : Bar2DBase(TyxObjectKind::DataMatrix, document, requested, data), settings(document.state.dataMatrix)
{}

DataMatrix::DataMatrix(const StreamContext& in) : Bar2DBase(TyxObjectKind::DataMatrix, in)
{
    settings.encodingFormat = in.stream.ReadInt32();
    settings.eccType = in.stream.ReadInt32();
    settings.rows = in.stream.ReadInt32();
    settings.columns = in.stream.ReadInt32();
    settings.mirror = in.stream.ReadByte() != 0;
    settings.border = std::int16_t(in.stream.ReadInt32());
    Encode();
}

void DataMatrix::Write(const StreamContext& out) const
{
    Bar2DBase::Write(out);
    out.stream.WriteInt32(settings.encodingFormat);
    out.stream.WriteInt32(settings.eccType);
    out.stream.WriteInt32(settings.rows);
    out.stream.WriteInt32(settings.columns);
    out.stream.WriteByte(settings.mirror != 0);
    out.stream.WriteInt32(settings.border);
}

// ---- MaxiCode

MaxiCode::MaxiCode(const DocData& document, const Rect& requested, std::string_view data)
    : Bar2DBase(TyxObjectKind::MaxiCode, document, requested, data)
{}

MaxiCode::MaxiCode(const DocData& document, const Rect& requested, MaxiCodeFields fields)
    : Bar2DBase(TyxObjectKind::MaxiCode, document, requested, {}), fields(std::move(fields))
{}

MaxiCode::MaxiCode(const StreamContext& in) : Bar2DBase(TyxObjectKind::MaxiCode, in)
{
    fields.mode = in.stream.ReadInt32();
    fields.postalCode = in.stream.ReadString();
    fields.countryCode = in.stream.ReadInt32();
    fields.serviceClass = in.stream.ReadInt32();
    fields.message = in.stream.ReadString();
    fields.symbolNumber = in.stream.ReadInt32();
    fields.symbolCount = in.stream.ReadInt32();
    Encode();
}

void MaxiCode::Write(const StreamContext& out) const
{
    Bar2DBase::Write(out);
    out.stream.WriteInt32(fields.mode);
    out.stream.WriteString(fields.postalCode);
    out.stream.WriteInt32(fields.countryCode);
    out.stream.WriteInt32(fields.serviceClass);
    out.stream.WriteString(fields.message);
    out.stream.WriteInt32(fields.symbolNumber);
    out.stream.WriteInt32(fields.symbolCount);
}

CreatedBarcode MaxiCode::CreateSymbol() const
{
    return data.empty() ? CreateMaxiCodeBarcodeEx(fields) : CreateMaxiCodeBarcode(data);
}

// ---- PDF417

PDF417::PDF417(const DocData& document, const Rect& requested, std::string_view data)
    : Bar2DBase(TyxObjectKind::PDF417, document, requested, data), settings(document.state.pdf417)
{}

PDF417::PDF417(const StreamContext& in) : Bar2DBase(TyxObjectKind::PDF417, in)
{
    settings.errorLevel = in.stream.ReadInt32();
    settings.columns = in.stream.ReadInt32();
    settings.rows = in.stream.ReadInt32();
    Encode();
}

void PDF417::Write(const StreamContext& out) const
{
    Bar2DBase::Write(out);
    out.stream.WriteInt32(settings.errorLevel);
    out.stream.WriteInt32(settings.columns);
    out.stream.WriteInt32(settings.rows);
}

// ---- Aztec

Aztec::Aztec(const DocData& document, const Rect& requested, std::string_view data)
    : Bar2DBase(TyxObjectKind::Aztec, document, requested, data), settings(document.state.aztec)
{}

Aztec::Aztec(const StreamContext& in) : Bar2DBase(TyxObjectKind::Aztec, in)
{
    settings.flags = in.stream.ReadByte() != 0;
    settings.control = in.stream.ReadInt32();
    settings.menu = in.stream.ReadByte() != 0;
    settings.multipleSymbols = in.stream.ReadInt32();
    settings.id = in.stream.ReadString();
    Encode();
}

void Aztec::Write(const StreamContext& out) const
{
    Bar2DBase::Write(out);
    out.stream.WriteByte(settings.flags != 0);
    out.stream.WriteInt32(settings.control);
    out.stream.WriteByte(settings.menu != 0);
    out.stream.WriteInt32(settings.multipleSymbols);
    out.stream.WriteString(settings.id);
}

}
