#pragma once
#include "pagelib/core/DocData.h"

/// Writes and reads a document in the format that its export type or the name's extension asks for.
namespace tyx {

enum class DocWriteKind { Native = 1, Pdf, Html, Xml, Odt };
DocWriteKind WriteKindOf(int exportType, std::string_view fileName);

/// An older file stays until the new one is whole. A native one gets the pages behind its own, unless it is replaced.
enum class OlderFile { Extended, Replaced };
TyxError WriteDocByExtension(
    DocData& document, const std::string& fileName, PageRange range = {}, OlderFile older = OlderFile::Extended);
TyxError WriteDocByExtension(DocData& document, RfwStream& stream, PageRange range = {});
TyxError WriteDocAs(DocData& document, DocWriteKind kind, RfwStream& stream, PageRange range = {});

TyxError ReadDocByExtension(DocData& document, const std::string& fileName, PageRange range = {});
TyxError ReadDocByExtension(DocData& document, RfwStream& stream, PageRange range = {});

}
