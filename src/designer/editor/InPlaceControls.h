#pragma once
#include <QtWidgets>

/// The edit box and the list that open over a text of the page, one at a time. Keys that they have no use for go to
/// their parent.
class InPlaceControls {
public:
    explicit InPlaceControls(QWidget* parent);
    QWidget& FillEdit(const QString& text, Qt::Alignment alignment, int limit); // 0 for no limit
    QWidget& FillCombo(const QString& text, const QStringList& items, bool listOnly);
    void Show(QWidget& control, const QRect& place, const QFont& font);
    void Hide();
    QString Text() const; // of the one that was shown last
    void SetText(const QString& text);

    QLineEdit edit;
    QComboBox combo;

private:
    QWidget* shown = &edit;
};
