#include "competition/windows/InscriptionManuelle.h"
#include "competition/Registration.h"
#include "competition/windows/ListeCoureur.h"

// ---- A member of the crew

CDialogInscriptionManuelleEquipier::CDialogInscriptionManuelleEquipier(CBase& base, CSqlTable& crew, Form& dialog)
    : CResizingView(1165),
      base(base),
      crew(crew),
      record(crew.GetRecord()),
      dialog(dialog),
      regions(*base.GetTable("Comite_reg")),
      departments(*base.GetTable("Comite_dep")),
      clubs(*base.GetTable("Club"))
{
    licence.required = false;
    name.setMaxLength(60);
    firstName.setMaxLength(30);
    sex.addItems({"F", "M"});
    birth.emptyIsToday = false;
    Build("",
        Row("N°Licence", &licence, Gap, &search, &clear),
        Row("Nom", &name, "Prénom", &firstName),
        Row("Sexe", &sex, "Date de Naissance ", &birth),
        Row("Pays", &country),
        Row("Comité Régional", &region),
        Row("Comité Départemental", &department),
        Row("Club", &club));
    AddAnchor(Wide, &firstName, &birth, &country, &region, &department, &club);
    AddAnchor(Right, &search, &clear);
    setTabOrder(&club, &search); // from the licence on to the names
    setTabOrder(&search, &clear);
    AddKey("F3", &search);
    AddKey("F5", &clear);
    AddKey("Return", [] {});

    regions.OrderBy("Libelle");
    region.SetTable(&regions, "Libelle", "Code,Libelle");
    department.SetTable(&departments, "Libelle", "Code,Libelle");
    club.SetTable(&clubs, "Libelle", "Code,Libelle");
    country.SetTable(base.GetTable("Nation"), "Code", "Code,Libelle");
    region.completes = department.completes = club.completes = false; // those of other countries are in no list
    record["Matric"].SetFormat("%06ld");
    const std::pair<QWidget*, const char*> fields[] = {{&licence, "Matric"},
        {&name, "Nom"},
        {&firstName, "Prenom"},
        {&sex, "Sexe"},
        {&birth, "Naissance"},
        {&region, "Comite_reg"},
        {&department, "Comite_dept"},
        {&club, "Club"},
        {&country, "Info"}};
    for (const auto& [control, column] : fields) AddControlField(control, &record[column]);

    for (TypingCombo* combo : std::initializer_list<TypingCombo*>{&birth, &country})
        connect(combo, &TypingCombo::Refused, this, [this, combo](const QString& why) { Refuse(combo, why); });
    connect(&search, &QPushButton::clicked, this, [this] { Search(); });
    connect(&clear, &QPushButton::clicked, this, [this] { Clear(); });
    connect(&region, &CComboTable::Changed, this, [this] {
        TakeChoice(region, regions, "Numero_comite_reg");
        LoadDepartments();
    });
    connect(&department, &CComboTable::Changed, this, [this] {
        TakeChoice(department, departments, "Numero_comite_dept");
        LoadClubs();
    });
    connect(&club, &CComboTable::Changed, this, [this] { TakeChoice(club, clubs, "Numero_club"); });
}

void CDialogInscriptionManuelleEquipier::Show(int newMember)
{
    member = newMember;
    crew.CopyRowToRecord(member);
    FillControls();
}

bool CDialogInscriptionManuelleEquipier::Keep()
{
    if (member < 0 || member >= crew.GetNbRows()) return true;
    const bool isRight = ReadControls();
    crew.CopyRecordToRow(member);
    return isRight;
}

void CDialogInscriptionManuelleEquipier::GoTo(const QString& column)
{
    for (const auto& [edit, its] :
        {std::pair<QLineEdit*, const char*>(&licence, "Matric"), {&name, "Nom"}, {&firstName, "Prenom"}})
        if (column == its) edit->setFocus();
}

