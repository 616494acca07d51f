#pragma once
#include "data/Base.h"
#include "grid/GridAdherent.h"

/// Finds a licensee or a judge by the beginning of the surname. The one who was chosen becomes the current record of the
/// table Liste_Coureur or Liste_Juge.
class CListeCoureur : public CGridAdherent {
public:
    enum List { Licensees, Judges };
    CListeCoureur(CBase& base, const QString& name, List list, QWidget* parent, const QString& condition = {});
    void accept() override;

private:
    CSqlTable& people;
};
