#pragma once
#include <QtWidgets>

/// Where each slip of a slalom begins: with its bib, and Enter. It opens no box, which would swallow what is typed on.
class BibField : public QLineEdit {
    Q_OBJECT
public:
    BibField();
    void Open(); // empty, with the keyboard
    QString Take();
    void DropNext() { dropsNext = true; } // number: it is of the bib that was refused

Q_SIGNALS:
    void Entered(const QString& typed);
    void Dropped(const QString& typed); // they were marks: "*" ends them
    void Left();                        // by an arrow

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    bool focusNextPrevChild(bool next) override;

private:
    void Enter();

    bool dropsNext = false;
};
