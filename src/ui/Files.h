#pragma once
#include <QString>
class QWidget;

/// Files and addresses that the user chooses or opens, through the desktop's own dialogs and programs.

// The path, or an empty text. Filters are written "Texte (*.txt)|*.txt|Tous les Fichiers (*.*)|*.*||".
QString AskFile(QWidget* owner, const QString& title, const QString& folder, const QString& filters);
QStringList AskFiles(QWidget* owner, const QString& title, const QString& folder, const QString& filters);
QString AskNewFile(QWidget* owner, const QString& title, const QString& proposed, const QString& filters);

// These tell the user when nothing opens it, which may take a moment.
void ShellOpen(QWidget* owner, const QString& path);      // a file or folder, with the program that suits it
void OpenShipped(QWidget* owner, const QString& name);    // a page for the user
bool OpenWebPage(QWidget* owner, const QString& address); // false: it is none

bool IsWebAddress(const QString& text); // "https://...", "http://..." or "www...."

// The programs for web pages and for texts, by the settings of this computer
QString GetBrowserPath();
QString GetEditorPath();
