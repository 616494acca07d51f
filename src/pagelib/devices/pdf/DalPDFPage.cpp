#include "pagelib/devices/pdf/DalPDFPage.h"
#include "pagelib/devices/pdf/PdfOutput.h"

namespace tyx {

void DalPDFContentStream::Keep(std::string_view operators, RfwStream& into)
{
    spool = &into;
    start = spool->Tell();
    size = std::ssize(operators);
    spool->WriteText(operators);
}

void DalPDFContentStream::Write(PdfObjectText& out) const
{
    spool->SeekSet(start);
    const std::string packed = out.Pack(spool->ReadText(size));
    out << "<<\n" << out.Length(packed) << out.Filters();
    out.EndWithStream(packed);
}

void DalPDFResourceContainer::Write(PdfObjectText& out) const
{
    using enum DalPDFNamedResource::Kind;
    static constexpr std::pair<DalPDFNamedResource::Kind, std::string_view> groups[] = {{Font, "/Font"},
        {Pattern, "/Pattern"},
        {ColorSpace, "/ColorSpace"},
        {Shading, "/Shading"},
        {XObject, "/XObject"}};

    out << "<<\n/ProcSet[/PDF/Text/ImageB/ImageC/ImageI]\n";
    for (const auto& [kind, key] : groups) {
        PdfText entries;
        for (const DalPDFNamedResource* member : members)
            if (member->kind == kind) entries << '/' << member->name << ' ' << *member << ' ';
        if (!entries.bytes.empty()) out << key << " << " << entries.bytes << ">>\n";
    }
    out << ">>\n";
}

void DalPDFPage::Write(PdfObjectText& out) const
{
    out << "<<\n/Type /Page\n/Parent " << tree << '\n';
    out << "/MediaBox [0 0 " << MulDiv(size.width, 72, unitsPerInch) << ' ' << MulDiv(size.height, 72, unitsPerInch);
    out << "]\n/Contents " << content << " \n/Resources " << resources << "\n>>\n";
}

std::vector<DalPDFObject*> DalPDFPage::GetDependents()
{
    std::vector<DalPDFObject*> dependents{&resources};
    dependents.insert(dependents.end(), resources.members.begin(), resources.members.end());
    dependents.push_back(&content);
    return dependents;
}

void DalPDFPage::DropResources()
{
    resources.members = decltype(resources.members)();
    ownResources = decltype(ownResources)();
}

void DalPDFPageTree::Write(PdfObjectText& out) const
{
    out << "<<\n/Type /Pages\n/Kids [ ";
    for (const DalPDFPage& page : pages) out << page << ' ';
    out << "]\n/Count " << pages.size() << "\n>>\n";
}

}
