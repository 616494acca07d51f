#pragma once
#include "designer/editor/Rulers.h"
#include "report/entities/ReportEntityGrid.h"
#include "ui/Window.h"

QString WidthText(int pixels, MeasureUnit unit); // "96", "2.54"

/// One column of a drawn grid. The opener reads `column` after exec().
class CColumnDialog : public CResizingDialog {
public:
    CColumnDialog(const CColumn& given, MeasureUnit unit, QWidget* parent);
    CColumn column;

private:
    bool ReadControls() override;

    const MeasureUnit unit;
    QLineEdit name, columnWidth;
    Choice alignment{{"Left", "Center", "Right"}, Qt::Horizontal};
    CKeyButton chooseFont{"Font..."};
};
