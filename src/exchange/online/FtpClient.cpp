#include "exchange/online/FtpClient.h"
#include "core/Text1252.h"
#include "exchange/online/Failures.h"
#include "exchange/online/FtpDataChannel.h"
#include <QNetworkProxy>
#include <QRegularExpression>
#include <QSaveFile>

static constexpr int longestLine = 8192, longestReply = 1000; // in bytes; in lines

FtpClient::FtpClient(Patience patience) : wait(patience)
{
    control.setProxy(QNetworkProxy::NoProxy);
    control.setReadBufferSize(longestLine);
    wait.WakeOn(&control, &QTcpSocket::readyRead, &QTcpSocket::stateChanged);
}

// ---- Logging on

namespace {

// %1 user, %2 password, %3 account, %4 host, %5 firewall user, %6 firewall password
constexpr const char *user = "USER %1", *pass = "PASS %2", *acct = "ACCT %3";
constexpr const char *wallUser = "USER %5", *wallPass = "PASS %6", *userAtHost = "USER %1@%4";
constexpr int done = -2, fail = -1;

struct Step {
    const char* command;
    int afterClass2, afterClass3; // the next step of its row
};

constexpr Step sequences[][6] = {
    // 0 direct
    {{user, done, 1}, {pass, done, 2}, {acct, done, fail}},
    // 1 firewall logon, then SITE host
    {{wallUser, 2, 1}, {wallPass, 2, fail}, {"SITE %4", fail, 3}, {user, done, 4}, {pass, done, 5}, {acct, done, fail}},
    // 2 firewall logon, then user at host
    {{wallUser, 2, 1}, {wallPass, 2, fail}, {userAtHost, done, 3}, {pass, done, 4}, {acct, done, fail}},
    // 3 proxy OPEN
    {{"OPEN %4", 1, 1}, {user, done, 2}, {pass, done, 3}, {acct, done, fail}},
    // 4 transparent firewall
    {{wallUser, 2, 1}, {wallPass, 2, fail}, {user, done, 3}, {pass, done, 4}, {acct, done, fail}},
    // 5 user at host, no firewall logon
    {{userAtHost, done, 1}, {pass, done, 2}, {acct, done, fail}},
    // 6 firewall user at host
    {{"USER %5@%4", 2, 1}, {wallPass, 2, fail}, {user, done, 3}, {pass, done, 4}, {acct, done, fail}},
    // 7 user at host, then firewall user
    {{"USER %1@%4 %5", fail, 1}, {pass, done, 2}, {acct, done, fail}},
    // 8 user at firewall user at host
    {{"USER %1@%5@%4", done, 1}, {"PASS %2@%6", done, 2}, {acct, done, fail}},
};

QString CommandOf(const Step& step, const FtpLogon& logon)
{
    const QString host = logon.port == 21 ? logon.host : logon.host + ':' + QString::number(logon.port);
    const QString values[] = {
        logon.user, logon.password, logon.account, host, logon.firewallUser, logon.firewallPassword};
    QString command;
    for (const char* at = step.command; *at; ++at) command += *at == '%' ? values[*++at - '1'] : QString(*at);
    return command;
}

}

bool FtpClient::LogOn(const FtpLogon& logon)
{
    if (logon.type < 0 || logon.type >= std::ssize(sequences)) return Fail("Connection impossible");
    const bool isOpen = logon.type == 0 ? OpenControlChannel(logon.host, logon.port)
                                        : OpenControlChannel(logon.firewallHost, logon.firewallPort);
    return isOpen && Command({}) && FollowSequence(logon);
}

bool FtpClient::FollowSequence(const FtpLogon& logon)
{
    for (int next = 0; next != done;) {
        if (next == fail) return Fail("Connection impossible");
        const Step& step = sequences[logon.type][next];
        if (!SendCommand(CommandOf(step, logon)) || !ReadReply()) return false;
        for (const QString& secret : {logon.password, logon.firewallPassword}) // a server may quote what it refuses
            if (!secret.isEmpty()) replyText.replace(secret, "***");
        if (replyClass != 2 && replyClass != 3) return false;
        next = replyClass == 2 ? step.afterClass2 : step.afterClass3;
    }
    return true;
}

void FtpClient::Quit()
{
    SendCommand("QUIT");
    CloseControl();
}

// ---- Transfers

bool FtpClient::TransferFile(const QString& remoteName, const QString& localPath, Mode mode, Direction direction)
{
    if (direction == Upload) {
        QFile file(localPath);
        return file.open(QIODevice::ReadOnly) ? Transfer(remoteName, file, mode, direction) : Fail(cannotOpenFile);
    }
    QSaveFile file(localPath);
    if (!file.open(QIODevice::WriteOnly)) return Fail(cannotOpenFile);
    if (!Transfer(remoteName, file, mode, direction)) return false;
    return (file.flush() && file.commit()) || Fail(fileError);
}

