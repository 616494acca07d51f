// The drawing state, and the properties of placed objects.
#include "pagelib/api/Property.h"
#include "pagelib/devices/fonts/DalFontManager.h"

using namespace tyx;
using namespace tyx::form;

namespace {

struct TextAlignment : Number {
    static void Store(Alignment&, int value, DocData& document) { document.state.SetAlignment(Alignment(value)); }
};

struct Transparency : Number {
    static void Store(BkgMode& mode, bool on, const DocData&) { mode = on ? BkgMode::Transparent : BkgMode::Solid; }
    static bool Load(BkgMode mode, const DocData&) { return mode == BkgMode::Transparent; }
};

struct MiddlePosition : Number {
    static void Store(std::uint8_t& middle, int percent, const DocData&)
    {
        middle = (middle & Gradient::twoColors) | std::clamp(percent, 0, 100);
    }
    static int Load(std::uint8_t middle, const DocData&) { return middle & ~Gradient::twoColors; }
};

struct NotZero : Number {
    static void Store(std::int16_t& field, int value, const DocData&) { field = value ? std::int16_t(value) : field; }
};

using GrayScaling = Bit<Scale2Gray, Scale2GrayFloat>;
using FloatGrayScaling = Bit<Scale2GrayFloat, Scale2Gray>;

}

PROPERTY(PenSize, Length, &Pen::size)
SETTER(TyxPenSize, Length, &Pen::size)
PROPERTY(PenStyle, Number, &Pen::style)
SETTER(TyxPenStyle, Number, &Pen::style)
PROPERTY(PenColor, Colour, &Pen::color)
SETTER(TyxPenColor, Colour, &Pen::color)
PROPERTY(BkgMode, Number, &Fill::mode)
PROPERTY(TransparentMode, Transparency, &Fill::mode)
PROPERTY(BkgColor, Colour, &Fill::color)
PROPERTY(HatchStyle, Number, &Fill::hatchStyle)
PROPERTY(HatchColor, Colour, &Fill::hatchColor)
PROPERTY(BkgGradientStartColor, Colour, &Gradient::startColor)
PROPERTY(BkgGradientMiddleColor, Colour, &Gradient::middleColor)
PROPERTY(BkgGradientEndColor, Colour, &Gradient::endColor)
PROPERTY(BkgGradientMiddleColorPosition, MiddlePosition, &Gradient::middle)
PROPERTY(BkgGradientTriColor, ClearBit<Gradient::twoColors>, &Gradient::middle)
PROPERTY(BkgGradientRotation, Rotation, &Gradient::rotation)
SETTER(TyxSetBkgGradientPrint, Number, &DocSettings::gradientPrint)
SETTER(TyxSetBkgGradientPrintSolidColor, Colour, &DocSettings::gradientPrintColor)
PROPERTY(CornerRadius, Length, &DrawingState::cornerRadius)

PROPERTY(FontSize, NotZero, &DrawingState::fontSize)
PROPERTY(Charset, Number, &DrawingState::charset)
PROPERTY(TextAlignment, TextAlignment, &DrawingState::alignment)
SETTER(TyxSetAlign, TextAlignment, &DrawingState::alignment)
PROPERTY(Bold, Number, &DrawingState::bold)
PROPERTY(Italic, Number, &DrawingState::italic)
PROPERTY(Underlined, Number, &DrawingState::underline)
PROPERTY(Underline, Number, &DrawingState::underline)
PROPERTY(StrikeOut, Number, &DrawingState::strikeOut)
PROPERTY(TextColor, Colour, &DrawingState::textColor)
PROPERTY(Rotation, Rotation, &DrawingState::rotation)
PROPERTY(AutoBreak, Number, &DrawingState::autoBreak)
SETTER(TyxSetCharPlacement, Length, &DrawingState::charPlacement)

PROPERTY(Viewable, ClearBit<NotViewable>, ObjectFlags())
PROPERTY(Printable, ClearBit<NotPrintable>, ObjectFlags())
PROPERTY(Streamable, ClearBit<NotStreamable>, ObjectFlags())
PROPERTY(Shadowed, Bit<Shadowed>, ObjectFlags())
SETTER(TyxSetObjectID, Number, &DocData::nextObjectId)
GETTER(TyxGetObjectID, Number, &DocData::clickedObjectId)

PROPERTY(PictureType, Number, &PictureSettings::type)
PROPERTY(PicturePage, Number, &PictureSettings::page)
PROPERTY(PictureCache, Bit<Cache>, &PictureSettings::flags)
PROPERTY(PictureEmbedInDoc, Bit<EmbedInDoc>, &PictureSettings::flags)
PROPERTY(PictureKeepAspect, Bit<KeepAspect>, &PictureSettings::flags)
PROPERTY(PictureBestFit, Bit<BestFit>, &PictureSettings::flags)
PROPERTY(PictureX2YResolution, Bit<X2YResolution>, &PictureSettings::flags)
PROPERTY(PictureDrawExact, Bit<DrawExact>, &PictureSettings::flags)
PROPERTY(PictureScale2Gray, GrayScaling, &PictureSettings::flags)
PROPERTY(PictureScale2GrayFloat, FloatGrayScaling, &PictureSettings::flags)

