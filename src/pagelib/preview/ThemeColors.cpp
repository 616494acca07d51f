#include "pagelib/preview/ThemeColors.h"
#include <cmath>
#include <QPalette>
#include <QVector3D>

namespace tyx {

namespace {

// Contrast is a distance in a space whose axes are as long as the eye is sensitive to red, green and blue.
constexpr QVector3D whitePoint(195, 390, 65);
constexpr float greatestDistance = 442;

QVector3D PointOf(const QColor& color)
{
    return QVector3D(color.red(), color.green(), color.blue()) * whitePoint / 255;
}

QColor ColorAt(const QVector3D& point)
{
    const auto component = [&](int k) { return int(std::clamp(point[k] * 255 / whitePoint[k], 0.f, 255.f) + 0.5f); };
    return {component(0), component(1), component(2)};
}

/// Beside a dark colour the same contrast takes up to twice the distance.
float RequiredDistance(const QColor& reference, float contrast)
{
    return contrast * (2 - std::min(PointOf(reference).length(), 220.f) / 220);
}

bool HasContrast(const QColor& reference, const QColor& color, float contrast)
{
    return PointOf(reference).distanceToPoint(PointOf(color)) > RequiredDistance(reference, contrast);
}

QColor PullToward(const QColor& reference, const QColor& color, float contrast)
{
    if (!HasContrast(reference, color, contrast)) return color;
    const QVector3D direction = (PointOf(color) - PointOf(reference)).normalized();
    return ColorAt(PointOf(reference) + direction * RequiredDistance(reference, contrast));
}

/// Toward black, or toward white where there is no room for that.
QColor PushAway(const QColor& color, const QColor& reference, float contrast)
{
    if (HasContrast(reference, color, contrast)) return color;
    const float distance = RequiredDistance(reference, contrast), brightness = PointOf(reference).length();
    const bool toWhite = (brightness < PointOf(color).length() ? greatestDistance - distance : distance) >= brightness;
    const auto turned = [&](const QVector3D& point) { return toWhite ? whitePoint - point : point; };

    const QVector3D centre = turned(PointOf(reference)), ray = turned(PointOf(color)).normalized();
    const float nearest = QVector3D::dotProduct(ray, centre);
    const float halfChord = std::sqrt(std::max(nearest * nearest - centre.lengthSquared() + distance * distance, 0.f));
    return ColorAt(turned(ray * (nearest - halfChord)));
}

template <class Rule> QColor ByComponent(Rule rule)
{
    return {rule(&QColor::red), rule(&QColor::green), rule(&QColor::blue)};
}

QColor Blend(int perMille, const QColor& first, const QColor& second)
{
    return ByComponent(
        [&](auto of) { return (perMille * (first.*of)() + (1000 - perMille) * (second.*of)() + 500) / 1000; });
}

QColor MarkerOn(const QColor& face)
{
    for (const QRgb usualGrey : {0xD4D0C8, 0xECE9D8, 0xC0C0C0, 0xF0F0F0})
        if (face == QColor(usualGrey)) return Qt::red;
    return ByComponent([&](auto of) { return 255 - (face.*of)(); });
}

}

ThemeColors BuildThemeColors(int theme, const QPalette& palette)
{
    const auto colorOf = [&](QPalette::ColorRole role) { return palette.color(QPalette::Active, role); };
    const QColor face = colorOf(QPalette::Button), window = colorOf(QPalette::Base);
    const QColor highlight = colorOf(QPalette::Highlight);
    const QColor bar = PullToward(face, Blend(165, window, face), 35);
    const QColor pressed = PushAway(Blend(500, highlight, window), bar, 30);
    return {.gradientStart = theme == 0 ? face : Blend(205, face, window),
        .gradientEnd = face,
        .darkLine = colorOf(QPalette::Dark),
        .marker = MarkerOn(face),
        .hoverFill = PushAway(Blend(300, highlight, window), bar, 50),
        .pressedFill = pressed,
        .hoverOutline = PushAway(highlight, bar, 100),
        .latchedFill =
            ByComponent([&](auto of) { return (bar.*of)() / 2 + (window.*of)() * 2 / 5 + (highlight.*of)() / 10; }),
        .latchedOutline = PushAway(highlight, pressed, 100)};
}

}
