#include "pagelib/export/xml/XmlObjects.h"
#include "pagelib/base/Paths.h"
#include "pagelib/base/RfwFileStream.h"
#include "pagelib/core/objects/Barcode.h"
#include "pagelib/core/objects/Line.h"
#include "pagelib/core/objects/Symbols.h"
#include "pagelib/core/objects/VChart.h"
#include "pagelib/core/objects/VEllipse.h"
#include "pagelib/core/objects/VPie.h"
#include "pagelib/core/objects/VPolygon.h"
#include "pagelib/core/objects/VRTF.h"
#include "pagelib/core/objects/VUdo.h"
#include "pagelib/core/richtext/RtfReader.h"
#include "pagelib/core/richtext/RtfWriter.h"
#include "pagelib/export/xml/XmlCharts.h"
#include "pagelib/export/xml/XmlPictures.h"

namespace tyx {

namespace {

using namespace xmlform;

// clang-format off
constexpr std::string_view barcodeNames[] = { // five in a row
    "", "EAN13", "EAN8", "UPCA", "",
    "CODABAR", "CODE39", "2OF5", "INTERLEAVED2OF5", "UPCE",
    "EAN13_2", "EAN13_5", "EAN8_2", "EAN8_5", "UPCA_2",
    "UPCA_5", "UPCE_2", "UPCE_5", "EAN128A", "EAN128B",
    "EAN128C", "CODE93", "POSTNET", "CODE128A", "CODE128B",
    "CODE128C", "CODE128", "EAN128", "EAN2", "EAN5",
    "CODE39EXT", "CODE93EXT", "RM4SCC", "MSI", "ISBN",
    "ISBN_5", "IDENTCODE", "LEITCODE", "PZN", "CODE11",
    "2OF5MATRIX", "TELEPENA",
};
// clang-format on

// ---- What several kinds share

template <class Io> void TransferPosition(const Io& io, Subject<Io, TyxObject>& object)
{
    io.Child("BitProps", object.flags);
    io.Element("Area", [&](const Io& area) { area.Edges("", object.rect); });
}

template <class Io> void TransferPen(const Io& io, Subject<Io, Pen>& pen)
{
    io.Child("PenColor", Hex{pen.color});
    io.Child("PenSize", Length{pen.size});
    io.Child("PenStyle", pen.style);
}

template <class Io> void TransferFrame(const Io& io, Subject<Io, Frame>& frame)
{
    std::uint8_t style = frame.penPlacement;
    io.Child("BkgMode", frame.fill.mode);
    io.Child("BrushColor", Hex{frame.fill.color});
    io.Child("CornerRadius", Length{frame.cornerRadius});
    io.Child("FrameStyle", style);
    io.Child("GradientMiddleColor", Hex{frame.middleColor});
    io.Child("GradientMiddleColorPosition", frame.middle);
    io.Child("HatchColor", Hex{frame.fill.hatchColor});
    io.Child("HatchStyle", frame.fill.hatchStyle);
    TransferPen(io, frame.pen);
    io.Child("UserID", Unsigned{frame.id});
    TransferPosition(io, frame);
    if constexpr (Io::reads) frame.SetStyle(style);
}

// ---- Shapes. From here on, each kind's fields behind the frame block, if it has one

template <class Io> void Transfer(const Io&, Subject<Io, Frame>&) {}

template <class Io> void Transfer(const Io& io, Subject<Io, Line>& line)
{
    io.Child("PenSize", Length{line.pen.size});
    io.Child("PenStyle", line.pen.style);
    io.Child("PenColor", Hex{line.pen.color});
    TransferPosition(io, line);
    io.Element("Coords", [&](const Io& coords) {
        coords.Attribute("Left", Length{line.from.x});
        coords.Attribute("Top", Length{line.from.y});
        coords.Attribute("Right", Length{line.to.x});
        coords.Attribute("Bottom", Length{line.to.y});
    });
}

template <class Io> void TransferPoint(const Io& io, Subject<Io, Point>& point)
{
    io.Attribute("X", Length{point.x});
    io.Attribute("Y", Length{point.y});
}

void TransferPoints(const XmlFieldWriter& out, const PolyLine& line)
{
    out.Child("Size", line.points.size());
    const XmlFieldWriter vectors = out.Append("Vectors");
    for (std::size_t index = 0; index < line.points.size(); ++index) {
        const XmlFieldWriter point = vectors.Append("Point");
        point.Attribute("Index", index);
        TransferPoint(point, line.points[index]);
    }
}

void TransferPoints(const XmlFieldReader& in, PolyLine& line)
{
    in.Child("Size", line.capacity);
    if (line.capacity < 0 || line.capacity > in.CountIn("Vectors")) in.source.isImpossible = true;
    else line.points.resize(line.capacity);
    in.ForEachIn("Vectors", [&](const XmlFieldReader& point) {
        std::uint32_t index = 0;
        point.Attribute("Index", index);
        if (index < line.points.size()) TransferPoint(point, line.points[index]);
        else in.source.isImpossible = true;
    });
}

template <class Io> void Transfer(const Io& io, Subject<Io, PolyLine>& line)
{
    if constexpr (Io::reads) line.flags = io.source.document.state.flags;
    TransferPosition(io, line);
    TransferPen(io, line.pen);
    TransferPoints(io, line);
}

template <class Io> void Transfer(const Io& io, Subject<Io, VPolygon>& polygon)
{
    Transfer(io, static_cast<Subject<Io, PolyLine>&>(polygon));
    if constexpr (Io::reads) polygon.fill = {BkgMode::Solid, black, 0, black};
    io.Child("BkgMode", polygon.fill.mode);
    io.Child("BrushColor", Hex{polygon.fill.color});
    io.Child("HatchColor", Hex{polygon.fill.hatchColor});
    io.Child("HatchStyle", polygon.fill.hatchStyle);
}

void Transfer(const XmlFieldWriter& out, const VPie& pie)
{
    const XmlFieldWriter area = out.Append("PieArea");
    area.Edges("", {pie.begin.x, pie.begin.y, pie.end.x, pie.end.y});
    area.Attribute("Begin", pie.GetAngles().begin);
    area.Attribute("End", pie.GetAngles().end);
}

void Transfer(const XmlFieldReader& in, VPie& pie)
{
    const auto setRays = [&](const Rect& points) {
        pie.begin = points.TopLeft();
        pie.end = points.BottomRight();
    };
    setRays(pie.rect);
    in.Element("PieArea", [&](const XmlFieldReader& area) {
        if (Rect points; area.Edges("", points)) return setRays(points);
        VPie::Angles angles{};
        area.Attribute("Begin", angles.begin);
        area.Attribute("End", angles.end);
        pie.SetAngles(angles);
    });
}

template <class Io> void Transfer(const Io& io, Subject<Io, VUdo>& udo)
{
    if constexpr (Io::reads) udo.parameter = 1;
    io.Child("Param", udo.parameter);
}

// ---- Texts

template <class Io> void Transfer(const Io& io, Subject<Io, Text>& text)
{
    io.Child("Alignment", text.alignment);
    io.Child("CharPlacement", text.charPlacement);
    io.Child("Charset", text.font.charset);
    io.Child("FontAttr", text.font.attributes);
    io.Child("FontName", text.font.name);
    io.Child("PtSize", Word{text.font.size});
    io.Child("Rotation", Word{text.font.rotation});
    io.Child("TextColor", Hex{text.textColor});
    io.Child("StrText", Utf8{text.text, text.font.charset});
}

void Transfer(const XmlFieldWriter& out, const VRTF& text)
{
    // These bytes are letters of other character sets, but none of the one through which the whole becomes UTF-8.
    constexpr std::string_view undefined = "\x81\x8D\x8F\x90\x9D";
    std::string rtf;
    for (const char byte : RtfWriter(text.tokens).GetText()) {
        const bool endsSection = byte == '>' && rtf.ends_with("]]");
        if (!endsSection && undefined.find(byte) == undefined.npos) rtf += byte;
        else rtf.append("\\'").append(std::string_view(XmlNumber::Hex(std::uint8_t(byte))).substr(2));
    }
    out.element.AppendElement("Data").AppendCData(CharsetToUtf8(rtf, defaultCharset));
}

void Transfer(const XmlFieldReader& in, VRTF& text)
{
    DocData& document = in.source.document;
    std::string rtf;
    if (std::string name; !in.Child("Data", Utf8{rtf}) && in.Child("File", name)) {
        RfwFileStream file(FindStoredFile(in.source.fileName, name), RfwFileStream::Mode::Read);
        rtf = file.ReadText(file.GetSize());
        if (!file.IsGood()) document.lastError = TyxError::ReadFailed;
    }
    const RtfReader reader(rtf += '\0');
    document.Check(reader.GetError());
    text.tokens = reader.GetTokens();
}

// ---- Barcodes

template <class Io> void Transfer(const Io& io, Subject<Io, Barcode>& barcode)
{
    io.Child("AddCheckSum", barcode.settings.autoChecksum);
    io.Child("FontName", barcode.font.name);
    io.Child("PtSize", Word{barcode.font.size});
    io.Child("ThinBar", Unsigned{barcode.settings.thinBar});
    io.Child("ThickBar", Unsigned{barcode.settings.thickBar});
    io.ChildIfSet("AddCode", barcode.addOn);
    io.Child("AddTextParm", barcode.settings.addTextParms);
    io.Child("Alignment", barcode.settings.alignment);
    io.Child("Code", barcode.code);
    io.Child("CodeColor", Hex{barcode.color});
    io.Child("CodeType", Keyword{barcode.type, barcodeNames, 0});
    io.Child("MainTextParm", barcode.settings.mainTextParms);
    io.Child("Rotation", Word{barcode.font.rotation});
}

template <class Io> void TransferSettings(const Io& io, Subject<Io, DataMatrix>& symbol)
{
    io.Child("Format", symbol.settings.encodingFormat);
    io.Child("ECCType", symbol.settings.eccType);
    io.Child("Rows", symbol.settings.rows);
    io.Child("Columns", symbol.settings.columns);
    io.Child("Mirror", symbol.settings.mirror);
    io.Child("BorderType", symbol.settings.border);
}

template <class Io> void TransferSettings(const Io& io, Subject<Io, MaxiCode>& symbol)
{
    io.Child("Mode", symbol.fields.mode);
    io.ChildIfSet("Zip", Utf8{symbol.fields.postalCode});
    io.Child("CountryCode", symbol.fields.countryCode);
    io.Child("ServiceClass", symbol.fields.serviceClass);
    io.ChildIfSet("Message", Utf8{symbol.fields.message});
    io.Child("SymbolNumber", symbol.fields.symbolNumber);
    io.Child("SymbolCount", symbol.fields.symbolCount);
}

template <class Io> void TransferSettings(const Io& io, Subject<Io, PDF417>& symbol)
{
    io.Child("ErrorLevel", symbol.settings.errorLevel);
    io.Child("Rows", symbol.settings.rows);
    io.Child("Columns", symbol.settings.columns);
}

template <class Io> void TransferSettings(const Io& io, Subject<Io, Aztec>& symbol)
{
    if constexpr (Io::reads) symbol.settings.id.clear();
    io.Child("Flags", symbol.settings.flags);
    io.Child("Control", symbol.settings.control);
    io.Child("IsMenu", symbol.settings.menu);
    io.Child("MultipleSymbols", symbol.settings.multipleSymbols);
    io.ChildIfSet("AztecID", Utf8{symbol.settings.id});
}

void Transfer(const XmlFieldWriter& out, const std::derived_from<Bar2DBase> auto& symbol)
{
    out.Child("Alignment", symbol.alignment);
    if (!symbol.data.empty())
        out.element.AppendElement("Text").SetAttribute("Coded", "1").AppendCData(Base64Encode(symbol.data));
    TransferSettings(out, symbol);
}

void Transfer(const XmlFieldReader& in, std::derived_from<Bar2DBase> auto& symbol)
{
    in.Child("Alignment", symbol.alignment);
    TransferSettings(in, symbol);
    std::optional<std::string> data = "";
    in.Element("Text", [&](const XmlFieldReader& text) {
        bool isCoded = false;
        text.Attribute("Coded", isCoded);
        data = isCoded ? Base64Decode(text.element.GetText()) : std::string(text.element.GetText());
    });
    if (!data) return; // it shows as crossed
    symbol.data = data->c_str();
    symbol.Encode();
}

// ---- Pictures and charts

void Transfer(const XmlFieldWriter& out, const CTyxPicture& picture) { out.pictures.Write(out, picture); }
void Transfer(const XmlFieldReader& in, CTyxPicture& picture) { in.source.pictures.Read(in, picture); }
void Transfer(const XmlFieldWriter& out, const VChart& chart) { WriteXmlChart(out, chart); }
void Transfer(const XmlFieldReader& in, VChart& chart) { ReadXmlChart(in, chart); }

// ---- The kinds

struct ObjectElement {
    TyxObjectKind kind;
    std::string_view name, group;
    void (*write)(const XmlFieldWriter&, const TyxObject&);
    std::unique_ptr<TyxObject> (*read)(const XmlFieldReader&);
};

template <class Object> void TransferObject(const auto& io, Object& object)
{
    if constexpr (std::derived_from<Object, Frame>) TransferFrame(io, object);
    Transfer(io, object);
}

/// An object that is read starts as a new one of the document, with empty values of the types `Blank`.
template <class Object, class... Blank>
constexpr ObjectElement ElementOf(TyxObjectKind kind, std::string_view name, std::string_view group)
{
    const auto write = [](const XmlFieldWriter& out, const TyxObject& object) {
        TransferObject(out, static_cast<const Object&>(object));
    };
    const auto read = [](const XmlFieldReader& in) -> std::unique_ptr<TyxObject> {
        auto object = std::make_unique<Object>(in.source.document, Blank{}...);
        TransferObject(in, *object);
        return object;
    };
    return {kind, name, group, write, read};
}

using Kind = TyxObjectKind;
using std::string_view;

constexpr ObjectElement elements[] = {
    ElementOf<Text, Rect>(Kind::Text, "Text", "Texts"),
    ElementOf<Line, Rect>(Kind::Line, "Line", "Lines"),
    ElementOf<PolyLine, int>(Kind::PolyLine, "PolyLine", "PolyLines"),
    ElementOf<VPolygon, int>(Kind::Polygon, "Polygon", "Polygons"),
    ElementOf<Frame, Rect>(Kind::Frame, "Frame", "Frames"),
    ElementOf<VEllipse, Rect>(Kind::Ellipse, "Ellipse", "Ellipses"),
    ElementOf<VPie, Rect, VPie::Angles>(Kind::Pie, "Pie", "Pies"),
    ElementOf<CTyxPicture>(Kind::Picture, "Picture", "Pictures"),
    ElementOf<Barcode, Rect, int, string_view, string_view>(Kind::Barcode, "Barcode", "Barcodes"),
    ElementOf<VUdo, Rect, int>(Kind::Udo, "VUdo", "VUdoes"),
    ElementOf<VChart, Rect, std::nullptr_t, ChartType>(Kind::Chart, "VChart", "VCharts"),
    ElementOf<VRTF, Rect>(Kind::RichText, "VRTF", "VRTFs"),
    ElementOf<DataMatrix, Rect, string_view>(Kind::DataMatrix, "DATA_MATRIX", "DATA_MATRIXes"),
    ElementOf<MaxiCode, Rect, string_view>(Kind::MaxiCode, "MAXI_CODE", "MAXI_CODEs"),
    ElementOf<PDF417, Rect, string_view>(Kind::PDF417, "PDF417", "PDF417s"),
    ElementOf<Aztec, Rect, string_view>(Kind::Aztec, "AZTEC", "AZTECes"),
};

}

void WriteXmlObject(const XmlFieldWriter& page, const TyxObject& object)
{
    const auto element = std::ranges::find(elements, object.kind, &ObjectElement::kind);
    if (element == std::end(elements)) return;
    const XmlFieldWriter out = page.On(page.element.FindOrAppendElement(element->group)).Append(element->name);
    out.Attribute("ID", object.kind);
    element->write(out, object);
}

std::unique_ptr<TyxObject> ReadXmlObject(const XmlFieldReader& in)
{
    int id = 0;
    const bool hasId = in.Attribute("ID", id);
    for (const ObjectElement& element : elements)
        if (hasId ? id == int(element.kind) : in.element.GetName() == element.name) return element.read(in);
    return nullptr;
}

}
