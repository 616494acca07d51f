#include "devices/windows/ChronoParam.h"
#include "devices/Station.h"
#include "PseudoTerminal.h"
#include "User.h"
#include <gtest/gtest.h>

static QString Texts(const TimingPort& timing)
{
    const auto& [isUsed, dll, port, rate, bits, stop, parity, flow] = timing;
    return QStringList({QString::number(isUsed), dll, port, rate, bits, stop, parity, flow}).join(' ');
}

static void Pick(QWidget& dialog, const QString& list, const QString& text)
{
    auto* items = qobject_cast<QListWidget*>(Control(dialog, list));
    items->setCurrentItem(items->findItems(text, Qt::MatchExactly).value(0));
}

static QComboBox& Box(QWidget& dialog, const QString& caption)
{
    return *qobject_cast<QComboBox*>(Control(dialog, caption));
}

static bool IsEnabled(QWidget& dialog, const QString& caption)
{
    const auto buttons = dialog.findChildren<QAbstractButton*>();
    return std::ranges::any_of(buttons, [&](auto* each) { return each->text() == caption && each->isEnabled(); });
}

TEST(ChronoParam, OffersWhatTheDeviceUnderstandsAndRemembersIt)
{
    const Station station;
    const PseudoTerminal device("COM40"), board("COM41");
    profile().Write("TABLEAU", {{"Port", "COM41"}});
    CChronoParam dialog({}, nullptr);
    dialog.show();
    ExpectTidy(dialog);
    Pick(dialog, "Marque", "Quorva");
    WillAnswer("Aucun chronomètre sélectionné !", "OK");
    PressKey(dialog, "F2");

    Pick(dialog, "Modele", "Chrono imprimant");
    EXPECT_EQ(TextOf(dialog, "Vitesse"), "9600");
    EXPECT_EQ(Box(dialog, "Port").findText("COM41"), -1);
    EXPECT_FALSE(IsEnabled(dialog, "Chronomètre de Doublage") || IsEnabled(dialog, "&Configuration"));
    Box(dialog, "Port").setCurrentIndex(Box(dialog, "Port").findText("COM40"));
    Box(dialog, "Vitesse").setCurrentText("38400");
    Press(dialog, "Bande Chrono (Tracking)");
    PressKey(dialog, "F2");
    EXPECT_EQ(Texts(dialog.timing), R"(1 .\Chrono\Quorva.so COM40 38400 8 1 N NONE)");
    EXPECT_EQ(profile().Number("CHRONO_ONLINE", "SpyChrono"), 1);

    CChronoParam again(dialog.timing, nullptr);
    again.show();
    PressKey(again, "F2");
    EXPECT_EQ(Texts(again.timing), Texts(dialog.timing));
    EXPECT_EQ(profile().Number("CHRONO_ONLINE", "SpyChrono"), 1);
}

TEST(ChronoParam, KeepsSettingsThatItCannotShow)
{
    const Station station;
    CChronoParam carriedOver({1, R"(C:\x\Chrono\rendax.dll)", "COM77", "2400"}, nullptr);
    carriedOver.show();
    PressKey(carriedOver, "F2");
    EXPECT_EQ(Texts(carriedOver.timing), R"(1 .\Chrono\Rendax.so COM77 2400 8 1 N NONE)");

    CChronoParam gone({1, "Gone.so", "COM7"}, nullptr);
    gone.show();
    Press(gone, "Utilisation d'un Chronomètre");
    EXPECT_FALSE(IsEnabled(gone, "Bande Chrono (Tracking)"));
    PressKey(gone, "F2");
    EXPECT_EQ(Texts(gone.timing), "0 Gone.so COM7 1200 8 2 N NONE");
}

TEST(ChronoParam, FollowsADriverWithoutPortAndWithAWindowOfItsOwn)
{
    const Station station({{"PROTOCOL", "0"}, {"CODE", "QUIB_CHRONO"}});
    CChronoParam dialog({1, station.Install("Trial/Trial.so", "Box.so"), "COM7"}, nullptr);
    dialog.show();
    Press(dialog, "Configuration");
    EXPECT_EQ(station.Calls("CONFIGURED"), 1);
    for (const QComboBox* box : dialog.findChildren<QComboBox*>()) EXPECT_FALSE(box->isEnabled());
    Press(dialog, "Chronomètre de Doublage");
    PressKey(dialog, "F2");
    EXPECT_EQ(Texts(dialog.timing).trimmed(), R"(1 .\Chrono\Box.so COM7)");
    EXPECT_EQ(profile().Number("PORT1", "PRINTER_DOUBLAGE"), 1);
}
