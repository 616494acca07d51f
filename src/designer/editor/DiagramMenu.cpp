#include "designer/editor/DiagramMenu.h"
#include "designer/editor/DiagramEditor.h"

static void AddCutAndCopy(QMenu& menu, CDiagramEditor& editor)
{
    menu.addAction("Cut", &editor, &CDiagramEditor::Cut)->setEnabled(editor.GetSelectCount() > 0);
    menu.addAction("Copy", &editor, &CDiagramEditor::Copy)->setEnabled(editor.GetSelectCount() > 0);
}

void FillEntityMenu(QMenu& menu, CDiagramEditor& editor)
{
    using Page = CDiagramEntityContainer;
    AddCutAndCopy(menu, editor);
    menu.addAction("Duplicate", &editor, &CDiagramEditor::DuplicateSelected);
    menu.addSeparator();
    for (const auto& [text, move] :
        {std::pair("Up", &Page::Up), {"Down", &Page::Down}, {"To front", &Page::Front}, {"To back", &Page::Bottom}})
        menu.addAction(text, [&editor, move = move] { editor.ReorderSelected(move); });
    menu.addSeparator();
    menu.addAction("Properties", &editor, &CDiagramEditor::ShowProperties);
}

void FillEditorMenu(QMenu& menu, CDiagramEditor& editor, QPoint pagePoint)
{
    AddCutAndCopy(menu, editor);
    menu.addAction("Paste", &editor, &CDiagramEditor::Paste)->setEnabled(editor.CanPaste());
    menu.addAction("Paste to position", [=, &editor] { editor.PasteAt(pagePoint); })->setEnabled(editor.CanPaste());
    menu.addSeparator();
    menu.addAction("Group", &editor, &CDiagramEditor::GroupSelected)->setEnabled(editor.GetSelectCount() > 1);
    menu.addAction("Ungroup", &editor, &CDiagramEditor::UngroupSelected)->setEnabled(editor.GetSelectCount() > 1);
}
