#pragma once
#include "devices/board/BoardOutput.h"
#include "devices/board/BoardTexts.h"
#include "devices/board/BoardTimer.h"

/// The three pages of a line board, and which one it shows. Any event of the race brings the race page back. There, a
/// line is sent when one of its fields has changed; and while the results of a boat turn from run to run, only another
/// finish is heard.
class BoardPages {
public:
    BoardPages(BoardTemplate layout, IBoardHost& host, BoardOutput& output, Clock clock = SteadyClock);

    Boards::Page GetPage() const { return page; }
    void ShowPage(Boards::Page wanted);                        // the race page begins empty
    bool ShowCompetitor(const Boards::Competitor& competitor); // false: not heard
    void ShowRanking();                                        // as it stands, before a boat is shown
    void UpdateRanking(); // what it shows of it and of the last finisher, when that has changed
    void Redraw();

    BoardTimer timer; // of the page that is shown: it turns the results, or moves the banners

private:
    using Fields = BoardTemplate::Fields;

    void Show(const Boards::Competitor& competitor);
    void CheckFinisher();
    void ClearCompetitorFields();
    void SendFieldList(const Fields& fields, bool isForced);
    void ShowResultFields(const Boards::Competitor& competitor);
    const Fields& GetResultFields() const; // of the last finisher
    bool IsStillShown(const BoardField& field) const;
    void NextPage();
    void StopRotation();

    void ShowFixedPage(const Fields& fields);
    struct Banner {
        BoardField field;
        qint64 due;
        int position = 0;
    };
    void WaitForBanners();
    void StepBanners();
    void StepBanner(Banner& banner);

    const BoardTemplate layout;
    IBoardHost& host;
    BoardOutput& output;
    Boards::Page page = Boards::None;

    // The race page
    BoardTexts texts{layout, host};
    std::map<const BoardField*, QString> written;
    std::optional<Boards::Competitor> current; // the last that was shown
    Boards::Competitor finisher{-1};
    int runPage = 1;
    bool isRotating = false;

    // The other two
    std::vector<Banner> banners;
};
