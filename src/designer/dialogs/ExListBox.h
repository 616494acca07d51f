#pragma once
#include <QtWidgets>

/// A list of names with a number at the right of each. It tells its window what the user wants done with a line, and
/// changes nothing itself.
class CExListBox : public QTreeWidget {
    Q_OBJECT
public:
    CExListBox(const QString& names, const QString& numbers); // the two titles
    void AddString(const QString& name, const QString& number);
    int GetSelected() const { return currentIndex().row(); } // -1: none
    void Select(int line) { setCurrentItem(topLevelItem(line)); }

Q_SIGNALS:
    void DeletePressed();
    void Dragged(int from, int to);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    int dragged = -1;
};
