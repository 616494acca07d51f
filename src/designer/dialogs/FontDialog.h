#pragma once
#include "report/style/Looks.h"
class QWidget;

/// The font dialog, with a button for the colour. What the user leaves alone stays as it was, also the name of a family
/// that is not installed here. The size counts in points, or with a scale of 10 in tenths. False: cancelled.
bool ChooseFont(ReportFont& font, QWidget* parent, int sizeScale = 1);

/// Lets the user change the font of a style text such as "VCE 'Arial Narrow' S 10"; its other words stay. False, and
/// nothing changes, when that is cancelled.
bool ParseFontSpec(QString& text, bool bracket, QWidget* parent);
