#pragma once
#include "pagelib/tyx.h"
#include <deque>
#include <functional>
#include <QToolButton>

class QDialog;

/// A document of some pages in its preview, as its host hears it and as its user sees and works it.
class ShownPreview : private QObject {
public:
    explicit ShownPreview(int pages = 3, int flags = 0, QWidget* parent = nullptr, const std::string& file = {});
    ~ShownPreview() override;

    operator TyxHandle() const { return doc; }
    QWidget& Frame() const { return *static_cast<QWidget*>(TyxGetWindowHandle(doc)); }
    QWidget& Page() const { return *Frame().focusProxy(); }
    template <class Widget> Widget* Find() const { return Frame().findChild<Widget*>(); }

    QToolButton* Button(const QString& tooltip) const;
    QString Buttons() const; // the first letters of their tooltips; "|" is a separator
    QString Status() const;  // the texts of the status bar
    QImage Picture() const;  // of the page, as the screen has it

    void Press(const QString& tooltip) const;
    void Type(Qt::Key key, Qt::KeyboardModifiers held = {}) const;
    void Drag(QPoint from, QPoint to, const std::function<void()>& meanwhile = {}) const;

    /// What the user does in the next dialogs. Any other dialog fails the test.
    void InDialog(std::function<void(QDialog&)> work) { steps.push_back(std::move(work)); }
    void ChooseFile(const std::string& path, const QString& type = {});
    void Answer(const QString& message, const QString& button);

    std::string TakeHeard() { return std::exchange(heard, {}); } // "3347 3348(2)"
    std::function<int(int message)> onMessage;

private:
    bool eventFilter(QObject* watched, QEvent* event) override;

    const TyxHandle doc;
    std::string heard;
    std::deque<std::function<void(QDialog&)>> steps;
};
