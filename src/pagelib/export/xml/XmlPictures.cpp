#include "pagelib/export/xml/XmlPictures.h"
#include "pagelib/base/Paths.h"

namespace tyx {

namespace {

using namespace xmlform;

constexpr PictureType resourceType{4};
constexpr int isUnscaled = 1, isScaled = 2;

constexpr auto typeNames = [] {
    std::array<std::string_view, int(PictureType::Sgi) + 1> names{"BMP", "", "", "", "RES", "WMF", "EMF"};
    std::ranges::copy(std::array{"TIF",
                          "GIF",
                          "PCX",
                          "FLT",
                          "JPG",
                          "PNG",
                          "ICO",
                          "JNG",
                          "KOALA",
                          "IFF",
                          "MNG",
                          "PBM",
                          "PBM_RAW",
                          "PCD",
                          "PGM",
                          "PGM_RAW",
                          "PPM",
                          "PPM_RAW",
                          "RAS",
                          "TARGA",
                          "WBMP",
                          "PSD",
                          "CUT",
                          "XBM",
                          "XPM",
                          "DDS",
                          "HDR",
                          "FAX_G3",
                          "SGI"},
        &names[int(PictureType::Tiff)]);
    return names;
}();

struct PictureBlock {
    std::uint16_t flags;
    int scaling = isUnscaled, page = 1;
    PictureType type = PictureType::None;
    int rotation = 0;
};

template <class Io> void Transfer(const Io& io, Subject<Io, PictureBlock>& block)
{
    io.Child("Flags", block.flags);
    io.Child("Unscaled", block.scaling);
    io.Child("PageNo", Unsigned{block.page});
    io.Child("ImageType", Keyword{block.type, typeNames, int(PictureType::None)});
    io.Child("Rotation", Word{block.rotation});
}

bool IsCopied(const ImageDataSource& source)
{
    using enum PictureType;
    return !source.IsResource() && source.GetKind() != ImageDataSource::Kind::Dib &&
           std::ranges::count(std::array{Bmp, Tiff, Gif, Pcx, Jpeg, Png, Icon}, source.GetType());
}

}

XmlPictureWriter::XmlPictureWriter(RfwStream& target, CCompactXMLNode& dictionary, const ExportOptions& options)
    : fileName(target.GetName()), dictionary(dictionary), options(options), folder(target)
{}

TyxError XmlPictureWriter::StoreThoseOf(const TyxPage& page)
{
    for (const auto& object : page.objects) {
        const auto* picture = dynamic_cast<const CTyxPicture*>(object.get());
        if (!picture || !picture->image || namesBySource.contains(picture->image->source->GetIdentity())) continue;
        if (!options.xmlPictures || !folder.IsPossible()) Embed(*picture->image->source);
        else if (const TyxError error = WriteFile(*picture); error != TyxError::None) return error;
    }
    return TyxError::None;
}

void XmlPictureWriter::Write(const XmlFieldWriter& out, const CTyxPicture& picture) const
{
    if (!picture.image) return;
    const ImageDataSource& source = *picture.image->source;
    const auto name = namesBySource.find(source.GetIdentity());
    if (name == namesBySource.end()) return;

    Transfer(out,
        {std::uint16_t(picture.pictureFlags & CTyxPicture::storedFlags),
            picture.unscaled ? isUnscaled : isScaled,
            picture.image->request.page,
            source.IsResource() ? resourceType : source.GetType(),
            picture.image->request.rotation});
    if (source.GetKind() == ImageDataSource::Kind::ResourceId && !(picture.pictureFlags & EmbedInDoc))
        out.Child("ResourceID", source.GetResourceId());
    out.Child("File", name->second);
}

void XmlPictureWriter::Embed(const ImageDataSource& source)
{
    const std::string bytes = source.Read();
    if (bytes.empty()) return;

    // A host may give one name to two streams. The number goes before the extension, which tells the format.
    std::string wanted = StoredName(fileName, source.GetKey());
    if (wanted.find_first_not_of(" \t\n") == wanted.npos) wanted += '_'; // or it would be read as none
    std::string name = wanted;
    while (!embeddedNames.try_emplace(name).second)
        name = std::string(wanted).insert(
            std::min(wanted.rfind('.'), wanted.size()), std::string("~").append(XmlNumber(++embeddedNames[wanted])));
    dictionary.AppendElement("Image").SetAttribute("File", name).AppendCData(Base64Encode(bytes));
    namesBySource[source.GetIdentity()] = name;
}

TyxError XmlPictureWriter::WriteFile(const CTyxPicture& picture)
{
    const Image& image = *picture.image;
    PictureFile file;
    if (IsCopied(*image.source)) file = PictureFile::CopyOf(image);
    else if (const Image::Ptr upright = image.Upright())
        file.bytes = upright->GetDIB(picture.GetDetail(options)).Save(PictureType::Png);
    if (!file) return TyxError::None;
    const PictureFolder::Added added = folder.Add(file);
    namesBySource[image.source->GetIdentity()] = StoredName(fileName, added.path);
    return added.error;
}

XmlPictureReader::XmlPictureReader(const CCompactXMLNode* dictionary)
{
    for (auto* image = dictionary ? dictionary->FindChild("Image") : nullptr; image; image = image->FindNext())
        if (const CCompactXMLNode* name = image->GetAttributeNode("File"))
            embedded.emplace(name->GetValue(), image->GetText());
}

void XmlPictureReader::Read(const XmlFieldReader& in, CTyxPicture& picture)
{
    PictureBlock block{picture.pictureFlags};
    Transfer(in, block);
    picture.pictureFlags = block.flags;
    picture.unscaled = block.scaling == isUnscaled;

    DocData& document = in.source.document;
    std::string name;
    if (!in.Child("File", name)) return picture.Load(document, nullptr, 0, 1);
    if (embedded.contains(name)) picture.pictureFlags |= CTyxPicture::fromDictionary;

    // The stated type is the one before any conversion: it counts only when the name and the bytes mislead.
    const TyxError before = document.lastError;
    for (const PictureType type : {PictureType::Detect, block.type}) {
        document.lastError = before;
        picture.Load(document, GetSource(in.source.fileName, name, type), QuarterTurns(block.rotation), block.page);
        if (picture.image) return;
    }
}

ImageDataSource::Ptr XmlPictureReader::GetSource(const std::string& xmlFile, const std::string& name, PictureType type)
{
    const auto [entry, isNew] = sources.try_emplace({name, type});
    ImageDataSource::Ptr& source = entry->second;
    if (!isNew) return source;
    if (const auto image = embedded.find(name); image != embedded.end()) {
        if (auto bytes = Base64Decode(image->second))
            source = ImageDataSource::InMemory(ResolveRelativePath(xmlFile, name), type, std::move(*bytes));
    } else if (!name.empty()) {
        source = ImageDataSource::File(FindStoredFile(xmlFile, name), type);
    }
    return source;
}

}
