#include "views/race/GridTableCourse.h"
#include "data/values/StatusText.h"
#include "grid/ComboChrono.h"
#include "results/Penalties.h"
#include "ui/Keys.h"
#include "views/TimeQuestions.h"

// ---- Columns and rows

CGridTableCourse::CGridTableCourse(RaceDesk& desk, ResultsExcerpt& excerpt) : desk(desk), boats(excerpt)
{
    boats.AddBoat(ResultsExcerpt::OnDemand);
    if (desk.GetResults().IsSlalom()) AddSlalomColumns();
    else AddLongDistanceColumns();
    boats.AddResult();
    boats.AddOfRun("Clt", "Clt", 4, ResultsExcerpt::OnDemand);
    boats.Fill();

    setAccessibleName("Embarcations");
    KeepFont("ClassView", "FontGrid");
    SetSelectionMode(GridSelectionMode::Edit);
    Show(boats, boats.GetUsualColumns(), "ClassView", boats.GetLayoutName());
    if (const CSqlField* time = boats.GetColumn(timeColumn)) {
        timeFormat = time->GetFormat();
        SetColumnInput(time->GetName(), std::make_unique<CInputInfoComboChrono>(timeFormat));
    }
    if (totalColumn >= 0)
        SetColumnInput(boats.GetColumnName(totalColumn), std::make_unique<CInputInfoEdit>(InputStyle::Any, 10));

    connect(this, &CGridTableCourse::CursorMoved, this, [this] {
        isJudged = false;
        isTimeAwaited = GetCurCol() == GetTimeColumn() && GetTime(GetCurRow()) == ChronoNone;
    });
    GoToFirstBoat();
    connect(&desk, &RaceDesk::RowsChanged, this, &CGridTableCourse::ShowChanges);
    connect(this, &CGridTable::FocusSet, this, [this](int row, int column) {
        SetCurRow(row);
        SetCurCol(column);
        Q_EMIT CursorMoved();
    });
}

void CGridTableCourse::AddSlalomColumns()
{
    boats.AddOfRun("Heure_depart", "Départ", 8, ResultsExcerpt::OnDemand);
    timeColumn = boats.AddTime();
    const CSqlTableChrono& results = desk.GetResults();
    if (desk.isGateByGate && timeColumn >= 0) {
        firstGate = boats.GetNbColumns();
        for (int position = 0; const int column : PenaltyColumns(results, desk.run).judged) {
            const Gate gate = desk.gates.At(position++);
            const QString letter = gate.boat ? QString(QChar('a' + gate.boat - 1)) : QString();
            boats.Add(results.GetColumnName(column), QString::number(gate.number) + letter, 1);
        }
    }
    const int penalty = boats.AddPenalty();
    if (!desk.isGateByGate) totalColumn = penalty;
}

void CGridTableCourse::AddLongDistanceColumns()
{
    const bool isAtPost = desk.post > 0;
    startColumn = boats.AddOfRun("Heure_depart", "Départ", 8);
    const QString title = QString("Inter %1").arg(std::max(desk.post, 1));
    const int split = boats.Add("Tps_inter", title, 8, isAtPost ? ResultsExcerpt::Usual : ResultsExcerpt::OnDemand);
    const int finish = boats.AddTime();
    timeColumn = isAtPost ? split : finish;
}

// A boat that is added comes last, so an open editor stays with its own.
void CGridTableCourse::ShowChanges(const std::vector<int>& changed)
{
    for (const int boat : changed) waitingTimes.remove(boat);
    boats.Fill();
    Refresh();
    if (isTimeAwaited && !IsInPlaceEditing() && GetTime(GetCurRow()) > 0 && FindEmptyCell(GetCurRow(), 0) >= 0) {
        GoToRow(GetCurRow()); // what is typed next is for its gates
        marks = {GetCursor()};
    }
    Q_EMIT CursorMoved();
}

void CGridTableCourse::Hide(const QSet<QString>& codes)
{
    StopInPlaceEdit();
    const int boat = GetBoat();
    boats.hidden = codes;
    ShowChanges();
    if (!GoToBoat(boat)) GoToFirstBoat();
}

std::optional<Gate> CGridTableCourse::GetGate(int column) const
{
    const int position = TableColumn(column) - firstGate;
    if (firstGate < 0 || position < 0 || position >= desk.gates.GetLength()) return {};
    return desk.gates.At(position);
}

