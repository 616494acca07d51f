#include "pagelib/preview/windows/FileDialogs.h"
#include "pagelib/export/DocFormats.h"
#include "pagelib/preview/Dialogs.h"
#include "pagelib/preview/Texts.h"
#include <QFileDialog>
#include <QLineEdit>

namespace tyx {

namespace {

constexpr auto native = "TYX Document (*.tyx)", xml = "XML Document (*.xml)";

QString ExtensionOf(const QString& filter) { return filter.section('.', -1).chopped(1); }

class FileDialog : public QFileDialog {
public:
    using QFileDialog::QFileDialog;

private:
    /// Qt takes the end of "Heat 27.12" for an extension, and what was to be a PDF would become a native file.
    void accept() override
    {
        const QFileInfo named(selectedFiles().value(0));
        const auto isNative = [](const QString& name) {
            return WriteKindOf(0, name.toStdString()) == DocWriteKind::Native;
        };
        const QString own = named.suffix().toLower();
        const bool hasFormat = !isNative(named.fileName()) || own == ExtensionOf(native);
        const bool isHosts = isNative('.' + defaultSuffix()) && !own.isEmpty() && own[0].isLetter(); // any other
        if (acceptMode() == AcceptSave && !hasFormat && !isHosts && !named.isDir())
            findChild<QLineEdit*>("fileNameEdit")->setText(named.filePath() + '.' + defaultSuffix());
        QFileDialog::accept();
    }
};

std::optional<std::string> Ask(
    const DocData& document, TextId title, const QStringList& filters, const std::string& initialName)
{
    const bool saves = title == TextId::Save;
    const Modal<FileDialog> dialog(OwnerOfDialogs(document), GuiText(document, title));
    dialog->setOption(QFileDialog::DontUseNativeDialog); // a desktop's own asks before the extension is added
    dialog->setAcceptMode(saves ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    dialog->setFileMode(saves ? QFileDialog::AnyFile : QFileDialog::ExistingFile);
    dialog->setNameFilters(filters);

    const QFileInfo initial(QFile::decodeName(initialName.c_str()));
    for (const QString& filter : filters)
        if (ExtensionOf(filter) == initial.suffix().toLower()) dialog->selectNameFilter(filter);
    if (!initialName.empty()) dialog->selectFile(initial.absoluteFilePath());
    const auto takeExtension = [shown = dialog.Get()](
                                   const QString& filter) { shown->setDefaultSuffix(ExtensionOf(filter)); };
    takeExtension(dialog->selectedNameFilter());
    QObject::connect(dialog.Get(), &QFileDialog::filterSelected, takeExtension);

    if (dialog->exec() != QDialog::Accepted) return std::nullopt;
    return QFile::encodeName(dialog->selectedFiles().value(0)).toStdString();
}

}

std::optional<std::string> ShowOpenFileDialog(const DocData& document, const std::string& initialName)
{
    return Ask(document, TextId::Open, {native, xml}, initialName);
}

std::optional<std::string> ShowSaveFileDialog(const DocData& document, const std::string& initialName)
{
    const QStringList filters = {
        native, "PDF Document (*.pdf)", "HTML Document (*.html)", xml, "OpenDocument Text (*.odt)"};
    return Ask(document, TextId::Save, filters, initialName);
}

}
