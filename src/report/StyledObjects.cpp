#include "report/StyledObjects.h"
#include "report/style/ArvContext.h"

std::unique_ptr<CReportEntityLabel> LabelInStyle(const CArvContext& style)
{
    auto label = std::make_unique<CReportEntityLabel>();
    label->SetStyle(style);
    label->font = style.font;
    label->font.characterSet = 1;
    label->autoFit = style.fitFontSize;
    label->alignment = style.align == 'C' ? TextAlign::Center : style.align == 'R' ? TextAlign::Right : TextAlign::Left;
    return label;
}

std::unique_ptr<CReportEntityPicture> PictureInStyle(const CArvContext& style, const QString& file)
{
    auto picture = std::make_unique<CReportEntityPicture>();
    picture->SetFileName(file);
    picture->section = style.section;
    picture->border = {style.penSize > 0, style.penSize, style.penStyle, style.penColor};
    picture->adjustMode = style.pictureAdjust;
    return picture;
}
