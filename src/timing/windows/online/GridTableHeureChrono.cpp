#include "timing/windows/online/GridTableHeureChrono.h"
#include "timing/windows/dialogs/ImportSequenceDlg.h"
#include "timing/windows/online/BibValidator.h"
#include "timing/windows/online/SequencePrompts.h"
#include "ui/Keys.h"
#include "ui/Prompts.h"
#include "views/BibFinder.h"

using Purpose = RunTiming::Purpose;

CGridTableHeureChrono::CGridTableHeureChrono(RunTiming& timing, Channel channel) : timing(timing), channel(channel)
{
    setAccessibleName(QString("Grille ") + channelNames[channel].title);
    SetSelectionMode(GridSelectionMode::Edit);
    setInputMethodHints(Qt::ImhPreferNumbers);
    typedColumns = "Dossard";
    QFont larger = font();
    larger.setPixelSize(15);
    setFont(larger);
    if (!IsInter(channel))
        KeepFont("ChronoOnLineView", channel == Channel::Start ? "FontGridDepart" : "FontGridArrivee");
}

void CGridTableHeureChrono::Load(const QString& section)
{
    static constexpr PerChannel<const char*> layouts{{"GridDepart", "GridArrivee", "GridInter1", "GridInter2"}};
    Show(timing.GetSequences(channel), "Seq,Dossard,Heure,Provenance,Dossard_anc,Reserve", section, layouts[channel]);
    SetColumnInput("Dossard", std::make_unique<CInputInfoEdit>(InputStyle::Number, 8));
    SetColumnInput("Heure", std::make_unique<CInputInfoEdit>(InputStyle::Any, 16));
    const auto showLast = [this] { ShowRow(table->GetNbRows() - 1, false); };
    QMetaObject::invokeMethod(this, showLast, Qt::QueuedConnection); // once the grid has its size
}

QString CGridTableHeureChrono::GetCellText(int row, int column) const
{
    const QString text = TimingGrid::GetCellText(row, column);
    return row >= 0 && GetColumnName(column).startsWith("Dossard") ? timing.GetShown(text) : text;
}

void CGridTableHeureChrono::ShowRow(int row, bool awaitsBib)
{
    const int top = GridView::VisibleCells().minRow;
    if (awaitsBib) GoTo(row);
    else if (row >= 0 && !IsInPlaceEditing()) EnsureVisible(row, -1);
    if (const int scrolled = GridView::VisibleCells().minRow - top)
        NoteMove([=](int underMouse) { return underMouse - scrolled; });
}

void CGridTableHeureChrono::GoToMissingBib()
{
    StopInPlaceEdit();
    const int row = timing.GetRowToCorrect(channel);
    GoTo(row >= 0 ? row : std::max(table->GetNbRows() - 1, 0));
    // Only a key on top of it was cancelled: what is typed now is for this row all the same.
    if (row >= 0 && !table->GetCell(row, "Dossard").isEmpty()) EditCell(row, GetFocusCol());
}

int CGridTableHeureChrono::TakeSelectedSeq()
{
    const int seq = GetCurRow() < 0 ? -1 : table->GetCellInt(GetCurRow(), "Seq");
    StopInPlaceEdit();
    return seq;
}

// ---- Editing

// Under its rows there is none to correct.
void CGridTableHeureChrono::mousePressEvent(QMouseEvent* event)
{
    TimingGrid::mousePressEvent(event);
    if (GridView::CellAt(event->position().toPoint())) return;
    SetFocusCell(-1, -1);
    SetCurRow(-1);
}

// Under its rows, too, from a list: the next bib is for the large box. Who types in such a box goes on there.
bool CGridTableHeureChrono::TakesKeyboard(const QMouseEvent& click) const
{
    const QWidget* list = window()->focusWidget(); // or the editor of its cell
    while (list && !dynamic_cast<const GridView*>(list)) list = list->parentWidget();
    return list ? click.button() == Qt::LeftButton && GridView::TakesKeyboard(click) : TimingGrid::TakesKeyboard(click);
}

bool CGridTableHeureChrono::TakesText(int row, int column) const
{
    return TimingGrid::TakesText(row, column) &&
           (GetColumnName(column) != "Heure" || timing.CanEditTime(channel, table->GetCellInt(row, "Seq")));
}

bool CGridTableHeureChrono::EditBibOfRow()
{
    const int row = GetCurRow();
    if (TakesText(row, GetCurCol())) return false;
    GoTo(row);
    EditCell(row, GetFocusCol());
    isFromBeside = true;
    return true;
}

void CGridTableHeureChrono::EditCell(int row, int column)
{
    StopInPlaceEdit();
    isFromBeside = false;
    editedSeq = table->GetCellInt(row, "Seq");
    if (!TakesText(row, column)) return;
    TimingGrid::EditCell(row, column);
    if (QLineEdit* line = GetEditorLine(); line && GetColumnName(column) == "Dossard")
        line->setValidator(new BibValidator(timing, channel, line));
    if (IsInPlaceEditing()) timing.SetEditing(true);
}

void CGridTableHeureChrono::OnEndEdit(GridEditResult& result)
{
    TimingGrid::OnEndEdit(result);
    timing.SetEditing(false);
}

