#pragma once
#include "data/Base.h"

/// The openers of a run, who go down the course before the boats. A code such as "O1" stands for their bib.
class Ouvreurs {
public:
    explicit Ouvreurs(CBase& base) : base(base), table(*base.GetTable("Epreuve_Alpine_Manche_Ouvreur")) {}

    CSqlTable Read(int run) const;
    CSqlTable& Table() const { return table; } // the catalogue's
    QString GetName(const QString& code) const;

    // Both add an opener who is not there yet, with his first time.
    bool StoreTime(int run, const QString& code, int time) const;
    void SetTime(int run, const QString& code, int time);

private:
    QString Where(int run) const;
    int FindRow(const QString& code) const { return table.FindRowText(table.GetColumnIndex("Info"), code); }

    CBase& base;
    CSqlTable& table;
};
