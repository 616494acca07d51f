#include "ui/Keys.h"
#include <QCoreApplication>
#include <QPointer>

namespace {

struct LastRelease : QObject {
    LastRelease() : QObject(qApp) { qApp->installEventFilter(this); }

    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() != QEvent::KeyRelease) return false;
        key = static_cast<QKeyEvent*>(event)->key();
        time = static_cast<QKeyEvent*>(event)->timestamp();
        return false;
    }

    int key = 0;
    quint64 time = 0;
};

}

// X repeats a key by a release and a press of the same instant. Qt only sees that when both have come in one read, which
// on a busy computer is every other time.
bool IsHeldKey(const QKeyEvent& press)
{
    static QPointer<LastRelease> release;
    if (!release) release = new LastRelease;
    return press.isAutoRepeat() ||
           (release->time != 0 && release->time == press.timestamp() && release->key == press.key());
}

int DigitWithoutShift(const QWidget& field, const QKeyEvent& key)
{
    constexpr quint32 placeOf1 = 10, nbDigits = 10; // where the key is, whatever stands on it; 0 comes last
    const quint32 place = key.nativeScanCode() - placeOf1;
    const QChar typed = key.text().isEmpty() ? QChar() : key.text()[0];
    const bool isTyped = typed.isPrint() && !(key.modifiers() & (Qt::ControlModifier | Qt::AltModifier));
    const bool hasMeaning = QStringView(u"*+/").contains(typed) || (typed.isLetterOrNumber() && typed < u'\x80');
    const bool wantsNumbers = field.inputMethodHints() & (Qt::ImhPreferNumbers | Qt::ImhDigitsOnly);
    return wantsNumbers && place < nbDigits && isTyped && !hasMeaning ? int(place + 1) % 10 : -1;
}
