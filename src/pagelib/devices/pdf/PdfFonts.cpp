#include "pagelib/devices/pdf/PdfFonts.h"
#include "pagelib/base/Ascii.h"
#include "pagelib/devices/fonts/Charsets.h"
#include "pagelib/devices/fonts/DalTrueTypeFont.h"
#include "pagelib/devices/fonts/FontFile.h"
#include "pagelib/devices/fonts/TTFontSubsetter.h"
#include <utility>

namespace tyx {

namespace {

int Thousandths(int designUnits, const FontDescription& font) { return MulDiv(designUnits, 1000, font.unitsPerEm); }

class DalPDFFontDescriptor : public DalPDFObject {
public:
    DalPDFFontDescriptor(DalPDFFontFile& fontFile, uint8_t charset) : fontFile(fontFile), charset(charset) {}

    std::vector<DalPDFObject*> GetDependents() override
    {
        if (!fontFile.IsEmbedded()) return {};
        return {&fontFile};
    }

    void Write(PdfObjectText& out) const override
    {
        const FontDescription& font = fontFile.GetFont().GetDescription();
        out << "<<\n/Type /FontDescriptor\n";
        out.Line("/Ascent", Thousandths(font.ascent, font));
        out.Line("/Descent", Thousandths(-font.descent, font));
        out.Line("/CapHeight", Thousandths(font.capHeight, font));
        out.Line("/Flags", FlagsOf(font));
        out << "/FontBBox [" << Thousandths(font.bbox[0], font);
        for (int i : {1, 2, 3}) out << ' ' << Thousandths(font.bbox[i], font);
        out << "]\n/FontName /" << PdfText::Name{fontFile.GetFontName()} << "\n/ItalicAngle " << font.italicAngle
            << "\n/StemV 60\n";
        if (fontFile.IsEmbedded()) out.Line("/FontFile2", fontFile);
        out << ">>\n";
    }

private:
    int FlagsOf(const FontDescription& font) const
    {
        constexpr int fixedPitch = 1, symbolic = 4, nonSymbolic = 0x20, italic = 0x40, bold = 0x40000;
        return font.isFixedPitch * fixedPitch | (charset == symbolCharset ? symbolic : nonSymbolic) |
               font.italic * italic | font.bold * bold;
    }

    DalPDFFontFile& fontFile;
    uint8_t charset;
};

class DalPDFFontDiffDictEntry : public DalPDFObject {
public:
    explicit DalPDFFontDiffDictEntry(uint8_t charset) : charset(charset) {}

