#include "timing/windows/race/DialogSaisie1Resultat.h"
#include "core/Text.h"
#include "views/TimeQuestions.h"
#include <ranges>

CDialogSaisie1Resultat::CDialogSaisie1Resultat(
    RaceDesk& desk, SlalomRules& rules, std::function<bool()> areTimesTyped, QWidget* parent)
    : CResizingDialog(1010, parent),
      desk(desk),
      rules(rules),
      areTimesTyped(std::move(areTimesTyped)),
      boats(desk.GetResults().SelectColumns("Dossard,Bateau"))
{
    bib.SetTable(boats.get(), "Dossard", "Dossard,Bateau");
    bib.exactMatch = true; // else a bib that nobody has would be the beginning of another boat's
    minutes.setMaxLength(3);
    for (QWidget* field : std::initializer_list<QWidget*>{&bib, &minutes})
        field->setInputMethodHints(Qt::ImhPreferNumbers);
    seconds.required = hundredths.required = total.required = false;
    for (size_t i = 0; i < statuses.size(); ++i) {
        statuses[i].SetText(QString("@%1@=%2").arg(statusKeys[i].key, statusKeys[i].name));
        statuses[i].setFocusPolicy(Qt::NoFocus);
        connect(&statuses[i], &QPushButton::clicked, this, [=, this] { SetStatus(statusKeys[i].status); });
        AddKey(statusKeys[i].key, &statuses[i]);
    }
    PlaceControls();

    AddKey("F2", [this] { accept(); });
    AddKey("Return", [this] { GoOn(); });
    bib.installEventFilter(this);
    typedBib = bib.lineEdit();
    typedBib->installEventFilter(this);
    total.installEventFilter(this);
    connect(&desk, &RaceDesk::RowsChanged, this, &CDialogSaisie1Resultat::ShowChanges);
}

// A field loses the focus as it goes, when those after it are gone.
CDialogSaisie1Resultat::~CDialogSaisie1Resultat()
{
    bib.removeEventFilter(this);
    total.removeEventFilter(this);
}

void CDialogSaisie1Resultat::PlaceControls()
{
    for (QLabel* line : {&name, &detail}) {
        line->setTextFormat(Qt::PlainText);
        line->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    }
    QFont large = font();
    large.setPixelSize(18);
    large.setBold(true);
    name.setFont(large);
    cancel.SetText("Fermer (@Esc@)");
    cancel.setFocusPolicy(Qt::NoFocus);
    ok.setFocusPolicy(Qt::TabFocus); // a click leaves the cursor where F2 does

    Build("Saisie d'un résultat",
        Row("Dossard", &bib, Gap),
        &name,
        &detail,
        Row("Temps", &minutes, "m", &seconds, "s", &hundredths, "centièmes", Gap),
        Row("Pénalités", &total, Gap),
        Row(&statuses[0], &statuses[1], &statuses[2]),
        Row(&statuses[3], &statuses[4]),
        &goesOn,
        Row(&ok, Gap, &cancel));
    seconds.setAccessibleName("Secondes");
    hundredths.setAccessibleName("Centièmes");
}

void CDialogSaisie1Resultat::Open(int row)
{
    show();
    activateWindow();
    parentWidget()->window()->windowHandle()->installEventFilter(this);
    bib.SetCurrentRow(row);
    ShowBoat(row);
    bib.setFocus();
    bib.lineEdit()->selectAll();
}

// Until the desktop has moved the keyboard here, keys still go to the window below, where a bib would become the time of
// the boat under the cursor.
bool CDialogSaisie1Resultat::TakeEarlyKey(QWindow& owner, QEvent& event)
{
    if (isHidden() || event.type() == QEvent::FocusOut || event.type() == QEvent::MouseButtonPress)
        owner.removeEventFilter(this);
    if (isHidden() || event.type() != QEvent::KeyPress) return false;
    QApplication::sendEvent(focusWidget(), &event);
    if (!bib.isAncestorOf(focusWidget())) FollowBib(); // a window without the keyboard tells of no focus
    return true;
}

