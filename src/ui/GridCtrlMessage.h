#pragma once
#include "core/ProgressLog.h"
#include <QColor>
#include <QPointer>
class QWidget;

/// The window in which a long operation tells how far it is. Whoever opened it cannot be used until the operation has
/// ended and the user has closed the window; lines that come after that are dropped.
class CGridCtrlMessage : public ProgressLog {
public:
    CGridCtrlMessage(QWidget* owner, const QString& title, bool mayCancel = false);
    /// A journal of no operation. It blocks no window, takes no keyboard and lets no event in, may be closed at any time
    /// and keeps its last thousand lines.
    explicit CGridCtrlMessage(const QString& title);
    ~CGridCtrlMessage() override; // the operation has ended
    void AddLine(const QString& text, Kind kind = Plain) override;
    void AddLine(const QString& text, const QColor& colour, const QColor& background); // an invalid one is the default
    void SetLastLine(const QString& text, Kind kind = Plain) override;
    void SetLastLine(const QString& text, const QColor& colour, const QColor& background); // an invalid one stays
    QString GetLastLine() const;
    void BringToFront();
    bool IsCancelled() const; // the operation should end

private:
    class Window;
    const std::shared_ptr<void> hold; // the owner is disabled as long as the window or the operation has it
    QPointer<Window> window;
};
