#pragma once
#include "data/OrpaDoc.h"
#include "Fixture.h"
#include "PseudoTerminal.h"
#include "timing/windows/online/ChronoOnLineChild.h"
#include "User.h"

/// The window of on-line timing in a main frame of a laptop's size, on a slalom of two runs and three gates whose boats
/// are "B1" to "B12". The radio receiver is on COM3, the lights are open, and a test may change the profile first.
///
///     TimingDesk desk;
///     desk.Open();
///     desk.Impulse(1, "10:00:00.000");
///     EXPECT_EQ(desk.Stored("D"), "1");
class TimingDesk : public Database {
public:
    explicit TimingDesk(const QString& driver = "Rendax");
    ~TimingDesk();
    void Open(int run = 1);
    void Choose(const QString& menuPath);

    void Send(int channel, const QString& time);    // 1 start, 2 finish, 3 intermediate
    void Impulse(int channel, const QString& time); // the same, and waits for its acknowledgement
    void TypeBib(const QString& bib);               // and Enter: else an impulse waits whether another digit comes
    void Type(const QString& text);                 // where the keyboard is

    CGridTable& Grid(const QString& name); // "Grille Départ", "Liste Classement"
    void Click(const QString& grid, int row, const QString& column);
    QString Shown(const QString& grid, const QString& column); // its cells, separated by blanks
    QString Stored(const QString& origin);                     // the bibs of the sequences; "-" for none
    QString Query(const QString& query);                       // its first column
    bool Reads(const QString& text);                           // in a label or a banner that is in sight
    bool IsLogged(const QString& line);

    struct Main : MainFrame {
        Main() : MainFrame("ONDALIS", {}) {}
        void ShowToolBar(bool show) override { hasToolBar = show; }
        void SetPortStatusText(const QString& text, bool) override { portStatus = text; }
        bool hasToolBar = true;
        QString portStatus;
    };
    PseudoTerminal device;
    Main main;
};

inline const QString closingQuestion = "Etes-vous sûr de vouloir sortir du mode CHRONOMETRAGE.\n Car l'acquisition des "
                                       "temps en automatique sera terminée.";
