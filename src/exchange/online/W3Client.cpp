#include "exchange/online/W3Client.h"
#include "exchange/online/Failures.h"
#include <QAuthenticator>
#include <QFile>
#include <QNetworkCookie>
#include <QNetworkCookieJar>
#include <QRegularExpression>

static constexpr const char* badAddress = "Adresse incorrecte";

// ---- Addresses

static int UsualPort(const QString& scheme) { return scheme == "https" ? 443 : scheme == "ftp" ? 21 : 80; }

std::optional<W3Address> ParseUrl(const QString& url)
{
    static const QRegularExpression form("^(?:(?<scheme>https?|ftp)://)?(?:(?<user>[^:/]*)(?::(?<password>[^/]*))?@)?"
                                         "(?<host>[^:/@]+)(?::(?<port>\\d{1,5}))?(?<path>/.*)?$",
        QRegularExpression::CaseInsensitiveOption);
    const QRegularExpressionMatch parts = form.match(url);
    if (!parts.hasMatch() || parts.captured("port").toInt() > 65535) return {};
    const QString scheme = parts.hasCaptured("scheme") ? parts.captured("scheme").toLower() : "http";
    return W3Address{scheme,
        parts.captured("host"),
        parts.hasCaptured("port") ? parts.captured("port").toInt() : UsualPort(scheme),
        parts.captured("user"),
        parts.captured("password"),
        parts.hasCaptured("path") ? parts.captured("path") : "/"};
}

static QUrl RootOf(const W3Address& server)
{
    QUrl url;
    url.setScheme(server.scheme);
    url.setHost(server.host);
    if (server.port && server.port != UsualPort(server.scheme)) url.setPort(server.port);
    return url;
}

// ---- The connection

W3Client::W3Client(Patience patience) : wait(patience)
{
    network.setRedirectPolicy(QNetworkRequest::NoLessSafeRedirectPolicy);
    const auto identify = [this](const QNetworkReply* asking, QAuthenticator* identity) {
        // Whoever a redirection leads to does not get the password.
        if (asking->url().host() != RootOf(server).host() || !std::exchange(mayIdentify, false)) return;
        identity->setUser(server.user);
        identity->setPassword(server.password);
    };
    QObject::connect(&network, &QNetworkAccessManager::authenticationRequired, &network, identify);
}

bool W3Client::OpenUrl(const QString& url, const QString& user, const QString& password, const QString& agent)
{
    W3Address address = ParseUrl(url).value_or(W3Address());
    if (!user.isEmpty()) address.user = user;
    if (!password.isEmpty()) address.password = password;
    return Connect(address, agent);
}

bool W3Client::Connect(const W3Address& address, const QString& agent)
{
    CloseHandles();
    if ((address.scheme != "http" && address.scheme != "https") || RootOf(address).host().isEmpty())
        return Fail(badAddress);
    server = address;
    userAgent = agent;
    return true;
}

void W3Client::CloseHandles()
{
    reply.reset();
    server = {};
    failure.clear();
    variables.clear();
    cookies.clear();
}

bool W3Client::Fail(const QString& reason)
{
    reply.reset();
    failure = reason;
    return false;
}

// ---- Requests

void W3Client::AddVariable(const QString& name, const QString& value, bool isFile)
{
    variables.push_back({name, value, isFile});
}

void W3Client::AddCookie(const QString& name, const QString& value) { cookies.emplace_back(name, value); }

bool W3Client::Request(const QString& path, Kind kind, const QString& referrer)
{
    if (server.host.isEmpty() || !path.startsWith('/')) return Fail(badAddress);
    reply.reset();
    failure.clear();
    mayIdentify = !server.user.isEmpty();
    const QNetworkRequest request = RequestFor(path, referrer);
    if (!(kind == PlainGet ? Get(request) : kind == FormPost ? Post(request) : PostMultipart(request))) return false;
    server.path = path;
    return true;
}

QNetworkRequest W3Client::RequestFor(const QString& path, const QString& referrer)
{
    QNetworkRequest request(QUrl(RootOf(server).toString() + path));
    request.setAttribute(QNetworkRequest::Http2AllowedAttribute, false);
    request.setMaximumRedirectsAllowed(10);
    request.setRawHeader("User-Agent", userAgent.toUtf8());
    request.setRawHeader("Accept", "*/*");
    request.setRawHeader("Accept-Encoding", "identity"); // so that the body is what its length announces
    if (!referrer.isEmpty()) request.setRawHeader("Referer", QUrl(referrer).toEncoded());
    for (const auto& [name, value] : cookies)
        network.cookieJar()->setCookiesFromUrl(
            {QNetworkCookie(QUrl::toPercentEncoding(name), QUrl::toPercentEncoding(value))}, request.url());
    return request;
}

