#pragma once
#include "views/PaneGrid.h"
#include "views/race/ResultsExcerpt.h"

/// The boats of a run in start order, where the operator types their times and penalties. It stores nothing itself: it
/// tells what was typed for which bib, and shows what the desk has. Its rows never move, and its cursor stays while the
/// keyboard is elsewhere.
class CGridTableCourse : public PaneGrid {
    Q_OBJECT
public:
    CGridTableCourse(RaceDesk& desk, ResultsExcerpt& boats); // an empty one, which it fills

    static constexpr QColor touched{255, 214, 102}, missed{247, 150, 140}, incomplete{226, 214, 247};

    int GetBoat() const { return boats.GetSourceRow(GetCurRow()); } // under the cursor: its row in the results, or -1
    bool GoToBoat(int resultsRow);                                  // to its first empty cell; false when it is hidden
    void FollowBoat(int resultsRow); // in the same column, unless something is being typed
    void Hide(const QSet<QString>& codes);
    void SetStatus(int status); // of the boat under the cursor, in place of what is being typed unless that was refused

    CellNeed NeedOf(CCellID cell) override;

Q_SIGNALS:
    void TimeTyped(int bib, int time); // at an intermediate post, its split
    void GateTyped(int bib, const Gate& gate);
    void GatesFilled(int bib);
    void TotalTyped(int bib, int total);            // -1: none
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

private:
    void AddSlalomColumns();
    void AddLongDistanceColumns();
    void ShowChanges(const std::vector<int>& changed = {});

    std::optional<Gate> GetGate(int column) const;
    bool IsTyped(int column) const;
    bool IsEmpty(int row, int column) const { return !boats.GetValue(row, TableColumn(column)); }
    int FindEmptyCell(int row, int from) const; // a typed one; -1 without
    int GetTimeColumn() const { return std::max(FindColumn(boats.GetColumnName(timeColumn)), 0); }
    int GetFirstJudged() const // of its columns; -1: none
    {
        const int column = firstGate >= 0 ? firstGate : totalColumn;
        return column < 0 ? -1 : FindColumn(boats.GetColumnName(column));
    }
    int GetTime(int row) const { return GetTimeOfBoat(boats.GetSourceRow(row)); }

    CCellID GetCursor() const { return {GetCurRow(), GetCurCol()}; }
    void MoveTo(int row, int column);
    void GoToRow(int row);
    void GoToFirstBoat();
    void GoOn(int row, int from);
    void GoToNextBoat(int row);
    void AskAboutSlip();
    void StepBack();

    // A boat is a row of the results
    std::optional<int> GetBib(int boat); // none, and the user is told, when another boat has it, or has it too
    int GetTimeOfBoat(int boat) const;
    bool TypeKey(const QKeyEvent& key);
    void GoOnByEnter();
    void TypeMark(const Gate& gate, QChar mark);
    void TypeGate(Gate gate, int seconds);
    bool TypeTime(QChar key);
    void FillGates();
    void EmptyCell();
    void OpenCell();
    bool IsTypedTime(const GridEditResult& result) const;
    bool EnterText(const GridEditResult& result);
    bool DropText(int boat, const QString& text); // says so; false
    bool EnterTime(int boat, int time, const QString& typed = {});
    bool EnterTotal(int boat, const QString& text);

    RaceDesk& desk;
    ResultsExcerpt& boats;
    int timeColumn = -1, totalColumn = -1, firstGate = -1, startColumn = -1; // of `boats`
    QString timeFormat;
    bool wasShown = false;
    QHash<int, int> waitingTimes; // by boat: typed, and not yet taken by the database
    bool isTimeAwaited = false;   // under the cursor
    bool isJudged = false;        // the boat to which the typing has led, and nobody has moved the cursor since

    // Typed in one go before this cell: the next key may show that they were the beginning of a time. Without any, the
    // cursor came here by itself, and an Enter that was meant to bring it skips no boat.
    struct Marks {
        CCellID end{};
        QString keys{};
        std::vector<Gate> replaced{};
        QDeadlineTimer pause{2000}; // which ends the go
    };
    Marks TakeMarks(); // those that the next key continues
    Marks marks;
    std::optional<Marks> opening; // of the time that is being edited

    bool mayOpenEditor = false;
    CCellID edited;
    int editedBib = 0;
};
