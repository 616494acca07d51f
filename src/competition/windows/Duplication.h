#pragma once
#include "competition/Merge.h"
#include "ui/Window.h"

/// Asks how to copy the competition, or what to bring into it from another one.
class CDuplication : public CResizingDialog {
public:
    CDuplication(const CBase& base, QWidget* parent);
    void accept() override;
    bool AgreesToReplace(CBase& base, int target); // asks only when something would be lost, or who is who

    enum Mode { Everything, Settings, Boats, BoatsAndTimes, BoatsAndRun, RunByBib };
    Choice mode{"Duplication Totale",
        "Duplication Entête",
        "Importation des Concurrents",
        "Importation des Concurrents et  des Temps",
        "Importation des Concurrents et des Temps d'une Manche ",
        "Importation des Temps d'une Manche avec Clé = Dossard"};
    NumberEdit source{9};
    TimePlace From() const { return from.Place(); }
    TimePlace To() const { return to.Place(); }
    KnownBy GetKnownBy() const { return knownBy; }
    const ChangedBibs& GetChangedBibs() const { return changed; }

private:
    struct TimeFields {
        NumberEdit run{3};
        Choice kind{{"Temps Manche", "Temps Inter n°"}, Qt::Horizontal};
        NumberEdit split{3};
        TimePlace Place() const { return {run.Value(), kind.Value() ? split.Value() : 0}; }
        void Enable(bool on);
        bool LacksSplit() const { return kind.Value() && split.Value() == 0; }
    };
    void EnableFields();
    QStringList AskWhoIsWho(CBase& base, int target);
    Answer AskWhichHolds(const QString& about, const QStringList& boats);
    bool AskForBibs(CBase& base, int target);
    bool AskForPlaces(CBase& base, int target);
    QString Missing() const;

    TimeFields from, to;
    KnownBy knownBy = KnownBy::Code;
    ChangedBibs changed;
};

/// Brings boats and times into a competition as the dialog says.
bool Merge(CBase& base, const CDuplication& choice, int target);
