#include "results/BoatUpdates.h"
#include "data/values/SqlText.h"

bool BoatUpdates::Set(const QString& boat, const QStringList& values)
{
    boats << SqlText(boat);
    for (size_t i = 0; i < cases.size(); ++i) cases[i] += " When " + boats.last() + " Then " + values[int(i)];
    return boats.size() < 100 || Finish();
}

bool BoatUpdates::Finish()
{
    if (boats.isEmpty()) return true;
    QStringList assignments;
    for (size_t i = 0; i < cases.size(); ++i)
        assignments << columns[int(i)] + " = Case " + key + std::exchange(cases[i], {}) + " End";
    return driver.Execute("Update " + table + " Set " + assignments.join(", ") + where + " And " + key + " In (" +
                          std::exchange(boats, {}).join(", ") + ")");
}
