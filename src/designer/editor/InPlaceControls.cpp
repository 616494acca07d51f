#include "designer/editor/InPlaceControls.h"
#include "ui/Colours.h"

InPlaceControls::InPlaceControls(QWidget* parent) : edit(parent), combo(parent)
{
    QPalette yellow = parent->palette();
    for (const auto role : {QPalette::Base, QPalette::Button}) yellow.setColor(role, Pale(QColor(242, 242, 0)));
    for (QWidget* control : std::initializer_list<QWidget*>{&edit, &combo}) {
        control->setAccessibleName("Saisie");
        control->setPalette(yellow);
        control->hide();
    }
    combo.setInsertPolicy(QComboBox::NoInsert);
}

QWidget& InPlaceControls::FillEdit(const QString& text, Qt::Alignment alignment, int limit)
{
    const QSignalBlocker silent(edit);
    edit.setMaxLength(std::max(limit > 0 ? limit : SHRT_MAX, int(text.size()))); // opening a text must not cut it
    edit.setAlignment(alignment | Qt::AlignVCenter);
    edit.setText(text);
    edit.selectAll();
    return edit;
}

QWidget& InPlaceControls::FillCombo(const QString& text, const QStringList& items, bool listOnly)
{
    combo.clear();
    combo.setEditable(!listOnly);
    combo.addItems(items);
    combo.setCurrentIndex(combo.findText(text, Qt::MatchFixedString));
    combo.setPlaceholderText(text);
    if (combo.currentIndex() < 0) combo.setEditText(text);
    return combo;
}

// The frame stands around the place of the text, which may be no higher than its letters.
void InPlaceControls::Show(QWidget& control, const QRect& place, const QFont& font)
{
    constexpr int frame = 3, narrowest = 48;
    shown = &control;
    control.setFont(font);
    QRect area = place.adjusted(-frame, -frame, frame, frame);
    area.setSize(area.size().expandedTo({narrowest, control.fontMetrics().height() + 2 * frame}));
    control.setGeometry(area);
    control.show();
    control.setFocus();
}

void InPlaceControls::Hide()
{
    if (shown->window()->focusWidget() == shown) shown->parentWidget()->setFocus();
    shown->hide();
}

// A list in which nothing is chosen leaves the text as it was.
QString InPlaceControls::Text() const
{
    if (shown == &edit) return edit.text();
    return combo.isEditable() || combo.currentIndex() >= 0 ? combo.currentText() : combo.placeholderText();
}

void InPlaceControls::SetText(const QString& text)
{
    const QSignalBlocker silent(edit); // a script that corrects each change would be called again
    if (shown == &edit) edit.setText(text);
    else combo.setCurrentText(text);
}
