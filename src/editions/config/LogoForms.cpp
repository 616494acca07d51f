#include "editions/config/LogoForms.h"
#include "core/Notify.h"
#include "core/Number.h"

int LogoForms::Form::GetCode() const { return LeadingInt(section.mid(4)); }

void LogoForms::Form::Write(CEditionSettings& settings) const
{
    settings.SetString(section, "Name", label);
    settings.SetLogoLines(section, logos);
}

int LogoForms::Find(const QString& section) const
{
    const auto found = std::ranges::find(forms, section.trimmed().toUpper(), &Form::section);
    return found == forms.end() ? -1 : int(found - forms.begin());
}

void LogoForms::Read(const CEditionSettings& settings)
{
    *this = {};
    for (const QString& section : settings.GetLogoSections()) {
        const QString label = settings.GetString(section, "Name"); // an empty one could not be chosen
        forms.push_back({section, label.isEmpty() ? "???" : label, settings.GetLogoLines(section)});
    }
    firstPage = Find(settings.GetPageLogos(1));
    nextPages = Find(settings.GetPageLogos(2));
}

void LogoForms::Reload(const CEditionSettings& settings, const QString& section)
{
    if (const int form = Find(section); form >= 0) forms[size_t(form)].logos = settings.GetLogoLines(section);
}

void LogoForms::Write(CEditionSettings& settings) const
{
    for (const QString& section : removed)
        while (settings.HasSection(section)) settings.DeleteSection(section);
    for (const Form& form : forms)
        if (form.isChanged) form.Write(settings);
    settings.SetPageLogos(1, SectionOf(firstPage));
    settings.SetPageLogos(2, SectionOf(nextPages));
}

int LogoForms::Add(const QString& label)
{
    qint64 highest = 0;
    for (const Form& form : forms) highest = std::max<qint64>(highest, form.GetCode());
    forms.push_back({"LOGO" + QString::number(highest + 1), label, {}, true});
    return int(forms.size()) - 1;
}

void LogoForms::Remove(int form)
{
    removed << SectionOf(form);
    forms.erase(forms.begin() + form);
    for (int* active : {&firstPage, &nextPages}) *active = *active == form ? -1 : *active - (*active > form);
}

void LogoForms::SetLogos(int form, const CEditionSettings::LogoLines& logos)
{
    Form& edited = forms[size_t(form)];
    edited.logos = logos;
    edited.isChanged = true;
}

bool LogoForms::CanStore(const QString& item)
{
    if (!item.contains('|')) return true;
    Notify("Le caractère | est interdit dans le fichier et le style d'un logo :\n" + item, "Erreur", Icon::Error);
    return false;
}
