#include "pagelib/preview/mail/MailSettings.h"
#include "pagelib/base/Ascii.h"
#include "pagelib/core/DocData.h"
#include "pagelib/preview/Texts.h"
#include <QStringList>

namespace tyx {

MailSettings& MailSettings::Of(DocData& document)
{
    if (!document.mailSettings) document.mailSettings = std::make_shared<MailSettings>();
    return *document.mailSettings;
}

// The top bit of a type asks for an address book, which only the mail program has.
void MailSettings::AddReceiver(std::string address, int type)
{
    constexpr std::string_view scheme = "SMTP:"; // of the form "[SMTP:name@host]"
    if (address.starts_with('[')) address = address.substr(1, address.size() - 2);
    if (EqualIgnoringCase(std::string_view(address).substr(0, scheme.size()), scheme)) address.erase(0, scheme.size());
    std::erase_if(address, [](char character) { return character == '\r' || character == '\n'; });
    const int kind = type & INT32_MAX;
    if (!address.empty())
        receivers.push_back(
            {address, kind == Receiver::Cc || kind == Receiver::Bcc ? Receiver::Kind(kind) : Receiver::To});
}

void MailSettings::Add(Attachment attachment)
{
    if (!attachment.IsDocument() || std::ranges::none_of(attachments, &Attachment::IsDocument))
        attachments.push_back(std::move(attachment));
}

std::string MailSettings::GetAddress() const
{
    const auto encoded = [](const QString& words) { return words.toUtf8().toPercentEncoding("@"); };
    const auto withLineEnds = [](std::string_view bytes, const char* end) {
        return HostText(bytes).replace("\r\n", "\n").replace('\r', '\n').replace('\n', end);
    };
    const auto listOf = [&](Receiver::Kind kind) {
        QByteArrayList addresses;
        for (const Receiver& receiver : receivers)
            if (receiver.kind == kind) addresses << encoded(HostText(receiver.address));
        return addresses.join(',');
    };
    const std::pair<const char*, QByteArray> fields[] = {{"cc=", listOf(Receiver::Cc)},
        {"bcc=", listOf(Receiver::Bcc)},
        {"subject=", encoded(withLineEnds(subject, " "))},
        {"body=", encoded(withLineEnds(text, "\r\n"))}};
    QByteArrayList given;
    for (const auto& [key, value] : fields)
        if (!value.isEmpty()) given << key + value;
    return ("mailto:" + listOf(Receiver::To) + '?' + given.join('&')).toStdString();
}

}
