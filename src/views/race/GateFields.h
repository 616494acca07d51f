#pragma once
#include "ui/Window.h"

/// "Portes [1] à [18]": the gates of the slips that are typed now, where each judge hands in a pile of his own.
class GateFields : public QWidget {
    Q_OBJECT
public:
    explicit GateFields(int count);
    void Open(); // with the keyboard
    bool AreValid() const { return first.Value() >= 1 && first.Value() <= last.Value() && last.Value() <= count; }
    QString GetText() const { return QString("portes %1 à %2").arg(first.text(), last.text()); }

Q_SIGNALS:
    void Changed(int first, int last); // to others that are valid
    void Left();                       // by Enter

private:
    const int count;
    NumberEdit first{2}, last{2};
};
