#include "pagelib/export/DocFormats.h"
#include "pagelib/base/Ascii.h"
#include "pagelib/base/ReplacementFile.h"
#include "pagelib/devices/WaitCursor.h"
#include "pagelib/export/HtmlFormat.h"
#include "pagelib/export/NativeFormat.h"
#include "pagelib/export/odt/OdtFormat.h"
#include "pagelib/export/PdfFormat.h"
#include "pagelib/export/xml/XmlFormat.h"

namespace tyx {

namespace {

using Transfer = TyxError (*)(DocData&, RfwStream&, PageRange);

/// A format joins with its functions here. One without a reader of its own is read as a native file.
struct Format {
    DocWriteKind kind;
    std::string_view extension;
    Transfer write, append = nullptr, read = ReadNative;
};

constexpr Format formats[] = {
    {DocWriteKind::Native, "", WriteNative, AppendNative},
    {DocWriteKind::Pdf, ".pdf", WritePdf},
    {DocWriteKind::Html, ".htm", WriteHtml},
    {DocWriteKind::Html, ".html", WriteHtml},
    {DocWriteKind::Xml, ".xml", WriteXml, nullptr, ReadXmlPageRange},
    {DocWriteKind::Odt, ".odt", WriteOdt},
};

const Format& FormatOf(int exportType, std::string_view fileName)
{
    const std::string_view extension = fileName.substr(std::min(fileName.rfind('.'), fileName.size()));
    for (const Format& format : formats)
        if (exportType ? exportType == int(format.kind) : EqualIgnoringCase(extension, format.extension)) return format;
    return formats[0];
}

}

DocWriteKind WriteKindOf(int exportType, std::string_view fileName) { return FormatOf(exportType, fileName).kind; }

TyxError WriteDocByExtension(DocData& document, const std::string& fileName, PageRange range, OlderFile older)
{
    const Format& format = FormatOf(document.exportOptions.type, fileName);
    const WaitCursor waiting;
    ReplacementFile file;
    TyxError error = file.Open(fileName);
    if (error != TyxError::None) return error;
    const bool appends = format.append && older == OlderFile::Extended;
    if (appends && !file.CopyOlderFile()) return TyxError::WriteFailed;
    error = (appends ? format.append : format.write)(document, file.GetStream(), range);
    return error == TyxError::None ? file.Commit() : error;
}

TyxError WriteDocByExtension(DocData& document, RfwStream& stream, PageRange range)
{
    return WriteDocAs(document, WriteKindOf(document.exportOptions.type, {}), stream, range);
}

TyxError WriteDocAs(DocData& document, DocWriteKind kind, RfwStream& stream, PageRange range)
{
    const Format& format = FormatOf(int(kind), {});
    if (!stream.IsGood()) return TyxError::CannotCreate;
    const WaitCursor waiting;
    const TyxError error = format.write(document, stream, range);
    if (error == TyxError::None) stream.Truncate(); // readers would take the end of a longer, older one for its own
    return error;
}

TyxError ReadDocByExtension(DocData& document, const std::string& fileName, PageRange range)
{
    RfwFileStream file(fileName, RfwFileStream::Mode::Read);
    return file.IsInUse() ? TyxError::FileInUse : ReadDocByExtension(document, file, range);
}

TyxError ReadDocByExtension(DocData& document, RfwStream& stream, PageRange range)
{
    const Format& format = FormatOf(0, stream.GetName());
    if (document.layout.IsReadOnly()) return TyxError::WriteFailed;
    if (!stream.IsGood()) return TyxError::CannotOpen;
    const WaitCursor waiting;
    const TyxError error = format.read(document, stream, range);
    document.RefreshView();
    return error;
}

}
