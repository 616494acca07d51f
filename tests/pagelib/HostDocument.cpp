#include "HostDocument.h"
#include "pagelib/export/PageLoop.h"
#include <gtest/gtest.h>

using namespace tyx;

std::string HostDocument::Bytes(int exportType) const
{
    const TyxStream stream = TyxCreateMemoryStream(handle, 0);
    TyxSetDocExportType(handle, exportType);
    EXPECT_TRUE(TyxWriteDocStream(handle, stream)) << TyxGetLastError(handle);
    TyxSetDocExportType(handle, TYX_TYPE_BY_NAME);
    std::string bytes(TyxGetStreamSize(stream), '\0');
    TyxStreamSeek(stream, 0);
    TyxStreamRead(stream, bytes.data(), int(bytes.size()));
    return bytes;
}

bool HostDocument::Read(std::string_view bytes) const
{
    const TyxStream stream = TyxCreateMemoryStream(handle, 0);
    TyxStreamWrite(stream, bytes.data(), int(bytes.size()));
    return TyxReadDocStream(handle, stream);
}

std::string HostDocument::PdfPages() const
{
    TyxSetCompression(handle, 0);
    TyxSetTitle(handle, nullptr);
    std::string pdf = Bytes(TYX_TYPE_PDF);
    for (std::size_t at; (at = pdf.find("(D:")) != pdf.npos;) pdf.erase(at, pdf.find(')', at) - at);
    return pdf.substr(0, pdf.rfind("trailer"));
}

void HostDocument::MarkPages(std::initializer_list<int> marks) const
{
    for (const int& mark : marks) {
        if (&mark != marks.begin()) TyxPageBreak(handle);
        Mark(mark);
    }
}

std::vector<int> HostDocument::Marks() const
{
    std::vector<int> marks;
    ForEachPage(Data(), {}, [&](const TyxPage& page, bool) {
        marks.push_back(page.objects.empty() ? 0 : page.objects.front()->rect.left / unitsPerCentimetre);
        return TyxError::None;
    });
    return marks;
}