    void Write(PdfObjectText& out) const override
    {
        out << "<<\n/Type /Encoding\n/Differences\n[32\n";
        for (int code = 32; code < 256; ++code)
            out << '/' << GlyphNameForUnicode(GlyphCharacter(code, charset)) << '\n';
        out << "]\n>>\n";
    }

private:
    uint8_t charset;
};

// A host knows a font by the name that it asked for, which need not be that of the font that the system gave.
bool IsCalled(const DalFont& font, std::string_view name)
{
    const FontDescription& program = font.GetProgram()->GetDescription();
    return !name.empty() &&
           (EqualIgnoringCase(name, font.GetRequest().faceName) || EqualIgnoringCase(name, program.fontName));
}

}

void DalPDFFontFile::Prepare()
{
    const auto* trueType = dynamic_cast<const DalTrueTypeFont*>(program.get());
    if (!choice.embed || !trueType) return;
    data = ReadFontFile(trueType->GetFileName());
    if (!choice.subset) return;
    auto subset = SubsetTrueTypeFont(data, usedCharacters);
    if (subset) subsetFont = DalTrueTypeFont::Parse(*subset);
    if (subsetFont) data = std::move(*subset);
}

std::string DalPDFFontFile::GetFontName() const
{
    std::string name = GetFont().GetDescription().fontName;
    if (subsetFont) std::erase(name, ' ');
    return name;
}

void DalPDFFontFile::Write(PdfObjectText& out) const
{
    if (!IsEmbedded()) return out.Line("<<\n>>");
    const std::string packed = out.Pack(data);
    out << "<<\n" << out.Length(packed) << "/Length1 " << data.size() << '\n' << out.Filters();
    out.EndWithStream(packed);
}

void DalPDFFontResource::MarkUsed(std::string_view text)
{
    if (!fontFile.choice.subset) return;
    for (uint8_t code : text)
        if (!std::exchange(used[code], true)) fontFile.usedCharacters.insert(GlyphCharacter(code, charset));
}

void DalPDFFontResource::Write(PdfObjectText& out) const
{
    const std::string fontName = fontFile.GetFontName();
    out << "<<\n/Type /Font\n";
    if (descriptor) {
        const DalBinaryFont& font = fontFile.GetFont();
        out << "/Subtype /TrueType\n/FirstChar 0\n/LastChar 255\n/BaseFont /" << PdfText::Name{fontName};
        out << "\n/FontDescriptor " << *descriptor << "\n/Widths [";
        for (int advance : font.GetWidths(charset).advance) out << Thousandths(advance, font.GetDescription()) << ' ';
        out << "]\n";
    } else {
        out << "/Subtype /Type1\n/Name /" << name << "\n/BaseFont /" << PdfText::Name{fontName};
        out << "\n/FirstChar 0\n/LastChar 255\n";
    }
    if (encoding) out.Line("/Encoding", *encoding);
    else if (charset == ansiCharset) out.Line("/Encoding /WinAnsiEncoding");
    out << ">>\n";
}

std::vector<DalPDFObject*> DalPDFFontResource::GetDependents()
{
    std::vector dependents{descriptor, encoding};
    std::erase(dependents, nullptr);
    return dependents;
}

LogFont PdfFonts::Substituted(LogFont request) const
{
    for (const FontControl& control : file.GetSettings().fontControls) {
        if (control.substitute.empty() || !EqualIgnoringCase(control.name, request.faceName)) continue;
        request.faceName = control.substitute;
        break;
    }
    return request;
}

DalPDFFontFile::Choice PdfFonts::ChoiceFor(const DalFont& font) const
{
    const bool canEmbed = font.GetProgram()->CanEmbed(), canSubset = font.GetProgram()->CanSubset();
    // A reader's own fonts may have none of these signs.
    if (font.GetCharset() == wingdingsCharset) return {canEmbed, canEmbed && canSubset};

    const PdfSettings& settings = file.GetSettings();
    const auto control = std::ranges::find_if(settings.fontControls,
        [&](const FontControl& it) { return IsCalled(font, it.name) || IsCalled(font, it.substitute); });
    const bool hasControl = control != settings.fontControls.end();
    const bool embed = canEmbed && (hasControl ? control->embed : settings.flags & PdfSettings::EmbedAllFonts);
    const bool subset = canSubset && (hasControl ? control->subset : settings.flags & PdfSettings::SubsetAllFonts);
    return {embed, embed && subset};
}

DalPDFFontResource& PdfFonts::ResourceOf(const DalFont& font)
{
    const DalPDFFontFile::Choice choice = ChoiceFor(font);
    std::vector<DalPDFFontResource*>& resources = resourcesOf[font.GetProgram().get()];
    DalPDFFontFile* fontFile = nullptr;
    for (DalPDFFontResource* resource : resources) {
        if (resource->fontFile.choice != choice) continue;
        if (resource->charset == font.GetCharset()) return *resource;
        fontFile = &resource->fontFile;
    }
    if (!fontFile) fontFile = fontFiles.emplace_back(&file.Add<DalPDFFontFile>(font.GetProgram(), choice));
    return *resources.emplace_back(&AddResource(*fontFile, font.GetCharset()));
}

DalPDFFontResource& PdfFonts::AddResource(DalPDFFontFile& fontFile, uint8_t charset)
{
    auto& resource = file.Add<DalPDFFontResource>(file.NewName("F"), fontFile, charset);
    if (fontFile.GetFont().GetKind() == DalBinaryFont::Kind::TrueType)
        resource.descriptor = &file.Add<DalPDFFontDescriptor>(fontFile, charset);
    if (charset != ansiCharset && charset != symbolCharset) {
        DalPDFObject*& encoding = encodingOf[charset];
        if (!encoding) encoding = &file.Add<DalPDFFontDiffDictEntry>(charset);
        resource.encoding = encoding;
    }
    return resource;
}

void PdfFonts::PrepareFiles()
{
    for (DalPDFFontFile* fontFile : fontFiles) fontFile->Prepare();
}

}