void CDialogInscriptionManuelleEquipier::FillControls()
{
    CResizingView::FillControls();
    LoadDepartments();
}

// ---- Each list holds what belongs to the choice above it

static QString CodeOf(const CComboTable& combo, const CSqlTable& table)
{
    return combo.GetCurrentRow() < 0 ? QString() : table.GetCell(combo.GetCurrentRow(), "Code");
}

// What was typed becomes the whole name of the row that begins so, and that row's number the member's.
void CDialogInscriptionManuelleEquipier::TakeChoice(CComboTable& combo, const CSqlTable& table, const char* number)
{
    if (combo.GetCurrentRow() >= 0) combo.SetCurrentRow(combo.GetCurrentRow());
    record.SetString(number, CodeOf(combo, table));
}

void CDialogInscriptionManuelleEquipier::LoadDepartments()
{
    base.LoadComitesOfRegion(departments, CodeOf(region, regions));
    department.Refresh();
    LoadClubs();
}

void CDialogInscriptionManuelleEquipier::LoadClubs()
{
    base.LoadClubsOfComite(clubs, CodeOf(department, departments));
    club.Refresh();
}

// ---- The list of licensees

void CDialogInscriptionManuelleEquipier::Search()
{
    if (!ReadControls()) return;
    const auto people = SearchLicensees(base, record);
    if (!people) return;
    if (people->GetNbRows() < 1)
        return Tell(this, "Aucun Licencié ne correspond à ces critères !", "Information Recherche");
    int row = 0;
    if (people->GetNbRows() > 1) {
        CGridAdherent picker(*people, "Matric,Nom,Prenom,Sexe,Naissance,Club", "Licenciés", window());
        if (!picker.exec()) return;
        row = picker.GetRow();
    }
    if (!base.SelectCoureur(people->GetCellInt(row, "Matric"))) return;
    TakeLicensee(*base.GetTableRecord("Liste_Coureur"), record);
    record.SetString("Info", "FRA");
    FillControls();
}

void CDialogInscriptionManuelleEquipier::Clear()
{
    if (!Ask(this, "Effacer?", "Information", true)) return;
    record.SetNull();
    FillControls();
}

// ---- The boat

CDialogInscriptionManuelle::CDialogInscriptionManuelle(CBase& base, const QString& formerCode, QWidget* parent)
    : CResizingDialog(1012, parent),
      base(base),
      entry(base, formerCode),
      categories(LoadCategories(base)),
      page(base, entry.crew, *this)
{
    const bool isSeaRace = base.GetCodeActivite() == "MER";
    cancel.SetText("&Quitter (@Esc@)");
    code.setReadOnly(true);
    points.setMaxLength(10);
    points.setInputMethodHints(Qt::ImhPreferNumbers);
    number.setMaxLength(6);
    number.setEnabled(isSeaRace);
    members.setAccessibleName("Equipiers");
    members.setExpanding(false);
    Build(TitleFor(QString("Inscription Manuelle (%1)").arg(formerCode.isEmpty() ? "Insertion" : "Modification"), base),
        Row("Numéro du bateau", &code, "N° Emb.", &number),
        Row("Embarcation", &type, "Age", &age),
        Row("Catégorie", &category, "Valeur du Clt", &points),
        &members,
        &page,
        Row(&ok, Gap, &cancel));
    AddAnchor(Wide, &members, &page);
    AddAnchor(Bottom, &ok);
    AddAnchor(Right | Bottom, &cancel);
    AddKey("F2", &ok);

    const std::pair<CComboTable*, CSqlTable*> combos[] = {
        {&type, base.GetTable("Embarcation")}, {&age, base.GetTable("Age")}, {&category, &categories}};
    for (const auto& [combo, table] : combos) {
        combo->SetTable(table, "Code", "Code,Libelle");
        connect(combo, &CComboTable::Refused, this, [this, combo = combo](const QString& why) { Refuse(combo, why); });
    }
    connect(&type, &CComboTable::Changed, this, [this] { FollowType(); });
    connect(&type, &CComboTable::Closed, this, [this] { FollowType(); }, Qt::QueuedConnection);
    connect(&age, &CComboTable::Changed, this, [this] {
        if (entry.SetAge(age.GetText())) ProposeCategory(type.GetText());
    });
    connect(&members, &QTabBar::currentChanged, this, [this](int member) {
        page.Keep();
        page.Show(member);
    });

    AddControlField(&points, &entry.boat["Point"]);
    AddControlField(&number, &entry.boat["Info"]);
    ShowBoat();
    type.setFocus();
}

