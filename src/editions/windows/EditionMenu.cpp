#include "editions/windows/EditionMenu.h"
#include "core/Folders.h"
#include "editions/menu/ExportWays.h"
#include "editions/windows/config/EditionConfig.h"
#include "editions/windows/MenuScript.h"
#include "script/LuaReport.h"

static const char* const caption = "Editions ...";
static const CArvReportEnv onScreen{CArvReportEnv::Preview};

static QString ParameterOf(const QTreeWidgetItem* item)
{
    return item ? item->data(0, Qt::UserRole).toString() : QString();
}

void CEditionMenu::Open(QWidget* parent, const CBase& competition)
{
    static QPointer<CEditionMenu> menu;
    if (menu && !menu->CloseConfiguration()) return;
    if (menu) menu->deleteLater();
    menu = new CEditionMenu(competition, parent->window());
    menu->show();
}

CEditionMenu::CEditionMenu(const CBase& competition, QWidget* parent) : CResizingDialog(7000, parent), base(competition)
{
    base.InitCurrentEvent();
    setWindowIcon(Picture("print"));
    tree.setAccessibleName("Editions");
    tree.setHeaderHidden(true);
    tree.resize(560, 420);
    print.setDefault(true);
    toFile.dropsMenu = true;
    cancel.SetText("Sortie (@Esc@)");
    cancel.setIcon(Picture("quit"));
    Build(TitleFor(caption, base), &tree, Row(&print, &modify, &create, &remove, &toFile, Gap, &cancel));
    AddAnchor(Wide | High, &tree);
    AddAnchor(Right | Bottom, &cancel);

    const auto addCommand = [this](CKeyButton& button, const char* key, const char* picture, auto run) {
        button.setIcon(Picture(picture));
        AddAnchor(Bottom, &button);
        AddKey(key, &button);
        connect(&button, &QPushButton::clicked, this, run);
    };
    addCommand(print, "F2", "print", [this] { Print(GetParameter(), GetLabel(), onScreen); });
    addCommand(modify, "F4", "edit", &CEditionMenu::Modify);
    addCommand(create, "F5", "new", &CEditionMenu::Create);
    addCommand(remove, "F6", "delete", &CEditionMenu::Delete);
    addCommand(toFile, "F7", "export", &CEditionMenu::Export);
    AddKey("Return", &print);
    connect(&tree, &QTreeWidget::itemSelectionChanged, this, &CEditionMenu::EnableButtons);
    connect(&tree, &QTreeWidget::itemDoubleClicked, &print, &QPushButton::click, Qt::QueuedConnection);
    Fill(RunMenuScript(*this, base, file.name), {});
}

CEditionMenu::~CEditionMenu() = default;

// ---- The tree

void CEditionMenu::Fill(const EditionItems& items, const QString& preselected)
{
    tree.clear();
    Insert(*tree.invisibleRootItem(), items, false);
    Insert(*tree.invisibleRootItem(), file.GetPersonalItems(), true);
    tree.expandAll();
    tree.setCurrentItem(FindEntry(preselected));
    EnableButtons();
    tree.setFocus();
}

static QTreeWidgetItem* FindFolder(const QTreeWidgetItem& parent, const QString& label)
{
    for (int i = 0; i < parent.childCount(); ++i)
        if (QTreeWidgetItem* child = parent.child(i); child->text(0) == label && ParameterOf(child).isEmpty())
            return child;
    return nullptr;
}

void CEditionMenu::Insert(QTreeWidgetItem& parent, const EditionItems& items, bool joinsFolders)
{
    for (const auto& [label, parameter, inner, icon] : items) {
        const bool isFolder = parameter.isEmpty();
        QTreeWidgetItem* item = isFolder && joinsFolders ? FindFolder(parent, label) : nullptr;
        if (!item) {
            const QIcon own = icon.isEmpty() ? QIcon() : icons.AddImage(icon);
            const char* usual = isFolder ? "folder" : MenuFile::IsPersonal(parameter) ? "person" : "file";
            QFont font = tree.font();
            font.setBold(isFolder);
            item = new QTreeWidgetItem(&parent, {label});
            item->setIcon(0, own.isNull() ? Picture(usual) : own);
            item->setFont(0, font);
            item->setData(0, Qt::UserRole, parameter);
        }
        Insert(*item, inner, joinsFolders);
    }
}

QTreeWidgetItem* CEditionMenu::FindEntry(const QString& parameter)
{
    for (QTreeWidgetItemIterator item(&tree); *item; ++item)
        if (const QString own = ParameterOf(*item); !own.isEmpty() && (parameter.isEmpty() || own == parameter))
            return *item;
    return nullptr;
}

QString CEditionMenu::GetParameter() const { return ParameterOf(tree.selectedItems().value(0)); }
QString CEditionMenu::GetLabel() const { return tree.selectedItems().first()->text(0); }

