#include "grid/GridInput.h"
#include "ui/MaskEdit.h"
#include "ui/Window.h"

static QWidget* Fill(QLineEdit* edit, const QString& text, int limit)
{
    if (limit > 0) edit->setMaxLength(std::max(limit, int(text.size())));
    edit->setText(text);
    edit->selectAll();
    return edit;
}

QWidget* CInputInfoEdit::CreateEditor(const QString& text) const
{
    constexpr int most = 9; // digits that a number has room for
    if (style == InputStyle::Digits) {
        auto* number = new NumberEdit(most);
        number->required = false; // an empty cell keeps no dialog open
        return Fill(number, text, limit);
    }
    auto* edit = new QLineEdit;
    if (style == InputStyle::Number) edit->setInputMethodHints(Qt::ImhPreferNumbers);
    if (style == InputStyle::Capitals) edit->setValidator(new Capitals(edit));
    return Fill(edit, text, limit);
}

QWidget* CInputInfoMaskEdit::CreateEditor(const QString& text) const
{
    const qsizetype missing = std::max(whenEmpty.size() - text.size(), qsizetype(0));
    const QString begin = text.left(whenEmpty.size());
    auto* edit = new CMaskEdit;
    edit->SetMask(mask, layout, fillsEnd ? begin + whenEmpty.right(missing) : whenEmpty.left(missing) + begin);
    edit->home(false);
    return edit;
}

QWidget* CInputInfoChronoEdit::CreateEditor(const QString& text) const
{
    auto* edit = new CChronoEdit;
    edit->format = format;
    return Fill(edit, text, limit);
}
