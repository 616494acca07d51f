#include "devices/port/PortChrono.h"
#include "Notices.h"
#include "PseudoTerminal.h"
#include <termios.h>

TEST(PortChrono, SetsTheLineFromTheStoredTexts)
{
    const PseudoTerminal device;
    CPortChrono port;
    ASSERT_TRUE(port.Open({"COM3", "2400", "8", "N", "2", "RTS/CTS"}));
    EXPECT_FALSE(port.Open({"COM4"}));
    EXPECT_EQ(port.GetSettingsText(), "COM3 (2400,8N2,RTS/CTS)");
    termios line = device.Line();
    EXPECT_EQ(cfgetospeed(&line), B2400);
    EXPECT_EQ(line.c_cflag & (CRTSCTS | CSTOPB), CRTSCTS | CSTOPB);

    port.Close();
    ASSERT_TRUE(port.Open({"COM3", "14400", "8", "N", "1", "XON/XOFF"}));
    line = device.Line();
    EXPECT_EQ(line.c_cflag & (CRTSCTS | CSTOPB), 0);
    EXPECT_TRUE(line.c_iflag & IXON);
}

TEST(PortChrono, StaysClosedAndSaysWhy)
{
    const PseudoTerminal device;
    CPortChrono port, other;
    for (const PortSettings& refused : {PortSettings{"COM3", "128000"},
             {"COM3", "9600", "9"},
             {"COM3", "9600", "8", "M"},
             {"COM3", "9600", "8", "N", "3"},
             {"COM3", "9600", "8", "N", "1", ""}}) {
        EXPECT_FALSE(port.Open(refused) || port.IsOpen()) << qPrintable(refused.Text());
        EXPECT_TRUE(port.GetErrorText().contains("paramètres"));
    }
    EXPECT_TRUE(port.Open({"COM3", "56000"}));
    EXPECT_FALSE(other.Open({"COM3"}));
    EXPECT_TRUE(other.GetErrorText().contains("utilisé par une autre"));
    EXPECT_FALSE(other.Open({"COM77"}));
    EXPECT_TRUE(other.GetErrorText().contains("COM77 (9600,8N1,NONE) : il n'existe pas"));
    EXPECT_TRUE(other.GetErrorText().section("Ceux qui existent : ", 1).contains("COM3"));
}
