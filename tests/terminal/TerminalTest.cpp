#include "terminal/Terminal.h"
#include "core/Folders.h"
#include "Installation.h"
#include "PseudoTerminal.h"
#include <unistd.h>

namespace {

// A device that answers DTR on one port only.
struct Cable : PortHardware {
    bool AnswersDtr(CSerial& port) const override { return ttyname(port.Descriptor()) == answering; }
    QString answering;
};

struct Talk : testing::Test, Installation, FilterHost {
    QObject* MainWidget() override { return &window; }
    QObject* CreateFilterWindow(const QString&, int) override { return new QObject(&window); }
    int PortDescriptor() const override { return terminal->ports.Descriptor(); }

    void Start()
    {
        terminal.emplace(program.path(), user.path(), *this, cable);
        QObject::connect(&*terminal, &Terminal::LogCleared, [this] { log.clear(); });
        QObject::connect(&*terminal, &Terminal::Logged, [this](const LogText& text) {
            for (const LogRun& run : text) AddRun(log, run.text, run.colour);
        });
        terminal->Start();
    }
    std::string Log() const { return PlainText(log).toStdString(); }
    bool PollUntil(const std::function<bool()>& holds)
    {
        return WaitUntil([&] { return terminal->Poll(), holds(); });
    }

    // The bytes have arrived, without a poll, once they have come through.
    void StartForwarding()
    {
        file.Write("Settings", {{"ForwardPort", 4}});
        Start();
    }
    void Arrive(const QByteArray& bytes)
    {
        device.Send(bytes);
        EXPECT_EQ(other.Receive(bytes.size()), bytes);
    }

    PseudoTerminal device{"COM3"}, other{"COM4"};
    QObject window;
    Cable cable;
    LogText log;
    std::optional<Terminal> terminal;
};

}

TEST_F(Talk, DataReplacesTheGreetingAndShowsInTheColourOfItsSource)
{
    file.Write("Options", {{"AppendLine", PortSettings::CrLf}});
    StartForwarding();
    EXPECT_TRUE(Log().starts_with("Kestrin is initialized and ready.\n"));
    Arrive("A\r");
    terminal->Poll();
    Arrive("\nB");
    terminal->SendLine("é");
    terminal->SendLine("");
    other.Send("?");
    EXPECT_EQ(device.Receive(6), "\xE9\r\n\r\n?");
    terminal->Poll();
    EXPECT_EQ(log, (LogText{{"A\nB", LogRun::Received}, {"é\n\n?", LogRun::Sent}}));
}

TEST_F(Talk, ALineThatThePortDidNotTakeIsNotEchoed)
{
    Start();
    device.Unplug();
    terminal->SendLine("lost");
    EXPECT_EQ(Log().find("lost"), std::string::npos);
}

TEST_F(Talk, AnUnpluggedDeviceIsWaitedForAndItsLinesStay)
{
    StartForwarding();
    Arrive("one ");
    device.Unplug();
    ASSERT_TRUE(PollUntil([&] { return terminal->StatusText() == "Waiting for port..."; }));
    device.PlugIn();
    terminal->Poll();
    EXPECT_EQ(terminal->StatusText(), "COM3+4 57600 bps, 8N1, no handshake");
    Arrive("two");
    terminal->Poll();
    EXPECT_EQ(Log(), "one two");
}

