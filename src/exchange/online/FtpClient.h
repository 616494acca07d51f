#pragma once
#include "exchange/online/Wait.h"
#include <QTcpSocket>
class FtpDataChannel;
class QFileDevice;

/// Who logs on where. The firewall counts for every type but 0.
struct FtpLogon {
    QString host{};
    int port = 21;
    QString user{}, password{}, account{};
    QString firewallHost{}, firewallUser{}, firewallPassword{};
    int firewallPort = 21;
    int type = 0; // 0 is direct; 1 to 8 are the dialects of firewalls and proxies, which FtpClient.cpp lists
};

/// Moves single files to and from an FTP server (RFC 959, IPv4). Every call waits for its answer: see Wait.
///
///     FtpClient ftp;
///     if (!ftp.LogOn({.host = "ftp.example.org", .user = user, .password = password}) ||
///         !ftp.TransferFile("course.pce", path, FtpClient::Active, FtpClient::Upload))
///         log.AddLine(ftp.GetReplyText());
///     ftp.Quit();
class FtpClient {
public:
    explicit FtpClient(Patience patience = usualPatience);

    enum Mode { Active, Passive };
    enum Direction { Upload, Download };

    bool LogOn(const FtpLogon& logon);
    /// True when all of it went across and the server confirmed that. Only then does a download replace the local file.
    bool TransferFile(const QString& remoteName, const QString& localPath, Mode mode, Direction direction);
    void Quit();

    const QString& GetReplyText() const { return replyText; } // the server's last line, or why the call failed

private:
    bool FollowSequence(const FtpLogon& logon);
    bool Transfer(const QString& remoteName, QFileDevice& file, Mode mode, Direction direction);
    bool OfferPort(FtpDataChannel& data);
    bool CallPort(FtpDataChannel& data);
    bool AwaitChannel(FtpDataChannel& data);

    bool OpenControlChannel(const QString& host, int port);
    void CloseControl();
    bool IsClosed() const { return control.state() == QAbstractSocket::UnconnectedState; }
    bool Command(const QString& command); // true for a reply of class 2; an empty one only reads a reply
    bool SendCommand(const QString& command);
    bool ReadReply();
    bool ReadLine();
    bool Fail(const QString& reason);
    bool GiveUp();

    Wait wait;
    QTcpSocket control;
    QString replyText;
    int replyClass = 0;      // the first digit of the reply
    bool isReplyDue = false; // to a transfer that broke off
};