void CDialogInscriptionManuelle::ShowBoat()
{
    code.setText(entry.GetCode());
    type.SetText(entry.boat.GetString("Code_embarcation"));
    age.SetText(entry.boat.GetString("Code_age"));
    category.SetText(entry.boat.GetString("Code_categorie"));
    ShowMembers();
}

void CDialogInscriptionManuelle::ShowMembers()
{
    const int count = entry.crew.GetNbRows();
    const QSignalBlocker quiet(members);
    while (members.count() > count) members.removeTab(members.count() - 1);
    while (members.count() < count) members.addTab("Equipier n°" + QString::number(members.count() + 1));
    page.Show(members.currentIndex());
}

void CDialogInscriptionManuelle::FollowType()
{
    if (type.IsDroppedDown()) return; // the arrows pass smaller boats on their way, which would cut the crew
    page.Keep();
    const QString former = entry.boat.GetString("Code_embarcation");
    if (!entry.SetType(type.GetText())) return;
    ShowMembers();
    ProposeCategory(former);
}

void CDialogInscriptionManuelle::ProposeCategory(const QString& formerType)
{
    if (IsOwnCategory(base, category.GetText(), formerType)) return; // whoever races there stays
    const QString proposed = UsualCategory(base, type.GetText(), age.GetText());
    if (!proposed.isEmpty()) category.SetText(proposed);
}

void CDialogInscriptionManuelle::TellMissing(const BoatEntry::Missing& missing)
{
    if (missing.member >= 0) members.setCurrentIndex(missing.member);
    Tell(this, missing.text, "Erreur", Icon::Error);
    for (const auto& [combo, column] :
        {std::pair(&type, "Code_embarcation"), {&age, "Code_age"}, {&category, "Code_categorie"}})
        if (missing.column == QString(column)) combo->setFocus();
    if (missing.member >= 0) page.GoTo(missing.column);
}

QStringList CDialogInscriptionManuelle::GetTyped()
{
    page.Keep();
    QStringList typed = GetTexts() << type.GetText() << age.GetText() << category.GetText();
    for (int row = 0; row < entry.crew.GetNbRows(); ++row) typed << entry.crew.RowText(row, "\n");
    return typed;
}

void CDialogInscriptionManuelle::accept()
{
    type.hidePopup();
    FollowType();
    entry.SetAge(age.GetText());
    entry.SetCategory(category.GetText());
    if (!page.Keep() || !ReadControls()) return;
    if (const auto missing = entry.FindMissing()) return TellMissing(*missing);
    if (const QStringList doubts = entry.ListDoubts();
        !doubts.isEmpty() && !Ask(this, doubts.join('\n') + "\nEnregistrer quand même ?", "Inscription"))
        return;
    const BoatEntry::Answer answer = entry.Store();
    code.setText(entry.GetCode());
    if (answer == BoatEntry::CodeTaken)
        return TellMissing(
            {"Le code bateau " + entry.GetCode() + " est déjà présent dans cette compétition !\nAjout impossible !",
                "Matric",
                members.currentIndex()});
    if (answer == BoatEntry::Gone)
        return Tell(this,
            "Un autre poste a supprimé ce bateau ou changé son numéro de licence. Rouvrez-le pour le modifier.",
            "Inscription");
    if (answer == BoatEntry::Stored) QDialog::accept();
}
