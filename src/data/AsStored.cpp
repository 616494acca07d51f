#include "data/AsStored.h"
#include "data/engines/LiveWrites.h"

CBase AsStored(const CBase& known)
{
    const BriefWaits brief(known.driver);
    CBase copy(known);
    return copy.SelectEvenement(known.GetIdEvenement()) ? copy : known;
}
