#include "timing/windows/freestyle/ParamFreestyle.h"
#include "core/Number.h"
#include "grid/GridCells.h"

namespace {

enum RuleColumn { Category, Level, Runs, BoatsPerHeat, Qualified, Result };

constexpr std::pair<RuleColumn, int LevelRule::*> counts[] = {
    {Runs, &LevelRule::runs}, {BoatsPerHeat, &LevelRule::boatsPerHeat}, {Qualified, &LevelRule::qualified}};

const QStringList resultCodes{"1M", "2M", "MS", "-"}; // in the order of LevelRule::Result

QStringList ResultsAt(int level)
{
    if (level == finalLevel) return {"1M", "MS"};
    return level == firstLevel ? QStringList{"1M", "2M"} : QStringList{"1M", "2M", "-"};
}

}

CParamFreestyle::CParamFreestyle(CBase& base, QWidget* parent)
    : CResizingDialog(223, parent), base(base), stored(ReadJudgingSettings(base)), rules(ProposeRules(base, stored))
{
    const QList<int> levels = stored.rules.empty() ? QList{firstLevel, finalLevel} : stored.Levels();
    Item boxes = Row();
    for (const HeatLevel& level : heatLevels) {
        QCheckBox& box = held[level.code];
        box.setText(stored.LabelOf(level.code).replace("&", "&&"));
        box.setChecked(levels.contains(level.code));
        box.setEnabled(level.code != firstLevel || !box.isChecked());
        connect(&box, &QCheckBox::toggled, this, &CParamFreestyle::ShowRules);
        boxes.items.emplace_back(&box);
    }
    nbJudges.SetValue(stored.nbJudges);

    grid.setAccessibleName("Catégories");
    grid.resize(720, 280);
    grid.SetFixedRowCount();
    grid.dragRows = grid.dragColumns = grid.columnHeaderSelects = false;
    grid.columns.fills = grid.enterGoesDown = true;
    for (const char* title : {"Catégorie", "Phase", "Runs", "Bateaux par poule", "Qualifiés", "Résultat"}) {
        const int column = grid.GetColumnCount();
        grid.InsertColumn(title, column >= Runs && column <= Qualified ? DrawRight : DrawLeft);
        grid.SetColumnWidth(column, 100);
    }
    grid.onNotice = [this](const GridDispInfo& notice) {
        if (notice.code == GCN_ENDEDIT) TakeCell(notice.row, notice.column);
        return 0;
    };
    ShowRules();

    Build(TitleFor("Paramètres du Freestyle", base),
        Row("Nombre de juges", &nbJudges),
        Group("Phases", boxes),
        &grid,
        &legend,
        Row(&ok, Gap, &cancel));
    AddAnchor(Wide | High, &grid);
    AddAnchor(Bottom, &legend, &ok);
    AddAnchor(Right | Bottom, &cancel);
    AddKey("F2", &ok);
}

void CParamFreestyle::ShowRules()
{
    grid.StopInPlaceEdit();
    grid.ResetSelectedRange();
    shown.clear();
    for (LevelRule& rule : rules)
        if (held[rule.level].isChecked()) shown.push_back(&rule);
    grid.SetRowCount(1);
    for (const LevelRule* rule : shown) ShowRule(grid.InsertRow(rule->category), *rule);
    grid.SetFocusCell({1, Runs});
}

void CParamFreestyle::ShowRule(int row, const LevelRule& rule)
{
    grid.SetItemText(row, Level, stored.LabelOf(rule.level));
    for (int column : {Category, Level}) grid.GetCell(row, column)->state |= GCS_READONLY;
    for (const auto& [column, count] : counts) {
        grid.SetCellType(row, column, std::make_unique<CGridCellNumeric>());
        CGridCell& cell = *grid.GetCell(row, column);
        cell.format = DrawRight;
        if (rule.level != finalLevel) cell.text = QString::number(rule.*count);
        else cell.state |= GCS_READONLY, cell.background = Colours::ground;
    }
    auto results = std::make_unique<CGridCellCombo>();
    results->listOnly = true;
    results->SetOptions(ResultsAt(rule.level));
    grid.SetCellType(row, Result, std::move(results));
    grid.SetItemText(row, Result, resultCodes[rule.result]);
}

// The cell then shows what was understood of it.
void CParamFreestyle::TakeCell(int row, int column)
{
    LevelRule& rule = *shown[size_t(row - 1)];
    QString& text = grid.GetCell(row, column)->text;
    if (column == Result) {
        if (ResultsAt(rule.level).contains(text)) rule.result = LevelRule::Result(resultCodes.indexOf(text));
        text = resultCodes[rule.result];
    }
    for (const auto& [counted, count] : counts)
        if (counted == column) text = QString::number(rule.*count = std::clamp(LeadingInt(text), 0, 999));
}

void CParamFreestyle::accept()
{
    grid.StopInPlaceEdit();
    if (!ReadControls()) return;
    JudgingSettings wanted;
    wanted.nbJudges = nbJudges.Value();
    for (const LevelRule* rule : shown)
        if (rule->result != LevelRule::Skipped) wanted.rules.push_back(*rule);
    if (SaveJudgingSettings(base, wanted, stored)) CResizingDialog::accept();
}
