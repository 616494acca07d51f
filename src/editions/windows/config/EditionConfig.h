#pragma once
#include "editions/config/SettingsFile.h"
#include "editions/windows/config/EditionConfigChild.h"

/// The configuration of one report, a tab for each page. It is shown beside the other windows, and writes nothing until
/// it is confirmed or applied.
class CEditionConfig : public CResizingDialog {
    Q_OBJECT
public:
    /// `matrix` lists the fields of the report; null when its script does not tell them.
    CEditionConfig(
        const QString& title, const SettingsFile& file, const CSqlTable* matrix, bool canApply, QWidget* parent);

    const SettingsFile file;
    void Write(CEditionSettings& settings); // every page
    bool Save();                            // into the file; false: the user was told

    void accept() override;
    void reject() override; // asks

Q_SIGNALS:
    void Updated(); // confirmed or applied

private:
    template <class Page, class... Given> void AddPage(const QString& title, const QString& picture, Given&&... given);
    void ShowHelp();

    QTabWidget tabs;
    std::vector<std::unique_ptr<CEditionConfigChild>> pages;
    CKeyButton apply{"Appliquer (@F4@)"};
};
