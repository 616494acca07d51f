#include "timing/tools/MedalLimits.h"
#include "core/Number.h"
#include "timing/run/Ouvreurs.h"

// Multiplied first: 100000 * 1.15 falls just short of 115000, and would be cut to the millisecond before.
static int LimitOf(int baseTime, double percent)
{
    return int(std::clamp(baseTime * (100 + percent) / 100, 0.0, double(INT_MAX)));
}

MedalLimits::MedalLimits(CBase& base)
{
    CSqlTable& ouvreurs = Ouvreurs(base).Table();
    const auto text = [&](int value) { return FormatChrono(value, ouvreurs.GetColumn("Base")->GetFormat()); };
    int best = -1;
    const int reference = CBase::ComputeHandicapBase(ouvreurs, best);
    if (best >= 0) {
        ouvreur = ouvreurs.GetCell(best, "Nom") + " " + ouvreurs.GetCell(best, "Prenom");
        handicap = FormatNumber("%6.2lf", ouvreurs.GetCellDouble(best, "Handicap"));
        time = text(ouvreurs.GetCellInt(best, "Tps"));
        baseTime = text(reference);
    }

    const CSqlTable& bounds = *base.GetTable("Medaille");
    const int sign = base.GetIdDiscipline() == "SAUT" ? -1 : 1;
    for (int row = 0; row < bounds.GetNbRows() && !bounds.GetCell(row, "Libelle").isEmpty(); ++row) {
        const double bound = bounds.GetCellDouble(row, "Borne_sup");
        medals.push_back({bounds.GetCell(row, "Libelle"),
            FormatNumber("%6.2lf%%", bound),
            best >= 0 ? text(LimitOf(reference, sign * bound)) : QString()});
    }
}
