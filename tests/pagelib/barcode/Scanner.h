#pragma once
#include "HostDocument.h"
#include "Judges.h"
#include "pagelib/barcode/symbols/ModuleMatrix.h"
#include <random>

using Texts = std::vector<std::string>;

/// Barcodes on pages of their own, written as a PDF, printed and read by independent decoders.
///
///     Scanner scanner;
///     scanner.AddSymbol(TyxRenderAztec, TyxAztec, "HELLO");
///     scanner.ExpectToRead("ZXingReader -bytes", Texts{"HELLO"});
class Scanner : public Judges {
public:
    Scanner();

    /// For a barcode of that size at `margin`, in centimetres.
    void AddPage(double width, double height);
    void AddBarcode(int type, const std::string& code, const char* addOn = nullptr, double length = 7);
    /// False, and no page, when the library refuses it.
    bool AddSymbol(decltype(TyxRenderAztec) measure, decltype(TyxAztec) place, const std::string& text);

    /// What a command writes for the picture of each page, whose name is put behind it.
    Texts Read(const std::string& command);
    void ExpectToRead(const std::string& command, const Texts& expected);

    static constexpr double margin = 0.6;
    int dpi = 300;
    const HostDocument doc;

private:
    int pages = 0;
    bool isPrinted = false;
};

/// Rows of 1 for dark and 0 for light.
Texts RowsOf(const tyx::ModuleMatrix& modules);
/// The same from zint, which is given these options. Rows are filled up to a multiple of four, unless a width is given.
Texts RowsFromZint(
    const Judges& judges, const std::string& options, const std::string& text, std::size_t width = SIZE_MAX);

/// Texts of runs, each from one of some alphabets: they cross the changes between an encoder's modes.
class TextGenerator {
public:
    explicit TextGenerator(Texts alphabets) : alphabets(std::move(alphabets)) {}
    std::string Next(std::size_t length, std::size_t longestRun = 12);

private:
    Texts alphabets;
    std::mt19937 random{24};
};

std::string BytesFrom(int first, int last);