bool CDialogSaisie1Resultat::eventFilter(QObject* control, QEvent* event)
{
    if (auto* owner = qobject_cast<QWindow*>(control)) return TakeEarlyKey(*owner, *event);
    if (control == typedBib) { // anew, also where it was clicked: 2 behind a 1 would be boat 12
        if (event->type() == QEvent::MouseButtonRelease && !typedBib->hasSelectedText()) typedBib->selectAll();
        return false;
    }
    if (event->type() == QEvent::FocusOut && isActiveWindow() && !bib.IsDroppedDown()) {
        if (control == &bib) FollowBib();
        else CheckTotal();
    }
    return CResizingDialog::eventFilter(control, event);
}

// ---- The fields

bool CDialogSaisie1Resultat::FollowBib()
{
    desk.FollowBibs();
    if (bib.GetCurrentRow() < 0) desk.LookFor(bib.lineEdit()->text().toInt()); // GetText would clear an unknown one
    if (bib.GetCurrentRow() == boat) return false;
    DropFields();
    ShowBoat(bib.GetCurrentRow());
    return true;
}

bool CDialogSaisie1Resultat::HasNewTime() const
{
    return GetTime().Read() != ManualTime::Of(storedTime).Read(); // "1" says the same as "01"
}

QString CDialogSaisie1Resultat::GetUnstored() const
{
    if (boat < 0 || !HasTyped()) return {};
    QStringList typed{minutes.text(), seconds.text(), hundredths.text(), total.text()};
    typed.removeAll(QString());
    return DroppedLine(desk.GetBib(boat), typed.join(' '), desk.GetResults());
}

void CDialogSaisie1Resultat::DropFields()
{
    if (const QString line = GetUnstored(); !line.isEmpty()) desk.ShowLine(line, LogKind::Error);
}

void CDialogSaisie1Resultat::hideEvent(QHideEvent* event)
{
    if (!event->spontaneous()) { // else it is only minimised
        DropFields();
        boat = -1;
    }
    CResizingDialog::hideEvent(event);
}

void CDialogSaisie1Resultat::ShowBoat(int row)
{
    const bool isThere = (boat = row) >= 0;
    name.setText(isThere ? desk.GetResults().GetCell(row, "Bateau") : QString());
    detail.setText(isThere ? desk.GetResults().GetCell(row, "Code_categorie") : QString());
    ShowTime(ManualTime::Of(storedTime = desk.GetInt(row, "Tps_chrono")));
    total.setText(storedTotal = isThere ? desk.GetText(row, "PenaM") : QString());
}

// What the device or another computer says of this boat meanwhile. Only where totals are given does it replace what was
// typed; but a field that was left alone must follow, or confirming would store it over what arrived.
void CDialogSaisie1Resultat::ShowChanges()
{
    const auto isOther = [this](int row) { return boats->GetCellInt(row, 0) != desk.GetBib(row); };
    if (std::ranges::any_of(std::views::iota(0, desk.GetResults().GetNbRows()), isOther)) {
        *boats = *desk.GetResults().SelectColumns("Dossard,Bateau");
        bib.Refresh();
    }
    if (boat < 0) return;
    const bool replaces = !desk.isGateByGate;
    const int time = desk.GetInt(boat, "Tps_chrono");
    const QString sum = desk.GetText(boat, "PenaM");
    const bool isTyped = time != storedTime && HasNewTime() && GetTime().Read() != time;
    if (replaces && isTyped) DropFields();
    if (time != storedTime && (replaces || GetTime() == ManualTime::Of(storedTime))) ShowTime(ManualTime::Of(time));
    if (sum != storedTotal && (replaces || total.text() == storedTotal)) total.setText(sum);
    storedTime = time;
    storedTotal = sum;
}

void CDialogSaisie1Resultat::ShowTime(const ManualTime& time)
{
    SetWholeText(minutes, time.minutes);
    seconds.setText(time.seconds);
    hundredths.setText(time.hundredths);
}

void CDialogSaisie1Resultat::SetStatus(int status)
{
    FollowBib();
    if (boat < 0) return;
    ShowTime({FormatChrono(status, {}), {}, {}});
    if (focusWidget() == &bib) typedBib->selectAll(); // 4 behind a 3 would be boat 34
}

