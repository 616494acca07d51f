#pragma once
#include <QtWidgets>

/// Whoever types from a paper goes on when a box opens, and what he means for the next boat is no answer. A key counts once the
/// box could be read, and after a pause when something is typed into it. Until then the box only tells what was typed:
///
///     const UnreadBox unread(box);
///     box.exec();
class UnreadBox : public QObject {
public:
    explicit UnreadBox(QMessageBox& box);
    bool BeganWithEnter() const { return beganWithEnter; } // what was typed into it

private:
    bool eventFilter(QObject* receiver, QEvent* event) override;
    bool HoldsBack(const QKeyEvent& key);

    QMessageBox& box;
    const QString text;
    QString typed;
    bool beganWithEnter = false;
    QDeadlineTimer unread{QDeadlineTimer::Forever}; // until it is on the screen
    bool isHeldBack = false;                        // the key that goes down
};
