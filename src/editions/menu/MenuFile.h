#pragma once
#include "editions/config/SettingsFile.h"
#include <list>

class CBase;

/// An entry of a menu of reports, or, without a parameter, a folder of them.
struct EditionItem {
    QString label;
    QString parameter; // a key of the menu's file, or the path of a personal copy
    std::list<EditionItem> items = {};
    QString icon = {}; // a picture file in place of the usual one
};
using EditionItems = std::list<EditionItem>;

/// The scripted reports of one activity: those of its file, Edition/SLALOM.INI, and the user's copies of them, which lie
/// in Edition/Perso/SLALOM. A key whose name, behind that of its section, makes another section is a sub-menu:
///
///     [MENU::]
///     RES=Résultats
///     [MENU::RES]
///     SLALOM_RESULTAT=Par catégorie
///     [SLALOM_RESULTAT]
///     ...
class MenuFile {
public:
    explicit MenuFile(const CBase& competition); // which outlives it
    const QString name;                          // "SLALOM"

    EditionItems GetItems() const { return LoadMenuSection(root); }
    EditionItems GetPersonalItems() const { return LoadPersonalFolder(root, FolderOf(root)); }

    // ---- One entry, by its parameter

    static bool IsPersonal(const QString& parameter);
    static QString GetKey(const QString& parameter) { return IsPersonal(parameter) ? "EDITION" : parameter; }
    QString GetFile(const QString& parameter) const; // that defines it, in the sections of its key
    SettingsFile GetSettings(const QString& parameter) const;
    QString ReadLabel(const QString& parameter) const; // as it is stored now; empty: nowhere
    bool IsEditable(const QString& parameter) const;

    // Both tell the user of a failure
    QString MakeCopy(const QString& parameter, const QString& label) const; // its parameter; empty: there is none
    static bool Delete(const QString& parameter);                           // the menu's file is never changed

private:
    static constexpr const char* root = "MENU::";
    EditionItems LoadMenuSection(const QString& section) const;
    EditionItems LoadPersonalFolder(const QString& section, const QString& folder) const;
    QString FindSection(const QString& key, const QString& section = root) const;
    QString FolderOf(const QString& section) const;

    const CBase& competition;
    const CIniDocument file;
};
