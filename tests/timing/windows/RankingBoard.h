#pragma once
#include "core/Profile.h"
#include "devices/board/BoardRace.h"
#include "devices/board/TableauSerie.h"
#include "ui/Openers.h"

/// A line board on COM6 that shows the last boat on its first line, and the leader on the second.
///
///     const RankingBoard board;
///     RaceWindow race;
///     board.Choose(); // before the window opens
///     EXPECT_TRUE(board.cable->Shows("2 12"));
struct RankingBoard {
    RankingBoard()
    {
        openers.boards = [](QWidget*, IBoardHost& host) {
            return std::make_unique<CTableauSerie>(BoardSettings(1), host, CTableauSerie::MakeSimulator());
        };
    }
    void Choose() const
    {
        WriteBoardFile(
            "Essai.ini", "[Course]\nLigne_1_1=A|ChronoGeneral::Dossard|1|2\nLigne_2_1=C1|ChronoOrder::Dossard|1|2");
        profile().Write("Tableau", {{"Dll", "moklu.dll"}, {"Ini", "Essai.ini"}, {"Port", "COM6"}, {"Vitesse", 115200}});
    }
    const QScopedValueRollback<Openers> kept{openers};
    const std::unique_ptr<BoardCable> cable = std::make_unique<BoardCable>("COM6");
};
