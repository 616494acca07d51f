#pragma once
#include "ui/Banner.h"
#include "ui/Window.h"
#include "views/race/BestClassView.h"
#include "views/race/GridTableCourse.h"

/// Where the operator works in a slalom or a long-distance race: the grid of the boats under a heading, the buttons, and
/// the keys of both.
class RaceView : public CResizingView {
    const std::unique_ptr<CGridTableCourse> ownGrid;

public:
    bool OnKey(const QKeyEvent& key) override;
    CGridTableCourse& grid;

protected:
    RaceView(int templateId, RaceDesk& desk, CBestClassView& ranking, std::unique_ptr<CGridTableCourse> grid);

    // In the order in which they are to stand. "Dossard @F3@" binds its key
    void AddButton(const QString& text, std::function<void()> run);
    void AddSearchButtons();
    void AddEditionsButton(const char* report);
    void AddDeleteButton(); // F12

    virtual void Delete(int firstBib, int lastBib, int kind) = 0;
    virtual void FindBib(); // "+" and F3
    virtual void SetStatus(int status) { grid.SetStatus(status); }
    void GoToBoat(int resultsRow); // also to one that is hidden
    int FindBoat(int bib);         // -1: nobody has it, or several
    void Refuse(const QString& why);
    static QString UnknownBib(const QString& typed) { return QString("Dossard %1 inconnu ou en double").arg(typed); }

    RaceDesk& desk;
    CBestClassView& ranking;
    QWidget buttons;
    QHBoxLayout *heading, *legends;

private:
    void PlaceControls();
    void AddStatusKeys();
    void ShowScope(const QString& filter);
    void ShowBoat();
    bool GoToBib(int bib);
    void ChooseCategory();
    void Filter(const QSet<QString>& hidden, const QString& title);

    CWndBanner scope{{}, 15}, boat{{}, 26}, result{{}, 26};
};
