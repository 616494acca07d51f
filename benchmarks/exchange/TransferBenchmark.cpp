// A file of 100 MB sent by FTP and fetched by HTTP over the loopback, beside curl with the same servers; the download of
// 60,000 licensees beside their import from the disk.
#include "Bench.h"
#include "core/Folders.h"
#include "core/Profile.h"
#include "exchange/online/FtpClient.h"
#include "exchange/online/HttpDownloadHelper.h"
#include "exchange/PceFile.h"
#include "exchange/ZipArchive.h"
#include "Fixture.h"
#include "Licensees.h"
#include "Servers.h"
#include <QRegularExpression>

namespace {

constexpr qint64 largeSize = 100'000'000;

double Megabytes(const QString& figure)
{
    return QRegularExpression(figure + ":\\s*(\\d+)").match(FileBytes("/proc/self/status")).captured(1).toDouble() /
           1024;
}

void CompareWithCurl(const QString& work, const std::function<void()>& ours, const QStringList& arguments)
{
    QFile peak("/proc/self/clear_refs");
    Require(peak.open(QIODevice::WriteOnly | QIODevice::Unbuffered) && peak.write("5") == 1, "forgetting the peak");
    const double before = Megabytes("VmRSS");
    const auto curl = [&] { Require(QProcess::execute("curl", QStringList("-sf") + arguments) == 0, "curl"); };
    Compare(work + " / curl", ours, curl, Ratio(1.5));
    Report({work + ", added memory", Megabytes("VmHWM") - before, 0, "MB"}, AtMost(20));
}

void SendLargeFile(const QString& path)
{
    const FtpServer server;
    const auto send = [&] {
        FtpClient ftp;
        Require(ftp.LogOn({.host = "127.0.0.1", .port = server.port, .user = "club", .password = "s3cret"}) &&
                    ftp.TransferFile("large", path, FtpClient::Active, FtpClient::Upload),
            "upload");
        ftp.Quit();
    };
    const QString url = QString("ftp://club:s3cret@127.0.0.1:%1/large").arg(server.port);
    CompareWithCurl("send 100 MB by FTP", send, {"--ftp-port", "-", "--upload-file", path, url});
}

void FetchLargeFile(const QString& url)
{
    const QString path = TemporaryFolder() + "large";
    const auto fetch = [&] {
        QFile file(path);
        Require(
            file.open(QIODevice::WriteOnly) && HttpDownloadHelper().DownloadToFile(url, file, largeSize), "download");
    };
    CompareWithCurl("fetch 100 MB by HTTP", fetch, {"--output", path, url});
}

void DownloadLicensees(const WebServer& server)
{
    const QString archive = TemporaryFolder() + "base.zip";
    Require(WriteZip(archive, {{"base.pce", Licensees()}}), "archive");
    server.Put("eau_vive/slalom/classement/ondalis-sla.pce.zip", FileBytes(archive));
    profile().Write("Internet", {{"Federation", server.Http()}});
    Database database;
    Compare(
        "download and import 60,000 licensees / import alone",
        [&] { Require(CPceFile(database.base).DownloadFederationBase([](auto...) { return true; }), "download"); },
        [&] { Require(CPceFile(database.base).Import(HomeFolder() + "Import/base.pce"), "import"); },
        Ratio(1.2));
}

}

void Measure()
{
    const WebServer server;
    server.Put("large", QByteArray(largeSize, 'x'));
    SendLargeFile(server.Path("large"));
    FetchLargeFile(server.Http() + "/large");
    DownloadLicensees(server);
}
