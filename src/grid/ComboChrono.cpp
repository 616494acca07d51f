#include "grid/ComboChrono.h"
#include "data/values/Status.h"
#include "data/values/StatusText.h"

CComboChrono::CComboChrono(QString format, int maxLength, bool withDisqualified, QWidget* parent)
    : CComboTable(parent), format(std::move(format))
{
    choice.AddColumn({CSqlChar(10), "Code", "%s", "Code", 5});
    choice.AddColumn({CSqlChar(20), "Libellé", "%s", "Libellé", 15});
    const auto add = [&](const char* word, const char* name) {
        const int row = choice.AddRow();
        choice.SetCellString(row, 0, word);
        choice.SetCellString(row, 1, name);
    };
    add("Nt", "Non Traité");
    for (const Status& status : statuses)
        if (*status.name && (withDisqualified || status.value != ChronoDisqualified)) add(status.word, status.name);
    constexpr int longestTime = 16;
    SetTable(&choice, "Code", "Code,Libellé", maxLength > 0 ? maxLength : longestTime);
}

void CComboChrono::Complete() { SetText(CompleteStatusText(lineEdit()->text(), format)); }

QWidget* CInputInfoComboChrono::CreateEditor(const QString& text) const
{
    auto* combo = new CComboChrono(format, maxLength, withDisqualified);
    combo->SetText(text);
    combo->lineEdit()->selectAll(); // typing replaces it
    return combo;
}