bool CGridTableCourse::IsTyped(int column) const
{
    const int shownThere = TableColumn(column);
    return shownThere >= 0 && (shownThere == timeColumn || shownThere == totalColumn || GetGate(column));
}

// One that still waits counts: else the cursor would come back for it, and take the next boat's.
int CGridTableCourse::GetTimeOfBoat(int boat) const
{
    return waitingTimes.value(boat, desk.GetResults().GetCellInt(boat, boats.GetColumnName(timeColumn)));
}

// ---- Looks

QString CGridTableCourse::GetCellText(int row, int column) const
{
    const bool isStart = row >= 0 && TableColumn(column) == startColumn;
    const int realStart = isStart ? desk.GetInt(boats.GetSourceRow(row), "Heure_depart_reel") : 0;
    if (realStart > 0) return FormatChrono(realStart, boats.GetColumn(startColumn)->GetFormat());
    return PaneGrid::GetCellText(row, column);
}

CellNeed CGridTableCourse::NeedOf(CCellID cell)
{
    constexpr int air = 8;
    const auto gate = GetGate(cell.column);
    if (gate && cell.row > 0) return {0, DrawRight}; // its title has room for any penalty
    if (gate) return {fontMetrics().horizontalAdvance(gate->boat ? "000" : "00") + air, DrawRight};

    CellNeed need = PaneGrid::NeedOf(cell);
    if (cell.row == 0 && TableColumn(cell.column) == timeColumn) // its editor has a button too
        need.width = fontMetrics().horizontalAdvance("0:00:00,00") + 2 * air;
    return need;
}

CellColours CGridTableCourse::GetCellColours(int row, int column) const
{
    if (row < 0 || IsSelected(row, column)) return PaneGrid::GetCellColours(row, column);
    if (GetGate(column)) {
        const CSqlData* penalty = boats.GetValue(row, TableColumn(column));
        if (!penalty) return PaneGrid::GetCellColours(row, column); // a gap in the colour of its row
        if (penalty->GetLong() > 0) return {Colours::ink, penalty->GetLong() == gateTouched ? touched : missed};
    }
    if (desk.LacksGates(boats.GetSourceRow(row))) return {Colours::ink, incomplete};
    if (row == GetCurRow()) return {Colours::ink, Colours::paleAccent};
    return PaneGrid::GetCellColours(row, column);
}

