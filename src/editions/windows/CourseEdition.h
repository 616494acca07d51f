#pragma once
#include "editions/dispatch/EditionDispatch.h"
#include "ui/Window.h"

/// Lists the reports of the current competition and prints the one that is picked; it stays open for the next. The first
/// whose code begins as `preselected` is picked already.
class CCourseEdition : public CResizingDialog, private EditionDesk {
public:
    CCourseEdition(const CBase& competition, const QString& preselected, QWidget* parent);
    int exec() override; // tells when there is no list to show

    /// The sheet of one boat, for a timing window.
    static void PrintSheetOf(const CBase& competition, const QString& boat, QWidget* parent);

private:
    void Fill(const QString& preselected);
    QString GetCode() const; // empty on a group
    void Print(bool editsLayout);
    void UncoverPreview();
    void changeEvent(QEvent* event) override;

    bool SelectCriteria(CSqlTableChrono& boats) override;
    bool IsInRun() const override;
    bool AskRun(CBase& race) override;
    bool AskPhase(CBase& race) override;
    std::optional<int> AskFreestyleRun(int highest) override;
    std::optional<QString> AskBoat(const CSqlTable& boats) override;
    void SendToHandhelds(const CSqlTableChrono& boats, const QString& code) override;
    void SendToTimer(const CSqlTable& boats) override;
    bool RunTemplate(CBase& race, const QString& file, const QStringList& parameters) override;

    const CBase& base; // a report works on its own copy
    bool hasFile = false;
    QPointer<QWidget> preview; // the last
    QDeadlineTimer justPrinted;
    QTreeWidget tree;
    CKeyButton print{"Impression (@F2@)"}, modify{"Modification (@F4@)"};
};
