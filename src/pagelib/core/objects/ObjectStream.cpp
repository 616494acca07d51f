#include "pagelib/core/objects/ObjectStream.h"
#include "pagelib/base/RfwCompressedStream.h"
#include "pagelib/core/objects/Barcode.h"
#include "pagelib/core/objects/Line.h"
#include "pagelib/core/objects/Symbols.h"
#include "pagelib/core/objects/Text.h"
#include "pagelib/core/objects/TyxPicture.h"
#include "pagelib/core/objects/VChart.h"
#include "pagelib/core/objects/VEllipse.h"
#include "pagelib/core/objects/VPie.h"
#include "pagelib/core/objects/VPolygon.h"
#include "pagelib/core/objects/VRTF.h"
#include "pagelib/core/objects/VUdo.h"

namespace tyx {

namespace {

std::unique_ptr<TyxObject> ReadObject(TyxObjectKind kind, const StreamContext& in)
{
    switch (kind) {
    case TyxObjectKind::Line: return std::make_unique<Line>(in);
    case TyxObjectKind::PolyLine: return std::make_unique<PolyLine>(in);
    case TyxObjectKind::Frame: return std::make_unique<Frame>(in);
    case TyxObjectKind::Text: return std::make_unique<Text>(in);
    case TyxObjectKind::Picture: return std::make_unique<CTyxPicture>(in);
    case TyxObjectKind::Udo: return std::make_unique<VUdo>(in);
    case TyxObjectKind::Ellipse: return std::make_unique<VEllipse>(in);
    case TyxObjectKind::Pie: return std::make_unique<VPie>(in);
    case TyxObjectKind::Polygon: return std::make_unique<VPolygon>(in);
    case TyxObjectKind::RichText: return std::make_unique<VRTF>(in);
    case TyxObjectKind::Chart: return std::make_unique<VChart>(in);
    case TyxObjectKind::Barcode: return std::make_unique<Barcode>(in);
    case TyxObjectKind::DataMatrix: return std::make_unique<DataMatrix>(in);
    case TyxObjectKind::MaxiCode: return std::make_unique<MaxiCode>(in);
    case TyxObjectKind::PDF417: return std::make_unique<PDF417>(in);
    case TyxObjectKind::Aztec: return std::make_unique<Aztec>(in);
    default: return nullptr;
    }
}

// An embedded file is found through the dictionary, not through the page in which it stands.
void SkipEmbeddedFile(RfwStream& stream)
{
    if (stream.ReadByte()) RfwCompressedStream(stream, RfwCompressedStream::Mode::Decompress).Finish();
    else RfwSubStream(stream, stream.ReadInt64()).SeekEnd();
}

}

std::vector<std::unique_ptr<TyxObject>> ReadObjects(const StreamContext& in)
{
    std::vector<std::unique_ptr<TyxObject>> objects;
    while (in.stream.IsGood()) {
        const auto kind = TyxObjectKind(in.stream.ReadByte());
        if (kind == TyxObjectKind::FileDictionaryObject) SkipEmbeddedFile(in.stream);
        else if (auto object = ReadObject(kind, in)) objects.push_back(std::move(object));
        else break;
    }
    return objects;
}

void WriteObjects(const std::vector<std::unique_ptr<TyxObject>>& objects, const StreamContext& out)
{
    for (const auto& object : objects)
        if (object->IsStreamable()) object->Write(out);
    out.stream.WriteInt16(0);
}

}
