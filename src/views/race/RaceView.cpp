#include "views/race/RaceView.h"
#include "results/Ranks.h"
#include "timing/race/ManualTime.h"
#include "ui/Keys.h"
#include "ui/Openers.h"
#include "ui/Prompts.h"
#include "views/BibFinder.h"
#include "views/TimeQuestions.h"

RaceView::RaceView(int templateId, RaceDesk& desk, CBestClassView& ranking, std::unique_ptr<CGridTableCourse> boats)
    : CResizingView(templateId),
      ownGrid(std::move(boats)),
      grid(*ownGrid),
      desk(desk),
      ranking(ranking),
      heading(new QHBoxLayout),
      legends(new QHBoxLayout)
{
    PlaceControls();
    AddStatusKeys();
    setFocusProxy(&grid);
    connect(&grid, &CGridTableCourse::CursorMoved, this, &RaceView::ShowBoat);
    connect(&grid, &CGridTableCourse::TextDropped, this, [&desk](int bib, const QString& text) {
        desk.ShowLine(DroppedLine(bib, text, desk.GetResults()), LogKind::Error);
    });
    ShowScope({});
    ShowBoat();
}

void RaceView::PlaceControls()
{
    heading->setSpacing(0);
    heading->addWidget(&scope, 3);
    heading->addWidget(&boat, 4);
    heading->addWidget(&result);
    scope.SetColors(Colours::header, Colours::header, Colours::ink);
    (new QHBoxLayout(&buttons))->setContentsMargins({});

    auto* rows = new QVBoxLayout(this);
    rows->setContentsMargins(4, 2, 4, 4);
    rows->setSpacing(4);
    rows->addLayout(heading);
    rows->addWidget(&grid, 1);
    rows->addWidget(&buttons);
    rows->addLayout(legends);
}

// ---- The heading

void RaceView::ShowScope(const QString& filter)
{
    const QString post = desk.post > 0 && !desk.GetResults().IsSlalom() ? QString(" - Inter %1").arg(desk.post) : "";
    scope.SetText(
        QString("Manche %1%2 - ").arg(desk.run).arg(post) + (filter.isEmpty() ? "Toutes les Embarcations" : filter));
}

// The result must not be cut, so the name gives way.
void RaceView::ShowBoat()
{
    constexpr int margins = 24;
    QString name, time;
    if (const int row = grid.GetBoat(); row >= 0) {
        name = desk.GetResults().GetCell(row, "Dossard") + " " + desk.GetResults().GetCell(row, "Bateau");
        if (desk.GetInt(row, "Tps") != ChronoNone) time = desk.GetText(row, "Tps");
        if (const int rank = desk.GetInt(row, "Cltc"); rank > 0) time += QString(" (%1)").arg(rank);
    }
    boat.SetText(name);
    result.SetText(time);
    result.setMinimumWidth(result.fontMetrics().horizontalAdvance(time) + margins);
}

// ---- Keys and buttons

// A function key that is held down a little too long must not give its status to the next boats too. What is selected in a
// field is copied from there, else the ranking, which never has the keyboard.
bool RaceView::OnKey(const QKeyEvent& key)
{
    if (IsHeldFunctionKey(key)) return true;
    const auto* list = qobject_cast<QComboBox*>(window()->focusWidget()); // which edits the cells
    const auto* field = list ? list->lineEdit() : qobject_cast<QLineEdit*>(window()->focusWidget());
    if (key.matches(QKeySequence::Copy) && !(field && field->hasSelectedText())) return ranking.Copy(), true;
    if (!IsPlus(key)) return CResizingView::OnKey(key);
    if (FinishTyping(*this)) FindBib();
    return true;
}

void RaceView::AddStatusKeys()
{
    for (const auto& [key, name, status] : statusKeys) {
        AddKey(key, [this, status = status] { SetStatus(status); }, Typing::GoesOn);
        legends->addWidget(new QLabel(QString("<b>%1</b> %2").arg(key, name), this));
        legends->addSpacing(12);
    }
    legends->addStretch(1);
}

void RaceView::AddButton(const QString& text, std::function<void()> run)
{
    auto* button = new CKeyButton(text, &buttons);
    button->setFocusPolicy(Qt::NoFocus);
    button->setMinimumWidth(60); // else the panes beside could not be widened
    buttons.layout()->addWidget(button);
    connect(button, &QPushButton::clicked, this, [=, this] {
        if (FinishTyping(*this)) run();
    });
    if (text.contains('@')) AddKey(qPrintable(text.section('@', 1, 1)), run);
}

void RaceView::AddSearchButtons()
{
    AddButton("Dossard @F3@", [this] { FindBib(); });
    AddButton("Catég. @F4@", [this] { ChooseCategory(); });
}

void RaceView::AddEditionsButton(const char* report)
{
    AddButton("Editions @F10@", [=, this] { openers.editions(this, desk.GetBase(), report); });
}

void RaceView::AddDeleteButton()
{
    AddButton("Suppression @F12@", [this] {
        CSupprTps dialog(this, desk.GetResults().IsSlalom());
        dialog.countBoats = [this](int first, int last) {
            int count = 0;
            for (int row = 0; row < desk.GetResults().GetNbRows(); ++row)
                count += desk.GetBib(row) >= first && desk.GetBib(row) <= last;
            return count;
        };
        if (dialog.exec()) Delete(dialog.First(), dialog.Last(), dialog.kind.Value());
    });
}

// ---- Which boats are seen

void RaceView::FindBib()
{
    AskForBib(grid, [this](int bib) { return GoToBib(bib); });
}

bool RaceView::GoToBib(int bib)
{
    desk.LookFor(bib);
    const int row = desk.GetResults().FindRowByBib(bib);
    if (row < 0) return TellUnknownBib(this, bib), false;
    GoToBoat(row);
    grid.StayOnce();
    return true;
}

int RaceView::FindBoat(int bib)
{
    desk.LookFor(bib);
    return bib > 0 ? desk.FindRow(bib) : -1;
}

void RaceView::Refuse(const QString& why)
{
    QApplication::beep();
    desk.ShowLine(why, LogKind::Error);
}

void RaceView::GoToBoat(int resultsRow)
{
    if (grid.GoToBoat(resultsRow)) return;
    Filter({}, {});
    grid.GoToBoat(resultsRow);
}

void RaceView::ChooseCategory()
{
    CBase base(desk.GetBase());
    CSqlTableChrono boats = desk.GetResults(); // they go on finishing under the dialog
    boats.base = &base;
    if (!openers.categories(this, boats, false)) return;

    const QList<QString> all = boats.GetRowsByCode().keys();
    QSet<QString> hidden(all.begin(), all.end());
    ApplyFilterAndRank(boats);
    for (const QString& code : boats.GetRowsByCode().keys()) hidden.remove(code);
    const auto& chosen = boats.selection;
    Filter(hidden,
        !chosen.categoryCode.isEmpty() ? chosen.categoryCode
        : !chosen.title.isEmpty()      ? chosen.title
                                       : chosen.condition);
}

void RaceView::Filter(const QSet<QString>& hidden, const QString& title)
{
    grid.Hide(hidden);
    ranking.Hide(hidden);
    ShowScope(title);
}
