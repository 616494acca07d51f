#pragma once
#include "pagelib/core/objects/Text.h"
#include "pagelib/core/TyxPage.h"
#include "pagelib/export/odt/OdtPackage.h"
#include <unordered_map>

namespace tyx {

/// What the style of a box depends on. As it is at first, that of a box which shows nothing.
struct FrameLook {
    static FrameLook Of(const Frame& frame);

    Pen pen{0};
    Fill fill{};
    Color middleColor = 0;
    int middle = Gradient().middle, gradientRotation = 0, penPlacement = Frame::Centered, cornerRadius = 0;
    bool isShadowed = false;
};

/// Answers the name of the style for something, and writes that style into the package when it is first asked for.
/// Most are named after the number of the object that first needed them.
class OdtStyleCache {
public:
    using Name = const std::string&;

    OdtStyleCache(OdtPackage& package, const OdtOptions& options, const unsigned& objectNumber)
        : package(package), options(options), objectNumber(objectNumber)
    {}

    Name GetPageStyle(const TyxPage& page, int number); // of the paragraph that begins such a page

    Name GetPenStyle(const Pen& pen);
    Name GetPolygonStyle(const Pen& pen, const Fill& fill);
    /// A gradient of three colours is a picture: `addFill` puts it into the package and answers its reference.
    Name GetFrameStyle(const FrameLook& look, const std::function<std::string()>& addFill);
    Name GetTextFrameStyle(const FrameLook& look);
    Name GetPictureStyle(const FrameLook& look);

    Name GetStringStyle(const Text& text);
    Name GetRTFStringStyle(const RtfCharFormat& format);
    Name GetRTFParagraphStyle(
        const RtfParaFormat& format, const RtfCharFormat& font, std::span<const int> tabs, bool isFirst);

private:
    class Key;
    std::string& Find(const Key& key); // empty for a new one

    OdtNode& AddStyle(Name name, std::string_view family, std::string_view parent = {});
    OdtNode& AddShapeStyle(Name name, std::string_view parent, const Pen& pen, Color fillColor);
    OdtNode& AddBoxStyle(Name name, const FrameLook& look);
    OdtNode& AddFont(OdtNode& style, std::string_view name, int size, bool forAllScripts);
    void SetPlainFill(OdtNode& properties, const Fill& fill);
    void SetFillPicture(OdtNode& properties, const std::string& reference);
    Name GetHatchStyle(const Fill& fill);
    Name GetGradientStyle(const FrameLook& look);

    OdtPackage& package;
    const OdtOptions options;
    const unsigned& objectNumber;
    unsigned runStyleNumber = 0, paragraphStyleNumber = 0;
    std::unordered_map<std::string, std::string> names;
};

}
