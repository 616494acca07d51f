#pragma once
#include "exchange/online/Wait.h"
#include <memory>
#include <optional>
#include <QNetworkAccessManager>
#include <QNetworkReply>

/// "https://user:password@host:8443/path?query", of which only the host is needed.
struct W3Address {
    QString scheme, host; // "http", "https" or "ftp"
    int port = 0;         // 0: that of the scheme
    QString user{}, password{}, path = "/";
};
std::optional<W3Address> ParseUrl(const QString& url);

/// Asks a web server, through the system's proxy. Certificates are checked, and no redirection leads from HTTPS to
/// HTTP. Every call waits for its answer: see Wait.
///
///     W3Client client;
///     if (!client.OpenUrl("example.org/form", {}, {}, "ONDALIS")) return false;
///     client.AddVariable("name", "Eaux & rivières");
///     if (!client.Request(client.GetPath(), W3Client::FormPost)) return false;
///     for (QByteArray part; !(part = client.ReadBody()).isEmpty();) body += part;
///     return client.GetFailure().isEmpty();
class W3Client {
public:
    explicit W3Client(Patience patience = usualPatience);

    // Both forget the variables and cookies, and refuse FTP. A user or password given here goes before that of the URL.
    bool OpenUrl(const QString& url, const QString& user, const QString& password, const QString& agent);
    bool Connect(const W3Address& address, const QString& agent);
    void CloseHandles();

    void AddVariable(const QString& name, const QString& value, bool isFile = false); // a file's path, for a multipart
    void AddCookie(const QString& name, const QString& value);

    enum Kind { PlainGet, FormPost, MultipartPost };
    bool Request(const QString& path, Kind kind, const QString& referrer = {}); // true when the server agreed
    QByteArray QueryHeaders() const; // of its answer, each line ended by CR LF
    QByteArray ReadBody();           // the next part; empty at the end, and after a failure

    const QString& GetPath() const { return server.path; } // of the URL, or of the last request that succeeded
    const QString& GetFailure() const { return failure; }  // for the user; empty while all is well

private:
    bool Get(const QNetworkRequest& request);
    bool Post(QNetworkRequest request);
    bool PostMultipart(QNetworkRequest request);
    QNetworkRequest RequestFor(const QString& path, const QString& referrer);
    bool AwaitAnswer(QNetworkReply* started);
    bool AwaitBytes();
    bool Fail(const QString& reason);

    struct Variable {
        QString name, value;
        bool isFile;
    };
    W3Address server;
    QString userAgent, failure;
    QList<Variable> variables;
    QList<std::pair<QString, QString>> cookies;
    bool mayIdentify = false; // once a request: a wrong password is not tried for ever
    qint64 bodyRead = 0;
    Wait wait;
    QNetworkAccessManager network;
    std::unique_ptr<QNetworkReply> reply;
};
