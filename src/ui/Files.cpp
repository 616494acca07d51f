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

// Beside the computer and the user's folder. Qt keeps what was there, also a stick that is gone.
static void OfferSticks(QFileDialog& dialog)
{
    const auto isStick = [](const QString& path) {
        return path.startsWith("/media/") || path.startsWith("/run/media/");
    };
    QList<QUrl> places = dialog.sidebarUrls();
    places.removeIf([&](const QUrl& place) { return isStick(place.toLocalFile()); });
    for (const QStorageInfo& disk : QStorageInfo::mountedVolumes())
        if (isStick(disk.rootPath())) places << QUrl::fromLocalFile(disk.rootPath());
    dialog.setSidebarUrls(places);
}

namespace {

/// Whoever types a path passes folders and files on the way. Qt may still have one selected, and would take it.
class FileDialog : public QFileDialog {
public:
    using QFileDialog::QFileDialog;

protected:
    void accept() override
    {
        DropSelectionOnTheWay();
        QFileDialog::accept();
    }

    void DropSelectionOnTheWay()
    {
        const auto* name = findChild<QLineEdit*>("fileNameEdit"); // the desktop's own dialog has none
        if (name && name->text().contains('/')) findChild<QListView*>("listView")->clearSelection();
    }
};

}

static QStringList AskExisting(
    QWidget* owner, const QString& title, const QString& folder, const QString& filters, QFileDialog::FileMode mode)
{
    FileDialog dialog(owner, title, folder, NameFilters(filters).join(";;"));
    dialog.setFileMode(mode);
    OfferSticks(dialog);
    return dialog.exec() ? dialog.selectedFiles() : QStringList();
}

QString AskFile(QWidget* owner, const QString& title, const QString& folder, const QString& filters)
{
    return AskExisting(owner, title, folder, filters, QFileDialog::ExistingFile).value(0);
}

QStringList AskFiles(QWidget* owner, const QString& title, const QString& folder, const QString& filters)
{
    return AskExisting(owner, title, folder, filters, QFileDialog::ExistingFiles);
}

namespace {

class NewFileDialog : public FileDialog {
public:
    using FileDialog::FileDialog;

private:
    /// Qt takes the end of "Manche 27.12" or "St.Lary" for a suffix, and what was to be a spreadsheet would become a PDF.
    void accept() override
    {
        DropSelectionOnTheWay();
        const QFileInfo named(selectedFiles().value(0));
        const QString own = named.suffix();
        const auto offers = [&](const QString& filter) {
            return QDir::match(filter.section('(', 1).chopped(1), named.fileName());
        };
        const bool isSuffix = !own.isEmpty() && own[0].isLetter() && std::ranges::any_of(nameFilters(), offers);
        if (!own.isEmpty() && !isSuffix && !defaultSuffix().isEmpty() && !named.isDir())
            findChild<QLineEdit*>("fileNameEdit")->setText(named.filePath() + '.' + defaultSuffix());
        QFileDialog::accept();
    }
};

}

QString AskNewFile(QWidget* owner, const QString& title, const QString& proposed, const QString& filters)
{
    NewFileDialog dialog(owner, title, QFileInfo(proposed).path());
    dialog.setOption(QFileDialog::DontUseNativeDialog); // a desktop's own asks before the suffix is added
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    OfferSticks(dialog);
    dialog.setNameFilters(NameFilters(filters));
    const auto addSuffix = [&](const QString& filter) { // a typed name may do without
        dialog.setDefaultSuffix(QRegularExpression("\\(\\*\\.(\\w+)").match(filter).captured(1));
    };
    QObject::connect(&dialog, &QFileDialog::filterSelected, &dialog, addSuffix);
    addSuffix(dialog.selectedNameFilter());
    dialog.selectFile(QFileInfo(proposed).fileName());
    return dialog.exec() ? dialog.selectedFiles().value(0) : QString();
}

// With the program that the user chose, or the desktop's, when there is none or it is not on this computer. Whether that
// opens anything it says only by its end: at once, or when the user closes it.
static void OpenWith(
    const QString& chosen, const QString& target, QWidget* owner, const std::function<void()>& tellFailure)
{
    QString program = QStandardPaths::findExecutable(chosen);
    if (program.isEmpty()) program = desktopOpener;
    auto* shell = new QProcess(qApp); // it ends with this program, but what it has started does not
    shell->setStandardOutputFile(QProcess::nullDevice());
    shell->setStandardErrorFile(QProcess::nullDevice());
    shell->setChildProcessModifier([] { setsid(); });
    QObject::connect(shell, &QProcess::finished, shell, &QObject::deleteLater);
    QObject::connect(shell, &QProcess::finished, owner, [=, atOnce = QDeadlineTimer(30000)](int result) {
        if (result != 0 && !atOnce.hasExpired()) tellFailure();
    });
    shell->start("sh", {"-c", R"("$0" "$1" || exit 1)", program, target});
}

void ShellOpen(QWidget* owner, const QString& path)
{
    const QFileInfo file(path);
    const QString suffix = file.suffix().toLower(), whole = file.absoluteFilePath();
    const QString program = suffix == "htm" || suffix == "html" ? GetBrowserPath()
                            : suffix == "txt"                   ? GetEditorPath()
                                                                : "";
    OpenWith(program, whole, owner, [=] {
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
    else OpenWith(GetBrowserPath(), url.toEncoded(), owner, tellFailure);
    return !url.isEmpty();
}

QString GetBrowserPath() { return profile().Text("PC", "NAVIGATOR", desktopOpener); }
QString GetEditorPath() { return profile().Text("PC", "EDITOR", desktopOpener); }
