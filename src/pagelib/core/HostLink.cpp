#include "pagelib/core/HostLink.h"
#include "pagelib/TyxEvent.h"
#include <map>
#include <QCoreApplication>
#include <QPointer>
#include <QWidget>

namespace tyx {

static const std::map<TyxHostMessage, int>& RegisteredTypes()
{
    static const auto types = [] {
        using enum TyxHostMessage;
        std::map<TyxHostMessage, int> registered;
        for (int number = int(DestroyWindow); number <= int(AfterSaveFile); ++number)
            if (number <= int(CanClose) || number >= int(BeforeOpenFile))
                registered[TyxHostMessage(number)] = QEvent::registerEventType();
        return registered;
    }();
    return types;
}

struct HostLink::Parent {
    QPointer<QWidget> widget;
    bool fixedNumbers = false;

    int TypeOf(TyxHostMessage message) const { return fixedNumbers ? int(message) : RegisteredTypes().at(message); }
};

HostLink::HostLink() : parent(std::make_unique<Parent>()) {}
HostLink::~HostLink() = default;

void HostLink::Connect(void* documentHandle, void* parentWidget, bool fixedNumbers)
{
    document = documentHandle;
    *parent = {static_cast<QWidget*>(parentWidget), fixedNumbers};
}

void HostLink::Disconnect()
{
    callback = nullptr;
    *parent = {};
}

QWidget* HostLink::GetParent() const { return parent->widget; }

bool HostLink::IsListening() const { return callback || parent->widget; }

int HostLink::Send(TyxHostMessage message, int wParam) const
{
    if (callback) return callback(int(message), wParam, document);
    if (!parent->widget) return 0;
    TyxEvent event(parent->TypeOf(message), wParam, document);
    QCoreApplication::sendEvent(parent->widget, &event);
    return event.answer;
}

bool HostLink::Post(TyxHostMessage message, int wParam) const
{
    if (callback) callback(int(message), wParam, document);
    else if (parent->widget)
        QCoreApplication::postEvent(parent->widget, new TyxEvent(parent->TypeOf(message), wParam, document));
    else return false;
    return true;
}

int HostLink::MapMessage(int eventType)
{
    for (const auto& [message, type] : RegisteredTypes())
        if (type == eventType) return int(message);
    return 0;
}

}