// Gates stand closer than other cells, or they would not all be in sight.
void CGridTableCourse::DrawCell(QPainter& painter, const QRect& area, int row, int column)
{
    const auto gate = GetGate(column);
    if (!gate) return PaneGrid::DrawCell(painter, area, row, column);

    DrawGround(painter, area, row, column);
    const QString text = GetCellText(row, column);
    if (row < 0) painter.setFont(TitleFont(font()));
    DrawText(painter, area, text, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
    if (row < 0) painter.setFont(font());
    else if (desk.IsCancelled(boats.GetSourceRow(row), *gate))
        painter.drawLine(area.left() + 3, area.center().y(), area.right() - 3, area.center().y());
}

void CGridTableCourse::ShowContextMenu(QPoint position)
{
    QMenu menu(this);
    menu.addActions(actions());
    menu.addSeparator();
    AddContextCommands(menu);
    const int row = GetCurRow();
    menu.exec(position);
    if (GetCurRow() != row) GoToRow(row); // arranging the columns forgets the cursor
}

// ---- The cursor

void CGridTableCourse::MoveTo(int row, int column)
{
    if (row < 0 || row >= boats.GetNbRows()) return;
    SetFocusCell(row, column);
    SetCurRow(row);
    SetCurCol(column);
    if (isVisible()) EnsureVisible(row, column);
    Q_EMIT CursorMoved();
}

int CGridTableCourse::FindEmptyCell(int row, int from) const
{
    for (int column = from; column < GetColumnCount() && GetTime(row) >= 0; ++column)
        if (IsTyped(column) && IsEmpty(row, column)) return column;
    return -1;
}

void CGridTableCourse::GoToRow(int row)
{
    const int empty = FindEmptyCell(row, 0);
    horizontalScrollBar()->setValue(0);
    MoveTo(row, empty < 0 ? GetTimeColumn() : empty);
}

// The typing goes on at the first that lacks something.
void CGridTableCourse::GoToFirstBoat()
{
    const auto lacksNothing = [this](int row) {
        return GetTime(row) != ChronoNone && !desk.LacksGates(boats.GetSourceRow(row));
    };
    int first = 0;
    while (first < boats.GetNbRows() && lacksNothing(first)) ++first;
    GoToRow(first < boats.GetNbRows() ? first : 0);
}

bool CGridTableCourse::GoToBoat(int resultsRow)
{
    const int row = boats.FindSourceRow(resultsRow);
    if (row >= 0) GoToRow(row);
    return row >= 0;
}

void CGridTableCourse::FollowBoat(int resultsRow)
{
    if (!IsInPlaceEditing()) MoveTo(boats.FindSourceRow(resultsRow), GetCurCol());
}

void CGridTableCourse::GoOn(int row, int from)
{
    if (const int empty = FindEmptyCell(row, from); empty >= 0) MoveTo(row, empty);
    else GoToNextBoat(row);
}

// Of one with a status there is nothing to type. After the last boat the cursor leaves the gates: a key too many would
// change one.
void CGridTableCourse::GoToNextBoat(int row)
{
    int next = row + 1;
    while (next < boats.GetNbRows() && GetTime(next) < 0) ++next;
    if (next >= boats.GetNbRows()) return MoveTo(row, GetColumnCount() - 1);
    GoToRow(next);
    isJudged = GetFirstJudged() >= 0 && FindEmptyCell(next, 0) < 0;
}

// Its slip may lie among the others, or have been typed out of turn: no key can tell.
void CGridTableCourse::AskAboutSlip()
{
    const int boat = GetBoat();
    const QString question = "Dossard %1 : ses pénalités sont déjà saisies.\nRetaper sa fiche ?";
    const bool isTyped = Ask(this, question.arg(desk.GetBib(boat)));
    const int row = boats.FindSourceRow(boat);
    if (row < 0) return;
    if (!isTyped) return GoToNextBoat(row);
    for (int column = 0; column < GetColumnCount(); ++column)
        if (const auto gate = GetGate(column)) TypeGate(*gate, -1);
    MoveTo(row, GetFirstJudged());
}

void CGridTableCourse::StepBack()
{
    const int width = GetColumnCount();
    for (int cell = GetCurRow() * width + GetCurCol() - 1; cell >= 0; --cell)
        if (IsTyped(cell % width) && (GetTime(cell / width) >= 0 || cell / width == GetCurRow()))
            return MoveTo(cell / width, cell % width);
}

void CGridTableCourse::showEvent(QShowEvent* event)
{
    PaneGrid::showEvent(event);
    const auto reveal = [this] { EnsureVisible(GetCurRow(), GetCurCol()); };
    if (!std::exchange(wasShown, true)) QMetaObject::invokeMethod(this, reveal, Qt::QueuedConnection);
}

// ---- Keys

static bool IsCharacter(const QKeyEvent& key) { return !key.text().isEmpty() && key.text()[0].isPrint(); }

std::optional<int> CGridTableCourse::GetBib(int boat)
{
    const int bib = desk.GetBib(boat);
    desk.FollowBibs();
    if (boat >= 0 && desk.FindRow(bib) == boat) return bib;
    if (const int now = desk.GetBib(boat); now == bib) QApplication::beep();
    else // some go by the bib that they have seen, others by the name
        Tell(this,
            QString("%1 n'a plus le dossard %2, mais le %3.\nRien n'est enregistré : recommencez.")
                .arg(desk.GetResults().GetCell(boat, "Bateau"))
                .arg(bib)
                .arg(now),
            "Information Dossard");
    return {};
}

void CGridTableCourse::keyPressEvent(QKeyEvent* event)
{
    if (IsInPlaceEditing()) return event->ignore();       // what its editor did not want
    if (IsCharacter(*event) && IsHeldKey(*event)) return; // it would run on over the next gates and boats
    if (GetBoat() >= 0 && !(event->modifiers() & (Qt::ControlModifier | Qt::AltModifier)) && TypeKey(*event)) return;
    const QScopedValueRollback opens(mayOpenEditor, !event->text().isEmpty()); // an arrow opens none
    PaneGrid::keyPressEvent(event);
}

bool CGridTableCourse::TypeKey(const QKeyEvent& key)
{
    switch (key.key()) {
    case Qt::Key_Return:
    case Qt::Key_Enter: return GoOnByEnter(), true;
    case Qt::Key_Backspace: return StepBack(), true;
    case Qt::Key_Delete: return EmptyCell(), true;
    }
    if (!IsCharacter(key)) return false;

    const QString text = key.text();
    if (isJudged && (text == "*" || text[0].isDigit())) return AskAboutSlip(), true;
    if (!IsTyped(GetCurCol()) && text != "*" && text != " ") GoToRow(GetCurRow()); // to what its boat waits for
    const int column = GetCurCol();
    const auto gate = GetGate(column);
    if (text == "*" && (firstGate >= 0 || totalColumn >= 0)) FillGates();
    else if (gate && PenaltyOf(text[0])) TypeMark(*gate, text[0]);
    else if (gate && TypeTime(text[0])) return true;
    else if (gate) DropText(GetBoat(), text);
    else if (!IsTyped(column)) QApplication::beep();
    else if (text == " ") OpenCell();
    else return false;
    return true;
}

void CGridTableCourse::GoOnByEnter()
{
    const int row = GetCurRow(), from = GetGate(GetCurCol()) ? GetColumnCount() : GetCurCol() + 1; // it skips no gate
    const bool cameByItself = marks.end == GetCursor() && marks.keys.isEmpty();
    marks = {};
    if (!cameByItself || FindEmptyCell(row, from) >= 0) GoOn(row, from);
}

CGridTableCourse::Marks CGridTableCourse::TakeMarks()
{
    Marks typed = std::exchange(marks, {});
    return typed.end == GetCursor() && !typed.pause.hasExpired() ? typed : Marks{GetCursor()};
}

void CGridTableCourse::TypeMark(const Gate& gate, QChar mark)
{
    if (!GetBib(GetBoat())) return;
    const int row = GetCurRow(), next = GetCurCol() + 1;
    const CSqlData* stored = boats.GetValue(row, TableColumn(GetCurCol()));
    Marks typed = TakeMarks();
    typed.keys += mark;
    typed.replaced.push_back({gate.number, gate.boat, stored ? stored->GetLong() : -1});
    typed.pause = Marks().pause;
    TypeGate(gate, *PenaltyOf(mark));
    if (GetGate(next)) MoveTo(row, next);
    else GoToNextBoat(row), typed = {};
    typed.end = GetCursor();
    marks = std::move(typed);
}

void CGridTableCourse::TypeGate(Gate gate, int seconds)
{
    gate.seconds = seconds;
    if (const auto bib = GetBib(GetBoat())) Q_EMIT GateTyped(*bib, gate);
}

// A stopwatch was read, or the time is typed anew: "95" is no gate's, nor "52,".
bool CGridTableCourse::TypeTime(QChar key)
{
    static const QRegularExpression beginning("^([1-9]\\d{0,4}|\\d{1,3}[.,:])$");
    Marks before = TakeMarks();
    const QString typed = before.keys + key;
    if (!typed.contains(beginning)) return false;
    MoveTo(GetCurRow(), GetTimeColumn());
    OpenCell();
    if (!IsInPlaceEditing()) return true;
    GetEditorLine()->insert(typed);
    opening = std::move(before);
    return true;
}

void CGridTableCourse::FillGates()
{
    const int row = GetCurRow();
    const auto bib = GetBib(GetBoat());
    if (!bib) return;
    Q_EMIT GatesFilled(*bib);
    if (GetTime(row) == ChronoNone) MoveTo(row, GetTimeColumn());
    else GoToNextBoat(row);
    marks = {GetCursor()};
}

void CGridTableCourse::EmptyCell()
{
    const int column = GetCurCol();
    if (const auto gate = GetGate(column)) TypeGate(*gate, -1);
    else if (TableColumn(column) == timeColumn) EnterTime(GetBoat(), ChronoNone);
    else if (IsTyped(column)) EnterTotal(GetBoat(), {});
    else QApplication::beep();
}

void CGridTableCourse::SetStatus(int status)
{
    if (IsRefused()) return QApplication::beep(); // it is for the next boat, from somebody who looks at a paper
    QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
    if (IsInPlaceEditing()) QApplication::sendEvent(GetEditor(), &escape);
    const int row = GetCurRow();
    if (EnterTime(GetBoat(), status) && status != ChronoNone) GoToNextBoat(row); // else this one is expected again
}

// ---- Editors

void CGridTableCourse::mouseDoubleClickEvent(QMouseEvent* event)
{
    const QScopedValueRollback opens(mayOpenEditor, true);
    PaneGrid::mouseDoubleClickEvent(event);
}

void CGridTableCourse::OpenCell()
{
    const QScopedValueRollback opens(mayOpenEditor, true);
    EditCell(GetCurRow(), GetCurCol());
}

void CGridTableCourse::EditCell(int row, int column)
{
    const auto bib = mayOpenEditor ? GetBib(boats.GetSourceRow(row)) : std::nullopt;
    if (!bib) return;
    edited = {row, column};
    editedBib = *bib;
    marks = {};
    opening.reset();
    PaneGrid::EditCell(row, column);
}

void CGridTableCourse::OnEndEdit(GridEditResult& result)
{
    const auto before = std::exchange(opening, {});
    const bool isTaken = result.changed && EnterText(result);
    result.notifyParent = result.changed && !isTaken; // then the cursor stays
    if (!before) return;
    if (!result.changed) return MoveTo(before->end.row, before->end.column);
    const int bib = desk.GetBib(boats.GetSourceRow(result.row));
    for (const Gate& gate : before->replaced) Q_EMIT GateTyped(bib, gate); // they were digits of a time, taken or not
    if (!isTaken) MoveTo(before->end.row, before->end.column - int(before->replaced.size()));
}

void CGridTableCourse::ContinueEdit(QKeyEvent& key)
{
    if (key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter) GoOn(edited.row, edited.column + 1);
    else PaneGrid::ContinueEdit(key);
}

bool CGridTableCourse::DropText(int boat, const QString& text)
{
    QApplication::beep();
    Q_EMIT TextDropped(desk.GetBib(boat), text);
    return false;
}

bool CGridTableCourse::IsTypedTime(const GridEditResult& result) const
{
    static const QRegularExpression separator("[.,:]");
    return TableColumn(result.column) == timeColumn || typedText.contains(separator); // else a total
}

bool CGridTableCourse::Refuses(const GridEditResult& typed)
{
    const bool isValue = IsTypedTime(typed) ? ReadEditedTime(typed.text, typedText, timeFormat).has_value()
                                            : desk.ReadTotal(typed.text).has_value();
    return !isValue && !DropText(boats.GetSourceRow(edited.row), typedText);
}

bool CGridTableCourse::EnterText(const GridEditResult& result)
{
    const int boat = boats.GetSourceRow(result.row);
    if (desk.GetBib(boat) != editedBib) return DropText(boat, typedText);
    if (!IsTypedTime(result)) return EnterTotal(boat, result.text);
    edited.column = GetTimeColumn();
    const auto time = ReadEditedTime(result.text, typedText, timeFormat);
    return time ? EnterTime(boat, *time, typedText) : DropText(boat, typedText);
}

bool CGridTableCourse::EnterTime(int boat, int time, const QString& typed)
{
    const auto bib = GetBib(boat);
    if (!bib) return false;
    const CSqlTableChrono& results = desk.GetResults();
    const int stored = GetTimeOfBoat(boat);
    if (stored != time && stored != ChronoNone && !IsToBeReplaced(this, *bib, stored, time, results)) return false;
    if (time == ChronoNone && GetTimeOfBoat(boat) != stored)
        return false; // it is gone, and nobody asked about the next
    if (stored != time && !IsMeant(this, *bib, time, typed, results)) return false;
    isTimeAwaited = false; // it is here, and the key that ended it moves the cursor
    if (stored != time || desk.GetNbWaiting() > 0) Q_EMIT TimeTyped(*bib, time);
    if (desk.GetNbWaiting() > 0) waitingTimes[boat] = time;
    return true;
}

bool CGridTableCourse::EnterTotal(int boat, const QString& text)
{
    const auto bib = GetBib(boat);
    if (!bib) return false;
    const auto total = desk.ReadTotal(text);
    if (!total) return DropText(boat, text);
    Q_EMIT TotalTyped(*bib, *total);
    return true;
}
