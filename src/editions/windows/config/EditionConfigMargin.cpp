#include "editions/windows/config/EditionConfigMargin.h"
#include "editions/settings/EditionSettings.h"
#include "report/ReportDocument.h"

namespace {

using Settings = CEditionSettings;

constexpr struct {
    const char* caption;
    int (Settings::*get)() const;
    void (Settings::*set)(int);
} sides[]{{"Haut", &Settings::GetMarginTopFirst, &Settings::SetMarginTopFirst},
    {"Bas", &Settings::GetMarginBottomFirst, &Settings::SetMarginBottomFirst},
    {"Gauche", &Settings::GetMarginLeftFirst, &Settings::SetMarginLeftFirst},
    {"Droite", &Settings::GetMarginRightFirst, &Settings::SetMarginRightFirst},
    {"Haut", &Settings::GetMarginTop, &Settings::SetMarginTop},
    {"Bas", &Settings::GetMarginBottom, &Settings::SetMarginBottom},
    {"Gauche", &Settings::GetMarginLeft, &Settings::SetMarginLeft},
    {"Droite", &Settings::GetMarginRight, &Settings::SetMarginRight}};

const QList<int> papers{ReportDocument::A3, ReportDocument::A4, ReportDocument::A5};

}

CEditionConfigMargin::MarginEdit::MarginEdit()
{
    setMaximum(farthest);
    setAlignment(Qt::AlignRight);
    setKeyboardTracking(false); // an emptied one gets its value back, not the last digit that was left of it
}

void CEditionConfigMargin::MarginEdit::stepBy(int steps)
{
    interpretText();
    setValue(std::clamp(value() + steps, 0, 9999));
}

CEditionConfigMargin::CEditionConfigMargin() : CEditionConfigChild(7002)
{
    Item first = Group("Première Page (1/10 mm)"), next = Group("Pages Suivantes (1/10 mm)");
    for (size_t i = 0; i < margins.size(); ++i)
        (i < 4 ? first : next).items.push_back(Row(sides[i].caption, &margins[i]));
    Build({}, Row(Group("Marges", Row(first, next)), Group("Orientation", &orientation), Group("Format", &format)));
    for (size_t i = 0; i < margins.size(); ++i)
        margins[i].setAccessibleName(margins[i].accessibleName() + (i < 4 ? ", première page" : ", pages suivantes"));
}

void CEditionConfigMargin::Load(const CEditionSettings& settings)
{
    for (size_t i = 0; i < margins.size(); ++i) margins[i].setValue(std::invoke(sides[i].get, settings));
    orientation.SetValue(settings.GetPageOrientation() != ReportDocument::Portrait);
    const int paper = settings.GetPageFormat();
    format.SetValue(int(papers.indexOf(papers.contains(paper) ? paper : int(ReportDocument::A4))));
}

void CEditionConfigMargin::Save(CEditionSettings& settings)
{
    for (size_t i = 0; i < margins.size(); ++i) {
        margins[i].interpretText();
        std::invoke(sides[i].set, settings, margins[i].value());
    }
    settings.SetPageOrientation(orientation.Value() ? ReportDocument::Landscape : ReportDocument::Portrait);
    settings.SetPageFormat(papers[format.Value()]);
}
