#include "pagelib/charts/ChartProperties.h"

namespace tyx {

namespace {

constexpr double factorUnit = 100000;
constexpr int factorsSince = 3; // the format version

auto StylesOf(auto& p) // in the order of the record
{
    return std::array{&p.legendStyle,
        &p.xLabelStyle,
        &p.yLabelStyle,
        &p.xAxisTitleStyle,
        &p.yAxisTitleStyle,
        &p.titleStyle,
        &p.subTitleStyle,
        &p.footNoteStyle};
}

struct Writer {
    RfwStream& out;
    void operator()(const auto&... fields) { (Put(fields), ...); }
    void Factors(const auto&... factors) { (Put(Truncated(factors * factorUnit)), ...); }

    void Put(int number) { out.WriteInt32(number); }
    void Put(Color color) { out.WriteInt32(color); }
    void Put(double number) { out.WriteDouble(number); }
    void Put(const std::string& text) { out.WriteString(text); }
};

struct Reader {
    RfwStream& in;
    void operator()(auto&... fields) { (Get(fields), ...); }
    void Factors(auto&... factors) { ((factors = in.ReadInt32() / factorUnit), ...); }

    void Get(int& number) { number = in.ReadInt32(); }
    void Get(Color& color) { color = in.ReadInt32(); }
    void Get(double& number) { number = in.ReadDouble(); }
    void Get(std::string& text) { text = in.ReadString(); }
};

// The record up to its fonts, in either direction.
void Transfer(auto& p, auto io, bool hasFactors)
{
    io(p.title, p.subTitle, p.footNote);
    io(p.pieColumn, p.legendPosition, p.legendStyle.color, p.legendBorderColor, p.legendBorderStyle);
    io(p.legendBorderShown, p.legendShadow, p.legendBackgroundColor, p.legendTransparent);
    io(p.xLabelState, p.xLabelStyle.angle, p.xLabelStyle.color, p.xLabelStartValue);
    io(p.yLabelState, p.yLabelStyle.angle, p.yLabelStep, p.yLabelStyle.color, p.yLabelDivisor);
    io(p.xAxisTitleStyle.angle, p.xAxisTitleStyle.color, p.yAxisTitleStyle.angle, p.yAxisTitleStyle.color);
    io(p.yGridStep, p.titleStyle.color, p.subTitleStyle.color, p.footNoteStyle.color, p.footNotePosition);
    io(p.backgroundMode, p.backgroundStartColor, p.backgroundEndColor, p.gradientStyle);
    io(p.gridBackgroundColor, p.gridBorderShown, p.gridBorderStyle, p.gridShadow, p.gridTransparent);
    io(p.gridType, p.gridColor, p.gridPenStyle, p.gridStart, p.gridBorder);
    io(p.axisType, p.axisColor, p.axisPenStyle, p.angleZ, p.angleY, p.gridRotation, p.totalRotation);
    io(p.autoScaling, p.signsShown, p.elementBorder);
    if (hasFactors) {
        io.Factors(p.lineSize, p.legendSize, p.xLabelSize, p.yLabelSize, p.spaceCorrector);
        io.Factors(p.titleSize, p.subTitleSize, p.footNoteSize, p.axisTitleSize);
        io(p.oldStyleFootNote, p.pieLegendWithPercent);
    }
    io(p.pieLabelType, p.pieTextColor, p.pieRatio);
}

}

ChartProperties::ChartProperties(RfwStream& in, int formatVersion)
{
    if (formatVersion < factorsSince) {
        lineSize = legendSize = xLabelSize = yLabelSize = 1;
        oldStyleFootNote = 1;
    }
    Transfer(*this, Reader{in}, formatVersion >= factorsSince);
    SetCharset(in.ReadByte());
    for (ChartTextStyle* style : StylesOf(*this)) {
        LogFont& font = style->font;
        font.weight = in.ReadInt32();
        for (bool* flag : {&font.italic, &font.underline, &font.strikeOut}) *flag = in.ReadByte();
        font.faceName = in.ReadText(in.ReadInt16());
    }
}

void ChartProperties::WriteToStream(RfwStream& out) const
{
    Transfer(*this, Writer{out}, true);
    out.WriteByte(legendStyle.font.charset);
    for (const ChartTextStyle* style : StylesOf(*this)) {
        const LogFont& font = style->font;
        out.WriteInt32(font.weight);
        for (const bool flag : {font.italic, font.underline, font.strikeOut}) out.WriteByte(flag);
        out.WriteInt16(std::int16_t(font.faceName.size()));
        out.WriteText(font.faceName);
    }
}

void ChartProperties::SetTextColor(Color color)
{
    for (ChartTextStyle* style : StylesOf(*this)) style->color = color;
}

void ChartProperties::SetCharset(std::uint8_t charset)
{
    for (ChartTextStyle* style : StylesOf(*this)) style->font.charset = charset;
}

void ChartProperties::SetGridRotation(int angle)
{
    gridRotation = xAxisTitleStyle.angle = angle == 900 ? 900 : 0;
    yAxisTitleStyle.angle = 900 - gridRotation;
}

}
