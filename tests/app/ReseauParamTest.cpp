#include "app/ReseauParam.h"
#include "app/Machines.h"
#include "core/Profile.h"
#include "User.h"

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

TEST(Machines, AreAwaitedWithoutStoppingTheProgram)
{
    bool hasGoneOn = false;
    const QObject window;
    QTimer::singleShot(0, &window, [&] { hasGoneOn = true; });
    Ping("127.0.0.1");
    EXPECT_TRUE(hasGoneOn);
}
