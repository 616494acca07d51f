#pragma once
#include "pagelib/core/DocData.h"
#include "pagelib/preview/mail/MailSettings.h"
#include <filesystem>

namespace tyx {

/// The files of one mail. A mail program reads them when it likes, and calls each by its own name: so the document,
/// and a file that is to go under another name, wait in private folders. Those of the user's cache last a week.
class MailFiles {
public:
    explicit MailFiles(DocData& document) : document(document) {}
    MailFiles(const MailFiles&) = delete;
    ~MailFiles(); // takes back what was made, unless it is kept

    TyxError Add(const MailSettings::Attachment& attachment);
    const std::vector<std::string>& GetPaths() const { return paths; } // whole ones
    void Keep() { folders.clear(); }

private:
    TyxError AddDocument(const MailSettings::Attachment& attachment);
    TyxError AddCopy(RfwStream& source, const std::filesystem::path& parent, const std::string& name);

    DocData& document;
    std::vector<std::string> paths, folders;
};

}
