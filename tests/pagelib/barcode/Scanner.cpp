#include "barcode/Scanner.h"
#include <bitset>
#include <gtest/gtest.h>
#include <sstream>

Scanner::Scanner()
{
    TyxNoPen(doc);
    TyxSetFont(doc, "Helvetica", 9);
}

void Scanner::AddPage(double width, double height)
{
    if (pages++ > 0) TyxPageBreak(doc);
    TyxSetPageWidth(doc, width + 2 * margin);
    TyxSetPageHeight(doc, height + 2 * margin);
}

void Scanner::AddBarcode(int type, const std::string& code, const char* addOn, double length)
{
    constexpr double height = 1.5;
    if (TyxGetRotation(doc) % 1800) AddPage(height, length);
    else AddPage(length, height);
    TyxBarcode(doc, margin, margin, -length, -height, type, code.c_str(), addOn);
}

bool Scanner::AddSymbol(decltype(TyxRenderAztec) measure, decltype(TyxAztec) place, const std::string& text)
{
    measure(doc, text.c_str(), 0, 0, 0);
    if (TyxGetLastError(doc)) return false;
    const double width = TyxGet(doc, TYX_RENDERED_WIDTH), height = TyxGet(doc, TYX_RENDERED_HEIGHT);
    AddPage(width, height);
    place(doc, margin, margin, -width, -height, text.c_str());
    return true;
}

Texts Scanner::Read(const std::string& command)
{
    if (!std::exchange(isPrinted, true)) {
        EXPECT_TRUE(TyxWriteDoc(doc, Path("a.pdf").c_str()));
        EXPECT_EQ(Run("pdftoppm -gray -r " + std::to_string(dpi) + " a.pdf page").output, "");
    }
    Run("n=0; for page in page-*.pgm; do n=$((n + 1)); " + command + " $page > $n.read; done");
    Texts read;
    for (int page = 1; page <= pages; ++page) read.push_back(Get(std::to_string(page) + ".read"));
    return read;
}

void Scanner::ExpectToRead(const std::string& command, const Texts& expected)
{
    const Texts read = Read(command);
    ASSERT_EQ(read.size(), expected.size());
    for (std::size_t page = 0; page < read.size(); ++page) EXPECT_EQ(read[page], expected[page]) << command;
}

Texts RowsOf(const tyx::ModuleMatrix& modules)
{
    Texts rows(modules.GetRows());
    for (int row = 0; row < modules.GetRows(); ++row)
        for (int column = 0; column < modules.GetColumns(); ++column) rows[row] += "01"[modules.IsDark(row, column)];
    return rows;
}

Texts RowsFromZint(const Judges& judges, const std::string& options, const std::string& text, std::size_t width)
{
    judges.Put("text", text);
    const Judges::Verdict dump = judges.Run("zint --binary --dump -i text " + options);
    EXPECT_EQ(dump.status, 0) << dump.output;
    if (dump.status != 0) return {""};
    Texts rows;
    std::istringstream lines(dump.output);
    for (std::string line; std::getline(lines, line);) {
        std::string row;
        for (const char digit : line)
            if (digit != ' ') row += std::bitset<4>(std::stoi(std::string{digit}, nullptr, 16)).to_string();
        rows.push_back(row.substr(0, width));
    }
    return rows;
}

std::string TextGenerator::Next(std::size_t length, std::size_t longestRun)
{
    std::string text;
    while (text.size() < length) {
        const std::string& alphabet = alphabets[random() % alphabets.size()];
        for (std::size_t run = 1 + random() % longestRun; run > 0; --run) text += alphabet[random() % alphabet.size()];
    }
    return text.substr(0, length);
}

std::string BytesFrom(int first, int last)
{
    std::string bytes;
    for (int byte = first; byte <= last; ++byte) bytes += char(byte);
    return bytes;
}
