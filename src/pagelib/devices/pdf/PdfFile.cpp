#include "pagelib/devices/pdf/PdfFile.h"
#include "pagelib/base/RfwFileStream.h"
#include "pagelib/base/RfwMemoryStream.h"
#include "pagelib/devices/pdf/PdfLinearizer.h"
#include <ctime>
#include <utility>

namespace tyx {

namespace {

std::string MakeFileId(const RfwStream& stream, const PdfSettings& settings)
{
    RfwMemoryStream facts;
    facts.WriteInt64(std::time(nullptr));
    facts.WriteText(stream.GetName());
    facts.WriteInt32(stream.GetSize());
    facts.WriteText(settings.author + settings.title + settings.subject + settings.keywords + settings.creator);
    return Md5(facts.GetBuffer());
}

}

PdfFile::PdfFile(RfwStream& stream, PdfSettings wanted)
    : settings(std::move(wanted)),
      fileId(MakeFileId(stream, settings)),
      coding{settings.compression},
      output(stream, coding),
      pageSpool(MakeSpool(PdfSettings::SpoolPages))
{
    catalog.pageTree.number = ++lastNumber;
    catalog.number = ++lastNumber;
    info.number = ++lastNumber;
    if (settings.encrypt) {
        coding.encryption = &encryption.emplace(settings, fileId);
        encryption->number = ++lastNumber;
    }
    output.Write(settings.IsVersion14() ? "%PDF-1.4\n" : "%PDF-1.3\n");
    output.Write("%\xD0\xC5\xD8\xCF\xD2\n"); // tells programs that copy it that the file is binary
}

std::unique_ptr<RfwStream> PdfFile::MakeSpool(PdfSettings::Flag onDisk) const
{
    if (IsLinearized() && settings.flags & onDisk)
        if (auto file = RfwFileStream::Temporary(); file->IsGood()) return file;
    return std::make_unique<RfwMemoryStream>();
}

void PdfFile::StartPage(Size size)
{
    DalPDFPage& page = catalog.pageTree.pages.emplace_back(catalog.pageTree, size);
    page.number = ++lastNumber;
    page.content.number = ++lastNumber;
    page.resources.number = ++lastNumber;
}

void PdfFile::EndPage(std::string_view operators)
{
    if (!IsLinearized()) pageSpool->SeekSet(0);
    GetPage().content.Keep(operators, *pageSpool);
    if (!IsLinearized()) WritePage(GetPage());
    if (!pageSpool->IsGood()) output.GetStream().SetGood(false);
}

void PdfFile::UseOnPage(DalPDFNamedResource& resource)
{
    const size_t page = catalog.pageTree.pages.size();
    if (std::exchange(resource.lastPage, page) != page) GetPage().resources.members.push_back(&resource);
}

void PdfFile::AddToPage(std::unique_ptr<DalPDFNamedResource> resource)
{
    resource->number = ++lastNumber;
    for (DalPDFObject* dependent : resource->GetDependents()) dependent->number = ++lastNumber;
    UseOnPage(*resource);
    GetPage().ownResources.push_back(std::move(resource));
}

std::string PdfFile::NewName(std::string_view prefix)
{
    const std::string name(prefix);
    return name + std::to_string(++nameCounts[name]);
}

DalPDFOutlineItem& PdfFile::AddOutlineItem(DalPDFOutlineItem* parent, const PdfBookmark& bookmark, const Rect& place)
{
    DalPDFOutlineItem& item = catalog.outlines.Add(parent, bookmark, GetPage(), place, settings.IsVersion14());
    item.number = ++lastNumber;
    return item;
}

void PdfFile::End()
{
    if (IsLinearized() && !catalog.pageTree.pages.empty()) return PdfLinearizer(*this).Write();
    WriteSharedObjects();
    WriteTrailer();
}

void PdfFile::Report(size_t done, size_t total) const
{
    if (settings.progress) settings.progress(done * 100 / total);
}

void PdfFile::WritePage(DalPDFPage& page)
{
    output.Write(page);
    output.Write(page.content);
    output.Write(page.resources);
    for (const auto& resource : page.ownResources) {
        output.Write(*resource);
        for (const DalPDFObject* dependent : resource->GetDependents()) output.Write(*dependent);
    }
    page.DropResources();
}

void PdfFile::WriteSharedObjects()
{
    if (!catalog.outlines.IsEmpty()) catalog.outlines.number = ++lastNumber;
    for (const DalPDFObject* object : catalog.outlines.GetObjects()) output.Write(*object);
    for (size_t i = 0; i < pool.size(); ++i) {
        Report(i, pool.size());
        output.Write(*pool[i]);
    }
    output.Write(catalog.pageTree);
    output.Write(catalog);
    if (encryption) output.Write(*encryption);
    output.Write(info);
}

void PdfFile::WriteTrailer()
{
    PdfText out;
    WriteCrossReferences(out, 0, lastNumber + 1, [&](int number) { return output.PlaceOf(number).offset; });
    out.Line("trailer\n<<\n/Size", lastNumber + 1);
    out.Line("/Root", catalog);
    WriteTrailerReferences(out);
    out << ">>\nstartxref\n" << output.Tell() << "\n%%EOF";
    output.Write(out.bytes);
}

void PdfFile::WriteTrailerReferences(PdfText& out) const
{
    out.Line("/Info", info);
    if (encryption) out.Line("/Encrypt", *encryption);
    WriteId(out);
}

void PdfFile::WriteId(PdfText& out) const
{
    out << "/ID [ <" << PdfText::Hex{fileId} << "> <" << PdfText::Hex{fileId} << "> ]\n";
}

void PdfFile::WriteCrossReferences(PdfText& out, int first, int end, const std::function<int64_t(int)>& offsetOf)
{
    out << "xref\n" << first << ' ' << end - first << '\n';
    for (int number = first; number < end; ++number) {
        if (number == 0) out << "0000000000 65535 f\r\n";
        else out.Line(PdfText::Digits{offsetOf(number)}, "00000 n ");
    }
}

}
