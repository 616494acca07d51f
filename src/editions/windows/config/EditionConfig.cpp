#include "editions/windows/config/EditionConfig.h"
#include "editions/windows/config/EditionConfigField.h"
#include "editions/windows/config/EditionConfigFont.h"
#include "editions/windows/config/EditionConfigLogo.h"
#include "editions/windows/config/EditionConfigMargin.h"
#include "editions/windows/config/EditionConfigOrder.h"
#include "editions/windows/config/OptionPages.h"
#include "ui/Files.h"
#include "ui/Pictures.h"

template <class Page, class... Given>
void CEditionConfig::AddPage(const QString& title, const QString& picture, Given&&... given)
{
    pages.push_back(std::make_unique<Page>(std::forward<Given>(given)...));
    tabs.addTab(pages.back().get(), Picture(picture), title);
}

CEditionConfig::CEditionConfig(
    const QString& title, const SettingsFile& file, const CSqlTable* matrix, bool canApply, QWidget* parent)
    : CResizingDialog(7001, parent), file(file)
{
    AddPage<CEditionConfigField>("Données", "table", matrix);
    AddPage<CEditionConfigOrder>("Tri && Rupture", "down");
    AddPage<CEditionConfigAgg>("Regroupement", "persons");
    AddPage<CEditionConfigHeader>("En-Tête && Pied de Page", "file");
    AddPage<CEditionConfigAdvanced>("Avancé", "options");
    AddPage<CEditionConfigMargin>("Mise en page ", "margins");
    AddPage<CEditionConfigFont>("Police", "text");
    AddPage<CEditionConfigLogo>("Logo", "picture", *this);
    const auto settings = file.Read();
    for (const auto& page : pages) page->Load(*settings);

    setWindowIcon(Picture("options"));
    tabs.setAccessibleName("Pages");
    tabs.setIconSize({24, 24});
    tabs.setUsesScrollButtons(false);
    Build(title, &tabs, Row(&ok, &apply, Gap, &cancel));
    AddAnchor(Wide | High, &tabs);
    AddAnchor(Bottom, &ok, &apply);
    AddAnchor(Right | Bottom, &cancel);
    apply.setVisible(canApply);
    AddKey("F1", [this] { ShowHelp(); });
    AddKey("F2", &ok);
    if (canApply) AddKey("F4", &apply);
    connect(&apply, &QPushButton::clicked, this, [this] {
        if (Save()) Q_EMIT Updated();
    });
}

void CEditionConfig::Write(CEditionSettings& settings)
{
    for (const auto& page : pages) page->Save(settings);
}

bool CEditionConfig::Save()
{
    return file.Change([this](CEditionSettings& settings) { Write(settings); });
}

void CEditionConfig::accept()
{
    if (!std::ranges::all_of(pages, [](const auto& page) { return page->Finish(); }) || !Save()) return;
    QDialog::accept(); // first, or it would take the keyboard back from the report that is shown
    Q_EMIT Updated();
}

void CEditionConfig::reject()
{
    const QWidget* main = this;
    while (main->parentWidget()) main = main->parentWidget();
    const bool programEnds = !main->isVisible(); // a refusal would leave it running without its window
    if (programEnds || Ask(this, "Confirmation Abandon ? ", "Information Configuration Edition"))
        CResizingDialog::reject();
}

void CEditionConfig::ShowHelp() { OpenShipped(this, "EFS.htm"); }
