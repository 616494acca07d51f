#include "timing/tools/ClockSynchro.h"
#include "data/OrpaDoc.h"
#include "devices/ScriptedLines.h"
#include "devices/Station.h"
#include "PseudoTerminal.h"
#include "timing/Timing.h"

using namespace std::chrono_literals;

namespace {

// A race whose device is on the line, and whose clocks are being set.
struct Desk : Timing {
    explicit Desk(const char* code, const QString& driver = "Trial/Trial.so", const QString& port = "COM3")
        : station({{"CODE", code}}),
          device(port),
          link({1, driver, port, "2400", "8", "1"}, DeviceLink::OnLine, GetClock())
    {
        link.findLines = [this](int) { return lines.Source(); };
        EXPECT_TRUE(link.Open());
        settings.impulseMode = link.IsInImpulseMode();
        Open();
        synchro.emplace(*timing, &link, GetClock());
        synchro->setRts = [this](bool isRaised) {
            story += isRaised ? "RTS " : "rts ";
            if (isRaised) pulsedAt = link.impulseClock.CurrentTime();
            return link.port.IsOpen();
        };
        QObject::connect(&*synchro, &ClockSynchro::HourChanged, [this](const QString& text) { hour = text; });
        QObject::connect(&*synchro, &ClockSynchro::Synchronised, [this] { story += "done"; });
        QObject::connect(&*synchro, &ClockSynchro::StartFailed, [this] { story += "failed"; });
        QObject::connect(&*synchro, &ClockSynchro::Measured, [this](int duration) { measured = duration; });
    }

    Clock GetClock()
    {
        return [this] { return now; };
    }
    void Contact(Stamp stamp) { timing->OnTimingFrame({.code = 'H', .time = ten}, stamp); }

    Station station;
    PseudoTerminal device;
    ScriptedLines lines;
    DeviceLink link;
    std::optional<ClockSynchro> synchro;
    QString story, hour;
    qint64 pulsedAt = 0;
    int measured = 0;
};

}

TEST(ClockSynchro, AReceiverTellsItsHourAndConfirmsTheNewOne)
{
    Desk desk("", "Rendax");
    desk.Record('W', ten + 1500);
    desk.Record('W', ten + 9000);
    EXPECT_EQ(desk.hour, "10:00:09");
    EXPECT_EQ(desk->GetClockCorrection(), 1500);
    desk.Record('H', ten, 7);
    EXPECT_EQ(desk.Rows("D"), "1000 7"); // the race goes on

    EXPECT_TRUE(desk.synchro->SetDeviceClock("14:30:05"));
    EXPECT_EQ(desk.story, "");
    desk.Record('K', At(14, 30, 5));
    desk.synchro.reset();
    desk.link.Write(".");
    EXPECT_EQ(desk.story, "done");
    EXPECT_EQ(desk.device.Receive(21), "\33P\r\33H\r\33S14:30:05\r\33C\r.");
}

TEST(ClockSynchro, ATimerIsSentTheDateAndTheMinute)
{
    Desk desk("THPTB");
    desk.now.setDate({2026, 3, 5});
    EXPECT_TRUE(desk.synchro->SetDeviceClock("14:30:45"));
    EXPECT_EQ(desk.device.Receive(22), "\21PBDMY05.03.26 14:30 \r");
    EXPECT_EQ(desk.story, "done");
}

TEST(ClockSynchro, NoClockIsSetThroughAClosedPort)
{
    for (const char* code : {"DATASPRINT", "THPTB", "QUIB_CHRONO", "OTHER"}) {
        Desk desk(code);
        desk.link.Close();
        EXPECT_FALSE(desk.synchro->SetDeviceClock("09:00:00")) << code;
        EXPECT_EQ(desk.story, "") << code;
    }
}

TEST(ClockSynchro, AContactBoxStartsItsChronometerWhenTheTimeHasCome)
{
    constexpr int day = At(24, 0);
    for (const int portTime : {ten - 250, day + ten - 250, ten + 5000}) {
        Desk desk("QUIB_CHRONO");
        desk.link.impulseClock.ResetOrigin(portTime);
        EXPECT_TRUE(desk.synchro->SetDeviceClock("10:00:00"));
        ASSERT_TRUE(WaitUntil([&] { return !desk.story.isEmpty(); }));
        EXPECT_EQ(desk.story, "RTS rts done");
        EXPECT_GE(desk.pulsedAt % day, ten - 1);
    }
}

TEST(ClockSynchro, NothingStartsOnceCancelledOrUnplugged)
{
    Desk cancelled("QUIB_CHRONO");
    cancelled.link.impulseClock.ResetOrigin(ten - 60000);
    cancelled.synchro->SetDeviceClock("10:00:00");
    cancelled.synchro->End();
    cancelled.link.impulseClock.ResetOrigin(ten);
    cancelled.link.Close();

    Desk unplugged("QUIB_CHRONO", "Trial/Trial.so", "COM4"); // whose wait began later, and is over
    unplugged.link.impulseClock.ResetOrigin(ten - 60000);
    unplugged.synchro->SetDeviceClock("10:00:00");
    unplugged.link.impulseClock.ResetOrigin(ten);
    unplugged.link.Close();
    ASSERT_TRUE(WaitUntil([&] { return !unplugged.story.isEmpty(); }));
    EXPECT_EQ(unplugged.story, "RTS failed");
    EXPECT_EQ(cancelled.story, "");
}

TEST(ClockSynchro, ATopCountsFromItsContactAndIsNoTime)
{
    Desk desk("QUIB_CHRONO");
    desk.Contact(StampNow());
    EXPECT_EQ(desk.story, "");
    EXPECT_TRUE(desk.log.last().startsWith("Impulsion ignorée pendant la synchronisation : 10h0"));

    desk.synchro->AwaitTop("11:00:00");
    const Stamp top = StampNow() - 1h; // the window was busy
    desk.Contact(top);
    EXPECT_EQ(desk.story, "done");
    EXPECT_EQ(desk.link.impulseClock.TimeOf(top + 1234ms), At(11, 0, 1, 234));
    EXPECT_GE(desk->Now(), At(12, 0));
    EXPECT_EQ(desk.Rows("D", "Seq"), "");

    desk.Contact(StampNow());
    EXPECT_EQ(desk.Rows("D", "Seq"), "1000");
}

TEST(ClockSynchro, ACalibrationCountsBetweenTwoTopsAndCorrectsThePort)
{
    Desk desk("OTHER");
    const Stamp first = StampNow();
    desk.synchro->Calibrate();
    for (const auto after : {0ms, 999ms, 600000ms}) desk.Contact(first + after);
    EXPECT_EQ(desk.measured, 600000);
    EXPECT_EQ(desk.Rows("D", "Seq") + desk.answers, "");
    desk.Contact(first + 1h);
    EXPECT_EQ(desk.Rows("D", "Seq"), "1000");

    EXPECT_TRUE(desk.synchro->Apply({600000, 600060}));
    desk.link.impulseClock.ResetOrigin(0, first);
    EXPECT_EQ(desk.link.impulseClock.TimeOf(first + 100s), 100010);
    EXPECT_EQ(Calibration::FromProfile().reference, 600060);
}
