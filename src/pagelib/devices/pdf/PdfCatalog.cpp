#include "pagelib/devices/pdf/PdfCatalog.h"
#include "pagelib/devices/pdf/PdfOutput.h"
#include <ctime>

namespace tyx {

namespace {

constexpr std::string_view producer = "Tyx PDF Server Win x86 v5.00";

std::string Now()
{
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    const long minutesAhead = std::abs(local.tm_gmtoff) / 60;

    PdfText date;
    date << "D:" << PdfText::Digits{local.tm_year + 1900, 4};
    for (int field : {local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec})
        date << PdfText::Digits{field, 2};
    date << (local.tm_gmtoff < 0 ? '-' : '+');
    for (long field : {minutesAhead / 60, minutesAhead % 60}) date << PdfText::Digits{field, 2} << '\'';
    return date.bytes;
}

}

void DalPDFCatalog::Write(PdfObjectText& out) const
{
    out << "<<\n/Type /Catalog\n/Pages " << pageTree << '\n';
    if (!outlines.IsEmpty()) out << "/Outlines " << outlines << "\n/PageMode /UseOutlines\n";
    out << ">>\n";
}

void DalPDFInfoDictionary::Write(PdfObjectText& out) const
{
    const auto writeIfSet = [&](std::string_view key, std::string_view text) {
        if (!text.empty()) out.WriteString(key, text);
    };
    out << "<<\n";
    out.WriteString("/Producer", producer);
    out.WriteString("/CreationDate", Now());
    writeIfSet("/Author", settings.author);
    writeIfSet("/Title", settings.title);
    writeIfSet("/Subject", settings.subject);
    writeIfSet("/Keywords", settings.keywords);
    out.WriteString("/Creator", settings.creator.empty() ? producer : settings.creator);
    out << ">>\n";
}

}
