#include "ui/Theme.h"

namespace {

template <class Option> Option OptionFor(const QRect& area, int state)
{
    Option option;
    option.rect = area;
    option.palette = QApplication::palette();
    if (state & CThemeHelper::Inactive) option.palette.setCurrentColorGroup(QPalette::Disabled);
    else option.state |= QStyle::State_Enabled;
    option.state |= state & CThemeHelper::Checked ? QStyle::State_On : QStyle::State_Off;
    option.state |= state & CThemeHelper::Pushed ? QStyle::State_Sunken : QStyle::State_Raised;
    return option;
}

}

void CThemeHelper::DrawScrollArrow(QPainter& painter, const QRect& area, Qt::ArrowType arrow, int state) const
{
    if (state & Pushed) DrawPushButton(painter, area, state); // else a column of them would be a wall of buttons
    const auto primitive = arrow == Qt::UpArrow      ? QStyle::PE_IndicatorArrowUp
                           : arrow == Qt::LeftArrow  ? QStyle::PE_IndicatorArrowLeft
                           : arrow == Qt::RightArrow ? QStyle::PE_IndicatorArrowRight
                                                     : QStyle::PE_IndicatorArrowDown;
    const int side = std::min({area.width(), area.height(), 13}) - 4;
    QRect middle(0, 0, side, side);
    middle.moveCenter(area.center());
    const auto option = OptionFor<QStyleOption>(middle, state);
    QApplication::style()->drawPrimitive(primitive, &option, &painter);
}

void CThemeHelper::DrawComboButton(QPainter& painter, const QRect& area, int state) const
{
    DrawScrollArrow(painter, area, Qt::DownArrow, state);
}

void CThemeHelper::DrawSizeGrip(QPainter& painter, const QRect& area) const
{
    auto option = OptionFor<QStyleOptionSizeGrip>(area, Normal);
    option.corner = Qt::BottomRightCorner;
    QApplication::style()->drawControl(QStyle::CE_SizeGrip, &option, &painter);
}

void CThemeHelper::DrawCheckBox(QPainter& painter, const QRect& area, int state) const
{
    const auto option = OptionFor<QStyleOptionButton>(area, state);
    QApplication::style()->drawPrimitive(QStyle::PE_IndicatorCheckBox, &option, &painter);
}

void CThemeHelper::DrawPushButton(QPainter& painter, const QRect& area, int state) const
{
    const auto option = OptionFor<QStyleOptionButton>(area, state);
    QApplication::style()->drawPrimitive(QStyle::PE_PanelButtonCommand, &option, &painter);
}
