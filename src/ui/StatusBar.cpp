#include "ui/StatusBar.h"
#include "ui/Colours.h"
#include "ui/Frame.h"

static const int narrow = 32;

CMyStatusBar::CMyStatusBar()
{
    setMinimumHeight(narrow);
    setSizeGripEnabled(false);
    QFont bold = font();
    bold.setBold(true);
    for (QLabel* pane : {&network, &port}) {
        pane->setFont(bold);
        pane->setTextFormat(Qt::PlainText);
        pane->setAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    }
    for (QLabel* pane : {&version, &network, &port}) addWidget(pane);
    for (QLabel* pane : {&caps, &num}) addPermanentWidget(pane);
    for (QLabel* pane : {&version, &caps, &num}) pane->setFixedWidth(narrow);
    auto* end = new QHBoxLayout(&port);
    end->setContentsMargins({});
    end->addStretch();
    end->addWidget(&hint);
    hint.setTextFormat(Qt::PlainText);
    QPalette plain = hint.palette();
    plain.setColor(QPalette::WindowText, Colours::ink); // neither green nor red
    hint.setPalette(plain);
    hintEnd.setSingleShot(true);
    hintEnd.callOnTimeout(&hint, &QLabel::clear);
    ShowLocks();
    startTimer(500);
}

void CMyStatusBar::SetIcon(const QIcon& icon) { version.setPixmap(icon.pixmap(narrow - 8)); }

void CMyStatusBar::SetText(QLabel& pane, const QString& text, bool ok)
{
    QPalette palette = pane.palette();
    palette.setColor(QPalette::WindowText, Readable(ok ? QColor(0, 0xc0, 0) : QColor(0xc0, 0, 0), Colours::ground));
    pane.setPalette(palette);
    pane.setText(text);
}

void CMyStatusBar::ShowHint(const QString& text)
{
    const int room = port.width() - port.fontMetrics().horizontalAdvance(port.text()) - narrow;
    hint.setText(hint.fontMetrics().elidedText(text, Qt::ElideRight, room));
    hint.setToolTip(text);
    hintEnd.start(10000);
}

// The keyboard's own lights: neither window system tells an application the state of these keys.
void CMyStatusBar::ShowLocks()
{
    const auto isLit = [](const QString& lock) {
        for (const QFileInfo& light : QDir("/sys/class/leds").entryInfoList({"*::" + lock})) {
            QFile brightness(light.filePath() + "/brightness");
            if (brightness.open(QIODevice::ReadOnly) && brightness.readAll().trimmed().toInt() > 0) return true;
        }
        return false;
    };
    caps.setText(isLit("capslock") ? "MAJ" : "");
    num.setText(isLit("numlock") ? "NUM" : "");
}

std::pair<int, int> CMyStatusBar::PaneWidths(int frameWidth)
{
    const int half = frameWidth / 2;
    return {std::max(0, half - 160), half};
}

void CMyStatusBar::resizeEvent(QResizeEvent* event)
{
    const auto [networkWidth, portWidth] = PaneWidths(event->size().width());
    network.setFixedWidth(networkWidth);
    port.setFixedWidth(portWidth);
    QStatusBar::resizeEvent(event);
}

void CMyStatusBar::mousePressEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton) ShowScreenMenu();
}

static QString Describe(const QScreen& screen, qsizetype number)
{
    return QString("%1 - %2 (Résolution:%3x%4 Bits/Pixel:%5 Nom:%6)")
        .arg(number)
        .arg(&screen == QGuiApplication::primaryScreen() ? "Afficher Ecran Principal" : "Afficher Ecran Secondaire")
        .arg(screen.size().width())
        .arg(screen.size().height())
        .arg(screen.depth())
        .arg(screen.name());
}

static void BringBack(QWidget& preview)
{
    preview.setWindowFlag(Qt::FramelessWindowHint, false);
    preview.resize(800, 600);
    QRect place = preview.rect();
    place.moveCenter(QGuiApplication::primaryScreen()->availableGeometry().center());
    preview.move(place.topLeft());
    preview.showNormal();
    preview.raise(); // or it stays behind the window that was just clicked
    preview.activateWindow();
}

void CMyStatusBar::ShowScreenMenu()
{
    QMenu menu(this);
    menu.addAction("Rafraichissement Fenêtre Active", [this] {
        const auto* main = dynamic_cast<MainFrame*>(window());
        if (const Frame* frame = main ? main->ActiveFrame() : nullptr) frame->view->update();
    });
    const auto screens = QGuiApplication::screens();
    for (qsizetype i = 0; i < screens.size(); ++i) menu.addAction(Describe(*screens[i], i + 1)); // to read only
    const QWidgetList previews = openPreviews ? openPreviews() : QWidgetList();
    if (!previews.isEmpty()) menu.addSeparator();
    for (qsizetype i = 0; i < previews.size(); ++i) {
        const QString text = "Rapatrier vers Ecran Principal Fenêtre LUA n°%1 : %2";
        menu.addAction(text.arg(i + 1).arg(previews[i]->windowTitle()), [preview = QPointer(previews[i])] {
            if (preview) BringBack(*preview);
        });
    }
    menu.exec(QCursor::pos());
}
