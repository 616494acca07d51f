#include "timing/windows/tools/ToolbarDatasprint.h"
#include "ui/Pictures.h"

static constexpr int nbWeakLevels = 2;
static constexpr struct {
    const char* letter;
    int bit;
} alarmNames[] = {{"D", 1}, {"P", 8}, {"A", 2}};

static QLabel* PictureLabel(const QString& name, QWidget* parent)
{
    auto* label = new QLabel(parent);
    label->setPixmap(Picture(name).pixmap(20));
    return label;
}

CToolbarDatasprint::CToolbarDatasprint(QWidget* parent) : FloatingBar(5024, parent)
{
    setWindowFlags(windowFlags() | Qt::CustomizeWindowHint | Qt::WindowTitleHint); // no buttons
    setWindowTitle("Informations DATASPRINT");
    auto* line = new QHBoxLayout(this);
    line->setSizeConstraint(QLayout::SetFixedSize);
    line->setContentsMargins(8, 4, 8, 4);
    line->setSpacing(2);
    line->addWidget(PictureLabel("antenna", this));
    for (CLed& led : levels) line->addWidget(&led);
    line->addSpacing(14);
    line->addWidget(PictureLabel("device", this));
    for (size_t i = 0; i < alarms.size(); ++i) {
        line->addSpacing(6);
        line->addWidget(new QLabel(alarmNames[i].letter, this));
        line->addWidget(&alarms[i]);
        alarms[i].SetColors(CLed::Red, CLed::Grey);
    }
    ShowLevel(0);
}

void CToolbarDatasprint::ShowLevel(int level)
{
    for (int i = 0; CLed & led : levels) {
        led.SetColors(i < nbWeakLevels ? CLed::Red : CLed::Green, i < level ? CLed::Lit : CLed::Grey);
        ++i;
    }
}

void CToolbarDatasprint::ShowStatus(int bits)
{
    for (size_t i = 0; i < alarms.size(); ++i)
        alarms[i].SetColors(bits & alarmNames[i].bit ? CLed::Red : CLed::Green, CLed::Lit);
}

// Some desktops give it a close button all the same, and no command would bring it back.
void CToolbarDatasprint::closeEvent(QCloseEvent* event) { event->setAccepted(!event->spontaneous()); }

void CToolbarDatasprint::moveEvent(QMoveEvent* event)
{
    FloatingBar::moveEvent(event);
    const QRect room = screen()->virtualGeometry(), place = frameGeometry();
    const QPoint inside(std::max(room.left(), std::min(place.left(), room.right() - place.width())),
        std::max(room.top(), std::min(place.top(), room.bottom() - place.height())));
    if (inside != place.topLeft()) move(inside);
}
