#include "ui/Files.h"
#include "core/Folders.h"
#include "core/Profile.h"
#include "ui/Window.h"
#include <unistd.h>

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

// The desktop says only by the end of its opener whether it has a program: at once, or when the user closes that.
static void OpenByDesktop(QWidget* owner, const QString& target, const std::function<void()>& tellFailure)
{
    auto* opener = new QProcess(qApp);
    opener->setStandardOutputFile(QProcess::nullDevice());
    opener->setStandardErrorFile(QProcess::nullDevice());
    opener->setChildProcessModifier([] { setsid(); }); // the program may stay when this one is closed
    QObject::connect(opener, &QProcess::finished, opener, &QObject::deleteLater);
    QObject::connect(opener, &QProcess::finished, owner, [=, atOnce = QDeadlineTimer(30000)](int result) {
        if (result != 0 && !atOnce.hasExpired()) tellFailure();
    });
    opener->start("env", {desktopOpener, target}); // which also ends when there is no such opener
}

void ShellOpen(QWidget* owner, const QString& path)
{
    const QFileInfo file(path);
    const QString suffix = file.suffix().toLower();
    const QString whole = file.absoluteFilePath();
    const QString program = suffix == "htm" || suffix == "html" ? GetBrowserPath()
                            : suffix == "txt"                   ? GetEditorPath()
                                                                : "";
    if (OpenWith(program, whole)) return;
    OpenByDesktop(owner, whole, [=] {
        Tell(owner, "Impossible d'ouvrir ce fichier sur cet ordinateur :\n\n" + whole, "Erreur", Icon::Error);
    });
}

void OpenShipped(QWidget* owner, const QString& name)
{
    const QString path = FindFile(name);
    if (!path.isEmpty()) ShellOpen(owner, path);
    else Tell(owner, "Impossible d'ouvrir " + name + ".", "Erreur", Icon::Error);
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
    const auto tellFailure = [=] { Tell(owner, "Unable to open hyperlink:\n\n" + address, "ONDALIS", Icon::Warning); };
    if (url.isEmpty()) tellFailure();
    else if (!OpenWith(GetBrowserPath(), url.toEncoded())) OpenByDesktop(owner, url.toEncoded(), tellFailure);
    return !url.isEmpty();
}

QString GetBrowserPath() { return profile().Text("PC", "NAVIGATOR", desktopOpener); }
QString GetEditorPath() { return profile().Text("PC", "EDITOR", desktopOpener); }
