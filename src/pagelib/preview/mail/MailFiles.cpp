#include "pagelib/preview/mail/MailFiles.h"
#include "pagelib/base/ReplacementFile.h"
#include "pagelib/export/DocFormats.h"
#include "pagelib/preview/Texts.h"
#include <QFile>
#include <QStandardPaths>

namespace tyx {

namespace fs = std::filesystem;

namespace {

/// Made if need be, and rid of what earlier mails have left there long ago.
fs::path CacheFolder()
{
    const QString cache = QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation);
    const fs::path folder = fs::path(QFile::encodeName(cache).toStdString()) / "tyxp3250" / "mail";
    std::error_code error;
    fs::create_directories(folder, error);
    const auto longAgo = fs::file_time_type::clock::now() - std::chrono::weeks(1);
    for (const fs::directory_entry& entry : fs::directory_iterator(folder, error))
        if (entry.last_write_time(error) < longAgo && !error) fs::remove_all(entry, error);
    return folder;
}

QString LastComponent(std::string_view path) { return HostName(path.substr(path.find_last_of("/\\") + 1)); }

/// One that stays in its folder, and leaves room for an extension.
std::string AsFileName(QString name)
{
    name = OnOneLine(name.replace('/', '-').replace('\\', '-'), 250);
    return name.count('.') == name.size() ? "attachment" : name.toStdString();
}

QString OwnNameOf(const DocData& document)
{
    if (document.jobName.empty()) return HostText(document.title);
    QString name = LastComponent(document.jobName);
    if (name.endsWith(".tyx", Qt::CaseInsensitive)) name.chop(4);
    return name.section(" - ", 0, 0);
}

std::string WithExtension(const std::string& name, DocWriteKind kind)
{
    constexpr const char* extensions[] = {".tyx", ".pdf", ".html", ".xml", ".odt"};
    const char* extension = extensions[int(kind) - int(DocWriteKind::Native)];
    const bool hasIt = kind == DocWriteKind::Html
                           ? WriteKindOf(0, name) == kind
                           : QString::fromStdString(name).endsWith(extension, Qt::CaseInsensitive);
    return hasIt ? name : name + extension;
}

}

MailFiles::~MailFiles()
{
    std::error_code error;
    for (const std::string& folder : folders) fs::remove_all(folder, error);
}

TyxError MailFiles::Add(const MailSettings::Attachment& attachment)
{
    if (attachment.IsDocument()) return AddDocument(attachment);
    RfwFileStream file(attachment.path, RfwFileStream::Mode::Peek);
    if (!file.IsGood()) return TyxError::MailAttachmentMissing;
    // The tool follows links, and would then tell another name.
    const fs::path path = fs::canonical(attachment.path);
    const std::string name = AsFileName(LastComponent(attachment.name.empty() ? attachment.path : attachment.name));
    if (name != path.filename()) return AddCopy(file, CacheFolder(), name);
    paths.push_back(path);
    return TyxError::None;
}

TyxError MailFiles::AddDocument(const MailSettings::Attachment& attachment)
{
    const DocWriteKind kind = WriteKindOf(document.exportOptions.mailAttachmentType, attachment.name);
    const auto file = RfwFileStream::Temporary(); // without a name it has no folder for pictures, and holds them itself
    if (const TyxError error = WriteDocAs(document, kind, *file); error != TyxError::None) return error;

    std::string folder = attachment.path;
    if (!folder.empty()) folder.back() = '/';
    const QString name = attachment.name.empty() ? OwnNameOf(document) : LastComponent(attachment.name);
    return AddCopy(*file, folder.empty() ? CacheFolder() : fs::absolute(folder), WithExtension(AsFileName(name), kind));
}

TyxError MailFiles::AddCopy(RfwStream& source, const fs::path& parent, const std::string& name)
{
    std::string folder = parent / "TYXXXXXXX";
    if (!mkdtemp(folder.data())) return TyxError::CannotCreate;
    folders.push_back(folder);
    return SaveCopy(source, paths.emplace_back(folder + '/' + name));
}

}