void CEditionMenu::EnableButtons()
{
    const QString parameter = GetParameter();
    for (CKeyButton* button : {&print, &remove, &toFile}) button->setEnabled(!parameter.isEmpty());
    for (CKeyButton* button : {&modify, &create}) button->setEnabled(file.IsEditable(parameter));
}

// ---- Printing

// Its name, its officials or its runs may have been changed since the menu opened.
bool CEditionMenu::ReadCompetition()
{
    if (!base.SelectEvenement(base.GetIdEvenement())) {
        Tell(this, "Cette course a été supprimée.", "Information Course");
        close();
        return false;
    }
    base.InitCurrentEvent();
    setWindowTitle(TitleFor(caption, base));
    return true;
}

void CEditionMenu::RunReport(
    const QString& parameter, const QString& label, const std::function<void(CLuaReport&)>& use)
{
    auto report = std::make_unique<CLuaReport>(this, base);
    if (CLuaScript& script = report->script; script.RunFile("Menu/TestTemplate.Lua")) {
        script.Set("file", file.GetFile(parameter));
        script.Set("key", MenuFile::GetKey(parameter));
        script.Set("settings", FindFile(file.GetSettings(parameter).name));
        script.Set("label", label);
        use(*report);
    }
    KeepWhileShown(std::move(report));
}

void CEditionMenu::Print(const QString& parameter, const QString& label, const CArvReportEnv& environment)
{
    if (!ReadCompetition()) return;
    tree.setFocus();
    RunReport(parameter, label, [&](CLuaReport& report) {
        report.SetEnvironment(environment);
        report.Print(parameter);
    });
}

void CEditionMenu::Export()
{
    QMenu menu(this);
    QMenu* place = nullptr;
    const ExportWay* chosen = nullptr;
    for (const ExportWay* before = nullptr; const ExportWay& way : ExportWays()) {
        if (!before || way.kind != before->kind) place = way.subMenu ? menu.addMenu(way.subMenu) : &menu;
        else if (way.separator != before->separator) place->addSeparator();
        place->addAction(way.label, [&chosen, &way] { chosen = &way; });
        before = &way;
    }
    toFile.TrackMenu(menu);
    if (!chosen) return;
    Print(GetParameter(), GetLabel(), chosen->EnvironmentFor(MenuFile::GetKey(GetParameter())));
}

// ---- Configuration

// The script names a table that it has made, or one of its base.
static std::optional<CSqlTable> AskMatrix(CLuaReport& report)
{
    const QString name = report.script.Call("Configuation_Matrix").value_or(LuaValue()).ToText();
    if (name.isEmpty()) return {};
    const CSqlTable* matrix = report.GetBase().GetTable(name);
    for (const auto& [handle, own] : report.machine.handles.FindAll<const CSqlTable>())
        if (own->GetName() == name) matrix = own;
    return matrix ? std::optional(*matrix) : std::nullopt;
}

bool CEditionMenu::CloseConfiguration()
{
    return !configuration || !configuration->isVisible() || configuration->close();
}

void CEditionMenu::Modify()
{
    if (!CloseConfiguration() || !ReadCompetition()) return;
    const QString parameter = GetParameter(), label = GetLabel();
    std::optional<CSqlTable> matrix;
    RunReport(parameter, label, [&matrix](CLuaReport& report) { matrix = AskMatrix(report); });
    configuration = std::make_unique<CEditionConfig>(
        "Configuration Edition : " + parameter, file.GetSettings(parameter), matrix ? &*matrix : nullptr, false, this);
    // Else the main window may get the keyboard, where the same keys do other things.
    connect(configuration.get(), &QDialog::finished, this, [this] {
        if (isVisible()) activateWindow();
    });
    connect(configuration.get(), &CEditionConfig::Updated, this, [=, this] { ShowUpdated(parameter, label); });
    configuration->show();
}

// The entry that was configured: another may be picked by now.
void CEditionMenu::ShowUpdated(const QString& parameter, QString label)
{
    if (QTreeWidgetItem* item = FindEntry(parameter)) {
        if (const QString stored = file.ReadLabel(parameter); item->parent() && !stored.isEmpty()) label = stored;
        item->setText(0, label);
        tree.setCurrentItem(item);
    }
    Print(parameter, label, onScreen);
}

// ---- Personal copies

void CEditionMenu::Create()
{
    const QString copy = file.MakeCopy(GetParameter(), GetLabel());
    if (!copy.isEmpty()) Fill(file.GetItems(), copy);
}

void CEditionMenu::Delete()
{
    const QString parameter = GetParameter();
    if (!Ask(this, "Confirmation de la suppression de cette édition personnelle ?") || !MenuFile::Delete(parameter))
        return;
    if (configuration && configuration->file.name == parameter) configuration.reset(); // it would write the file anew
    std::unique_ptr<QTreeWidgetItem>(tree.selectedItems().first()).reset();
    EnableButtons();
    tree.setFocus();
}
