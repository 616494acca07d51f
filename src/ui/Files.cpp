#include "ui/Files.h"
#include "core/Folders.h"
#include "core/Profile.h"
#include "ui/Window.h"

static const char* const desktopOpener = "xdg-open"; // starts whichever program the desktop has for a file

// "Texte (*.txt)|*.txt||" becomes "Texte (*.txt)"; "*.*" would hide names without a dot.
static QStringList NameFilters(const QString& filters)
{
    QStringList names;
    const QStringList parts = filters.split('|', Qt::SkipEmptyParts);
    for (qsizetype i = 0; i + 1 < parts.size(); i += 2) {
        const QString patterns = QString(parts[i + 1]).replace("*.*", "*").replace(';', ' ');
        names << parts[i].section('(', 0, 0).trimmed() + " (" + patterns + ')';
    }
    return names;
}

QString AskFile(QWidget* owner, const QString& title, const QString& folder, const QString& filters)
{
    return QFileDialog::getOpenFileName(owner, title, folder, NameFilters(filters).join(";;"));
}

QStringList AskFiles(QWidget* owner, const QString& title, const QString& folder, const QString& filters)
{
    return QFileDialog::getOpenFileNames(owner, title, folder, NameFilters(filters).join(";;"));
}

QString AskNewFile(QWidget* owner, const QString& title, const QString& proposed, const QString& filters)
{
    QFileDialog dialog(owner, title, QFileInfo(proposed).path());
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setNameFilters(NameFilters(filters));
    const auto addSuffix = [&](const QString& filter) { // a typed name may do without
        dialog.setDefaultSuffix(QRegularExpression("\\(\\*\\.(\\w+)").match(filter).captured(1));
    };
    QObject::connect(&dialog, &QFileDialog::filterSelected, &dialog, addSuffix);
    addSuffix(dialog.selectedNameFilter());
    dialog.selectFile(QFileInfo(proposed).fileName());
    return dialog.exec() ? dialog.selectedFiles().value(0) : QString();
}

// False: the user chose none, or it is not on this computer. It is the desktop's turn then.
static bool OpenWith(const QString& program, const QString& target)
{
    return !program.isEmpty() && program != desktopOpener && QProcess::startDetached(program, {target});
}

bool ShellOpen(const QString& path)
{
    const QFileInfo file(path);
    const QString suffix = file.suffix().toLower();
    const QString program = suffix == "htm" || suffix == "html" ? GetBrowserPath()
                            : suffix == "txt"                   ? GetEditorPath()
                                                                : "";
    return OpenWith(program, file.absoluteFilePath()) || QDesktopServices::openUrl(QUrl::fromLocalFile(path));
}

void OpenShipped(QWidget* owner, const QString& name)
{
    const QString path = FindFile(name);
    if (path.isEmpty() || !ShellOpen(path)) Tell(owner, "Impossible d'ouvrir " + name + ".", "Erreur", Icon::Error);
}

static QUrl WebAddress(const QString& text)
{
    const QString trimmed = text.trimmed();
    const QUrl url(trimmed.startsWith("www.") ? "https://" + trimmed : trimmed);
    return !url.host().isEmpty() && (url.scheme() == "http" || url.scheme() == "https") ? url : QUrl();
}

bool IsWebAddress(const QString& text) { return !WebAddress(text).isEmpty(); }

bool OpenWebPage(QWidget* owner, const QString& address)
{
    const QUrl url = WebAddress(address);
    if (!url.isEmpty() && (OpenWith(GetBrowserPath(), url.toEncoded()) || QDesktopServices::openUrl(url))) return true;
    Tell(owner, "Unable to open hyperlink:\n\n" + address, "ONDALIS", Icon::Warning);
    return false;
}

QString GetBrowserPath() { return profile().Text("PC", "NAVIGATOR", desktopOpener); }
QString GetEditorPath() { return profile().Text("PC", "EDITOR", desktopOpener); }
