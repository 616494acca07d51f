#include "pagelib/preview/windows/Splash.h"
#include "pagelib/tyx.h"
#include <QDesktopServices>
#include <QMouseEvent>
#include <QPainter>
#include <QPainterPath>
#include <QUrl>

namespace tyx {

namespace {

constexpr auto caption = "TYX page library", year = "2026", address = TYX_MAKER_ADDRESS;
constexpr QRgb blue = 0x2563A8, paleBlue = 0xDCE9F7, ink = 0x1F2A37;

void PaintSheetOfPaper(QPainter& painter, QPointF centre, double angle)
{
    painter.save();
    painter.translate(centre);
    painter.rotate(angle);
    const QRectF paper(-55, -76, 110, 152);
    painter.fillRect(paper.translated(3, 4), QColor(0, 0, 0, 36));
    painter.setPen(QColor(0xB4C2D3));
    painter.setBrush(Qt::white);
    painter.drawRect(paper);
    painter.fillRect(QRectF(-43, -62, 56, 8), QColor(blue));
    for (int row = 0; row < 5; ++row)
        painter.fillRect(QRectF(-43, row * 10 - 44, row == 4 ? 50 : 86, 3), QColor(0xC5CFDB));
    double x = -43;
    for (const double height : {22, 38, 30, 48}) {
        painter.fillRect(QRectF(x, 62 - height, 17, height), QColor(height > 40 ? 0xF0A030 : 0x6FA3DC));
        x += 23;
    }
    painter.restore();
}

void PaintPicture(QPainter& painter, const QRect& box)
{
    QLinearGradient sky(box.topLeft(), box.bottomRight());
    sky.setStops({{0.2, Qt::white}, {1, QColor(paleBlue)}});
    painter.fillRect(box, sky);
    QPainterPath band({0, 262});
    band.cubicTo(150, 228, 300, 290, 480, 236);
    band.lineTo(480, 300);
    band.lineTo(0, 300);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.fillPath(band, QColor(blue));
    PaintSheetOfPaper(painter, {362, 128}, -9);
    PaintSheetOfPaper(painter, {392, 140}, 6);
    painter.setPen(QColor(ink));
    painter.drawRect(QRectF(box).adjusted(0.5, 0.5, -0.5, -0.5));
}

}

void CSplash::ShowOver(QWidget* owner) { (new CSplash(owner))->show(); }

CSplash::CSplash(QWidget* owner) : QDialog(owner, Qt::Dialog | Qt::FramelessWindowHint)
{
    setAttribute(Qt::WA_DeleteOnClose);
    setAttribute(Qt::WA_QuitOnClose, false);
    setWindowModality(Qt::WindowModal);
    setWindowTitle(caption);
    setFixedSize(480, 300);
    setMouseTracking(true);
    if (owner) move(owner->mapToGlobal(owner->rect().center()) - rect().center());
}

QFont CSplash::FontOf(int pixels, bool isBold) const
{
    QFont sized = font();
    sized.setPixelSize(pixels);
    sized.setBold(isBold);
    return sized;
}

QRect CSplash::GetLinkRect() const
{
    const QFontMetrics metrics(FontOf(12));
    return {18, 150, metrics.horizontalAdvance(address), metrics.height()};
}

void CSplash::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    PaintPicture(painter, rect());
    const auto write = [&](const QRect& place, int alignment, const QFont& font, QRgb color, const QString& text) {
        painter.setFont(font);
        painter.setPen(QColor(color));
        painter.drawText(place, alignment | Qt::AlignVCenter | Qt::TextDontClip, text);
    };
    const int major = TyxGetVersion() >> 8, minor = TyxGetVersion() & 0xFF;
    const QString full =
        QString("%1.%2.%3.%4").arg(major).arg(minor).arg(TyxGetReleaseNumber()).arg(TyxGetBuildNumber());
    write({14, 40, 250, 100}, Qt::AlignLeft, FontOf(84, true), blue, "TYX");
    write({240, 4, 234, 16}, Qt::AlignRight, FontOf(11), ink, full);
    write({18, 176, 60, 26},
        Qt::AlignLeft,
        FontOf(22, true),
        ink,
        QString("%1.%2").arg(major).arg(minor, 2, 10, QChar('0')));
    write({18, 208, 60, 16}, Qt::AlignLeft, FontOf(11, true), ink, year);

    const QRect label(84, 179, QFontMetrics(FontOf(12, true)).horizontalAdvance(caption) + 14, 21);
    painter.fillRect(label, Qt::black);
    write(label, Qt::AlignHCenter, FontOf(12, true), 0xFFFFFF, caption);

    QFont underlined = FontOf(12);
    underlined.setUnderline(true);
    write(GetLinkRect(), Qt::AlignLeft, underlined, isOverLink ? 0x008000 : 0x0000FF, address);
}

void CSplash::mouseMoveEvent(QMouseEvent* event)
{
    if (GetLinkRect().contains(event->pos()) == isOverLink) return;
    isOverLink = !isOverLink;
    setCursor(isOverLink ? Qt::PointingHandCursor : Qt::ArrowCursor);
    update();
}

void CSplash::mousePressEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton) return;
    if (GetLinkRect().contains(event->pos())) QDesktopServices::openUrl(QUrl(address));
    accept();
}

void CSplash::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) accept();
    else QDialog::keyPressEvent(event);
}

}
