#pragma once
#include <functional>
#include <QProcess>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>

/// Servers on the loopback and a free port, which end with their object.

class ServerProcess {
public:
    ~ServerProcess() { Kill(); }
    void Kill();
    void Put(const QString& name, const QByteArray& bytes) const; // among the files that it serves
    QString Path(const QString& name = {}) const { return folder.filePath("files/" + name); }
    int port = 0;

protected:
    ServerProcess();
    bool Start(const QString& program, const QStringList& arguments, const std::function<bool()>& listens);
    QTemporaryDir folder;
    QProcess process;
    QByteArray output;
};

/// A real one, for the user "club" with the password "s3cret".
class FtpServer : public ServerProcess {
public:
    FtpServer();
};

/// A real one, with HTTP on its port and HTTPS on another. Its certificate is for 127.0.0.1, and unknown until Trust.
class WebServer : public ServerProcess {
public:
    explicit WebServer(const QString& directives = {}); // in which ${port} is its port
    ~WebServer();
    void Trust() const;
    QString Http() const { return "http://127.0.0.1:" + QString::number(port); }
    QString Https() const { return "https://127.0.0.1:" + QString::number(securePort); }
    bool WasAsked(const QString& request) const; // "/path?query agent"; waits for its line of the log

private:
    int securePort = 0;
};

/// Plays what the real ones will not. It runs in the event loop of whoever waits for it.
class ScriptedServer : public QTcpServer {
public:
    /// With a greeting it speaks FTP, and a request is a line without its end; without one, a whole HTTP request.
    using Script = std::function<void(QTcpSocket& client, const QByteArray& request)>;
    explicit ScriptedServer(Script script, const QByteArray& greeting = {});
    QString Http() const { return "http://127.0.0.1:" + QString::number(serverPort()); }
    QByteArrayList requests;
};

QByteArray FileBytes(const QString& path);
