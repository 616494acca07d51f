#pragma once
#include <QStringList>

/// Where files live. Folders end with a slash.

QString ProgramFolder();                     // the executable and the shipped files; may be read-only
QString HomeFolder();                        // the user's own: settings, database, own reports and logos
QString TemporaryFolder();                   // Tmp in it; made when missing
QString BackupFolder();                      // of the impulses: the one that the user has chosen, else Tmp
QString GetUserReportFolder();               // the user's report templates; made when missing
QString ExchangeFolder(const QString& name); // "IMPORT" or "EXPORT", under the user's ~/ONDALIS; made when missing

/// The file that a stored name such as ".\Logo\a.bmp" or "Tableau\x.INI" means: in the home folder, else in the
/// program folder, with either slash and in any letter case. Empty when there is none.
QString FindFile(const QString& name);

/// The files that such a pattern means, as ".\Script\*.lua", by their names: those of the home folder, and those of the
/// program folder that are not among them.
QStringList ListFiles(const QString& pattern);

/// The form in which a path is stored, so that an installation can be moved: ".\Logo\a.bmp" for what lies in the
/// home or program folder, else the path itself.
QString StoredName(const QString& path);

/// A picture that the user chose, as it is stored. One that lies elsewhere, perhaps on a stick, is copied into the folder
/// logos of the home folder, where it will still be on race day.
QString KeepPicture(const QString& path);

/// Writes a whole file in place of the old one, which stays when that fails. A private one is for its owner only.
bool SaveFile(const QString& path, const QByteArray& bytes, bool isPrivate = false);
bool SyncToDisk(const QString& path); // a file, or the names in a folder

/// Deletes a folder with all that it holds. What a link in it leads to stays.
bool DeleteFolderTree(const QString& path);

/// What a script says about itself: the rest of its first line that begins with "--".
QString ReadCommentFromFile(const QString& path);
