#pragma once
#include "editions/windows/config/EditionConfigChild.h"

/// The margins of the first page and of the others, the orientation and the paper.
class CEditionConfigMargin : public CEditionConfigChild {
public:
    CEditionConfigMargin();
    void Load(const CEditionSettings& settings) override;
    void Save(CEditionSettings& settings) override;

private:
    class MarginEdit : public QSpinBox { // more can be typed than its arrows reach
    public:
        MarginEdit();
        void stepBy(int steps) override;
    };
    std::array<MarginEdit, 8> margins;
    Choice orientation{"Portrait", "Paysage"}, format{"A3", "A4", "A5"};
};
