#include "core/Random.h"
#include "devices/drivers/DllChrono.h"
#include "devices/drivers/TimingHost.h"
#include "devices/Station.h"
#include "Notices.h"

namespace {

struct Reader : TimingHost {
    explicit Reader(const char* name) : driver(name) { driver.InitDll(); }
    void OnRecord(const TimingRecord& record) override { records.push_back(record); }
    void OnLogLine(const QString& line) override { log << line; }
    bool OnSendData(const QByteArray&) override { return false; }
    void Feed(std::string text) { driver.SetTrameDll(text, carry, this); }

    const Station station;
    const CDllChrono driver;
    DriverBuffer carry;
    std::vector<TimingRecord> records;
    QStringList log;
};

struct Case {
    const char* driver;
    std::string frame;
    TimingRecord record;
};

const Case goodFrames[] = {
    {"Rendax", "I000701 10:00:00.000 0*34", {7, -1, 'H', 36000000, 0}},
    {"Rendax", "I000702 10:01:23.456 0*4A", {7, -1, 'F', 36083456, 0}},
    {"Rendax", "I000003 10:00:41.236 8*47", {-1, -1, 'N', 36041236, 8}},
    {"Rendax", "I000709 10:00:00.000 0*3C", {-1, -1, 'X', 0, -1}},
    {"Rendax", "T000006 00:00:00.000 2*3E", {-1, 2, 'S', 6, 2}},
    {"Rendax", "H000000 09:59:58.000 0*4E", {-1, -1, 'W', 35998000, -1}},
    {"Rendax", "S000000 10:00:00.000 0*36", {-1, -1, 'K', 36000000, -1}},
    {"Rendax", "E000000 00:00:00.000 0*27", {-1, 1, 'X', 0, -1}},
    {"Quorva", "TN 0007 01 10:00:00.000*7D", {7, -1, 'H', 36000000, -1}},
    {"Quorva", "TN 0007 00 10:00:00.000*7C", {7, -1, 'H', 36000000, -1}},
    {"Quorva", "TN 0007 02 10:00:00.000*7E", {7, -1, 'N', 36000000, -1}},
    {"Quorva", "TN 0007 03 10:00:00.000*7F", {7, -1, 'M', 36000000, -1}},
    {"Quorva", "TN 0007 04 10:01:23.456*95", {7, -1, 'F', 36083456, -1}},
    {"Quorva", "RR 0007 00 00:01:23.450*8C", {7, -1, 'A', 83450, -1}},
};

std::string WithChecksum(const std::string& fields)
{
    const int sum = std::accumulate(fields.begin(), fields.end(), 0) % 256;
    return fields + QString("*%1").arg(sum, 2, 16, QChar('0')).toUpper().toStdString();
}

}

TEST(Frames, GiveOneRecordWhereverTheyAreCut)
{
    for (const auto& [driver, frame, record] : goodFrames) {
        Reader reader(driver);
        const std::string line = frame + "\r\n\r";
        for (size_t cut = 0; cut <= line.size(); ++cut) {
            reader.Feed(line.substr(0, cut));
            reader.Feed(line.substr(cut));
            EXPECT_EQ(std::exchange(reader.records, {}), std::vector{record}) << frame << " cut at " << cut;
            EXPECT_EQ(std::exchange(reader.log, {}), QStringList("* " + QString::fromStdString(frame)));
        }
    }
}

TEST(Frames, AreBadByLengthFieldOrChecksum)
{
    const std::pair<std::string, std::string> cases[] = {
        {"Rendax", "I000701 10:00:00.000 0*35"},
        {"Rendax", "I000702 10:01:23.456 0*4a"},
        {"Rendax", "000701 10:00:00.000 0*34"},
        {"Rendax", WithChecksum("I000701 10:60:00.000 0")},
        {"Rendax", WithChecksum("I000701 10:00:60.000 0")},
        {"Rendax", WithChecksum("I000701 10:00:00,000 0")},
        {"Rendax", WithChecksum("I00-701 10:00:00.000 0")},
        {"Rendax", WithChecksum("I000701-10:00:00.000 0")},
        {"Rendax", WithChecksum("I000701 10:00:00.000 x")},
        {"Rendax", WithChecksum("T000010 00:00:00.000 2")},
        {"Rendax", WithChecksum("Q000000 10:00:00.000 0")},
        {"Quorva", "TN 0007 01 10:00:00.000*7E"},
        {"Quorva", WithChecksum("TN  007 01 10:00:00.000")},
        {"Quorva", WithChecksum("RR 0007 01 00:01:23.450")},
    };
    for (const auto& [driver, frame] : cases) {
        Reader reader(driver.c_str());
        reader.Feed(frame + "\r");
        EXPECT_EQ(reader.records, std::vector(driver == "Rendax", TimingRecord{.code = 'Z'})) << frame;
        EXPECT_EQ(reader.log, QStringList("  " + QString::fromStdString(frame)));
    }
}

TEST(Frames, AreReadAfterNoiseOfAnyLength)
{
    Random random(1);
    for (const auto& [driver, frame, record] : {goodFrames[0], goodFrames[8]}) {
        Reader reader(driver);
        std::string noise(100000, ' ');
        for (char& byte : noise) byte = char(random.Next() >> 4);
        reader.Feed(noise);
        reader.Feed(std::string(5000, '7'));
        reader.Feed(frame + "\r");
        std::erase(reader.records, TimingRecord{.code = 'Z'});
        EXPECT_EQ(reader.records, std::vector{record});
    }
}
