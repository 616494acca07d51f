#include "devices/StartListSender.h"
#include "core/Folders.h"
#include "data/OrpaDoc.h"
#include "Notices.h"
#include "PseudoTerminal.h"
#include <termios.h>

namespace {

class StartListTransfer : public testing::Test {
protected:
    static TimingPort Timing(const QString& driver, const QString& port = "COM3")
    {
        return {.dll = driver.isEmpty() ? driver : ProgramFolder() + "Trial/" + driver + ".so",
            .port = port,
            .vitesse = "4800"};
    }
    static CSqlTable Boats(const QStringList& names)
    {
        CSqlTable boats;
        boats.AddColumn({CSqlLong(), "Dossard"});
        boats.AddColumn({CSqlChar(30), "Bateau"});
        for (const QString& name : names) {
            const int row = boats.AddRow();
            boats.SetCellInt(row, 0, 12 - row);
            boats.SetCellString(row, 1, name);
        }
        return boats;
    }
    PseudoTerminal device;
    StartListSender sender;
};

}

TEST_F(StartListTransfer, SendsTheFramesOfTheDriverOnTheLineOfTheTimingPort)
{
    ASSERT_TRUE(sender.Open(Timing("StartList")));
    const termios line = device.Line();
    EXPECT_EQ(cfgetospeed(&line), speed_t(B4800));
    sender.Send(Boats({"ROUX Zoé", "*"}));
    const QByteArray frames = "<12,ROUX Zo\xE9  ;" + QByteArray(4096, '*') + ">";
    EXPECT_EQ(device.Receive(frames.size()), frames);
    EXPECT_EQ(TakeNotices(), QStringList{"2 concurrents transférés"});
    EXPECT_EQ(CSerial().Open("COM3"), CSerial::Ok);
}

TEST_F(StartListTransfer, TellsWhyItCannotBegin)
{
    const auto refusal = [](const TimingPort& timing) {
        EXPECT_FALSE(StartListSender().Open(timing));
        return TakeNotices().join('\n');
    };
    EXPECT_EQ(refusal(Timing("")), "Aucun chronomètre sélectionné.");
    for (const char* driver : {"Trial", "EndlessList"})
        EXPECT_EQ(refusal(Timing(driver)), "Le chronomètre choisi ne permet pas cette fonctionnalité !");
    EXPECT_TRUE(refusal(Timing("Missing")).startsWith("Erreur Ouverture de la Librairie"));
    EXPECT_TRUE(refusal(Timing("StartList", "COM9")).contains("il n'existe pas"));
    ASSERT_TRUE(sender.Open(Timing("StartList")));
    EXPECT_TRUE(refusal(Timing("StartList")).startsWith("Le port série est déjà ouvert."));
}

TEST_F(StartListTransfer, ALostDeviceIsNoSuccess)
{
    ASSERT_TRUE(sender.Open(Timing("StartList")));
    device.Unplug();
    sender.Send(Boats({"ROUX"}));
    EXPECT_EQ(TakeNotices(), QStringList{"Erreur d'Ecriture sur le Port"});
}
