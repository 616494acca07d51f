#pragma once
#include <QtWidgets>

/// Where each slip of a slalom begins: with its bib, and Enter. It opens no box, which would swallow what is typed on.
class BibField : public QLineEdit {
    Q_OBJECT
public:
    BibField();
    void Open(); // empty, with the keyboard
    QString Take();
    void DropNext() { dropsNext = true; }                                // number: it is of the bib that was refused
    std::function<bool(int bib)> awaitsTime = [](int) { return false; }; // which is typed by hand

Q_SIGNALS:
    void Entered(const QString& typed);
    void Dropped(const QString& typed); // they were marks: "*" ends them
    void Left();                        // by an arrow
    void LeftByClick();                 // which is about to empty it

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    bool focusNextPrevChild(bool next) override;

private:
    bool IsBibAgain(const QString& typed) const;
    void Enter();

    bool dropsNext = false;
};
