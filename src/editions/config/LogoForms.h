#pragma once
#include "editions/settings/EditionSettings.h"

/// The sets of logos of a settings file, which the user calls forms, while they are edited. Write stores only those
/// that were changed here.
class LogoForms {
public:
    struct Form {
        QString section, label; // "LOGO3", "Podium"
        CEditionSettings::LogoLines logos = {};
        bool isChanged = false;
        int GetCode() const;
        void Write(CEditionSettings& settings) const;
    };

    void Read(const CEditionSettings& settings);
    void Reload(const CEditionSettings& settings, const QString& section); // the logos of one, which another has stored
    void Write(CEditionSettings& settings) const;

    const std::vector<Form>& GetForms() const { return forms; }
    int Add(const QString& label); // its place
    void Remove(int form);
    void SetLogos(int form, const CEditionSettings::LogoLines& logos);
    static bool CanStore(const QString& item); // of a logo; false: it holds their separator, and the user was told

    int firstPage = -1, nextPages = -1; // the forms that print there; -1: none

private:
    int Find(const QString& section) const;
    QString SectionOf(int form) const { return form < 0 ? QString() : forms[size_t(form)].section; }

    std::vector<Form> forms;
    QStringList removed;
};
