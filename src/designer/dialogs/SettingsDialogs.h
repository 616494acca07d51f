#pragma once
#include "report/style/Looks.h"
#include "ui/Window.h"

/// The four margins of a page, each a distance from its edge. They are 100 until the opener sets them.
class CEditorSettingsDialog : public CResizingDialog {
public:
    explicit CEditorSettingsDialog(QWidget* parent);
    void SetMargins(const PageMargins& margins);
    PageMargins GetMargins() const { return {left.Value(), right.Value(), top.Value(), bottom.Value()}; }

private:
    NumberEdit left{5}, right{5}, top{5}, bottom{5};
};

/// One line of font and format text, under a title of the opener's choice.
class CEfsProperties : public CResizingDialog {
public:
    CEfsProperties(const QString& title, const QString& given, QWidget* parent);
    QLineEdit text;
};
