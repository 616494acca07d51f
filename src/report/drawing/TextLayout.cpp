#include "report/drawing/TextLayout.h"
#include "core/Text.h"
#include "report/drawing/Typeface.h"
#include <cmath>

namespace {

int Ceiling(double pixels) { return Rounded(std::ceil(pixels - 0.001)); }

// No font has a sign for a control character, and each device would show another.
QString Printable(QString line)
{
    if (line.endsWith('\r')) line.chop(1);
    for (qsizetype i = 0; i < line.size(); ++i)
        if (const char16_t code = line.at(i).unicode(); code < 0x20 || (code >= 0x7F && code < 0xA0)) line[i] = ' ';
    return line;
}

// A word that is wider than the room stays whole.
void BreakAtWords(const QString& paragraph, const TextLook& look, double room, auto addLine)
{
    qsizetype start = 0, end = 0;
    double width = 0;
    while (end < paragraph.size()) {
        const qsizetype blank = paragraph.indexOf(' ', end + 1), next = blank < 0 ? paragraph.size() : blank;
        width += look.Width(QStringView(paragraph).sliced(end, next - end));
        if (Ceiling(width) <= room || end == start) {
            end = next;
            continue;
        }
        addLine(paragraph.sliced(start, end - start));
        while (end < paragraph.size() && paragraph[end] == ' ') ++end;
        if (end == paragraph.size()) return;
        start = end;
        width = 0;
    }
    addLine(paragraph.sliced(start));
}

QTransform Rotation(int tenths) { return QTransform().rotate(-(tenths % 3600) / 10.0); }

// The room as the turned text sees it: how far it reaches along the lines and across them, through its middle.
QRectF TurnedRoom(const QRectF& room, int rotation)
{
    if (!rotation) return room;
    const QTransform turn = Rotation(rotation);
    const auto reach = [&](double x, double y) {
        return std::min(x ? room.width() / std::abs(x) : farthest, y ? room.height() / std::abs(y) : farthest);
    };
    QRectF turned(0, 0, reach(turn.m11(), turn.m12()), reach(turn.m21(), turn.m22()));
    turned.moveCenter(room.center());
    return turned;
}

}

TextLook::TextLook(const ReportFont& font, int pixels)
    : face(&Typeface::Of(font.name, font.bold, font.italic)),
      pixels(std::clamp(pixels, 1, largest)),
      color(font.color),
      underline(font.underline),
      strikeOut(font.strikeOut)
{}

double TextLook::Width(QStringView line) const { return face->Width(line) * pixels; }
int TextLook::Ascent() const { return Ceiling(face->ascent * pixels); }
int TextLook::LineHeight() const { return Ascent() + Ceiling(face->descent * pixels); }

QSize TextLook::Extent(const QString& text) const
{
    if (!text.contains('\n')) return {Ceiling(Width(Printable(text))), text.isEmpty() ? 0 : LineHeight()};
    const QStringList lines = SplitToArray(text, '\n');
    double widest = 0;
    for (const QString& line : lines) widest = std::max(widest, Width(Printable(line)));
    return {Ceiling(widest), Bounded(lines.size() * LineHeight())};
}

PlacedText::PlacedText(
    const QString& text, const TextLook& look, const PageRect& room, int alignment, LineBreaks breaks, int rotation)
    : look(look), room(room), alignment(alignment), rotation(rotation)
{
    if (text.isEmpty()) return;
    const QRectF space = TurnedRoom(room.ToQRect(), rotation);
    const double spareHeight = space.height() - look.LineHeight();
    double top = space.top();
    if (breaks == LineBreaks::None && alignment & TextAlign::VCenter) top += std::floor(spareHeight / 2);
    else if (breaks == LineBreaks::None && alignment & TextAlign::Bottom) top += spareHeight;

    const auto addLine = [&](const QString& line) {
        const double width = look.Width(line), spare = space.width() - width;
        const double indent = alignment & TextAlign::Center ? spare / 2 : alignment & TextAlign::Right ? spare : 0;
        lines.append({line, {space.left() + indent, top + look.Ascent()}, width});
        top += look.LineHeight();
        overflows = overflows || Ceiling(width) > space.width();
    };
    if (breaks == LineBreaks::None) addLine(Printable(text));
    else
        for (const QString& paragraph : SplitToArray(text, '\n'))
            BreakAtWords(Printable(paragraph), look, breaks == LineBreaks::AtWords ? space.width() : farthest, addLine);
    overflows = overflows || lines.size() * look.LineHeight() > space.height();
}

PageRect PlacedText::Block() const
{
    QRectF block;
    for (const Line& line : lines)
        block |= QRectF(line.start.x(), line.start.y() - look.Ascent(), line.width, look.LineHeight());
    const QRect whole = block.toAlignedRect();
    return {whole.x(), whole.y(), whole.x() + whole.width(), whole.y() + whole.height()};
}

QVarLengthArray<QRectF, 2> PlacedText::Rules() const
{
    QVarLengthArray<QRectF, 2> rules;
    const double size = look.pixels, thickness = size / 14;
    for (const Line& line : lines) {
        if (look.underline) rules.append({line.start.x(), line.start.y() + 0.1 * size, line.width, thickness});
        if (look.strikeOut) rules.append({line.start.x(), line.start.y() - 0.3 * size, line.width, thickness});
    }
    return rules;
}

QTransform PlacedText::Turn() const
{
    if (!rotation) return {};
    const QPointF middle = QRectF(room.ToQRect()).center();
    return QTransform::fromTranslate(-middle.x(), -middle.y()) * Rotation(rotation) *
           QTransform::fromTranslate(middle.x(), middle.y());
}

QSize TurnedExtent(QSize extent, int rotation)
{
    const QRectF turned = Rotation(rotation).mapRect(QRectF({}, extent));
    return {Ceiling(turned.width()), Ceiling(turned.height())};
}
