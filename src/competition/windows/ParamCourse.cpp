#include "competition/windows/ParamCourse.h"
#include "competition/CompetitionStore.h"
#include "competition/windows/ListeCoureur.h"
#include "core/Number.h"
#include "data/values/SqlText.h"
#include "grid/GridCells.h"
#include "ui/Pictures.h"

static constexpr const char* precisions[] = {"[P1000]%s", "[P100]%s.%1f", "[P10]%s.%2f"};

CParamCourse::CParamCourse(CBase& base, QWidget* parent)
    : CResizingDialog(base.GetCodeActivite() == "SLA" ? 1007 : 1073, parent),
      base(base),
      competition(*base.GetTableRecord("Evenement")),
      race(*base.GetTableRecord("Epreuve")),
      isSlalom(base.GetCodeActivite() == "SLA"),
      isSeaRace(base.GetCodeActivite() == "MER"),
      total{isSlalom ? "Somme des Manches" : "Total des Temps", isSlalom ? "Meilleur Temps Manche" : "Meilleur Temps"}
{
    base.LoadReferenceTables();
    LoadOfficials();
    AddFields();
    activity.setReadOnly(true);
    activity.setFocusPolicy(Qt::NoFocus);
    number.required = false;
    grid.resize(640, 170);
    grid.setAccessibleName("Intervenants");

    const Item sum = Group("Temps Total", &total);
    Build("Paramètres de la Compétition",
        Row("Activité", &activity, "Numéro", &number),
        Row("Nom", &name),
        Row("Date Début", &firstDay, "Date Fin", &lastDay),
        Row("Ville", &town),
        Row(isSeaRace ? "Plan d'eau" : "Rivière", &river),
        Row("Département", &department, "Comité", &committee),
        Row("Niveau", &level, "Type", &type),
        isSlalom ? Row("Nbr. de manches", &nbRuns, "Nbr. de portes", &nbGates, "Nbr. bateaux par équipe", &nbBoats)
                 : Row("Nbr. de manches", &nbRuns),
        isSlalom ? Row(Group("Catégories", &categories), Group("Saisie des Pénalités", &penalties), sum)
                 : Row(Group("Catégories", &categories),
                       Group("Départ en Groupes décalés", &groups),
                       Group("Précision", &precision),
                       sum),
        Row("Remarque", &remark),
        Group("Intervenants", &grid),
        Row(&ok, Gap, &cancel));
    AddAnchor(Wide, &name, &town, &river, &committee, &type, &remark);
    AddAnchor(Wide | High, &grid);
    AddAnchor(Bottom, &ok);
    AddAnchor(Right | Bottom, &cancel);
    AddKey("F2", &ok);
    AddKey("F3", [this] { FindPerson(grid.TableRow(grid.GetFocusCell().row), false); });
    AddKey("Ctrl+F3", [this] { FindPerson(grid.TableRow(grid.GetFocusCell().row), true); });
    ShowOfficials();
}

// ---- The competition and its race

void CParamCourse::AddFields()
{
    const auto complete = [this](const char* column, int value) {
        if (race.IsNull(column)) race.SetLong(column, value);
    };
    complete("Nombre_de_manche", 2);
    complete("Nombre_de_penalite", 20);
    complete("Nombre_de_bateau", 1);

    const std::pair<QWidget*, const char*> ofCompetition[] = {{&activity, "Activite"},
        {&number, "Numero"},
        {&name, "Nom"},
        {&firstDay, "Date_debut"},
        {&lastDay, "Date_fin"},
        {&town, "Ville"},
        {&river, "Riviere"},
        {&department, "Departement"},
        {&committee, "Comite"},
        {&level, "Niveau"},
        {&type, "Type_competition"},
        {&remark, "Remarque"}};
    for (const auto& [control, column] : ofCompetition) {
        AddControlField(control, &competition[column]);
        if (auto* edit = qobject_cast<QLineEdit*>(control); edit && edit != &number)
            edit->setMaxLength(competition[column]->GetSize() - 1);
    }
    AddControlField(&nbRuns, &race["Nombre_de_manche"]);
    if (isSlalom) {
        AddControlField(&nbGates, &race["Nombre_de_penalite"]);
        AddControlField(&nbBoats, &race["Nombre_de_bateau"]);
    }

    committee.completes = department.completes = false;
    committee.SetTable(base.GetTable("Comite_reg"), "Libelle", "Code,Libelle");
    department.SetTable(base.GetTable("Comite_dep"), "Libelle", "Code,Libelle");
    base.driver.ReloadTable(*base.GetTable("Niveau"));
    level.SetTable(base.GetTable("Niveau"), "Libelle", "Code,Libelle");
    base.GetTable("Type")->RemoveAllRows();
    type.SetTable(base.GetTable("Type"), "Libelle", "Code_type,Libelle");
    connect(&firstDay, &TypingCombo::Changed, this, [this] {
        if (lastDay.lineEdit()->text().isEmpty()) lastDay.SetText(firstDay.lineEdit()->text()); // most last a day
    });
    connect(&level, &TypingCombo::Changed, this, [this] {
        LoadTypes();
        if (type.GetCurrentRow() < 0) type.SetText({}); // it belonged to the level before
    });
    connect(&nbRuns, &QLineEdit::editingFinished, this, &CParamCourse::CheckNbRuns);
}

