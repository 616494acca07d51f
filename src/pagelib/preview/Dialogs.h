#pragma once
#include <QPointer>
#include <QWidget>

/// What the library's dialogs share. The host goes on while one is open: afterwards, look whether it has closed the
/// document.
namespace tyx {

class DocData;

QWidget* OwnerOfDialogs(const DocData& document); // the preview while it is shown, else the host's widget, or null

/// A dialog for the length of a function. On the stack it would be deleted twice, should its owner go while it is open;
/// `exec` then answers Rejected, and the dialog must be left alone.
template <class Dialog> class Modal {
public:
    template <class... Arguments> explicit Modal(Arguments&&... arguments)
        : dialog(new Dialog(std::forward<Arguments>(arguments)...))
    {
        dialog->setAttribute(Qt::WA_QuitOnClose, false); // as a host's only window, it would end the host
    }
    Modal(const Modal&) = delete;
    ~Modal() { delete dialog.data(); }

    Dialog* Get() const { return dialog; }
    Dialog* operator->() const { return dialog; }

private:
    QPointer<Dialog> dialog;
};

void ShowError(const DocData& document, const QString& text); // nothing where no window can be shown

}
