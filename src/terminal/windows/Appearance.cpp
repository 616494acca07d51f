#include "terminal/windows/Appearance.h"
#include "terminal/Options.h"
#include <QtWidgets>

static constexpr QColor accent{0x23, 0x62, 0xa2};
static const QString unifont = "unifont";

// ---- Pictures, drawn on a square of 32 by 32

static QIcon Drawn(const std::function<void(QPainter&)>& draw)
{
    QIcon icon;
    for (const int side : {16, 32, 48, 64, 128}) {
        QPixmap picture(side, side);
        picture.fill(Qt::transparent);
        QPainter painter(&picture);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setWindow(0, 0, 32, 32);
        draw(painter);
        painter.end();
        icon.addPixmap(picture);
    }
    return icon;
}

static QPen Stroke(const QColor& colour, double width)
{
    return {colour, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin};
}

// A plug of nine pins
QIcon AppIcon()
{
    return Drawn([](QPainter& painter) {
        painter.setPen(Qt::NoPen);
        painter.setBrush(accent);
        painter.drawRoundedRect(QRectF(0, 0, 32, 32), 6, 6);
        painter.setPen(Stroke(Qt::white, 4));
        painter.setBrush(Qt::white);
        painter.drawPolygon(QPolygonF({{5, 11.5}, {27, 11.5}, {24.5, 20.5}, {7.5, 20.5}}));
        painter.setPen(Stroke(accent, 2.6));
        for (int pin = 0; pin < 9; ++pin) painter.drawPoint(QPointF(8 + 2 * pin, pin % 2 ? 18.3 : 13.7));
    });
}

// The arrow of the Enter key
QIcon SendIcon()
{
    return Drawn([](QPainter& painter) {
        painter.setPen(Stroke(Qt::white, 4));
        painter.drawPolyline(QPolygonF({{28, 6}, {28, 20}, {5, 20}}));
        painter.drawPolyline(QPolygonF({{12, 12}, {4, 20}, {12, 28}}));
    });
}

// A stroke and a dot on a disc: "i" or "!"
static QIcon MessageIcon(const QColor& colour, double strokeTop, double dot)
{
    return Drawn([&](QPainter& painter) {
        painter.setPen(Stroke(colour, 30));
        painter.drawPoint(16, 16);
        painter.setPen(Stroke(Qt::white, 3.5));
        painter.drawLine(QLineF(16, strokeTop, 16, strokeTop + 9));
        painter.drawPoint(QPointF(16, dot));
    });
}

// ---- The style

namespace {

class Style : public QProxyStyle {
public:
    Style() : QProxyStyle("Fusion") {}

    QIcon standardIcon(StandardPixmap icon, const QStyleOption* option, const QWidget* widget) const override
    {
        if (icon == SP_MessageBoxInformation) return MessageIcon(accent, 14.5, 8.5);
        if (icon == SP_MessageBoxWarning) return MessageIcon({0xe0, 0x70, 0x20}, 8.5, 23.5);
        return QProxyStyle::standardIcon(icon, option, widget);
    }

    int styleHint(
        StyleHint hint, const QStyleOption* option, const QWidget* widget, QStyleHintReturn* data) const override
    {
        return hint == SH_DialogButtonBox_ButtonsHaveIcons ? 0 : QProxyStyle::styleHint(hint, option, widget, data);
    }
};

}

void ApplyAppearance()
{
    QApplication::setStyle(new Style); // which owns it
    QApplication::setWindowIcon(AppIcon());

    // Light on every desktop: the log's green and blue need a white ground.
    QPalette palette(QColor(0xf3, 0xf5, 0xf8));
    palette.setColor(QPalette::Base, Qt::white);
    palette.setColor(QPalette::Disabled, QPalette::Base, QColor(0xe9, 0xed, 0xf3));
    palette.setColor(QPalette::Highlight, accent);
    palette.setColor(QPalette::HighlightedText, Qt::white);
    palette.setColor(QPalette::Link, QColor(0, 0, 0xc0));
    QApplication::setPalette(palette);
    qApp->setStyleSheet(R"(
        QPushButton { background: white; border: 1px solid #b9c2ce; border-radius: 3px; padding: 5px 14px; outline: 0 }
        QDialogButtonBox QPushButton { min-width: 56px }
        QPushButton:hover, QPushButton:checked { background: #dceaf7 }
        QPushButton:focus, QPushButton:checked { border-color: #2362a2 }
        QPushButton:checked:focus, QPushButton:pressed { background: #c3dbf1 }
        QPushButton:default { background: #2362a2; border-color: #2362a2; color: white }
        QPushButton:default:hover, QPushButton:default:focus { background: #1b4e83 }
        QPushButton:disabled { background: #dce1e8; border-color: #dce1e8; color: #56616f }
        QListWidget::item { padding: 2px }
        QGroupBox { border: none; border-top: 1px solid #dce1e8; margin-top: 0.6em; padding-top: 0.6em; font-weight: bold }
        QGroupBox::title { subcontrol-origin: margin; padding-right: 6px; color: #2362a2 })");
}

// ---- Fonts

void AddPrivateFont(const QString& programFolder)
{
    const QString path = QDir(programFolder).filePath("unifont.ttf");
    if (QFile::exists(path) && !HasUnifont()) QFontDatabase::addApplicationFont(path);
}

bool HasUnifont() { return QFontDatabase::families().contains(unifont, Qt::CaseInsensitive); }

QFont LogFont(int fontType)
{
    QFont font = QFontDatabase::systemFont(
        fontType == Options::Monospaced ? QFontDatabase::FixedFont : QFontDatabase::GeneralFont);
    if (fontType == Options::Unifont && HasUnifont()) font.setFamilies({unifont});
    font.setPointSize(fontType == Options::Unifont ? 12 : 10);
    return font;
}
