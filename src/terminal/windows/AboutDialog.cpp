#include "terminal/windows/AboutDialog.h"
#include "terminal/windows/Appearance.h"
#include <QtWidgets>

namespace {

// Underlined while the pointer is over it.
class Hyperlink : public QLabel {
public:
    Hyperlink(const QString& address, QWidget* parent) : QLabel(address, parent)
    {
        setTextFormat(Qt::PlainText);
        setForegroundRole(QPalette::Link);
        setCursor(Qt::PointingHandCursor);
    }

private:
    void enterEvent(QEnterEvent*) override { Underline(true); }
    void leaveEvent(QEvent*) override { Underline(false); }
    void mousePressEvent(QMouseEvent*) override { QDesktopServices::openUrl(QUrl::fromUserInput(text())); }

    void Underline(bool isUnderlined)
    {
        QFont changed = font();
        changed.setUnderline(isUnderlined);
        setFont(changed);
    }
};

}

AboutDialog::AboutDialog(const QString& makerAddress, QWidget* parent) : QDialog(parent)
{
    setWindowTitle("About " + productTitle);
    auto* icon = new QLabel(this);
    icon->setPixmap(AppIcon().pixmap(48));
    auto* text = new QLabel("<b>" + productTitle +
                                "</b><p>Kestrin is a simple RS232 communication tool with a \"messenger\" or "
                                "\"chat program\" user-interface.",
        this);
    text->setWordWrap(true);
    text->setFixedWidth(44 * fontMetrics().averageCharWidth());
    auto* ok = new QPushButton("OK", this);
    ok->setMinimumWidth(84);
    connect(ok, &QPushButton::clicked, this, &QDialog::accept);

    auto* grid = new QGridLayout(this);
    grid->setSizeConstraint(QLayout::SetFixedSize);
    grid->setSpacing(14);
    grid->addWidget(icon, 0, 0, Qt::AlignTop);
    grid->addWidget(text, 0, 1);
    grid->addWidget(ok, 0, 2, Qt::AlignTop);
    grid->addWidget(new QLabel("Delivered with Ondalis", this), 1, 1);
    if (!makerAddress.isEmpty()) grid->addWidget(new Hyperlink(makerAddress, this), 2, 1, Qt::AlignLeft);
}
