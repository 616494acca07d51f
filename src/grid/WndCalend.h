#pragma once
#include <QtWidgets>

/// A month to pick a day from. Days are numbers of data/values/Date.h.
class CWndCalend : public QWidget {
    Q_OBJECT
public:
    explicit CWndCalend(QWidget* parent = nullptr);
    void SetDay(int number); // and shows its month
    bool OnKey(int key);     // arrows and pages
    QSize sizeHint() const override;

Q_SIGNALS:
    void DayChanged(int day); // by the user
    void Picked();            // by a click

protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    QRect CellAt(int row, int column) const; // the title stands in row 0, the names of the days in row 1
    void Select(int number);
    void ChangeMonth(int step);

    int day = 0;
    int first = 0; // that is shown, a Monday
    QToolButton previous, next;
};
