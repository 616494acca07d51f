#pragma once
#include <QtWidgets>

/// Shows the whole text of a cell over it when the cell is too small, until the mouse leaves the cell. The window
/// with the cells goes on receiving the mouse and the keys, so it works as if the tip were not there.
class CTitleTip : public QLabel {
public:
    explicit CTitleTip(QWidget* cells); // of a scroll area: its viewport

    /// The cell is in the coordinates of the window with the cells; the text starts `shift` pixels inside it. Colours
    /// that are not given are those of tool tips.
    void Show(const QRect& cell, const QString& text, int shift = 0, const QFont* font = nullptr,
        const QColor& textColour = {}, const QColor& background = {});
    void setVisible(bool visible) override;

protected:
    bool eventFilter(QObject* cells, QEvent* event) override;

private:
    QWidget& cells;
    QRect cell;
};
