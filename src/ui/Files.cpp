#include "ui/Files.h"
#include "core/Profile.h"
#include "ui/Window.h"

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

QString AskFolder(QWidget* owner, const QString& title, const QString& folder)
{
    return QFileDialog::getExistingDirectory(owner, title, folder);
}

bool ShellOpen(const QString& path) { return QDesktopServices::openUrl(QUrl::fromLocalFile(path)); }

static QUrl WebAddress(const QString& text)
{
    const QString trimmed = text.trimmed();
    const QUrl url(trimmed.startsWith("www.") ? "https://" + trimmed : trimmed);
    return !url.host().isEmpty() && (url.scheme() == "http" || url.scheme() == "https") ? url : QUrl();
}

bool IsWebAddress(const QString& text) { return !WebAddress(text).isEmpty(); }

bool OpenWebPage(QWidget* owner, const QString& address)
{
    if (IsWebAddress(address) && QDesktopServices::openUrl(WebAddress(address))) return true;
    Tell(owner, "Unable to open hyperlink:\n\n" + address, "ONDALIS", Icon::Warning);
    return false;
}

QString GetBrowserPath() { return profile().Text("PC", "NAVIGATOR", desktopOpener); }
