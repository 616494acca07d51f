#pragma once
#include "views/PaneGrid.h"
#include "views/race/ResultsExcerpt.h"

/// The boats of a run in start order, where the operator types their times. It stores nothing itself: it tells what was
/// typed for which bib, and shows what the desk has. Its cursor stays while the keyboard is elsewhere. Behind a time it
/// goes on to the next boat, also when the start list of a long-distance race has changed meanwhile.
class CGridTableCourse : public PaneGrid {
    Q_OBJECT
public:
    explicit CGridTableCourse(RaceDesk& desk);

    static constexpr QColor touched{255, 214, 102}, missed{247, 150, 140}, incomplete{226, 214, 247};

    // A boat is a row of the results; -1: none
    int GetBoat() const { return boats.GetSourceRow(GetCurRow()); } // under the cursor
    int GetTimeOfBoat(int boat) const;                              // also one that waits for the database
    bool GoToBoat(int boat);                                        // to its first cell; false when it is hidden
    void StayOnce() { named = GetBoat(), awaited = -1; }            // its bib was typed: the next Down stays with it
    void FollowBoat(int boat); // in the same column, unless something is being typed
    virtual void Hide(const QSet<QString>& codes);
    void SetStatus(int status); // of the boat under the cursor, in place of what is being typed unless that was refused
    QString GetOpenText() const { return IsInPlaceEditing() && !IsRefused() ? typedText : QString(); }
    void DropEdit();
    bool EnterTime(int boat, int time, const QString& typed = {}); // false: it is not to be

    CellNeed NeedOf(CCellID cell) override;

Q_SIGNALS:
    void TimeTyped(int bib, int time);              // at an intermediate post, its split
    void TextDropped(int bib, const QString& text); // it is no result
    void CursorMoved();

protected:
    QString GetCellText(int row, int column) const override;
    CellColours GetCellColours(int row, int column) const override;
    void DrawCell(QPainter& painter, const QRect& area, int row, int column) override;
    void EditCell(int row, int column) override;
    void OnEndEdit(GridEditResult& result) override;
    bool Refuses(const GridEditResult& typed) override;
    void ContinueEdit(QKeyEvent& key) override;
    void ShowContextMenu(QPoint position) override; // with the actions of this widget
    void showEvent(QShowEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

    // ---- What differs in a slalom

    virtual int GetFirstCell(int /*row*/) const { return GetTimeColumn(); } // where the typing of a boat begins
    virtual bool TypeKey(const QKeyEvent& key);
    virtual bool EnterText(const GridEditResult& result);
    virtual void GoOn(int row); // behind a time or a status of that boat

    std::optional<Gate> GetGate(int column) const;
    int GetColumnOf(int shown) const { return std::max(FindColumn(boats.GetColumnName(shown)), 0); }
    int GetTimeColumn() const { return GetColumnOf(timeColumn); }
    int GetTime(int row) const { return GetTimeOfBoat(boats.GetSourceRow(row)); }
    bool IsPassedOver(int row) const;

    void MoveTo(int row, int column);
    void GoToRow(int row);
    void GoToFirstBoat(int fromRow = 0);
    void OpenCell();

    std::optional<int> GetBib(int boat);          // none, and the user is told, when another boat has it, or has it too
    bool DropText(int boat, const QString& text); // says so; false
    std::optional<int> ReadTime(const GridEditResult& typed) const;

    RaceDesk& desk;
    ResultsExcerpt boats;
    QString timeFormat;
    int timeColumn = -1, penaltyColumn = -1, firstGate = -1, startColumn = -1; // of `boats`

private:
    void AddSlalomColumns();
    void AddLongDistanceColumns();
    void ShowChanges(const std::vector<int>& changed);
    void FollowList(const std::vector<int>& before, int row, const std::vector<int>& changed);
    void StepBack();

    bool wasShown = false;
    QHash<int, int> waitingTimes; // by boat: typed, and not yet taken by the database

    std::optional<int> named; // a boat: see StayOnce
    int awaited = -1;         // the boat to which the typing has gone on by itself
    bool mayOpenEditor = false;
    int editedBoat = -1, editedBib = 0;
};
