#include "timing/freestyle/JudgeSheet.h"

std::span<const FigureMark> GetMarks()
{
    static constexpr FigureMark marks[] = {{"G"},
        {"D"},
        {"AG", 50},
        {"AD", 50},
        {"CG", 30},
        {"CD", 30},
        {"EG", 10},
        {"ED", 10},
        {"SAG", 80},
        {"SAD", 80},
        {"SCG", 60},
        {"SCD", 60},
        {"VG", 20},
        {"VD", 20},
        {"XCG", 50},
        {"XCD", 50},
        {"OG"},
        {"OD"}};
    return marks;
}

std::span<const RideFigure> GetFigures()
{
    static const RideFigure figures[] = {{"Airscew", 160, {"AG", "AD", "EG", "ED", "VG", "VD"}},
        {"Blunt", 50},
        {"Blunt Back", 70},
        {"Butterfly", 200, {"XCG", "XCD"}},
        {"Cartwheel", 50, {"XCG", "XCD"}},
        {"Donkey Flip", 110, {"AG", "AD", "EG", "ED", "VG", "VD"}},
        {"Trophy 1", 50},
        {"Trophy 2", 100},
        {"Trophy 3", 200}};
    return figures;
}

QString NumberInName(const QString& column, const QString& key)
{
    const qsizetype at = column.indexOf(key);
    return at > 0 ? column.mid(at + key.size()).section('_', 0, 0) : "1";
}
