#pragma once
#include <QtWidgets>

/// The whole text of a cell that is too narrow for it, laid over the cell. The mouse works through it.
class CGridTitleTip : public QWidget {
public:
    struct Tip {
        QString text;     // empty: none
        QRect area;       // where the cell shows its text, in the view
        QFont font;
        QColor textColour, background; // invalid: those of tool tips
    };

    explicit CGridTitleTip(QWidget* view);
    void Show(const Tip& tip); // unless the cell shows it whole
protected:
    void paintEvent(QPaintEvent*) override;

private:
    QWidget* view;
    Tip tip;
};
