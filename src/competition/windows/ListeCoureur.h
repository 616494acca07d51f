#pragma once
#include "competition/Officials.h"
#include "grid/GridAdherent.h"

/// Finds a licensee or a judge by the beginning of the surname. The one who was chosen becomes the current record of the
/// table Liste_Coureur or Liste_Juge.
class CListeCoureur : public CGridAdherent {
public:
    CListeCoureur(CBase& base, const QString& name, PeopleList list, QWidget* parent);
    void accept() override;

private:
    CSqlTable& people;
};