void CParamCourse::FillControls()
{
    penalties.SetValue(competition.GetLong("Type_penalite"));
    categories.SetValue(competition.IsNull("Type_categorie_course") ? base.GetCodeActivite() == "DES"
                                                                    : competition.GetLong("Type_categorie_course"));
    groups.SetValue(race.IsNull("Presentation_heure_reel") ? 1 : race.GetLong("Presentation_heure_reel"));
    const QString format = race.GetString("Format_precision");
    precision.SetValue(format.isEmpty() || format.contains("%2f") ? 2 : format.contains("%1f") ? 1 : 0);
    const QString sum = race.GetString("Calcul_Total");
    total.SetValue(sum == "M" || (sum != "S" && isSlalom));
    level.SetText(competition.GetString("Niveau"));
    LoadTypes();
    CResizingDialog::FillControls();
    CheckNbRuns();
}

void CParamCourse::LoadTypes()
{
    const int row = level.GetCurrentRow();
    if (row < 0) return;
    base.driver.LoadTable(*base.GetTable("Type"),
        QString("Select * From Type Where Code_activite = %1 And Code_niveau = %2")
            .arg(SqlText(base.GetCodeActivite()), SqlText(base.GetTable("Niveau")->GetCell(row, "Code"))));
    type.Refresh();
}

bool CParamCourse::IsBlank() const
{
    return std::ranges::all_of(
        std::array{"Numero", "Nom", "Date_debut", "Date_fin", "Ville", "Riviere", "Niveau", "Remarque"},
        [this](const char* column) { return competition.IsNull(column); });
}

void CParamCourse::CheckNbRuns()
{
    if (isSeaRace || nbRuns.Value() < 1) nbRuns.SetValue(1);
}

void CParamCourse::ReadChoices()
{
    competition.SetLong("Type_penalite", penalties.Value());
    competition.SetLong("Type_categorie_course", categories.Value());
    race.SetLong("Presentation_heure_reel", groups.Value());
    race.SetString("Format_precision", precisions[precision.Value()]);
    race.SetString("Calcul_Total", total.Value() ? "M" : "S");

    competition.SetString("Code_niveau", base.GetTable("Niveau")->GetCell(level.GetCurrentRow(), "Code"));
    const CSqlTable& types = *base.GetTable("Type");
    const int row = type.GetCurrentRow();
    competition.SetString("Code_type_competition", row < 0 ? QString() : types.GetCell(row, "Code_type"));
}

void CParamCourse::accept()
{
    grid.StopInPlaceEdit();
    CheckNbRuns();
    if (!ReadControls()) return;
    if (IsBlank()) return Tell(this, "Tous les champs sont vides !", "Information Course");
    if (level.GetCurrentRow() < 0) return Tell(this, "Aucun niveau n'est défini pour cette epreuve !", "Erreur");
    if (!CheckOfficials()) return;
    ReadChoices();
    SetNbRuns(base, race.GetLong("Nombre_de_manche"));
    KeepOfficials();
    if (StoreCompetition(base)) QDialog::accept();
}

// ---- Officials

