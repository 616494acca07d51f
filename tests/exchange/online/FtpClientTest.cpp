#include "exchange/online/FtpClient.h"
#include "core/Folders.h"
#include "exchange/online/Failures.h"
#include "FullDisk.h"
#include "Notices.h"
#include "Servers.h"
#include <QCoreApplication>
#include <QTimer>
#include <sys/socket.h>

using namespace std::chrono_literals;

namespace {

FtpLogon At(int port) { return {.host = "127.0.0.1", .port = port, .user = "club", .password = "s3cret"}; }

/// Agrees to everything, and leaves STOR and RETR to the test.
struct Peer {
    std::function<void(QTcpSocket& control)> transfer;
    QByteArray passiveReply{};
    quint16 offeredPort = 0;
    ScriptedServer server{[this](QTcpSocket& control, const QByteArray& line) { Answer(control, line); }, "220 hi\r\n"};
    QTcpSocket data{};

    void Answer(QTcpSocket& control, const QByteArray& line)
    {
        const QByteArrayList numbers = line.split(',');
        if (line.startsWith("PORT")) offeredPort = quint16(numbers[4].toInt() * 256 + numbers[5].toInt());
        if (line.startsWith("STOR") || line.startsWith("RETR")) transfer(control);
        else control.write(line == "PASV" ? passiveReply + "\r\n" : "200 ok\r\n");
    }
    void Call(QTcpSocket& socket, const char* from = "127.0.0.1") const
    {
        socket.bind(QHostAddress(from));
        socket.connectToHost(QHostAddress::LocalHost, offeredPort);
        EXPECT_TRUE(socket.waitForConnected());
    }
    void Reset()
    {
        const linger none{1, 0};
        setsockopt(int(data.socketDescriptor()), SOL_SOCKET, SO_LINGER, &none, sizeof none);
        data.abort();
    }
};

struct LocalFile {
    explicit LocalFile(const QByteArray& bytes) { EXPECT_TRUE(SaveFile(path, bytes)); }
    QTemporaryDir folder;
    QString path = folder.filePath("local");
};

}

TEST(FtpClient, FollowsEachLogonSequence)
{
    const struct {
        int type;
        QByteArray classes; // of the server's replies
        const char* sent;
        bool isLoggedOn = true;
    } cases[] = {{0, "2", "USER é%2"},
        {0, "332", "USER é%2|PASS pw|ACCT a"},
        {0, "333", "USER é%2|PASS pw|ACCT a", false},
        {0, "35", "USER é%2|PASS pw", false},
        {1, "323332", "USER f|PASS fw|SITE h:2121|USER é%2|PASS pw|ACCT a"},
        {1, "22", "USER f|SITE h:2121", false},
        {2, "32332", "USER f|PASS fw|USER é%2@h:2121|PASS pw|ACCT a"},
        {2, "33", "USER f|PASS fw", false},
        {3, "2332", "OPEN h:2121|USER é%2|PASS pw|ACCT a"},
        {4, "32332", "USER f|PASS fw|USER é%2|PASS pw|ACCT a"},
        {5, "332", "USER é%2@h:2121|PASS pw|ACCT a"},
        {6, "32332", "USER f@h:2121|PASS fw|USER é%2|PASS pw|ACCT a"},
        {7, "332", "USER é%2@h:2121 f|PASS pw|ACCT a"},
        {7, "2", "USER é%2@h:2121 f", false},
        {8, "332", "USER é%2@f@h:2121|PASS pw@fw|ACCT a"},
        {9, "", "", false}};
    for (const auto& one : cases) {
        int replies = 0;
        ScriptedServer server(
            [&](QTcpSocket& client, const QByteArray& line) {
                client.write(one.classes.mid(replies++, 1) + "30 " + line + "\r\n");
            },
            "220 hi\r\n");
        FtpLogon logon{"h", 2121, "é%2", "pw", "a", "127.0.0.1", "f", "fw", server.serverPort(), one.type};
        if (one.type == 0) std::tie(logon.host, logon.port) = std::pair(logon.firewallHost, logon.firewallPort);
        FtpClient ftp;
        EXPECT_EQ(ftp.LogOn(logon), one.isLoggedOn) << one.sent;
        EXPECT_EQ(QString::fromLatin1(server.requests.join('|')), one.sent);
        EXPECT_FALSE(ftp.GetReplyText().contains("pw") || ftp.GetReplyText().contains("fw")) << one.sent;
    }
}

TEST(FtpClient, ReadsRepliesAndEndsOnWhatIsNone)
{
    const struct {
        QByteArray reply;
        const char* text;
        bool isLoggedOn = false;
        Patience patience = 1h;
    } cases[] = {{"230-a\r\n231 b\r\n230 ok\r\n", "230 ok", true},
        {"230\n", "230", true},
        {"HTTP/1.1 400 Bad Request\r\n", "HTTP/1.1 400 Bad Request"},
        {"\r\n", networkError},
        {QByteArray(100000, '2'), networkError},
        {QByteArray("230-more\r\n").repeated(5000), networkError},
        {"230 without its end", networkError, false, 500ms}};
    for (const auto& one : cases) {
        const ScriptedServer server([&](QTcpSocket& client, auto) { client.write(one.reply); }, "220 hi\r\n");
        FtpClient ftp(one.patience);
        EXPECT_EQ(ftp.LogOn(At(server.serverPort())), one.isLoggedOn) << one.text;
        EXPECT_EQ(ftp.GetReplyText(), one.text);
    }
}

