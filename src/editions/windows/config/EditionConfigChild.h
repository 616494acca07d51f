#pragma once
#include "ui/Window.h"

class CEditionSettings;
class CGridCtrlTable;

/// A page of the configuration dialog. It holds what the user changes until the dialog has it saved.
class CEditionConfigChild : public CResizingView {
public:
    virtual void Load(const CEditionSettings&) {}
    virtual void Save(CEditionSettings&) {}
    virtual bool Finish() { return true; }     // before the dialog is confirmed; false: it stays open
    bool OnKey(const QKeyEvent& key) override; // the keys are the dialog's

protected:
    explicit CEditionConfigChild(int templateId);
    void keyPressEvent(QKeyEvent* event) override; // Enter does not close the dialog

    /// For a page that stores nothing, and says so in its first line.
    template <class... Rows> void BuildUnstored(const Rows&... rows)
    {
        Build({}, Row(&note), rows...);
        ShowNote();
    }

    /// Offers to add, insert or delete a row, after a right click on that row of the grid: "nouveau Logo", "Logo".
    static void ShowRowMenu(CGridCtrlTable& grid, int row, const QString& newOne, const QString& one);

private:
    void ShowNote();
    QLabel note;
};