bool CDialogSaisie1Resultat::CheckTotal()
{
    if (boat < 0 || total.text() == storedTotal || desk.ReadTotal(total.text())) return true;
    total.setText(storedTotal); // an empty field would wipe the gates that are judged
    QApplication::beep();
    Refuse(&total, "La valeur est incorrecte ! ");
    return false;
}

// ---- Storing

static void GoTo(QLineEdit& field)
{
    field.setFocus();
    field.selectAll();
}

// Enter leads through the fields: "1" is not yet 1:00,00, and what comes behind the time is no bib. Where times come by
// themselves only the penalties are typed, and of a boat whose time was typed they come next.
void CDialogSaisie1Resultat::GoOn()
{
    if (std::exchange(isJustNamed, false) && total.hasFocus() && !total.isModified()) return; // it was pressed twice
    const bool isNamed = FollowBib() || (focusWidget() == &bib && !HasTyped());
    if (!isNamed && !GoToNextPart()) accept();
    isJustNamed = isNamed && boat >= 0;
    if (!isJustNamed) return;
    const bool awaitsTotal = storedTime > 0 && storedTotal.isEmpty();
    GoTo(awaitsTotal || !areTimesTyped() ? total : minutes);
}

bool CDialogSaisie1Resultat::GoToNextPart()
{
    QLineEdit* next = minutes.hasFocus()      ? &seconds
                      : seconds.hasFocus()    ? &hundredths
                      : hundredths.hasFocus() ? &total
                                              : nullptr;
    const QString first = minutes.text().trimmed();
    const bool isStatus = !first.isEmpty() && !IsNumber(first);
    if (!next || isStatus) return false;
    GoTo(*next);
    return true;
}

void CDialogSaisie1Resultat::accept()
{
    if (FollowBib() || boat < 0) return GoTo(*typedBib); // what the fields held was not this boat's
    if (!HasTyped()) return GoToNextBoat();
    if (!CheckTotal()) return;

    const int number = desk.GetBib(boat);
    const bool hasNewTime = HasNewTime();
    const auto time = GetTime().Read();
    const auto sum = total.text() == storedTotal ? std::nullopt : desk.ReadTotal(total.text());
    if ((hasNewTime && !time) || desk.FindRow(number) != boat) return QApplication::beep(), GoTo(minutes);
    if (hasNewTime && !IsConfirmed(number, *time)) return GoTo(*typedBib);
    if (sum && !IsTotalConfirmed(number, *sum)) return GoTo(*typedBib);
    // A time that was left alone stays measured: the timer may still correct it.
    if (hasNewTime) rules.SetResult(number, *time, sum);
    else rules.SetTotal(number, *sum);
    GoToNextBoat();
}

bool CDialogSaisie1Resultat::IsConfirmed(int number, int time)
{
    const CSqlTableChrono& results = desk.GetResults();
    const int stored = desk.GetInt(boat, "Tps_chrono");
    return (stored == ChronoNone || IsToBeReplaced(this, number, stored, time, results)) &&
           IsMeant(this, number, time, {}, results, QString("Tps_chrono%1").arg(desk.run)) &&
           (time != ChronoNone || desk.GetInt(boat, "Tps_chrono") == stored); // else another has taken it back
}

// The field shows no sum of gates of which some are not judged yet.
bool CDialogSaisie1Resultat::IsTotalConfirmed(int number, int sum)
{
    if (!storedTotal.isEmpty() || desk.GetPenalties(number).trimmed().isEmpty()) return true;
    const QString judged = QString::number(GetRunPenalty(desk.GetResults(), desk.run, boat));
    return IsToBeReplaced(this, number, judged + " à une partie des portes", QString("%1 à toutes").arg(sum));
}

void CDialogSaisie1Resultat::GoToNextBoat()
{
    const int next = goesOn.isChecked() ? boat + 1 : -1;
    ShowBoat(-1);
    bib.SetCurrentRow(next);
    if (bib.GetCurrentRow() >= 0) {
        const auto cell = [&](const char* column) { return desk.GetResults().GetCell(next, column); };
        name.setText(cell("Bateau"));
        detail.setText(cell("Code_embarcation") + " / " + cell("Code_categorie") + " / " + cell("Sexe"));
    }
    bib.setFocus();
    bib.lineEdit()->selectAll();
}
