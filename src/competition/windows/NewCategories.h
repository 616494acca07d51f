#pragma once
#include "competition/Registration.h"
#include "competition/StartSettings.h"
#include "ui/Window.h"

/// Once a competition has another Type_categorie_course, for the boats that had got their categories by the former one.
inline void OfferNewCategories(QWidget* owner, CBase& base, int formerMode)
{
    const QString caption = "Information Course";
    if (base.GetTableRecord("Evenement")->GetLong("Type_categorie_course") > 1 || ListBoats(base).isEmpty() ||
        !Ask(owner, "Donner aux bateaux déjà inscrits leur nouvelle catégorie ?", caption, true))
        return;
    const auto result = FollowCategoryMode(base, formerMode);
    if (!result) return;
    const bool haveHours = result->changed > 0 && HasStartTimes(base);
    Tell(owner,
        result->Describe() +
            (haveHours ? "\nElles reprennent les heures de départ des anciennes, à vérifier dans « Heure départ » (F5)."
                       : ""),
        caption);
}
