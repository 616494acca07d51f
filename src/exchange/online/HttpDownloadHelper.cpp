#include "exchange/online/HttpDownloadHelper.h"
#include "core/Text1252.h"
#include "exchange/online/Failures.h"
#include "exchange/online/W3Client.h"
#include <QBuffer>

bool HttpDownloadHelper::DownloadToText(const QString& url, QString& text)
{
    QBuffer body;
    if (!body.open(QIODevice::WriteOnly) || !DownloadToFile(url, body, 1 << 20)) return false;
    text += From1252(body.data());
    return true;
}

// Why the body is not all in the file; empty when it is.
static QString CopyBody(W3Client& client, QIODevice& file, qint64 most)
{
    for (QByteArray part; !(part = client.ReadBody()).isEmpty();) {
        if (file.write(part) != part.size()) return fileError;
        if ((most -= part.size()) < 0) return "La réponse du serveur est trop longue";
    }
    return client.GetFailure();
}

bool HttpDownloadHelper::DownloadToFile(const QString& url, QIODevice& file, qint64 most)
{
    W3Client client(patience);
    const bool isAnswered =
        client.OpenUrl(url, user, password, agent) && client.Request(client.GetPath(), W3Client::PlainGet, referrer);
    failure = isAnswered ? CopyBody(client, file, most) : client.GetFailure();
    return failure.isEmpty();
}
