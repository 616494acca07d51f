#include "grid/ComboChrono.h"
#include "grid/StatusText.h"

CComboChrono::CComboChrono(QString format, int maxLength, bool withDisqualified, QWidget* parent)
    : CComboTable(parent), format(std::move(format))
{
    statuses.AddColumn({CSqlChar(10), "Code", "%s", "Code", 5});
    statuses.AddColumn({CSqlChar(20), "Libellé", "%s", "Libellé", 15});
    statuses.AddColumn({CSqlLong(), "Valeur"});
    for (const RunStatus& status : runStatuses) {
        if (!withDisqualified && status.value == -800) continue;
        const int row = statuses.AddRow();
        statuses.SetCellString(row, 0, status.code);
        statuses.SetCellString(row, 1, status.name);
        statuses.SetCellInt(row, 2, status.value);
    }
    constexpr int longestTime = 16;
    SetTable(&statuses, "Code", "Code,Libellé", maxLength > 0 ? maxLength : longestTime);
}

void CComboChrono::Complete() { SetText(CompleteStatusText(lineEdit()->text(), format)); }

QWidget* CInputInfoComboChrono::CreateEditor(const QString& text) const
{
    auto* combo = new CComboChrono(format, maxLength, withDisqualified);
    combo->SetText(text);
    combo->lineEdit()->selectAll(); // typing replaces it
    return combo;
}
