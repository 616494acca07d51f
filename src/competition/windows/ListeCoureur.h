#pragma once
#include "data/Base.h"
#include "grid/GridCtrlTable.h"
#include "ui/Window.h"

/// Lets the user pick a row of a table, such as one of several people whom a search found.
class CGridAdherent : public CResizingDialog {
public:
    CGridAdherent(
        CSqlTable& table, const QString& columns, const QString& title, QWidget* parent, int templateId = 1043);
    void accept() override;
    int GetRow() const { return grid.GetCurrentRow(); }

private:
    CGridCtrlTable grid;
};

/// Finds a licensee or a judge by the beginning of the surname. The one who was chosen becomes the current record of the
/// table Liste_Coureur or Liste_Juge.
class CListeCoureur : public CGridAdherent {
public:
    enum List { Licensees, Judges };
    CListeCoureur(CBase& base, const QString& name, List list, QWidget* parent, const QString& condition = {});
    void accept() override;

private:
    CSqlTable& people;
};
