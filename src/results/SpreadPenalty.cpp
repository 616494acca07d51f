#include "results/SpreadPenalty.h"
#include "results/Penalties.h"

std::optional<QString> SpreadPenalty(int total, int nbGates, int nbBoats)
{
    const int length = nbGates * std::max(nbBoats, 1), missed = total / gateMissed,
              touched = total % gateMissed / gateTouched;
    if (total < 0 || total % gateTouched != 0 || missed + touched > length) return {};
    const QString text =
        QString(missed, PenaltyCharacter(gateMissed)) + QString(touched, PenaltyCharacter(gateTouched));
    return text.leftJustified(length, PenaltyCharacter(0));
}
