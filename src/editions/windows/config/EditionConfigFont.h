#pragma once
#include "editions/windows/config/EditionConfigChild.h"

/// The style texts of the five kinds of lines that a report prints.
class CEditionConfigFont : public CEditionConfigChild {
public:
    CEditionConfigFont();
    void Load(const CEditionSettings& settings) override;
    void Save(CEditionSettings& settings) override;

private:
    struct Line {
        QLineEdit style;
        QToolButton choose;
        QCheckBox border{"Quadrillage"};
    };
    void Connect(Line& line);
    std::array<Line, 5> lines;
};
