#include "pagelib/devices/GlyphPainter.h"
#include "pagelib/base/Ascii.h"
#include "pagelib/devices/Application.h"
#include "pagelib/devices/fonts/Charsets.h"
#include "pagelib/devices/fonts/DalTrueTypeFont.h"
#include <QFile>
#include <QGlyphRun>
#include <QPainter>

namespace tyx {

namespace {

QRawFont SystemFontLike(const FontDescription& standard)
{
    QFont font(QString::fromStdString(SystemFaceName(standard.familyName)));
    font.setBold(standard.bold);
    font.setItalic(standard.italic);
    font.setHintingPreference(QFont::PreferNoHinting);
    return QRawFont::fromFont(font);
}

}

std::string SystemFaceName(const std::string& name)
{
    constexpr std::pair<std::string_view, const char*> likes[] = {
        {"Helvetica", "Arial"}, {"Times", "Times New Roman"}, {"Courier", "Courier New"}};
    for (const auto& [standard, like] : likes)
        if (EqualIgnoringCase(name, standard)) return like;
    return name;
}

QList<QPointF> GlyphPositions(const DalFont& font, std::string_view text, std::span<const int> advances)
{
    const double scale = double(font.GetEmHeight()) / font.GetProgram()->GetDescription().unitsPerEm;
    QList<QPointF> positions{{0, 0}};
    positions.reserve(qsizetype(text.size()) + 1);
    for (std::size_t k = 0; k < text.size(); ++k) {
        const double extra = k < advances.size() ? double(advances[k]) - font.GetCharWidth(text[k]) : 0;
        positions.append({positions.last().x() + double(font.GetDesignWidth(text.substr(k, 1))) * scale + extra, 0});
    }
    return positions;
}

QPointF AlignmentShift(TextAlign align, const DalFont& font, double width)
{
    const double x = align.horizontal == TextAlign::Right    ? -width
                     : align.horizontal == TextAlign::Center ? -width / 2
                                                             : 0;
    if (align.vertical == TextAlign::Top) return {x, -double(font.GetTopOffset())};
    return {x, align.vertical == TextAlign::Bottom ? -double(font.GetTextMetrics().descent) : 0};
}

GlyphPainter::GlyphPainter(QPainter& painter) : painter(painter), canPaint(EnsureApplication()) {}

void GlyphPainter::Draw(const Dal::State& state, Point point, std::string_view text, std::span<const int> advances)
{
    const DalFont& font = *state.font;
    if (!canPaint || font.GetEmHeight() <= 0) return;
    QList<QPointF> positions = GlyphPositions(font, text, advances);
    const double width = positions.takeLast().x();

    const QTransform before = painter.transform();
    painter.translate(point.x, point.y);
    painter.rotate(-font.GetRequest().escapement / 10.0);
    painter.translate(AlignmentShift(state.textAlign, font, width));
    if (state.bkMode == BkMode::Opaque) {
        const TextMetrics& metrics = font.GetTextMetrics();
        painter.fillRect(QRectF(0, -double(metrics.ascent), width, metrics.height), ToQColor(state.bkColor));
    }
    DrawGlyphs(FaceOf(font), text, positions, state.textColor);
    DrawLines(font, width, state.textColor);
    painter.setTransform(before);
}

const GlyphPainter::Face& GlyphPainter::FaceOf(const DalFont& font)
{
    const std::uint8_t charset = font.GetCharset();
    const auto [entry, isNew] = faces.try_emplace({font.GetProgram(), charset, font.GetEmHeight()});
    Face& face = entry->second;
    if (!isNew) return face;

    if (const auto* trueType = dynamic_cast<const DalTrueTypeFont*>(font.GetProgram().get())) {
        face.outlines = {
            QFile::decodeName(trueType->GetFileName().c_str()), qreal(font.GetEmHeight()), QFont::PreferNoHinting};
        for (int code = 0; code < 256; ++code) face.glyphs[code] = trueType->GlyphIndex(code, charset);
        return face;
    }
    face.outlines = SystemFontLike(font.GetProgram()->GetDescription());
    face.outlines.setPixelSize(font.GetEmHeight());
    for (int code = 0; code < 256; ++code) {
        const QChar character = charset == symbolCharset ? char16_t(code) : GlyphCharacter(code, charset);
        face.glyphs[code] = face.outlines.glyphIndexesForString(character).value(0);
    }
    return face;
}

void GlyphPainter::DrawGlyphs(const Face& face, std::string_view text, const QList<QPointF>& positions, Color color)
{
    QList<quint32> indexes;
    indexes.reserve(positions.size());
    for (const char code : text) indexes.append(face.glyphs[std::uint8_t(BlankIfControl(code))]);
    QGlyphRun run;
    run.setRawFont(face.outlines);
    run.setGlyphIndexes(indexes);
    run.setPositions(positions);
    painter.setPen(ToQColor(color));
    painter.drawGlyphRun({}, run);
}

void GlyphPainter::DrawLines(const DalFont& font, double width, Color color)
{
    const auto draw = [&](int position, int thickness) {
        painter.fillRect(QRectF(0, -double(position), width, std::max(thickness, 1)), ToQColor(color));
    };
    const DalFont::Details& details = font.GetDetails();
    if (font.GetRequest().underline) draw(details.underlinePosition, details.underlineThickness);
    if (font.GetRequest().strikeOut) draw(details.strikeoutPosition, details.strikeoutSize);
}

}
