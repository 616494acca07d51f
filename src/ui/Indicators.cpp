#include "ui/Indicators.h"

void CLed::SetColors(Color newColor, Light newLight, bool square)
{
    color = newColor, light = newLight, isSquare = square;
    update();
}

void CLed::paintEvent(QPaintEvent*)
{
    static const QColor bright[] = {"#ff3020", "#20d840", "#ffd800", "#3080ff"};
    const QColor shown = light == Lit ? bright[color] : light == Dark ? bright[color].darker(300) : QColor("#b0b0b0");
    QRadialGradient shine(6, 5, 11);
    shine.setColorAt(0, shown.lighter(light == Lit ? 170 : 130));
    shine.setColorAt(0.6, shown);
    shine.setColorAt(1, shown.darker(130));
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QColor("#404040"));
    painter.setBrush(shine);
    const QRectF area(1.5, 1.5, 13, 13);
    if (isSquare) painter.drawRoundedRect(area, 1, 1);
    else painter.drawEllipse(area);
}

void CStaticCounter::SetText(const QString& newText)
{
    text = newText;
    setAccessibleName(text);
    update();
}

void CStaticCounter::SetColor(const QColor& segments, const QColor& behind)
{
    color = segments, background = behind;
    update();
}

void CStaticCounter::paintEvent(QPaintEvent*)
{
    const int t = std::max(1, height() * 7 / 100), s = std::max(1, height() * 35 / 100); // thickness and length
    const QLine segments[] = {// from the highest bit: top, the right side down, bottom, the left side up, middle
        {2 * t, t, s, t},
        {t + s, 2 * t, t + s, s + 2 * t},
        {t + s, s + 4 * t, t + s, 2 * s + 3 * t},
        {2 * t, 2 * s + 4 * t, s, 2 * s + 4 * t},
        {t, s + 4 * t, t, 2 * s + 3 * t},
        {t, 2 * t, t, s + 2 * t},
        {2 * t, s + 3 * t, s, s + 3 * t}};
    static const int digits[] = {0xfc, 0x60, 0xda, 0xf2, 0x66, 0xb6, 0xbe, 0xe0, 0xfe, 0xf6};
    const auto dot = [&](int y) { return QLine(s - s / 8, y, s, y); };

    QPainter painter(this);
    painter.fillRect(rect(), background);
    painter.setPen(QPen(color, t + (t + 1) / 2, Qt::SolidLine, Qt::SquareCap)); // read from a step away
    painter.translate(width() - (s + 4 * t) * text.size(), 0);
    for (const QChar c : text) {
        const int lit = c == '-' ? 0x02 : c >= '0' && c <= '9' ? digits[c.digitValue()] : 0;
        for (int i = 0; i < 7; ++i)
            if (lit & 0x80 >> i) painter.drawLine(segments[i]);
        if (c == '.' || c == ',') painter.drawLine(dot(2 * s + 4 * t));
        if (c == ':')
            for (const int y : {2 * s + 2 * t, 2 * s - 4 * t}) painter.drawLine(dot(y));
        painter.translate(s + 4 * t, 0);
    }
}

void CColorStatic::SetColor(const QColor& newColor)
{
    color = newColor;
    update();
}

void CColorStatic::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setBrush(color);
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}