TEST(FtpClient, MovesFilesUnchangedInBothModes)
{
    const FtpServer server;
    QByteArray everyByte;
    for (int value = 0; value < 256; ++value) everyByte += char(value);
    FtpClient ftp;
    ASSERT_TRUE(ftp.LogOn(At(server.port)));
    for (const auto mode : {FtpClient::Active, FtpClient::Passive})
        for (const QByteArray& bytes : {QByteArray(), everyByte, everyByte.repeated(20001)}) {
            const LocalFile sent(bytes), fetched("old");
            EXPECT_TRUE(ftp.TransferFile("a b", sent.path, mode, FtpClient::Upload)) << qPrintable(ftp.GetReplyText());
            EXPECT_TRUE(FileBytes(server.Path("a b")) == bytes);
            EXPECT_TRUE(ftp.TransferFile("a b", fetched.path, mode, FtpClient::Download));
            EXPECT_TRUE(FileBytes(fetched.path) == bytes);
        }
}

TEST(FtpClient, KeepsTheLocalFileAndItsPlaceAfterAFailure)
{
    const FtpServer server;
    server.Put("large", QByteArray(1 << 20, 'x'));
    const LocalFile local("old");
    FtpClient ftp;
    ASSERT_TRUE(ftp.LogOn(At(server.port)));
    const auto fetch = [&](const QString& name) {
        EXPECT_FALSE(ftp.TransferFile(name, local.path, FtpClient::Passive, FtpClient::Download));
        EXPECT_EQ(FileBytes(local.path), "old");
        return ftp.GetReplyText();
    };
    EXPECT_EQ(fetch("missing").left(4), "550 ");
    EXPECT_EQ(fetch("x\r\nDELE large"), "Saut de ligne interdit dans une commande");
    {
        const FullDisk disk(1000);
        EXPECT_EQ(fetch("large"), "Erreur du fichier");
    }
    EXPECT_TRUE(ftp.TransferFile("large", local.path, FtpClient::Active, FtpClient::Download));
}

TEST(FtpClient, CallsThePortThatTheServerNames)
{
    const LocalFile local("old");
    QTcpServer listener;
    listener.listen(QHostAddress::LocalHost);
    QObject::connect(&listener, &QTcpServer::pendingConnectionAvailable, [&] {
        QTcpSocket* data = listener.nextPendingConnection();
        data->write("new");
        data->disconnectFromHost();
    });
    const int high = listener.serverPort() / 256, low = listener.serverPort() % 256;
    const QString form = "227 Entering Passive Mode (127,0,0,1,%1,%2)";
    for (const auto& [reply, bytes] : {std::pair(form.arg(high - 1).arg(low + 256), "old"),
             {"227 no numbers", "old"},
             {form.arg(high).arg(low), "new"}}) {
        const Peer peer{[](QTcpSocket& control) { control.write("150 go\r\n226 done\r\n"); }, reply.toLatin1()};
        FtpClient ftp;
        ASSERT_TRUE(ftp.LogOn(At(peer.server.serverPort())));
        EXPECT_EQ(ftp.TransferFile("a", local.path, FtpClient::Passive, FtpClient::Download), bytes == QString("new"));
        EXPECT_EQ(FileBytes(local.path), bytes);
    }
}

TEST(FtpClient, DoesNotBelieveTheConfirmationOfACutFile)
{
    for (const auto direction : {FtpClient::Upload, FtpClient::Download})
        for (const bool fallsSilent : {false, true}) {
            const LocalFile local(QByteArray(20 << 20, 'x'));
            Peer peer{[&](QTcpSocket& control) {
                peer.data.setReadBufferSize(1);
                peer.Call(peer.data);
                peer.data.write("half");
                peer.data.flush();
                control.write("150 go\r\n226 done\r\n");
                const auto reset = [&] { peer.Reset(); };
                if (!fallsSilent)
                    QObject::connect(&control, &QTcpSocket::bytesWritten, &peer.data, reset, Qt::QueuedConnection);
            }};
            FtpClient ftp(fallsSilent ? 1s : 1h);
            ASSERT_TRUE(ftp.LogOn(At(peer.server.serverPort())));
            EXPECT_FALSE(ftp.TransferFile("a", local.path, FtpClient::Active, direction));
            EXPECT_EQ(ftp.GetReplyText(), networkError);
            EXPECT_EQ(QFileInfo(local.path).size(), 20 << 20);
        }
}

TEST(FtpClient, GivesNothingToAStranger)
{
    const LocalFile local("results");
    QTcpSocket stranger;
    Peer peer{[&](QTcpSocket& control) {
        QObject::connect(&stranger, &QTcpSocket::disconnected, &control, [&control] { control.write("425 no\r\n"); });
        peer.Call(stranger, "127.0.0.2");
        control.write("150 go\r\n");
    }};
    FtpClient ftp(1h);
    ASSERT_TRUE(ftp.LogOn(At(peer.server.serverPort())));
    EXPECT_FALSE(ftp.TransferFile("a", local.path, FtpClient::Active, FtpClient::Upload));
    EXPECT_EQ(ftp.GetReplyText(), "425 no");
    EXPECT_EQ(stranger.readAll(), "");
}

TEST(FtpClient, StopsWaitingWhenTheProgramEnds)
{
    const ScriptedServer server([](auto&...) { QCoreApplication::exit(); }, "220 hi\r\n");
    FtpClient ftp(1h);
    QTimer::singleShot(0, [&] { EXPECT_FALSE(ftp.LogOn(At(server.serverPort()))); });
    QCoreApplication::exec();
    EXPECT_EQ(ftp.GetReplyText(), networkError);
}
