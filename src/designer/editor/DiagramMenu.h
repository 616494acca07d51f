#pragma once
#include <QPoint>
class CDiagramEditor;
class QMenu;

/// The two menus of the right button in layout mode.

void FillEntityMenu(QMenu& menu, CDiagramEditor& editor); // over the one entity that is selected
void FillEditorMenu(QMenu& menu, CDiagramEditor& editor, QPoint pagePoint);
