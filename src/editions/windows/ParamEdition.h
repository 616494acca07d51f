#pragma once
#include "editions/ReportDefinition.h"
#include "grid/GridColumnsDlg.h"

/// Which columns a report of a race prints, in which order and how, and its page settings. OK changes the definition.
class CParamEdition : public ColumnChooser {
public:
    CParamEdition(ReportDefinition& definition, const CSqlTable& results, int nbRuns, QWidget* parent);
    void accept() override;

private:
    void Fill(const CSqlTable& results, int nbRuns);
    void ShowColumn();
    void StoreColumn();
    void MoveTo(QListWidget& target, QListWidget& source);
    void Add() override { MoveTo(printed, available); }
    void Remove() override { MoveTo(available, printed); }
    void Move(int step) override;
    void TellNoneSelected();

    ReportDefinition& definition;
    QListWidget available, printed; // their items carry the column
    QLineEdit code, header, width;
    Choice justification{"Gauche", "Droite", "Centre"};
    QLineEdit orderBy, rupture, image;
    QLineEdit fntEveryRow, fntHeader, fntHeaderPlus, fntTrailer, fntRupture;
    NumberEdit sautLigne{4}, left{3}, right{3}, topFirst{3}, topNext{3}, bottom{3};
    QCheckBox entetePlus{"Entête Complète"}, piedPage{"Pied de Page"}, portrait{"Orientation Portrait"},
        quadrillage{"Quadrillage"}, pageBreak{"Saut de Page"};

    using Texts = std::pair<QLineEdit*, QString ReportDefinition::*>;
    using Margins = std::pair<NumberEdit*, std::vector<int*>>;
    using Checks = std::pair<QCheckBox*, bool ReportDefinition::*>;
    std::vector<Texts> texts;
    std::vector<Margins> margins;
    std::vector<Checks> checks;
};