bool FtpClient::Transfer(const QString& remoteName, QFileDevice& file, Mode mode, Direction direction)
{
    if (std::exchange(isReplyDue, false) && !ReadReply()) return false;
    {
        FtpDataChannel data(wait);
        if (!Command("TYPE I") || !(mode == Passive ? CallPort(data) : OfferPort(data))) return false;
        if (!SendCommand((direction == Upload ? "STOR " : "RETR ") + remoteName)) return false;
        if (!ReadReply() || replyClass != 1) return false;
        isReplyDue = true;
        if (!AwaitChannel(data)) return false;
        const auto outcome = direction == Upload ? data.Send(file) : data.Receive(file);
        if (outcome != FtpDataChannel::Whole)
            return Fail(outcome == FtpDataChannel::FileFailed ? fileError : networkError);
    } // the server confirms once the channel is closed
    isReplyDue = false;
    return Command({});
}

bool FtpClient::OfferPort(FtpDataChannel& data)
{
    const quint16 port = data.Listen(control.localAddress(), control.peerAddress());
    if (!port) return Fail(networkError);
    const QString address = control.localAddress().toString().replace('.', ',');
    return Command(QString("PORT %1,%2,%3").arg(address).arg(port / 256).arg(port % 256));
}

bool FtpClient::CallPort(FtpDataChannel& data)
{
    if (!Command("PASV")) return false;
    static const QRegularExpression sixNumbers(R"(\(((?: *\d{1,3} *,){5} *\d{1,3} *)\))");
    const QRegularExpressionMatch match = sixNumbers.match(replyText);
    if (!match.hasMatch()) return false;
    quint64 place = 0; // four bytes of address, two of port
    for (const QString& number : match.captured(1).split(',')) {
        if (number.toUInt() > 255) return false;
        place = place << 8 | number.toUInt();
    }
    data.Connect(QHostAddress(quint32(place >> 16)), quint16(place));
    return true;
}

// A server that cannot get through says so after it has announced the transfer.
bool FtpClient::AwaitChannel(FtpDataChannel& data)
{
    const auto isRefused = [this] { return control.peek(1) == "4" || control.peek(1) == "5"; };
    wait.Until([&] { return data.IsMade() || data.HasFailed() || IsClosed() || isRefused(); });
    if (data.IsMade()) return true;
    if (!isRefused()) return Fail(networkError);
    isReplyDue = false;
    ReadReply();
    return false;
}

// ---- The control connection

bool FtpClient::OpenControlChannel(const QString& host, int port)
{
    CloseControl();
    if (port == quint16(port))
        control.connectToHost(host, quint16(port), QIODevice::ReadWrite, QAbstractSocket::IPv4Protocol);
    const auto isConnected = [this] { return control.state() == QAbstractSocket::ConnectedState; };
    wait.Until([&] { return isConnected() || IsClosed(); });
    if (isConnected()) return true;
    const bool hasSocket = control.error() != QAbstractSocket::SocketResourceError;
    CloseControl();
    return Fail(hasSocket ? cannotConnect : "Impossible de créer un socket");
}

void FtpClient::CloseControl()
{
    control.abort();
    isReplyDue = false;
}

bool FtpClient::Command(const QString& command)
{
    return (command.isEmpty() || SendCommand(command)) && ReadReply() && replyClass == 2;
}

bool FtpClient::SendCommand(const QString& command)
{
    const QByteArray line = To1252(command);
    if (line.contains('\r') || line.contains('\n')) return Fail("Saut de ligne interdit dans une commande");
    if (IsClosed() || control.write(line + "\r\n") < 0) return GiveUp();
    control.flush();
    return true;
}

bool FtpClient::ReadReply()
{
    if (!ReadLine()) return false;
    if (replyText.mid(3, 1) == "-") {
        const QString end = replyText.left(3) + ' ';
        for (int lines = 1; !replyText.startsWith(end); ++lines)
            if (lines == longestReply || !ReadLine()) return GiveUp();
    }
    if (replyText.isEmpty()) return GiveUp();
    replyClass = replyText[0].digitValue();
    return true;
}

bool FtpClient::ReadLine()
{
    wait.Until([this] { return control.canReadLine() || IsClosed() || control.bytesAvailable() >= longestLine; });
    if (!control.canReadLine()) return GiveUp();
    replyText = From1252(control.readLine()).remove('\r').remove('\n');
    return true;
}

bool FtpClient::Fail(const QString& reason)
{
    replyText = reason;
    return false;
}

// A reply that came late would be taken for that of the next command.
bool FtpClient::GiveUp()
{
    CloseControl();
    return Fail(networkError);
}
