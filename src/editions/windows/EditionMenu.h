#pragma once
#include "data/Base.h"
#include "editions/menu/MenuFile.h"
#include "ui/Pictures.h"
#include "ui/Window.h"

class CEditionConfig;
class CLuaReport;
struct CArvReportEnv;

/// The scripted reports of a competition's activity in a tree: they are printed, exported, configured and copied. It
/// stands beside the other windows and stays on the competition that it was opened for.
class CEditionMenu : public CResizingDialog {
public:
    static void Open(QWidget* parent, const CBase& competition); // in place of the one before

    CEditionMenu(const CBase& competition, QWidget* parent);
    ~CEditionMenu() override;

private:
    void Fill(const EditionItems& items, const QString& preselected);
    void Insert(QTreeWidgetItem& parent, const EditionItems& items, bool joinsFolders);
    QTreeWidgetItem* FindEntry(const QString& parameter); // the first of all for an empty one
    QString GetParameter() const;                         // empty on a folder
    QString GetLabel() const;
    void EnableButtons();

    bool ReadCompetition(); // false: it is gone, the user was told, and the menu has closed
    void RunReport(const QString& parameter, const QString& label, const std::function<void(CLuaReport&)>& use);
    void Print(const QString& parameter, const QString& label, const CArvReportEnv& environment);
    void Export();
    void Modify();
    bool CloseConfiguration(); // false: the user keeps it
    void ShowUpdated(const QString& parameter, QString label);
    void Create();
    void Delete();

    CBase base;
    const MenuFile file{base};
    CImageListMemory icons;
    QTreeWidget tree;
    CKeyButton print{"Impression (@F2@)"}, modify{"Modification (@F4@)"}, create{"Création (@F5@)"},
        remove{"Suppression (@F6@)"}, toFile{"Fichier (@F7@)"};
    std::unique_ptr<CEditionConfig> configuration;
};