void CGridTableHeureChrono::StoreText(const QString& column, const QString& text)
{
    const bool isCode = !text.isEmpty() && text[0].isLetter(); // an opener's, and no hour
    if (isFromBeside && !isCode && !timing.IsEntered(text)) return Drop(text);
    if (column != "Heure") timing.EditBib(channel, editedSeq, text);
    else if (text.trimmed().isEmpty() || ParseHour(text) != ChronoNone) timing.EditTime(channel, editedSeq, text);
    else Drop(text);
}

// Where a bib was taken away nobody has passed: the next number is for the large box.
void CGridTableHeureChrono::ContinueEdit(QKeyEvent& key)
{
    TimingGrid::ContinueEdit(key);
    const bool isBib = GetColumnName(GetFocusCol()) == "Dossard";
    const bool isTaken = isBib && !textBefore.isEmpty() && table->GetCell(GetFocusRow(), "Dossard").isEmpty();
    if (IsEnter(key) && isTaken) SetCurRow(-1);
}

// ---- The menu

// It is about the row on which it opens.
void CGridTableHeureChrono::contextMenuEvent(QContextMenuEvent* event)
{
    const int row = CellFromPoint(event->pos()).row;
    if (event->reason() == QContextMenuEvent::Mouse && row >= 0) GoTo(GetClickedRow(row));
    TimingGrid::contextMenuEvent(event);
}

void CGridTableHeureChrono::ShowContextMenu(QPoint position)
{
    using Grid = CGridTableHeureChrono;
    QMenu menu(this);
    menu.addAction("Duplication Séquence", this, &Grid::DuplicateSeries);
    if (channel == Channel::Start) {
        menu.addAction("Duplication Départ en Masse", this, [this] { MassStart(TakeSelectedSeq()); });
        menu.addAction("Changement Heure Départ en Masse", this, &Grid::ChangeMassStart);
        menu.addAction("Génération des Départs Individuels Théoriques", this, &Grid::GenerateTheoreticalStarts);
    }
    menu.addSeparator();
    menu.addAction("Recherche Dossard", this, [this] { FindBib("Dossard"); });
    menu.addAction("Recherche Dossard Ancien", this, [this] { FindBib("Dossard_anc"); });
    menu.addSeparator();
    menu.addAction("Importation Séquence", this, &Grid::CopySequences)
        ->setEnabled(channel == Channel::Start || channel == Channel::Finish);
    menu.addSeparator();
    AddContextCommands(menu);
    menu.exec(position);
}

void CGridTableHeureChrono::DuplicateSeries()
{
    const auto reference = timing.GetReference(channel, TakeSelectedSeq(), Purpose::Duplication);
    if (!reference) return;
    CDupliSequenceParam dialog(*reference, this);
    if (dialog.exec()) timing.DuplicateSeries(channel, dialog.reference, dialog.firstBib.Value(), dialog.count.Value());
}

// From the window's menu it is the last gun, whatever row was corrected before.
void CGridTableHeureChrono::MassStart(int seq)
{
    StopInPlaceEdit();
    const auto reference = timing.GetReference(channel, seq, Purpose::Duplication);
    if (!reference) return;
    CDupliSequenceParam dialog(*reference, this, "Départ en Masse");
    if (!dialog.exec()) return;
    const int first = dialog.firstBib.Value(), last = dialog.lastBib.Value();
    const auto isConfirmed = [this](const QString& question) { return Ask(this, question, "Départ en Masse"); };
    const QString sameGun = timing.GetSameGunQuestion(dialog.reference, first, last);
    if (!sameGun.isEmpty() && !isConfirmed(sameGun)) return;
    const QString restart = timing.GetRestartQuestion(dialog.reference, first, last);
    timing.MassStart(dialog.reference, first, last, !restart.isEmpty() && isConfirmed(restart));
}

void CGridTableHeureChrono::GenerateTheoreticalStarts()
{
    const auto reference = timing.GetReference(channel, TakeSelectedSeq(), Purpose::TheoreticalStarts);
    if (!reference) return;
    CDupliSequenceParam dialog(*reference, this, "Génération Théorique Départ");
    if (dialog.exec())
        timing.GenerateTheoreticalStarts(dialog.reference, dialog.firstBib.Value(), dialog.lastBib.Value());
}

void CGridTableHeureChrono::ChangeMassStart()
{
    const auto reference = timing.GetReference(channel, TakeSelectedSeq(), Purpose::MassChange);
    if (!reference) return;
    CModifHeureMasse dialog(reference->time, this);
    if (dialog.exec()) timing.ChangeMassStart(dialog.oldTime.text(), dialog.newTime.text());
}

void CGridTableHeureChrono::CopySequences()
{
    CImportSequenceDlg dialog(this);
    if (dialog.exec()) timing.CopySequences(channel, dialog.competition.text(), dialog.run.text());
}

void CGridTableHeureChrono::FindBib(const QString& column)
{
    AskForBib(*this, [this, column](int bib) {
        const int row = FindText(column, QString::number(bib));
        if (row >= 0) GoTo(row);
        else Tell(this, "Aucune ligne ne correspond à cette recherche !", "Information Recherche Dossard");
        return row >= 0;
    });
}
