#pragma once
#include "pagelib/devices/fonts/DalFont.h"
#include "pagelib/devices/pdf/PdfFile.h"
#include <set>

namespace tyx {

/// A font program in a PDF: whole, as a subset, or, when it is not embedded, an empty object that nothing refers to.
class DalPDFFontFile : public DalPDFObject {
public:
    struct Choice {
        bool embed, subset;
        bool operator==(const Choice&) const = default;
    };

    DalPDFFontFile(std::shared_ptr<const DalBinaryFont> program, Choice choice)
        : choice(choice), program(std::move(program))
    {}

    void Prepare(); // once all characters are known
    bool IsEmbedded() const { return !data.empty(); }
    const DalBinaryFont& GetFont() const { return subsetFont ? *subsetFont : *program; }
    std::string GetFontName() const;
    void Write(PdfObjectText& out) const override;

    const Choice choice;
    std::set<char16_t> usedCharacters;

private:
    std::shared_ptr<const DalBinaryFont> program, subsetFont;
    std::string data;
};

/// A font program in one character set.
class DalPDFFontResource : public DalPDFNamedResource {
public:
    DalPDFFontResource(std::string name, DalPDFFontFile& fontFile, uint8_t charset)
        : DalPDFNamedResource(Kind::Font, std::move(name)), fontFile(fontFile), charset(charset)
    {}

    void MarkUsed(std::string_view text);
    void Write(PdfObjectText& out) const override;
    std::vector<DalPDFObject*> GetDependents() override;

    DalPDFFontFile& fontFile;
    const uint8_t charset;
    DalPDFObject* descriptor = nullptr; // of a TrueType font
    DalPDFObject* encoding = nullptr;   // of a set that PDF does not know

private:
    std::array<bool, 256> used{};
};

/// The fonts of a file: each is added at its first use, embedded as the settings say.
class PdfFonts {
public:
    explicit PdfFonts(PdfFile& file) : file(file) {}

    LogFont Substituted(LogFont request) const;
    DalPDFFontResource& ResourceOf(const DalFont& font);
    void PrepareFiles(); // after the last page

private:
    DalPDFFontFile::Choice ChoiceFor(const DalFont& font) const;
    DalPDFFontResource& AddResource(DalPDFFontFile& fontFile, uint8_t charset);

    PdfFile& file;
    std::unordered_map<const DalBinaryFont*, std::vector<DalPDFFontResource*>> resourcesOf;
    std::unordered_map<uint8_t, DalPDFObject*> encodingOf;
    std::vector<DalPDFFontFile*> fontFiles;
};

}
