#include "devices/windows/PalmPilotEnvoi.h"
#include "core/Folders.h"
#include "core/Profile.h"
#include "PseudoTerminal.h"
#include "User.h"

namespace {

class Handhelds : public testing::Test {
protected:
    Handhelds()
    {
        qputenv("ONDALIS_HOME", home.path().toUtf8());
        boats.AddColumn({CSqlLong(), "Dossard"});
        boats.AddColumn({CSqlString(), "Bateau"});
        AddBoat(12, "DUPONT");
        QObject::connect(&sender, &HandheldSender::Ended, [this](const QString& message) { ended = message; });
    }
    ~Handhelds() override { qunsetenv("ONDALIS_HOME"); }

    void AddBoat(int bib, const QString& name)
    {
        const int row = boats.AddRow();
        boats.SetCellInt(row, 0, bib);
        boats.SetCellString(row, 1, name);
    }

    void InstallConduit(const QString& name)
    {
        QDir(home.path()).mkdir("Chrono");
        ASSERT_TRUE(QFile::copy(ProgramFolder() + "Trial/Conduit.so", home.filePath("Chrono/" + name + ".so")));
        profile().Write("PALMPILOT", {{"Slalom", 1}, {"Port1", 9}, {"PortRep1", cradle.path}});
    }

    void ExpectText(const QByteArray& text) { EXPECT_EQ(cradle.Receive(text.size()), text); }
    QString WaitForEnd()
    {
        WaitUntil([this] { return !ended.isEmpty(); });
        return std::exchange(ended, {});
    }

    QTemporaryDir home;
    PseudoTerminal cradle{"COM2"};
    CSqlTable boats;
    HandheldSender sender;
    QString ended;
};

QByteArray AnswerTo(char letter, const char* digits = "00")
{
    return QByteArray("\x13 ") + letter + ' ' + digits + '\x03';
}

}

TEST_F(Handhelds, TheFirstThatIsTickedGetsTheStartList)
{
    CPalmPilotEnvoi dialog(boats, false, "PALMPILOT_DEPART", nullptr);
    ExpectTidy(dialog);
    for (const char* box : {"N° 1", "N° 2", "N° 5"}) Press(dialog, box);
    WillAnswer("Confirmation de l'Envoi ?", "Oui");
    WillUse([this](QDialog& box) {
        ended = dynamic_cast<QMessageBox&>(box).text();
        box.accept();
    });
    PressKey(dialog, "F8");
    ExpectText(QByteArray::fromHex("04 30 02 3132 09 4455504F4E54 09 20 09 20 09 03 13 10 05 05"));
    EXPECT_EQ(WaitForEnd(), QString("Envoi Effectué ..."));

    CPalmPilotEnvoi ranks(boats, false, "PALMPILOT_RANG", nullptr);
    ranks.show();
    WillAnswer("Saisir une porte", "OK");
    Press(ranks, "Envoi");
}

TEST_F(Handhelds, NamesCannotBreakTheirFrames)
{
    AddBoat(13, "LÉA\t\x03X");
    sender.Send(boats, {"PALMPILOT_DEPART", 2});
    EXPECT_TRUE(cradle.Receive(20).contains("0\x02"
                                            "13\tL\xC9"
                                            "A  X\t \t"))
        << "the highest bib first";
    cradle.Unplug();
    sender.Send(boats, {"PALMPILOT_DEPART", 2});
    EXPECT_TRUE(WaitForEnd().startsWith("Erreur COM COM2"));
}

TEST_F(Handhelds, TheRankListGoesTextByTextAndIsRepeatedUntilAnswered)
{
    InstallConduit("palm_slalom");
    AddBoat(3, "MARTIN");
    ASSERT_TRUE(sender.Send(boats, {"PALMPILOT_RANG", 1, 1, 7}));
    ExpectText("12,1,1,7,R,00\x03");
    cradle.Send(AnswerTo('F') + AnswerTo('R', "85") + "\x13\x03");
    ExpectText("12,1,1,7,R,00\x03");
    cradle.Send("noise" + AnswerTo('R'));
    ExpectText("3,1,1,7,R,00\x03");
    cradle.Send(AnswerTo('R'));
    ExpectText("0,1,1,7,F,00\x03");
    cradle.Send(AnswerTo('F'));
    EXPECT_EQ(WaitForEnd(), QString("Envoi Effectué ..."));
}

TEST_F(Handhelds, AGateNeedsItsSettingAndTheConduitOfItsRace)
{
    const HandheldOrder order{"PALMPILOT_MANCHE", 1, 2, 7, true};
    profile().Write("PALMPILOT", {{"Port1", 2}});
    EXPECT_FALSE(sender.Send(boats, order));
    InstallConduit("palm_slalom");
    sender.Send(boats, order);
    EXPECT_EQ(WaitForEnd(), QString("Erreur de trame..."));

    InstallConduit("palm_slalom_equipe");
    sender.Send(boats, order);
    ExpectText("2,2,0,458753,M,00\x03");
    cradle.Unplug();
    EXPECT_EQ(WaitForEnd(), QString("Erreur d'Ecriture sur le Port"));
}
