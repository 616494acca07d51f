#pragma once
#include "pagelib/preview/PreviewState.h"
#include <QCursor>
#include <QIcon>

/// The preview's pictures. They are drawn at the size that is asked for, so they are sharp on any screen.
namespace tyx {

constexpr int iconSide = 20;

QIcon IconOf(PreviewCommand command);
QIcon PreviewWindowIcon();
QCursor ZoomCursor(double devicePixelRatio);

}
