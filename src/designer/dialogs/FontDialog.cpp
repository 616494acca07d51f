#include "designer/dialogs/FontDialog.h"
#include "designer/dialogs/ColourChoice.h"
#include "report/style/FontSpec.h"

// The list has only families that are installed: it opens on the one that is drawn for this name.
static QFont ShownFor(const ReportFont& font, int sizeScale)
{
    QFont shown(QFontInfo(QFont(font.name)).family(), std::clamp(font.size / sizeScale, 1, 512));
    shown.setBold(font.bold);
    shown.setItalic(font.italic);
    shown.setUnderline(font.underline);
    shown.setStrikeOut(font.strikeOut);
    return shown;
}

bool ChooseFont(ReportFont& font, QWidget* parent, int sizeScale)
{
    QFontDialog dialog(parent);
    dialog.setOption(QFontDialog::DontUseNativeDialog); // the desktop's has no room for a button
    dialog.setCurrentFont(ShownFor(font, sizeScale));
    ColourChoice colour("Couleur ...");
    colour.SetValue(ToQColor(font.color));
    dialog.findChild<QDialogButtonBox*>()->layout()->addWidget(&colour);
    const QFont before = dialog.currentFont();
    if (!dialog.exec()) return false;

    const QFont chosen = dialog.currentFont();
    if (chosen.family() != before.family()) font.name = chosen.family();
    if (chosen.pointSize() != before.pointSize()) font.size = chosen.pointSize() * sizeScale;
    if (chosen.weight() != before.weight()) font.bold = chosen.weight() == QFont::Bold;
    if (chosen.italic() != before.italic()) font.italic = chosen.italic();
    font.underline = chosen.underline();
    font.strikeOut = chosen.strikeOut();
    font.color = ToColorRef(colour.Value());
    return true;
}

bool ParseFontSpec(QString& text, bool bracket, QWidget* parent)
{
    FontSpec spec(text);
    if (!ChooseFont(spec.font, parent)) return false;
    text = spec.ToString(bracket);
    return true;
}
