#pragma once
#include "pagelib/devices/Dal.h"
#include <map>
#include <QColor>
#include <QRawFont>

class QPainter;

namespace tyx {

inline QColor ToQColor(Color color) { return {RedOf(color), GreenOf(color), BlueOf(color)}; }

/// A PDF shows nothing for a tab or another control character, where a font would show a box.
constexpr char BlankIfControl(char code) { return std::uint8_t(code) < ' ' ? ' ' : code; }

/// The font of most systems that looks like a standard one; any other name as it is.
std::string SystemFaceName(const std::string& name);

/// Where each character begins, and where the last one ends. An advance that is the font's own keeps its fraction.
QList<QPointF> GlyphPositions(const DalFont& font, std::string_view text, std::span<const int> advances);
/// From the point that is given to the start of the baseline.
QPointF AlignmentShift(TextAlign align, const DalFont& font, double width);

/// The text of DalWin. Qt gives only the outlines, from the file that a PDF would embed: where each character stands
/// follows from the library's own measures. A standard font borrows the outlines of its like among the system's.
class GlyphPainter {
public:
    explicit GlyphPainter(QPainter& painter);

    void Draw(const Dal::State& state, Point point, std::string_view text, std::span<const int> advances);

private:
    struct Face {
        QRawFont outlines;
        std::array<quint32, 256> glyphs{}; // for each byte
    };
    using Key = std::tuple<std::shared_ptr<const DalBinaryFont>, int, int>; // with character set and size

    const Face& FaceOf(const DalFont& font);
    void DrawGlyphs(const Face& face, std::string_view text, const QList<QPointF>& positions, Color color);
    void DrawLines(const DalFont& font, double width, Color color);

    QPainter& painter;
    bool canPaint;
    std::map<Key, Face> faces;
};

}