static bool IsEmpty(const CSqlTable& officials, int row)
{
    return std::ranges::all_of(std::array{"Matric", "Identite", "Code_fonction", "Fonction"},
        [&](const char* column) { return officials.IsCellNull(row, column); });
}

void CParamCourse::LoadOfficials()
{
    officials = *base.GetTable("Evenement_Intervenant");
    for (const char* column : {"FindLicence", "FindJuge", "Delete"}) {
        officials.AddColumn({CSqlChar(1), column});
        officials.SetColumnTitle(column, "");
    }
    const CSqlTable& functions = *base.GetTable("Fonction");
    for (const char* code : {"ORGA", "TRACEUR", "JUGEA", "RESP", "DT"}) {
        if (officials.FindRowText(officials.GetColumnIndex("Code_fonction"), code) >= 0) continue;
        officials.GetRecord().SetNull();
        const int row = officials.AddRow(), function = functions.FindRowText(functions.GetColumnIndex("Code"), code);
        officials.SetCellString(row, "Code_fonction", code);
        if (function >= 0) officials.SetCellString(row, "Fonction", functions.GetCell(function, "Libelle"));
    }
    constexpr int roomForMore = 20;
    officials.SetNbRows(std::max(100, officials.GetNbRows() + roomForMore));
}

void CParamCourse::ShowOfficials()
{
    officials.SetColumnTitle("Identite", "Identité");
    officials.SetColumnTitle("Matric", "Licence");
    for (const char* picture : {"person", "valid", "delete"}) grid.images << Picture(picture).pixmap(16, 16);
    grid.SetFixedColumnCount();
    grid.editable = true;
    grid.headerSort = grid.selectionEnabled = false;
    grid.SetTableColumns(&officials, "Delete,Fonction,Identite,Matric,FindLicence,FindJuge");
    grid.onNotice = [this](GridDispInfo& notice) { return OnOfficialsNotice(notice); };

    auto functions = std::make_unique<CGridCellCombo>();
    const CSqlTable& known = *base.GetTable("Fonction");
    for (int row = 0; row < known.GetNbRows(); ++row) functions->AddOption(known.GetCell(row, "Libelle"));
    grid.SetColumnCell("Fonction", std::move(functions));
    for (const auto& [column, width] : {std::pair("Delete", 24),
             {"Fonction", 170},
             {"Identite", 240},
             {"Matric", 80},
             {"FindLicence", 24},
             {"FindJuge", 24}})
        grid.SetColumnWidthByName(column, width);
}

int CParamCourse::OnOfficialsNotice(GridDispInfo& notice)
{
    static const struct {
        const char *column, *tip;
    } actions[] = {{"FindLicence", "Recherche des licenciés (raccourcis clavier F3)"},
        {"FindJuge", "Recherche des Juges (raccourcis clavier Ctrl-F3)"},
        {"Delete", "Suppression de la ligne ..."}};
    const QString column = grid.GetColumnName(notice.column);
    const auto* action = std::ranges::find_if(actions, [&](const auto& one) { return column == one.column; });
    if (action == std::end(actions)) return 0;

    const int row = grid.TableRow(notice.row), which = int(action - actions);
    if (notice.code == GCN_BEGINEDIT) return -1;
    if (notice.code == GCN_GETDISPINFO) {
        notice.cell->image = which;
        notice.cell->tip = row < 0 ? action->tip : "";
    }
    if (notice.code == NM_CLICK && row >= 0)
        QMetaObject::invokeMethod(
            this, [=, this] { which == 2 ? RemoveOfficial(row) : FindPerson(row, which == 1); }, Qt::QueuedConnection);
    return 0;
}

void CParamCourse::RemoveOfficial(int row)
{
    if (!Ask(this, "Confirmation Suppresion de la Ligne ? ", "Information Intervenant")) return;
    officials.RemoveRowAt(row);
    grid.Refresh();
}

