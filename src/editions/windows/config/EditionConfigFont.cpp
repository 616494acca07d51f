#include "editions/windows/config/EditionConfigFont.h"
#include "designer/dialogs/FontDialog.h"
#include "editions/settings/EditionSettings.h"

namespace {

using Settings = CEditionSettings;

constexpr struct {
    const char* caption;
    QString (Settings::*get)() const;
    void (Settings::*set)(const QString&);
} kinds[]{{"Titre", &Settings::GetContextHeader, &Settings::SetContextHeader},
    {"En-tête", &Settings::GetContextFirstHeader, &Settings::SetContextFirstHeader},
    {"Rupture", &Settings::GetContextRupture, &Settings::SetContextRupture},
    {"Ligne ", &Settings::GetContextEveryRow, &Settings::SetContextEveryRow},
    {"Pied de Page", &Settings::GetContextTrailer, &Settings::SetContextTrailer}};

constexpr const char* borderWord = " BORDER";

}

CEditionConfigFont::CEditionConfigFont() : CEditionConfigChild(7007)
{
    Item rows = Column();
    for (size_t i = 0; i < lines.size(); ++i) {
        auto& [style, choose, border] = lines[i];
        choose.setText("...");
        choose.setAccessibleName(QString("Police ") + kinds[i].caption);
        border.setAccessibleName(QString("Quadrillage ") + kinds[i].caption);
        rows.items.push_back(Row(kinds[i].caption, &style, &choose, &border));
    }
    Build({}, rows);
    for (Line& line : lines) Connect(line);
}

void CEditionConfigFont::Connect(Line& line)
{
    AddAnchor(Wide, &line.style);
    AddAnchor(Right, &line.choose, &line.border);
    connect(&line.choose, &QToolButton::clicked, this, [this, &line] {
        if (QString text = line.style.text(); ParseFontSpec(text, false, this)) line.style.setText(text);
    });
    connect(&line.style, &QLineEdit::textChanged, this, [&line](const QString& text) {
        line.border.setChecked(text.contains(borderWord));
    });
    connect(&line.border, &QCheckBox::clicked, this, [&line](bool on) {
        line.style.setText(line.style.text().remove(borderWord) + (on ? borderWord : ""));
    });
}

void CEditionConfigFont::Load(const CEditionSettings& settings)
{
    for (size_t i = 0; i < lines.size(); ++i) lines[i].style.setText(std::invoke(kinds[i].get, settings));
}

void CEditionConfigFont::Save(CEditionSettings& settings)
{
    for (size_t i = 0; i < lines.size(); ++i) std::invoke(kinds[i].set, settings, lines[i].style.text());
}
