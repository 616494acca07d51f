#include "pagelib/preview/windows/PreviewIcons.h"
#include <QGuiApplication>
#include <QIconEngine>
#include <QPainter>
#include <QPainterPath>
#include <QPalette>
#include <span>

namespace tyx {

namespace {

constexpr QRgb blue = 0x2F76C4, paleBlue = 0xDCEBFA, yellow = 0xF6C85A, darkYellow = 0xB07D12, red = 0xCE3B32;

/// Draws in a square of 20, where whole numbers are the centres of pixels.
class Sketch {
public:
    Sketch(QPainter& painter, const QColor& ink) : ink(ink), painter(painter) {}

    /// For the shapes that follow.
    Sketch& With(const QColor& outline, const QColor& fill = Qt::transparent, double width = 1)
    {
        painter.setPen(QPen(outline, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        painter.setBrush(fill);
        return *this;
    }
    Sketch& Line(const QList<QPointF>& points)
    {
        painter.drawPolyline(points);
        return *this;
    }
    Sketch& Shape(const QList<QPointF>& corners)
    {
        painter.drawPolygon(corners);
        return *this;
    }
    Sketch& Box(double left, double top, double right, double bottom, double radius = 0)
    {
        painter.drawRoundedRect(QRectF(QPointF(left, top), QPointF(right, bottom)), radius, radius);
        return *this;
    }
    Sketch& Circle(QPointF centre, double radius)
    {
        painter.drawEllipse(centre, radius, radius);
        return *this;
    }
    Sketch& Curve(QPointF from, QPointF first, QPointF second, QPointF to)
    {
        QPainterPath path(from);
        path.cubicTo(first, second, to);
        painter.strokePath(path, painter.pen());
        return *this;
    }
    Sketch& Mirrored()
    {
        painter.setTransform(QTransform(-1, 0, 0, 1, iconSide - 1, 0), true);
        return *this;
    }

    const QColor ink;

private:
    QPainter& painter;
};

void DrawMagnifier(Sketch& s, bool enlarges)
{
    s.With(s.ink, {}, 2.6).Line({{13, 13}, {17.2, 17.2}});
    s.With(s.ink, paleBlue, 1.3).Circle({8, 8}, 6.2);
    s.With(blue, {}, 1.6).Line({{5, 8}, {11, 8}});
    if (enlarges) s.Line({{8, 5}, {8, 11}});
}

void DrawStep(Sketch& s, bool toTheEnd)
{
    s.With(blue, blue);
    if (toTheEnd) s.Shape({{4, 4}, {12, 9.5}, {4, 15}}).Box(14, 4, 15, 15);
    else s.Shape({{6, 4}, {14, 9.5}, {6, 15}});
}

void DrawFullPage(Sketch& s)
{
    s.With(s.ink, Qt::white).Shape({{4, 1}, {12, 1}, {16, 5}, {16, 18}, {4, 18}}).Line({{12, 1}, {12, 5}, {16, 5}});
    s.With(blue).Line({{7, 6}, {9, 6}});
    for (const double y : {9, 12, 15}) s.Line({{7, y}, {13, y}});
}

void Draw(Sketch& s, PreviewCommand command)
{
    using enum PreviewCommand;
    switch (command) {
    case Open:
        s.With(darkYellow, QColor(yellow).darker(112)).Shape({{1, 3}, {7, 3}, {9, 5}, {16, 5}, {16, 16}, {1, 16}});
        s.With(darkYellow, QColor(yellow).lighter(118)).Shape({{4, 8}, {19, 8}, {16, 16}, {1, 16}});
        break;
    case Save:
        s.With(QColor(blue).darker(130), blue).Shape({{2, 2}, {14, 2}, {17, 5}, {17, 17}, {2, 17}});
        s.With(Qt::white, Qt::white).Box(6, 3, 12, 6).Box(5, 11, 14, 16);
        s.With(blue).Line({{11, 3}, {11, 5}}).Line({{7, 13}, {12, 13}});
        break;
    case Print:
        s.With(s.ink, Qt::white).Box(5, 2, 14, 7);
        s.With(s.ink, 0xB9C3CE).Box(1, 7, 18, 14, 1.5).With(s.ink, Qt::white).Box(5, 12, 14, 18);
        s.With(blue)
            .Line({{7, 14}, {12, 14}})
            .Line({{7, 16}, {12, 16}})
            .With(0x2E9E4F, {}, 2)
            .Line({{15, 9.5}, {15.5, 9.5}});
        break;
    case Mail:
        s.With(s.ink, Qt::white).Box(1, 4, 18, 16, 1).With(s.ink, paleBlue).Shape({{1.5, 4}, {9.5, 11}, {17.5, 4}});
        break;
    case FullPage: DrawFullPage(s); break;
    case PageWidth:
        s.With(s.ink, Qt::white).Box(1, 2, 18, 18).With(blue, blue).Line({{5, 10}, {14, 10}});
        s.Shape({{3, 10}, {6, 7}, {6, 13}}).Shape({{16, 10}, {13, 7}, {13, 13}});
        break;
    case ZoomTool:
    case ZoomOut: DrawMagnifier(s, command == ZoomTool); break;
    case Grid:
        s.With(s.ink, Qt::white).Box(2, 2, 17, 17).With(blue);
        for (const double at : {7, 12}) s.Line({{at, 3}, {at, 16}}).Line({{3, at}, {16, at}});
        break;
    case FirstPage:
    case PreviousPage: DrawStep(s.Mirrored(), command == FirstPage); break;
    case NextPage:
    case LastPage: DrawStep(s, command == LastPage); break;
    case Help:
        s.With(blue, blue).Circle({9.5, 9.5}, 8).With(Qt::white, {}, 1.8).Circle({9.5, 14.4}, 0.25);
        s.Curve({6.8, 7.2}, {7, 3.9}, {12.3, 4}, {12.3, 7.1}).Curve({12.3, 7.1}, {12.3, 9.2}, {9.5, 9}, {9.5, 11.4});
        break;
    case About:
        s.With(blue, Qt::white, 1.3).Circle({9.5, 9.5}, 7.9).With(blue, blue).Circle({9.5, 5.5}, 0.8).Box(9, 9, 10, 14);
        break;
    case Close: s.With(red, {}, 2.2).Line({{4.5, 4.5}, {14.5, 14.5}}).Line({{14.5, 4.5}, {4.5, 14.5}}); break;
    }
}

QPixmap Render(int side, const QColor& ink, const std::function<void(Sketch&)>& draw)
{
    QPixmap pixmap(side, side);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(double(side) / iconSide, double(side) / iconSide);
    painter.translate(0.5, 0.5);
    Sketch sketch(painter, ink);
    draw(sketch);
    return pixmap;
}

QPixmap Greyed(const QPixmap& pixmap)
{
    QImage image = pixmap.toImage().convertToFormat(QImage::Format_ARGB32);
    for (QRgb& pixel : std::span(reinterpret_cast<QRgb*>(image.bits()), image.width() * image.height()))
        pixel = qRgba(qGray(pixel), qGray(pixel), qGray(pixel), qAlpha(pixel) / 3);
    return QPixmap::fromImage(image);
}

class DrawnIcon : public QIconEngine {
public:
    explicit DrawnIcon(PreviewCommand command) : command(command) {}

    QIconEngine* clone() const override { return new DrawnIcon(command); }

    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State) override
    {
        const bool onDark = QGuiApplication::palette().button().color().lightness() < 128;
        const QPixmap drawn = Render(std::max(std::min(size.width(), size.height()), 1),
            onDark ? 0x9AA6B4 : 0x414C59,
            [&](Sketch& sketch) { Draw(sketch, command); });
        return mode == QIcon::Disabled ? Greyed(drawn) : drawn;
    }

    void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State state) override
    {
        painter->drawPixmap(rect, pixmap(rect.size() * painter->device()->devicePixelRatio(), mode, state));
    }

private:
    const PreviewCommand command;
};

}

QIcon IconOf(PreviewCommand command) { return QIcon(new DrawnIcon(command)); }

QIcon PreviewWindowIcon() { return IconOf(PreviewCommand::FullPage); }

QCursor ZoomCursor(double devicePixelRatio)
{
    constexpr int side = 25, centreOfLens = 10;
    QPixmap pixmap = Render(qRound(side * devicePixelRatio), Qt::black, [](Sketch& s) {
        s.With(Qt::white, Qt::white, 3).Circle({8, 8}, 6.2).With(Qt::white, {}, 4.2).Line({{13, 13}, {17.2, 17.2}});
        DrawMagnifier(s, true); // on a white rim, by which it shows on black too
    });
    pixmap.setDevicePixelRatio(devicePixelRatio);
    return QCursor(pixmap, centreOfLens, centreOfLens);
}

}
