#include "results/SpreadPenalty.h"
#include "results/Penalties.h"

std::optional<QString> SpreadPenalty(int total, int nbGates, int nbBoats)
{
    const int length = nbGates * std::max(nbBoats, 1), missed = total / 50, touched = total % 50 / 2;
    if (total < 0 || total % 2 != 0 || missed + touched > length) return {};
    const QString text = QString(missed, PenaltyCharacter(50)) + QString(touched, PenaltyCharacter(2));
    return text.leftJustified(length, PenaltyCharacter(0));
}
