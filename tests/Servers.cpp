#include "Servers.h"
#include "core/Folders.h"
#include <QDeadlineTimer>
#include <QRegularExpression>
#include <QSslConfiguration>
#include <QThread>

static constexpr int longWait = 60000; // ms

QByteArray FileBytes(const QString& path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

// ---- Real ones

ServerProcess::ServerProcess()
{
    QDir().mkpath(Path());
    // A web server that root starts goes on as nobody.
    QFile::setPermissions(folder.path(), QFile::permissions(folder.path()) | QFile::ExeOther);
    process.setProcessChannelMode(QProcess::MergedChannels);
}

bool ServerProcess::Start(const QString& program, const QStringList& arguments, const std::function<bool()>& listens)
{
    process.start(program, arguments);
    for (const QDeadlineTimer end(longWait); !listens(); output += process.readAll()) {
        if (process.state() == QProcess::NotRunning || end.hasExpired()) return false;
        process.waitForReadyRead(10);
    }
    return true;
}

void ServerProcess::Kill()
{
    process.kill();
    process.waitForFinished();
}

void ServerProcess::Put(const QString& name, const QByteArray& bytes) const
{
    if (!QDir().mkpath(QFileInfo(Path(name)).path()) || !SaveFile(Path(name), bytes)) qFatal("cannot serve a file");
}

FtpServer::FtpServer()
{
    const QStringList arguments = QString("-m pyftpdlib -i 127.0.0.1 -p 0 -w -u club -P s3cret -d").split(' ')
                                  << Path();
    const auto listens = [this] { return output.contains(", pid="); };
    if (!Start("/usr/bin/python3", arguments, listens)) qFatal("no FTP server: %s", output.constData());
    port = QRegularExpression("127.0.0.1:(\\d+)").match(output).captured(1).toInt();
}

static int FreePort()
{
    QTcpServer probe;
    probe.listen(QHostAddress::LocalHost);
    return probe.serverPort();
}

static constexpr const char* webSettings = R"(
Define port %1
LoadModule mpm_event_module /usr/lib/apache2/modules/mod_mpm_event.so
LoadModule authz_core_module /usr/lib/apache2/modules/mod_authz_core.so
LoadModule alias_module /usr/lib/apache2/modules/mod_alias.so
LoadModule ssl_module /usr/lib/apache2/modules/mod_ssl.so
ServerName 127.0.0.1
User nobody
Group nogroup
DefaultRuntimeDir .
PidFile pid
ErrorLog /dev/stderr
CustomLog requests "%U%q %{User-Agent}i"
DocumentRoot files
Listen 127.0.0.1:${port}
Listen 127.0.0.1:%2
<VirtualHost 127.0.0.1:%2>
    SSLEngine on
    SSLCertificateFile certificate
    SSLCertificateKeyFile key
</VirtualHost>
)";

WebServer::WebServer(const QString& directives)
{
    process.setWorkingDirectory(folder.path());
    process.start("openssl",
        QString("req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -keyout key -out certificate "
                "-subj /CN=trial -addext subjectAltName=IP:127.0.0.1")
            .split(' '));
    process.waitForFinished(longWait);
    const auto listens = [this] { return QFile::exists(folder.filePath("pid")); };
    for (int attempt = 0; attempt < 5; ++attempt) { // another test may take a port that was free
        port = FreePort();
        securePort = FreePort();
        SaveFile(folder.filePath("settings"), (QString(webSettings).arg(port).arg(securePort) + directives).toUtf8());
        if (Start("/usr/sbin/apache2", {"-X", "-d", folder.path(), "-f", "settings"}, listens)) return;
    }
    qFatal("no web server: %s", output.constData());
}

static void SetAuthorities(const QList<QSslCertificate>& certificates)
{
    QSslConfiguration settings = QSslConfiguration::defaultConfiguration();
    settings.setCaCertificates(certificates);
    QSslConfiguration::setDefaultConfiguration(settings);
}

WebServer::~WebServer() { SetAuthorities({}); }

void WebServer::Trust() const { SetAuthorities(QSslCertificate::fromData(FileBytes(folder.filePath("certificate")))); }

bool WebServer::WasAsked(const QString& request) const
{
    for (const QDeadlineTimer end(longWait); !end.hasExpired(); QThread::msleep(10))
        if (FileBytes(folder.filePath("requests")).contains(request.toUtf8() + '\n')) return true;
    return false;
}

// ---- The scripted one

// Empty until all of it is there.
static QByteArray TakeHttpRequest(QTcpSocket& client)
{
    const QByteArray bytes = client.peek(client.bytesAvailable());
    const qsizetype head = bytes.indexOf("\r\n\r\n");
    const int body = QRegularExpression("Content-Length: (\\d+)").match(bytes).captured(1).toInt();
    return head >= 0 && bytes.size() >= head + 4 + body ? client.readAll() : QByteArray();
}

ScriptedServer::ScriptedServer(Script script, const QByteArray& greeting)
{
    const auto take = [isFtp = !greeting.isEmpty()](QTcpSocket& client) {
        return !isFtp ? TakeHttpRequest(client) : client.canReadLine() ? client.readLine().chopped(2) : QByteArray();
    };
    connect(this, &QTcpServer::pendingConnectionAvailable, this, [=, this] {
        QTcpSocket* client = nextPendingConnection();
        client->write(greeting);
        connect(client, &QTcpSocket::readyRead, this, [=, this] {
            for (QByteArray request; !(request = take(*client)).isEmpty(); script(*client, request))
                requests << request;
        });
    });
    listen(QHostAddress::LocalHost);
}
