#pragma once
#include <QString>

class QWidget;

/// What a report asks of the window that shows its document.
class DocumentWindow {
public:
    virtual QWidget* Widget() = 0;
    virtual void ShowDocument(bool visible) = 0; // and paints it anew
    virtual void ShowCentered() = 0;
    virtual bool GotoVisualPage(int number) = 0; // as the user would
    virtual void OpenProgress(const QString& text) = 0;
    virtual void SetProgress(int percent) = 0;
    virtual void CloseProgress(const QString& text) = 0;
    virtual void Print(bool withDialog) = 0;
    virtual void ShowFile(const QString& path) = 0; // that was just written, in the desktop's viewer
    virtual void CloseUnasked() = 0;                // the document goes with it

protected:
    ~DocumentWindow() = default;
};
