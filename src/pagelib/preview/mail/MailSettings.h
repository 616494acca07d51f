#pragma once
#include <string>
#include <vector>

namespace tyx {

class DocData;

/// What the host has set for the mail of a document. Texts are Windows-1252.
struct MailSettings {
    struct Receiver {
        enum Kind { To = 1, Cc, Bcc };
        std::string address;
        Kind kind;
    };
    struct Attachment {
        std::string path, name;

        /// The path is then empty, or names the folder in which the document is to wait.
        bool IsDocument() const { return path.empty() || path.ends_with('/') || path.ends_with('\\'); }
    };

    static MailSettings& Of(DocData& document);

    void AddReceiver(std::string address, int type);
    void Add(Attachment attachment); // the document itself only once

    std::string GetAddress() const; // "mailto:", with all but the attachments

    std::string subject, text;
    std::vector<Receiver> receivers;
    std::vector<Attachment> attachments{Attachment()};
};

}
