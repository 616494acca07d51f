#include "app/ReseauParam.h"
#include "app/Machines.h"
#include "core/Profile.h"
#include "User.h"
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVirtualObject>

static QString Stored()
{
    QStringList values;
    for (const char* key : {"Serveur", "Client", "NomClt", "NomSrv", "Port", "PosteJugement", "Freestyle"})
        values << profile().Text("Socket", key, "-");
    return values.join(' ');
}

TEST(NetworkSettings, StoreTheRole)
{
    CReseauParam dialog(nullptr);
    ExpectTidy(dialog);
    Press(dialog, "Réseau");
    TypeInto(dialog, "Client/Port", "-5");
    TypeInto(dialog, "Client/Nom", "PC2");
    TypeInto(dialog, "Adresse du serveur", " 192.0.2.9 ");
    WillAnswer("Port du client", "OK");
    Press(dialog, "Valider");
    EXPECT_EQ(Stored(), "- - - - - - -");

    TypeInto(dialog, "Client/Port", "7072");
    TypeInto(dialog, "Poste de jugement N°", "-1");
    WillAnswer("Numéro de poste de jugement incorrecte.", "OK");
    Press(dialog, "Valider");
    TypeInto(dialog, "Poste de jugement N°", "4");
    Press(dialog, "Freestyle");
    Press(dialog, "Valider");
    EXPECT_EQ(Stored(), "0 1 PC2 192.0.2.9 7072 4 1");

    CReseauParam again(nullptr);
    again.show();
    EXPECT_EQ(TextOf(again, "Client/Nom"), "PC2");
    Press(again, "Serveur");
    TypeInto(again, "Serveur/Nom", "PC1");
    Press(again, "Valider");
    EXPECT_EQ(Stored(), "1 1 PC1 " + OwnAddress() + " 7072 4 1");

    CReseauParam off(nullptr);
    off.show();
    Press(off, "Réseau");
    Press(off, "Valider");
    EXPECT_EQ(Stored(), "0 0 PC1 " + OwnAddress() + " 7072 4 1");
}

TEST(NetworkSettings, AMachineIsListedWithItsNameAndChosenAsItsAddress)
{
    CReseauParam dialog(nullptr);
    dialog.show();
    Press(dialog, "Réseau");
    auto& servers = dynamic_cast<QComboBox&>(*Control(dialog, "Adresse du serveur"));
    dynamic_cast<QStringListModel&>(*servers.model()).setStringList({"192.0.2.12", "192.0.2.9 (pc-arrivee)"});
    EXPECT_EQ(servers.itemData(1, Qt::DisplayRole), "192.0.2.9 (pc-arrivee)");
    QTest::keyClick(&servers, Qt::Key_Down);
    EXPECT_EQ(TextOf(dialog, "Adresse du serveur"), "192.0.2.9");
    TypeInto(dialog, "Adresse du serveur", "192.0.2.1");
    EXPECT_EQ(TextOf(dialog, "Adresse du serveur"), "192.0.2.1") << "another one than in the list";
}

TEST(Machines, AreTheNeighboursThatAnswered)
{
    EXPECT_EQ(MachinesIn("IP address       HW type     Flags       HW address            Mask     Device\n"
                         "192.0.2.1        0x1         0x2         02:fc:00:00:00:05     *        eth0\n"
                         "192.0.2.7        0x1         0x0         00:00:00:00:00:00     *        eth0\n"
                         "192.0.2.9        0x1         0x6         02:fc:00:00:00:09     *        eth0\n"),
        QStringList({"192.0.2.1", "192.0.2.9"}));
    EXPECT_FALSE(OwnAddress().startsWith("127."));
    EXPECT_TRUE(Ping("127.0.0.1"));
    EXPECT_FALSE(Ping("-h"));
}

// Stands for Avahi, and leaves those whom it does not know without an answer.
class NameService : public QDBusVirtualObject {
    QString introspect(const QString&) const override { return {}; }
    bool handleMessage(const QDBusMessage& question, const QDBusConnection& bus) override
    {
        const std::map<QString, QString> names{{"192.0.2.7", "\x1b]0;pc.local"}, {"192.0.2.9", "pc-arrivee.local"}};
        const QString address = question.arguments().value(2).toString();
        if (const auto found = names.find(address); found != names.end())
            bus.send(question.createReply({2, 0, 0, address, found->second, 5u}));
        return true;
    }
};

TEST(Machines, TellTheirNamesWithinASecond)
{
    QProcess daemon;
    daemon.start("dbus-daemon", {"--session", "--nofork", "--print-address"});
    ASSERT_TRUE(daemon.waitForReadyRead());
    const QByteArray address = daemon.readLine().trimmed();
    qputenv("DBUS_SYSTEM_BUS_ADDRESS", address);
    const QStringList machines{"192.0.2.1", "192.0.2.7", "192.0.2.9"};
    EXPECT_EQ(WithNames(machines), machines);

    NameService service;
    QDBusConnection bus = QDBusConnection::connectToBus(address, "service");
    EXPECT_TRUE(bus.registerVirtualObject("/", &service) && bus.registerService("org.freedesktop.Avahi"));
    EXPECT_EQ(WithNames(machines), QStringList({"192.0.2.1", "192.0.2.7", "192.0.2.9 (pc-arrivee)"}));
    daemon.kill();
    daemon.waitForFinished();
}

TEST(Machines, AreAwaitedWithoutStoppingTheProgram)
{
    bool hasGoneOn = false;
    const QObject window;
    QTimer::singleShot(0, &window, [&] { hasGoneOn = true; });
    Ping("127.0.0.1");
    EXPECT_TRUE(hasGoneOn);
}