TEST_F(Talk, SettingsThatLeaveTheLineAsItIsLoseNoByte)
{
    StartForwarding();
    const QByteArray bytes(300'000, 'x'); // most of them wait for the other program
    device.Send(bytes);
    PortSettings wanted = terminal->settings;
    wanted.append = PortSettings::Cr;
    terminal->ChangeSettings(wanted, {}, {});
    EXPECT_EQ(other.Receive(bytes.size()).size(), bytes.size());
}

TEST_F(Talk, ConfirmedSettingsBringBackALostForwardingPort)
{
    StartForwarding();
    other.Unplug();
    ASSERT_TRUE(PollUntil([&] { return terminal->StatusText().startsWith("COM3 "); }));
    other.PlugIn();
    terminal->ChangeSettings(terminal->settings, {}, {});
    Arrive("back");
}

TEST_F(Talk, ABusyPortShowsTheReasonAndIsTakenWhenItIsFree)
{
    CSerial owner;
    ASSERT_EQ(owner.Open("COM3"), CSerial::Ok);
    Start();
    EXPECT_TRUE(Log().starts_with("Failed to initialize the port.\nPlease verify the COM port settings.\n")) << Log();
    terminal->Connect();
    EXPECT_TRUE(terminal->IsWaiting());
    owner.Close();
    terminal->Poll();
    EXPECT_TRUE(Log().starts_with("Kestrin is initialized"));
}

TEST_F(Talk, WithoutAPortTheOneOnWhichADeviceAnswersIsStored)
{
    RemoveSettings(device);
    cable.answering = QFileInfo(other.path).canonicalFilePath();
    Start();
    EXPECT_EQ(terminal->StatusText(), "COM4 57600 bps, 8N1, no handshake");
    EXPECT_EQ(file.Number("Settings", "Port"), 4);
}

TEST_F(Talk, OnlyUnifontShowsControlCharactersAsTheyAre)
{
    file.Write("Options", {{"FontType", Options::Unifont}});
    StartForwarding();
    Arrive("\a");
    terminal->Poll();
    EXPECT_EQ(Log(), "\a");
}

// ---- Filters

TEST_F(Talk, TheFilterScannedLastFiltersFirstAndStrangeFilesAreSkipped)
{
    AddFilter("panel", "a");
    AddFilter("brackets", "b");
    AddFilter("entryless", "c");
    AddFilter("unruly", "not_ticked", false);
    SaveFile(program.filePath("text.flt"), "no library");
    Start();
    EXPECT_EQ(terminal->filters.Names(), (QStringList{"not ticked", "b", "a"}));
    EXPECT_EQ(terminal->filters.Receive("-x"), "#-x)");
}

TEST_F(Talk, FiltersSeeAllThatIsLoggedInPiecesButChangeNothingThatIsForwarded)
{
    AddFilter("brackets", "brackets");
    StartForwarding();
    Arrive(QByteArray(261, 'x'));
    other.Send("low");
    EXPECT_EQ(device.Receive(3), "low");
    terminal->SendTyped("go");
    EXPECT_EQ(device.Receive(2), "GO");
    EXPECT_EQ(Log(), ('(' + QByteArray(260, 'x') + ")(x)(low)(GO)").toStdString());
}

TEST_F(Talk, WhatAFilterHoldsBackAppearsOnceWhenThePortFallsSilent)
{
    AddFilter("holding", "holding");
    StartForwarding();
    const auto logsAfter = [&](std::initializer_list<const char*> polls) {
        for (const char* expected : polls) {
            terminal->Poll();
            EXPECT_EQ(Log(), expected);
        }
    };
    Arrive("a");
    logsAfter({"", "a!", "a!", "a!"});
    terminal->SendTyped("b");
    EXPECT_EQ(device.Receive(1), "b");
    logsAfter({"a!", "a!b!", "a!b!"});
}

TEST_F(Talk, WhatAFilterHoldsBackIsNotUnloadedWithIt)
{
    AddFilter("holding", "holding");
    StartForwarding();
    Arrive("a");
    terminal->Poll();
    terminal->ChangeSettings(terminal->settings, {}, {"holding"});
    terminal->Poll();
    EXPECT_EQ(Log(), "a!");
}

TEST_F(Talk, AFilterCannotGiveALengthThatItsTextHasNot)
{
    AddFilter("unruly", "unruly");
    Start();
    EXPECT_EQ(terminal->filters.Receive("-a"), "");
    EXPECT_EQ(terminal->filters.Receive("ab"), "ab");
    EXPECT_EQ(terminal->filters.Receive(">c"), "c");
    EXPECT_EQ(terminal->filters.Receive({}), "");
}

TEST_F(Talk, AFilterThatRefusesNeitherFiltersNorKeepsItsWindow)
{
    AddFilter("panel", "panel");
    qputenv("REFUSE", "1");
    Start();
    qunsetenv("REFUSE");
    EXPECT_EQ(terminal->filters.Receive("a"), "a");
    EXPECT_TRUE(window.children().isEmpty());

    terminal->Disconnect();
    EXPECT_TRUE(terminal->filters.Configure("panel"));
    EXPECT_EQ(CallsOfPanel(), "load unload load config-closed unload ");
}
