#pragma once
#include <cstdint>
#include <memory>

class QWidget;

namespace tyx {

enum class TyxHostMessage {
    DestroyWindow = 3330,
    Print,
    AutoPageBreak,
    PrintNewPage,
    PrintDevData,
    Help,
    CloseWindow,
    ObjectClicked,
    UdoPaint,
    BeforeMail,
    AfterMail,
    CanClose,
    BeforeOpenFile = 3347,
    AfterOpenFile,
    BeforeSaveFile,
    AfterSaveFile,
};

/// How a document tells its host: through the callback, or else by a TyxEvent to the parent widget.
/// The host may call the library while it is told, and even close the document, which then lives until the call ends.
class HostLink {
public:
    HostLink();
    ~HostLink();

    void Connect(void* documentHandle, void* parentWidget, bool fixedNumbers);
    void Disconnect();
    QWidget* GetParent() const; // null without one, and once it is gone

    bool IsListening() const;                               // there is a callback or a parent widget
    int Send(TyxHostMessage message, int wParam = 0) const; // the host's answer; 0 when there is no one to ask
    bool Post(TyxHostMessage message, int wParam = 0) const;

    static int MapMessage(int eventType); // the fixed number of a registered type, or 0

    std::int32_t (*callback)(std::int32_t message, std::int32_t wParam, void* document) = nullptr;

private:
    struct Parent;
    std::unique_ptr<Parent> parent;
    void* document = nullptr;
};

}