bool W3Client::Get(const QNetworkRequest& request) { return AwaitAnswer(network.get(request)); }

bool W3Client::Post(QNetworkRequest request)
{
    QByteArrayList pairs;
    for (const Variable& variable : variables)
        pairs << QUrl::toPercentEncoding(variable.name) + '=' + QUrl::toPercentEncoding(variable.value);
    request.setRawHeader("Content-Type", "application/x-www-form-urlencoded");
    return AwaitAnswer(network.post(request, pairs.join('&')));
}

static QByteArray Quoted(const QString& name)
{
    return '"' + name.toUtf8().replace('"', "%22").replace('\r', "%0D").replace('\n', "%0A") + '"';
}

bool W3Client::PostMultipart(QNetworkRequest request)
{
    const QByteArray boundary = "--MULTI-PARTS-FORM-DATA-BOUNDARY";
    QByteArray body;
    for (const auto& [name, value, isFile] : variables) {
        QFile file(value);
        if (isFile && !file.open(QIODevice::ReadOnly)) return Fail(cannotOpenFile);
        const QByteArray content = isFile ? file.readAll() : value.toUtf8();
        if (content.contains("--" + boundary)) return Fail("Une valeur contient le séparateur du formulaire");
        body += "--" + boundary + "\r\nContent-Disposition: form-data; name=" + Quoted(name);
        if (isFile) body += "; filename=" + Quoted(value);
        body += "\r\n\r\n" + content + "\r\n";
    }
    request.setRawHeader("Content-Type", "multipart/form-data; boundary=" + boundary);
    return AwaitAnswer(network.post(request, body + "--" + boundary + "--\r\n"));
}

// ---- Answers

// Empty while nothing is wrong with it.
static QString FailureOf(const QNetworkReply& reply)
{
    switch (reply.error()) {
    case QNetworkReply::SslHandshakeFailedError: return "Connexion sécurisée impossible : certificat non reconnu";
    case QNetworkReply::InsecureRedirectError: return "Le serveur redirige vers une adresse non sécurisée";
    case QNetworkReply::TooManyRedirectsError: return "Le serveur redirige sans fin";
    case QNetworkReply::HostNotFoundError:
    case QNetworkReply::ConnectionRefusedError: return cannotConnect;
    default: break;
    }
    const int status = reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    if (status >= 300) return QString("Le serveur répond par le code %1").arg(status);
    return reply.error() == QNetworkReply::NoError && status >= 200 ? "" : networkError;
}

bool W3Client::AwaitAnswer(QNetworkReply* started)
{
    reply.reset(started);
    bodyRead = 0;
    reply->setReadBufferSize(1 << 20);
    wait.WakeOn(started, &QNetworkReply::readyRead, &QNetworkReply::finished);
    wait.WakeOn(started, &QNetworkReply::metaDataChanged, &QNetworkReply::uploadProgress);
    return AwaitBytes();
}

bool W3Client::AwaitBytes()
{
    if (!wait.Until([this] { return reply->bytesAvailable() > 0 || reply->isFinished(); })) return Fail(networkError);
    const QString reason = FailureOf(*reply);
    return reason.isEmpty() || Fail(reason);
}

QByteArray W3Client::QueryHeaders() const
{
    if (!reply) return {};
    QByteArray lines = "HTTP/1.1 " + reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toByteArray() + ' ' +
                       reply->attribute(QNetworkRequest::HttpReasonPhraseAttribute).toByteArray() + "\r\n";
    for (const auto& [name, values] : reply->rawHeaderPairs())
        for (const QByteArray& value : values.split('\n')) lines += name + ": " + value + "\r\n";
    return lines;
}

// Qt may miss a cut that comes with the last bytes. Only an announced length shows it then.
QByteArray W3Client::ReadBody()
{
    if (!reply || !AwaitBytes()) return {};
    const QByteArray part = reply->read(reply->bytesAvailable());
    bodyRead += part.size();
    if (part.isEmpty() && bodyRead < reply->rawHeader("Content-Length").toLongLong()) Fail(networkError);
    return part;
}
