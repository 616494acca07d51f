#include "timing/windows/online/ChronoOnLineToolBar.h"
#include "ui/Colours.h"

CChronoOnLineToolBar::CChronoOnLineToolBar(MainFrame& main, RunTiming& timing) : timing(timing)
{
    setIconSize({32, 32});
    AddModes();
    addSeparator();
    AddButtons(main);
    addSeparator();
    AddDisplays();
}

static QGridLayout* AddBlock(QToolBar& bar)
{
    auto* block = new QWidget(&bar);
    bar.addWidget(block);
    auto* cells = new QGridLayout(block);
    cells->setContentsMargins(4, 0, 4, 0);
    cells->setHorizontalSpacing(6);
    cells->setVerticalSpacing(0);
    return cells;
}

void CChronoOnLineToolBar::AddModes()
{
    QGridLayout* cells = AddBlock(*this);
    for (int place = 0; const auto& [box, mode] : boxes) {
        cells->addWidget(box, place % 2, place / 2);
        ++place;
        box->setFocusPolicy(Qt::NoFocus);
        connect(box, &QCheckBox::clicked, this, [this, mode = mode](bool on) { timing.SetMode(mode, on); });
    }
    relay.setEnabled(false);
}

void CChronoOnLineToolBar::AddButtons(MainFrame& main)
{
    const auto add = [&](const char* text, Command command, const char* picture) {
        main.AddItem(*this, text, command)->setIcon(Picture(picture));
    };
    add("Accès aux Concurrents", Command::Competitors, "persons");
    add("Calculatrice au 1000ième", Command::Calculator, "calculator");
    add("Gestion des Temps Inter", Command::InterTimes, "inter-times");
    add("Edition des Séquences d'Arrivée", Command::PrintFinishes, "print-finishes");
    add("Edition des Séquences", Command::PrintSequences, "print");
    addSeparator();
    add("Sortie Chronométrage On Line", Command::LeaveTiming, "quit");
}

void CChronoOnLineToolBar::AddDisplays()
{
    clock.SetColor({0, 255, 0});
    clock.setFixedSize(228, 48);
    for (CWndBanner* last : {&lastBoat, &lastTime}) {
        last->SetColors(Colours::ink, Colours::ink, Colours::paper);
        last->setToolTip("Dernier temps");
    }
    lastBoat.setFixedHeight(18);
    lastTime.setFixedHeight(30);
    title.SetBkColor(Colours::paleAccent).SetTextColor(Colours::accent).SetFontBold(true).SetFontSize(13);
    title.setBackgroundRole(QPalette::Window); // not that of the buttons around it
    title.setTextFormat(Qt::PlainText);
    title.setAlignment(Qt::AlignCenter);
    title.setWordWrap(true); // a long town and river take a second line
    title.setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    title.setFixedHeight(34);
    device.setFixedHeight(14);
    device.SetColors(Colours::paleAccent, Colours::paleAccent, Colours::faintInk);
    logo.setFixedSize(120, 48);
    logo.setFocusPolicy(Qt::NoFocus);

    QGridLayout* cells = AddBlock(*this);
    cells->addWidget(&clock, 0, 0, 2, 1);
    for (int column = 1;
        const auto& [above, below] : {std::pair<QWidget*, QWidget*>(&lastBoat, &lastTime), {&title, &device}}) {
        auto* lines = new QVBoxLayout;
        cells->addLayout(lines, 0, column, 2, 1);
        lines->addWidget(above);
        lines->addWidget(below);
        cells->setColumnStretch(column, column + 1);
        ++column;
    }
    cells->addWidget(&logo, 0, 3, 2, 1);
    logo.hide();
}

void CChronoOnLineToolBar::ShowDevice(const QString& brand, const QString& model)
{
    const bool hasLogo = brand.contains("Rendax Systemes SA") && logo.Load("logo_data_sprint.bmp");
    logo.setVisible(hasLogo);
    if (!hasLogo) device.SetText(brand + "-" + model);
}

void CChronoOnLineToolBar::ShowClock()
{
    const QString now = FormatChrono(std::max(timing.Now(), 1), "%2h:%2m:%2s"); // 0 would read as no time
    if (now != clock.accessibleName()) clock.SetText(now);
}

void CChronoOnLineToolBar::Refresh()
{
    const TimingModes& modes = timing.GetModes();
    for (const auto& [box, mode] : boxes) box->setChecked(modes.IsOn(mode));
    relay.setVisible(modes.IsOn(Mode::Relay));
    multiFinish.setEnabled(!modes.IsOn(Mode::AutoFinish));
    ShowLastTime();
}

void CChronoOnLineToolBar::ShowLastTime()
{
    const CSqlTable& finished = timing.GetFinished();
    int row = 0;
    while (row < finished.GetNbRows() && finished.GetCell(row, "Origine") != channelNames[Channel::Finish].origin)
        ++row;
    const bool any = row < finished.GetNbRows();
    const auto cell = [&](const char* column) { return finished.GetCell(row, column).trimmed(); };
    lastBoat.SetText(any ? cell("Identite") : "Dernier temps");
    const QString bib = cell("Dossard");
    lastTime.SetText(!any ? "–" : (bib.isEmpty() ? "" : "n°" + bib + "   ") + cell("Tps"));
}
