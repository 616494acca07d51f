#pragma once
#include "terminal/History.h"
#include <QLineEdit>

/// The line to be sent. It completes what is typed from the history, through which Up and Down go.
class InputLine : public QLineEdit {
public:
    InputLine();
    QString Take(); // its text, and empties it

    History* history = nullptr; // without one it is a plain line

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    void Offer(const std::optional<QString>& line, int typed);
};