PROPERTY(BarcodeMainTextParms, Number, &BarcodeSettings::mainTextParms)
PROPERTY(BarcodeAddTextParms, Number, &BarcodeSettings::addTextParms)
PROPERTY(BarcodeAlignment, Number, &BarcodeSettings::alignment)
PROPERTY(BarcodeAutoChecksum, Number, &BarcodeSettings::autoChecksum)
PROPERTY(BarcodeThinBar, Number, &BarcodeSettings::thinBar)
PROPERTY(BarcodeThickBar, Number, &BarcodeSettings::thickBar)
PROPERTY(Bar2DAlignment, Number, &DrawingState::bar2DAlignment)
PROPERTY(DataMatrixEncodingFormat, Number, &DataMatrixSettings::encodingFormat)
PROPERTY(DataMatrixEccType, Number, &DataMatrixSettings::eccType)
PROPERTY(DataMatrixRows, Number, &DataMatrixSettings::rows)
PROPERTY(DataMatrixColumns, Number, &DataMatrixSettings::columns)
PROPERTY(DataMatrixMirror, Number, &DataMatrixSettings::mirror)
PROPERTY(DataMatrixBorder, Number, &DataMatrixSettings::border)
PROPERTY(PDF417ErrorLevel, Number, &Pdf417Settings::errorLevel)
PROPERTY(PDF417Rows, Number, &Pdf417Settings::rows)
PROPERTY(PDF417Columns, Number, &Pdf417Settings::columns)
PROPERTY(AztecFlags, Number, &AztecSettings::flags)
PROPERTY(AztecControl, Number, &AztecSettings::control)
PROPERTY(AztecMenu, Number, &AztecSettings::menu)
PROPERTY(AztecMultipleSymbols, Number, &AztecSettings::multipleSymbols)
SETTER(TyxSetAztecID, Bytes, &AztecSettings::id)

// ---- Several at once

void TyxSetPen(TyxHandle handle, double size, int32_t style, TyxColor color)
{
    TyxSetPenSize(handle, size);
    TyxSetPenStyle(handle, style);
    TyxSetPenColor(handle, color);
}

void TyxNoPen(TyxHandle handle) { TyxSetPenSize(handle, 0); }

void TyxSetFont(TyxHandle doc, const char* name, int32_t size)
{
    TyxSetFontName(doc, name);
    TyxSetFontSize(doc, size);
}

void TyxSelectFont(TyxHandle doc, const char* name, int32_t size) { TyxSetFont(doc, name, size); }

void TyxSetFontAttr(
    TyxHandle doc, int32_t alignment, int32_t bold, int32_t underline, int32_t italic, int32_t strikeOut)
{
    TyxSetTextAlignment(doc, alignment);
    TyxSetBold(doc, bold);
    TyxSetUnderlined(doc, underline);
    TyxSetItalic(doc, italic);
    TyxSetStrikeOut(doc, strikeOut);
}

void TyxSetPictureDefaultDPI(TyxHandle doc, int32_t x, int32_t y)
{
    SetProperty<Number>(doc, &PictureSettings::defaultDpiX, x);
    SetProperty<Number>(doc, &PictureSettings::defaultDpiY, y);
}

void TyxSetBarcodeParms(TyxHandle doc, int32_t mainText, int32_t addText)
{
    TyxSetBarcodeMainTextParms(doc, mainText);
    TyxSetBarcodeAddTextParms(doc, addText);
}

// ---- Font names

void TyxSetFontName(TyxHandle doc, const char* name)
{
    if (name) OnDocument(doc, [&](DocData& document) { document.state.SetFontName(name); });
}

void TyxGetFontName(TyxHandle doc, char* buffer, int32_t* size)
{
    CopyText(OnDocument(doc, [](DocData& document) { return document.state.fontName; }), buffer, size);
}

void TyxSetFontSubstitution(TyxHandle, const char* name, const char* substitute)
try {
    if (name && substitute) DalFontManager::Instance().SetSubstitution(name, substitute);
} catch (const std::exception&) { // there is no document to tell
}

void TyxPurgeFontSubstitution(TyxHandle) { DalFontManager::Instance().PurgeSubstitutions(); }

// ---- Sets

void TyxStoreSet(TyxHandle doc, int32_t id)
{
    OnDocument(doc, [&](DocData& document) { document.sets[id] = document.state; });
}

void TyxUseSet(TyxHandle doc, int32_t id)
{
    OnDocument(doc, [&](DocData& document) {
        if (const auto set = document.sets.find(id); set != document.sets.end()) document.state = set->second;
    });
}

void TyxRemoveSet(TyxHandle doc, int32_t id)
{
    OnDocument(doc, [&](DocData& document) { document.sets.erase(id); });
}