void CParamCourse::FindPerson(int row, bool judge)
{
    grid.StopInPlaceEdit();
    const QString identity = officials.GetCell(row, "Identite").trimmed();
    if (row < 0 || identity.isEmpty())
        return Tell(this, "Entrer au moins un caractère pour la Recherche !", "Information Recherche");
    QString condition;
    if (judge) {
        condition = "And Origine = " + SqlText(base.GetCodeActivite());
        const QString code = base.GetTable("Niveau")->GetCell(level.GetCurrentRow(), "Code");
        if (isSlalom && CodeOfFunction(officials.GetCell(row, "Fonction")) == "JUGEA" &&
            (code == "NAT" || code == "INT"))
            condition += " And (Flag_national = 'O' Or Flag_international = 'O')";
    }
    CListeCoureur people(
        base, identity.section(' ', 0, 0), judge ? CListeCoureur::Judges : CListeCoureur::Licensees, this, condition);
    if (!people.exec()) return;
    const CSqlRecord& chosen = *base.GetTableRecord(judge ? "Liste_Juge" : "Liste_Coureur");
    officials.SetCellString(row, "Identite", chosen.GetString("Nom") + " " + chosen.GetString("Prenom"));
    officials.SetCellString(row, "Matric", chosen.GetString("Matric"));
    grid.Refresh();
}

QString CParamCourse::CodeOfFunction(const QString& label) const
{
    const CSqlTable& functions = *base.GetTable("Fonction");
    const int row = functions.FindRowText(functions.GetColumnIndex("Libelle"), label);
    return row < 0 ? QString() : functions.GetCell(row, "Code");
}

bool CParamCourse::CheckOfficials()
{
    const auto refuse = [this](const QString& text) {
        Tell(this, text, "Erreur", Icon::Error);
        return false;
    };
    for (int row = 0; row < officials.GetNbRows(); ++row) {
        if (CodeOfFunction(officials.GetCell(row, "Fonction")) != "JUGEA") continue;
        const QString licence = officials.GetCell(row, "Matric");
        if (officials.IsCellNull(row, "Identite")) return refuse("Le Juge Arbitre n'est pas renseigné !");
        if (licence.isEmpty()) return refuse("Le n° de licence du Juge Arbitre n'est pas renseigné !");
        if (!base.SelectCoureur(LeadingInt(licence))) {
            const bool hasList = base.driver.SelectInt("Select Count(*) From Liste_Coureur") > 0;
            return refuse(
                QString("Le n° de licence du Juge Arbitre n'est pas correct !") +
                (hasList ? "" : "\nLa liste des licenciés est vide : importez d'abord celle de la fédération."));
        }
        if (!CheckJudge(licence)) return false;
    }
    return true;
}

bool CParamCourse::CheckJudge(const QString& licence)
{
    const QString levelCode = base.GetTable("Niveau")->GetCell(level.GetCurrentRow(), "Code");
    const JudgeCheck check = CheckChiefJudge(base, LeadingInt(licence), base.GetCodeActivite(), levelCode);
    if (check == JudgeCheck::Sufficient) return true;
    const char* question =
        check == JudgeCheck::NotListed
            ? "Attention le Juge Arbitre n’est pas dans la liste des juges !\nVoulez-vous quand-même continuer au "
              "risque de voir peut-être votre manifestation annulée ultérieurement ? "
        : isSlalom ? "Attention le niveau de Juge Arbitre n’est pas suffisant (Niveau National Minimum) !\n"
                     "Voulez-vous quand-même continuer au risque de voir peut-être votre manifestation annulée ?"
                   : "Attention le niveau du Juge Arbitre n'est pas suffisant !\n Voulez vous quand-même continuer ?";
    if (!Ask(this, question, "Information Juge")) return false;
    Tell(this,
        "Ce Juge Arbitre est invité à contacter urgemment le Président de la Commission National pour sa "
        "régularisation dans le fichier national des juges. Merci.",
        "Information Juge");
    return true;
}

// An empty row in the middle leaves a gap in the numbers.
void CParamCourse::KeepOfficials()
{
    CSqlTable& kept = *base.GetTable("Evenement_Intervenant");
    kept.RemoveAllRows();
    for (int row = 0; row < officials.GetNbRows(); ++row) {
        if (IsEmpty(officials, row)) continue;
        officials.CopyRowToRecord(row);
        CSqlRecord& official = kept.GetRecord();
        official.SetNull();
        officials.GetRecord().CopyValuesByNameTo(official);
        official.SetLong("Numero", row + 1);
        official.SetString("Code_fonction", CodeOfFunction(official.GetString("Fonction")));
        kept.AddRow();
    }
}
