#include "pagelib/devices/pdf/PdfLinearizer.h"
#include "pagelib/base/RfwMemoryStream.h"
#include <unordered_set>

namespace tyx {

namespace {

using Digits = PdfText::Digits;

void Collect(DalPDFObject* object, std::vector<DalPDFObject*>& objects, std::unordered_set<DalPDFObject*>& known)
{
    if (!known.insert(object).second) return;
    objects.push_back(object);
    for (DalPDFObject* dependent : object->GetDependents()) Collect(dependent, objects, known);
}

}

PdfLinearizer::PdfLinearizer(PdfFile& file)
    : file(file), spool(file.MakeSpool(PdfSettings::SpoolBody)), body(*spool, file.coding)
{}

void PdfLinearizer::Write()
{
    RfwStream& stream = file.output.GetStream();
    AssignObjectsToPages();
    Renumber();
    if (stream.IsGood()) WriteBody();
    if (!stream.IsGood() || !spool->IsGood() || !file.pageSpool->IsGood()) return stream.SetGood(false);

    layout.hints = file.output.Tell() + FormatFront().size();
    FillHints();
    const std::string hintObject = Format(hints);
    layout.body = layout.hints + hintObject.size();
    layout.mainTable = layout.body + body.Tell();
    const std::string mainTable = FormatMainTable();
    layout.beforeEntries = layout.mainTable + mainTable.find("\n0000000000");
    layout.end = layout.mainTable + mainTable.size();

    stream.WriteText(FormatFront() + hintObject);
    spool->SeekSet(0);
    if (!stream.CopyFrom(*spool)) return stream.SetGood(false);
    stream.WriteText(mainTable);
}

void PdfLinearizer::AssignObjectsToPages()
{
    std::vector<Objects> needs;
    std::unordered_map<DalPDFObject*, int> pageCounts;
    for (DalPDFPage& page : file.catalog.pageTree.pages) {
        std::unordered_set<DalPDFObject*> known;
        Collect(&page, needs.emplace_back(), known);
        for (DalPDFObject* object : known) ++pageCounts[object];
    }

    pages.push_back({needs.front(), {}});
    std::ranges::copy(file.catalog.outlines.GetObjects(), std::back_inserter(pages.front().own));
    std::unordered_set<DalPDFObject*> placed(needs.front().begin(), needs.front().end());
    for (size_t i = 1; i < needs.size(); ++i) {
        Page& page = pages.emplace_back();
        for (DalPDFObject* object : needs[i]) (pageCounts[object] > 1 ? page.shared : page.own).push_back(object);
        for (DalPDFObject* object : page.shared)
            if (placed.insert(object).second) sharedObjects.push_back(object);
    }
}

void PdfLinearizer::Renumber()
{
    int last = 0;
    const auto number = [&](const Objects& objects) {
        for (DalPDFObject* object : objects) object->number = ++last;
    };
    for (size_t i = 1; i < pages.size(); ++i) number(pages[i].own);
    number(sharedObjects);
    number({&file.catalog.pageTree, &file.info});
    dictionaryNumber = ++last;
    number({&file.catalog});
    if (file.encryption) number({&*file.encryption});
    number(pages.front().own);
    number({&hints});
}

void PdfLinearizer::WriteBody()
{
    const size_t steps = pages.size() + sharedObjects.size();
    size_t done = 0;
    for (const Page& page : pages) {
        file.Report(done++, steps);
        for (const DalPDFObject* object : page.own) body.Write(*object);
    }
    for (const DalPDFObject* object : sharedObjects) {
        file.Report(done++, steps);
        body.Write(*object);
    }
    body.Write(file.catalog.pageTree);
    body.Write(file.info);
}

DalPDFHintStream::Group PdfLinearizer::GroupOf(const Objects& objects) const
{
    if (objects.empty()) return {};
    const auto first = body.PlaceOf(objects.front()->number), last = body.PlaceOf(objects.back()->number);
    return {objects.front()->number,
        std::ssize(objects),
        layout.hints + first.offset,
        last.offset + last.length - first.offset};
}

void PdfLinearizer::FillHints()
{
    std::unordered_map<const DalPDFObject*, int64_t> indexOf;
    for (const Objects* objects : {&pages.front().own, &sharedObjects}) {
        for (const DalPDFObject* object : *objects) {
            indexOf[object] = std::ssize(hints.sharedLengths);
            hints.sharedLengths.push_back(body.PlaceOf(object->number).length);
        }
    }
    for (const Page& page : pages) {
        hints.pages.push_back({GroupOf(page.own), {}});
        for (const DalPDFObject* object : page.shared) hints.pages.back().shared.push_back(indexOf[object]);
    }
    hints.shared = GroupOf(sharedObjects);
    hints.outlines = GroupOf(file.catalog.outlines.GetObjects());
}

std::string PdfLinearizer::Format(const DalPDFObject& object) const
{
    RfwMemoryStream text;
    PdfOutput(text, file.coding).Write(object);
    return std::string(text.GetBuffer());
}

std::string PdfLinearizer::FormatDictionary() const
{
    const DalPDFHintStream::Group firstPage = GroupOf(pages.front().own);
    PdfText out;
    out.Line(dictionaryNumber, "0 obj\n<<\n/Linearized 1");
    out << "/L " << Digits{layout.end} << " \n";
    out << "/H [ " << Digits{layout.hints} << ' ' << Digits{layout.body - layout.hints} << "]\n";
    out.Line("/O", Digits{firstPage.firstNumber});
    out.Line("/E", Digits{layout.body + firstPage.length});
    out.Line("/N", Digits{std::ssize(pages)});
    out << "/T " << Digits{layout.beforeEntries} << " \n>>\nendobj\n";
    return out.bytes;
}

std::string PdfLinearizer::FormatFront() const
{
    const std::string catalog = Format(file.catalog), encryption = file.encryption ? Format(*file.encryption) : "";
    const int64_t encryptionOffset = layout.hints - std::ssize(encryption);
    const auto offsetOf = [&](int number) -> int64_t {
        if (number == dictionaryNumber) return file.output.Tell();
        if (number == file.catalog.number) return encryptionOffset - std::ssize(catalog);
        if (file.encryption && number == file.encryption->number) return encryptionOffset;
        return number == hints.number ? layout.hints : OffsetInBody(number);
    };

    PdfText out;
    out << FormatDictionary();
    PdfFile::WriteCrossReferences(out, dictionaryNumber, hints.number + 1, offsetOf);
    out.Line("trailer\n<<\n/Size", Digits{hints.number + 1});
    out.Line("/Root", file.catalog);
    out.Line("/Prev", Digits{layout.mainTable});
    file.WriteTrailerReferences(out);
    out << ">>\nstartxref\n0\n%%EOF\n" << catalog << encryption;
    return out.bytes;
}

std::string PdfLinearizer::FormatMainTable() const
{
    PdfText out;
    PdfFile::WriteCrossReferences(out, 0, dictionaryNumber, [&](int number) { return OffsetInBody(number); });
    out.Line("trailer\n<<\n/Size", dictionaryNumber);
    file.WriteId(out);
    out << ">>\nstartxref\n" << file.output.Tell() + FormatDictionary().size() << "\n%%EOF";
    return out.bytes;
}

}
