#include "editions/menu/MenuFile.h"
#include "core/Folders.h"
#include "core/Notify.h"
#include "core/Number.h"
#include "core/Profile.h"
#include "core/Text.h"
#include "data/Base.h"
#include "editions/settings/LayoutFile.h"
#include <QDir>

static QString MenuName(const QString& activity)
{
    static const QHash<QString, QString> names{
        {"DES", "DESCENTE"}, {"MER", "MERATHON"}, {"MAR", "MARATHON"}, {"FRE", "FREESTYLE"}};
    return names.value(activity, "SLALOM");
}

MenuFile::MenuFile(const CBase& competition)
    : name(MenuName(competition.GetCodeActivite())),
      competition(competition),
      file(FindFile("Edition/" + name + ".INI"))
{}

// ---- The tree

EditionItems MenuFile::LoadMenuSection(const QString& section) const
{
    EditionItems items;
    for (const QString& key : file.GetKeys(section)) {
        const QString label = file.GetString(section, key);
        if (file.HasSection(section + key)) items.push_back({label, {}, LoadMenuSection(section + key)});
        else items.push_back({label, key});
    }
    return items;
}

// The section that lists an entry; empty when none does.
QString MenuFile::FindSection(const QString& key, const QString& section) const
{
    if (file.HasKey(section, key) && !file.HasSection(section + key)) return section;
    for (const QString& inner : file.GetKeys(section))
        if (file.HasSection(section + inner))
            if (const QString found = FindSection(key, section + inner); !found.isEmpty()) return found;
    return {};
}

// "MENU::RES::FINALE" gives ".../SLALOM/RES/FINALE", or that folder in the letter case which it has already.
QString MenuFile::FolderOf(const QString& section) const
{
    QString path = QDir::cleanPath(GetUserReportFolder());
    for (const QString& part : QStringList(name) + section.split("::").mid(1)) {
        const QString folder = MakeValidFileName(part).remove('.').trimmed();
        if (folder.isEmpty()) continue;
        path += '/' + folder;
        if (const QString found = FindFile(path); !found.isEmpty()) path = found;
    }
    return path;
}

// The sub-menus of the section that hold copies, then what lies in its folder. One that the user made has no section.
EditionItems MenuFile::LoadPersonalFolder(const QString& section, const QString& folder) const
{
    EditionItems items;
    for (const QString& key : file.GetKeys(section))
        if (const QString inner = section + key; file.HasSection(inner) && FolderOf(inner) != folder)
            if (auto copies = LoadPersonalFolder(inner, FolderOf(inner)); !copies.empty())
                items.push_back({file.GetString(section, key), {}, std::move(copies)});

    const QStringList subMenus = file.GetSections().filter(root);
    const auto isSubMenu = [&](const QString& path) {
        return std::ranges::any_of(subMenus, [&](const QString& other) { return FolderOf(other) == path; });
    };
    for (const QFileInfo& entry : QDir(folder).entryInfoList(QDir::Dirs | QDir::Files | QDir::NoDotAndDotDot)) {
        const QString path = entry.filePath();
        if (entry.isFile() && IsPersonal(path)) items.push_back({ReadLabel(path), path});
        if (entry.isDir() && !entry.isSymLink() && !isSubMenu(path))
            items.push_back({entry.fileName(), {}, LoadPersonalFolder({}, path)});
    }
    return items;
}

// ---- One entry

bool MenuFile::IsPersonal(const QString& parameter)
{
    return parameter.endsWith(".txt", Qt::CaseInsensitive) &&
           QDir::cleanPath(parameter).startsWith(GetUserReportFolder()) && !parameter.contains("/../");
}

QString MenuFile::GetFile(const QString& parameter) const
{
    return IsPersonal(parameter) ? parameter : file.GetFileName();
}

SettingsFile MenuFile::GetSettings(const QString& parameter) const
{
    return {IsPersonal(parameter) ? parameter : EditionFileName(competition), GetKey(parameter)};
}

QString MenuFile::ReadLabel(const QString& parameter) const
{
    if (IsPersonal(parameter))
        return CIniDocument(parameter).GetString("MENU", "Titre", QFileInfo(parameter).completeBaseName());
    const QString backup = profile().Number("EDITION", "BACKUP", 1) ? FindFile(file.GetFileName() + ".BAK") : QString();
    const QString section = FindSection(parameter), label = file.GetString(section, parameter);
    return backup.isEmpty() ? label : CIniDocument(backup).GetString(section, parameter, label);
}

bool MenuFile::IsEditable(const QString& parameter) const
{
    if (IsPersonal(parameter)) return true;
    return !parameter.contains("_ARV_") && parameter.indexOf("RESULTAT_PENA") <= 0 && file.HasSection(parameter);
}

static QString NextFileIn(const QDir& folder)
{
    qint64 number = 0;
    for (const QString& taken : folder.entryList({"Edition*.txt"}))
        number = std::max<qint64>(number, LeadingInt(taken.mid(7)));
    QString path;
    do path = folder.filePath(QString("Edition%1.txt").arg(++number));
    while (QFileInfo::exists(path));
    return path;
}

QString MenuFile::MakeCopy(const QString& parameter, const QString& label) const
{
    const QDir folder(IsPersonal(parameter) ? QFileInfo(parameter).path() : FolderOf(FindSection(parameter)));
    folder.mkpath(folder.path());
    const QString path = NextFileIn(folder);
    const bool isWritten = SettingsFile{path, {}}.Change([&](CEditionSettings& copy) {
        const CIniDocument source(GetFile(parameter));
        copy.SetString("MENU", "Titre", label + " (Perso)");
        for (const char* part : {"", "::LAST", "::LABEL"})
            copy.CopySection(GetKey(path) + part, source, GetKey(parameter) + part);
        copy.CopyFrom(*GetSettings(parameter).Read());
    });
    return isWritten ? path : QString();
}

bool MenuFile::Delete(const QString& parameter)
{
    if (!IsPersonal(parameter) || QFile::remove(parameter) || !QFileInfo::exists(parameter)) return true;
    Notify("Impossible de supprimer " + parameter, "Erreur", Icon::Error);
    return false;
}
