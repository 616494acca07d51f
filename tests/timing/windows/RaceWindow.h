#pragma once
#include "timing/Race.h"
#include "timing/windows/race/RaceFrame.h"
#include "timing/windows/TimingDesk.h"

/// The window of a slalom or of a long-distance race in a main frame of a laptop's size, with the chronoprinter on COM3.
/// A test may change the profile and the database first.
///
///     RaceWindow race;
///     race.Open();
///     race.Type("1\n02050*");
///     EXPECT_EQ(race.Stored(1), "02050");
class RaceWindow : public RaceBase {
public:
    explicit RaceWindow(const RaceShape& shape = {}, const QString& port = "COM3");
    void OpenWithoutDevice();
    void Open(int run = 1);
    RaceFrame* GetFrame() const { return dynamic_cast<RaceFrame*>(main.ActiveFrame()); }
    void Choose(const QString& menuPath);

    void Type(const QString& keys);              // where the keyboard is; "\n" is Enter
    void TypeTime(int bib, const QString& time); // in a slalom
    void Key(const QString& key);
    void Click(int row, const QString& column);
    void Finish(int bib, const QString& time); // from the device, "00:01:35.310"; waits until it was taken

    CGridTable& Grid(const QString& name = "Embarcations");
    QString Line(int row, const QString& grid = "Embarcations"); // its cells; "_" for an empty one
    QString Cursor();                                            // "12 Temps"
    QStringList Lines(const QString& list);

    PseudoTerminal device;
    TimingDesk::Main main;
};
