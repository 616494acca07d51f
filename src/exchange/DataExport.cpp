#include "exchange/DataExport.h"
#include "exchange/LineWriter.h"

namespace {

struct Section {
    const char *name, *table, *order;
    QStringList columns;
};
const Section sections[] = {
    {"coefficient",
        "Calcul_Coefficient",
        "Code_activite , Code_embarcation , Mode_calcul",
        {"Code_activite", "Code_embarcation", "CI", "Mode_calcul"}},
    {"epreuve",
        "Type",
        "Code_activite , Code_niveau , Code_type",
        {"Code_activite",
            "Code_niveau",
            "Code_type",
            "Libelle",
            "Methode_calcul",
            "X",
            "Z",
            "Y",
            "W",
            "TB",
            "T",
            "V",
            "A"}},
};

}

bool ExportData(const CBase& base, const QString& path)
{
    LineWriter lines;
    for (const Section& section : sections) {
        const CSqlTable* columns = base.GetTable(section.table);
        if (!columns) return false;
        const auto table = columns->CopyStructure(); // the texts follow the formats of the catalogue
        const QString query = "Select * from " + QString(section.table) + " order by " + section.order;
        if (base.driver.LoadTable(*table, query) < 0) return false;

        lines.WriteHeader(section.name);
        for (int row = 0; row < table->GetNbRows(); ++row) {
            QStringList fields;
            for (const QString& column : section.columns) fields << table->GetCell(row, column);
            lines.WriteRow(fields);
        }
        lines.WriteValue();
    }
    return lines.SaveAndTell(path, "Export des données");
}
