#include "devices/windows/TableauPm.h"
#include "core/Profile.h"
#include "devices/board/BoardDriverDll.h"
#include "ui/Pictures.h"

static const char* const onLine = "CHRONO_ONLINE";

CTableauPm::CTableauPm(QWidget* parent) : CResizingDialog(5002, parent)
{
    banner.SetIcon(Picture("display-board"));
    ok.SetText("Enregistrer (@F2@)");
    cancel.SetText("Quitter (@Esc@)");
    for (int n = 1; n <= BoardSettings::count; ++n) number.addItem(QString::number(n));
    for (QListWidget* list : {&brands, &presentations}) list->resize(190, 140);
    saved.setMinimumWidth(260);

    Build("Configuration Tableau / Incrustation TV",
        &banner,
        Row("Configuration n°", &number, "Les tableaux 2 à 9 sont des scripts (.lua), et font suite à un script.", Gap),
        &useBoard,
        Row(Group("Tableau",
                Row(Column("Marque", &brands), Column("Présentation", &presentations)),
                Row(Gap, &configure)),
            Group("Paramètres de communication", &useSerial, boxes.Rows())),
        Row(Group("Temps tournants", &runningTimes, &cumul, &precision),
            Group(
                "Simulateur", &useSimulator, Row("Nombre de Lignes", &nbLines), Row("Nombre de Colonnes", &nbColumns))),
        Row(&ok, &saved, Gap, &cancel));
    AddKey("F2", &ok);

    ListBrands();
    presentations.addItems(ListPresentations());
    runningTimes.setChecked(profile().Number(onLine, "TEMPS_TOURNANT"));
    cumul.setChecked(profile().Number(onLine, "CUMUL_TEMPS_TOURNANT"));
    precision.SetValue(profile().Number(onLine, "TEMPS_TOURNANT_SEC", 1) ? 0 : 1);

    connect(&number, &QComboBox::currentIndexChanged, this, [this] { LoadConfiguration(); });
    connect(&useBoard, &QCheckBox::clicked, this, [this] { UseBoard(); });
    connect(&brands, &QListWidget::itemSelectionChanged, this, [this] { ChooseBrand(); });
    connect(&presentations, &QListWidget::itemSelectionChanged, this, [this] { ChoosePresentation(); });
    for (QCheckBox* box : {&useSerial, &useSimulator})
        connect(box, &QCheckBox::clicked, this, [this] { EnableControls(); });
    connect(&configure, &QPushButton::clicked, this, [this] { Configure(); });
    LoadConfiguration();
}

std::vector<std::pair<QComboBox*, QString*>> CTableauPm::LineBoxes(PortSettings& line)
{
    return {{&boxes.port, &line.port},
        {&boxes.rate, &line.rate},
        {&boxes.dataBits, &line.dataBits},
        {&boxes.stopBits, &line.stopBits},
        {&boxes.parity, &line.parity},
        {&boxes.flow, &line.flow}};
}

// Each entry keeps its file, and names it where its brand does not tell it from the others.
void CTableauPm::ListBrands()
{
    const QStringList paths = ListDrivers(boardFolder);
    QStringList names;
    for (const QString& path : paths) names << BoardDriverDll(path).GetMarque();
    for (int i = 0; i < paths.size(); ++i) {
        const QString file = QFileInfo(paths[i]).fileName();
        const bool isPlain = !names[i].isEmpty() && names.count(names[i]) == 1;
        brands.addItem(isPlain ? names[i] : (names[i] + " (" + file + ")").trimmed());
        brands.item(i)->setData(Qt::UserRole, file);
    }
}

QString CTableauPm::ChosenDriver() const
{
    const QListWidgetItem* item = brands.selectedItems().value(0);
    return item ? item->data(Qt::UserRole).toString() : QString();
}

QString CTableauPm::ChosenPresentation() const
{
    const QListWidgetItem* item = presentations.selectedItems().value(0);
    return item ? item->text() : QString();
}

void CTableauPm::LoadConfiguration()
{
    stored = BoardSettings(number.currentIndex() + 1);
    useBoard.setChecked(!stored.dll.isEmpty());
    useSerial.setChecked(stored.usesPort);
    for (QListWidget* list : {&brands, &presentations}) list->setCurrentItem(nullptr, QItemSelectionModel::Clear);
    ChooseBrand();
    ChoosePresentation();
    if (stored.dll.isEmpty()) return;

    presentations.setCurrentItem(presentations.findItems(stored.ini, Qt::MatchFixedString).value(0));
    const qsizetype brand = ListDrivers(boardFolder).indexOf(FindDriver(boardFolder, stored.dll));
    if (brand < 0) return;
    brands.setCurrentRow(int(brand));
    for (const auto& [box, text] : LineBoxes(stored.port)) {
        if (text->isEmpty() || boxes.rate.count() == 0) continue;
        if (box->findText(*text, Qt::MatchFixedString) < 0) box->addItem(*text); // saving must not change it unasked
        box->setCurrentIndex(box->findText(*text, Qt::MatchFixedString));
    }
}

void CTableauPm::ChooseBrand()
{
    const BoardDriverDll driver(ChosenDriver());
    const LineChoices choices = driver.GetConfig();
    boxes.Offer(choices);
    ShowPorts();

    // Only a driver with settings of its own can have another way to its board.
    configure.setEnabled(driver.HasSettings());
    useSerial.setEnabled(driver.HasSettings() && !choices.rates.isEmpty());
    if (!useSerial.isEnabled() && !ChosenDriver().isEmpty()) useSerial.setChecked(!choices.rates.isEmpty());
    EnableControls();
}

void CTableauPm::ShowPorts()
{
    const QString shown = boxes.port.currentText(), ofChronometer = profile().Text("PORT1", "Port", "COM1");
    boxes.port.clear();
    if (boxes.rate.count() == 0) return;
    boxes.ListPorts(ofChronometer);
    if (!shown.isEmpty()) boxes.port.setCurrentText(shown);
}

// Only a page template has a simulator; the values of another presentation stay as they are stored.
void CTableauPm::ChoosePresentation()
{
    const bool isTemplate = ChosenPresentation().endsWith(".ini", Qt::CaseInsensitive);
    useSimulator.setEnabled(isTemplate);
    if (!isTemplate) {
        useSimulator.setChecked(stored.simulates);
        nbLines.SetValue(stored.nbLines);
        nbColumns.SetValue(stored.nbColumns);
    }
    EnableControls();
}

void CTableauPm::UseBoard()
{
    if (!useBoard.isChecked())
        for (QListWidget* list : {&brands, &presentations}) list->setCurrentItem(nullptr, QItemSelectionModel::Clear);
    EnableControls();
}

void CTableauPm::EnableControls()
{
    for (QListWidget* list : {&brands, &presentations}) list->setEnabled(useBoard.isChecked());
    for (const auto& [box, text] : LineBoxes(stored.port))
        box->setEnabled(useSerial.isChecked() && boxes.rate.count() > 0);

    const bool simulates = useSimulator.isEnabled() && useSimulator.isChecked();
    for (const auto& [edit, proposed] : {std::pair(&nbLines, 4), std::pair(&nbColumns, 32)}) {
        edit->setEnabled(simulates);
        if (simulates && edit->Value() == 0) edit->SetValue(proposed);
    }
}

void CTableauPm::Configure() { BoardDriverDll(ChosenDriver()).SetConfig(static_cast<QWidget*>(this)); }

void CTableauPm::accept()
{
    if (useBoard.isChecked() && (ChosenDriver().isEmpty() || ChosenPresentation().isEmpty()))
        return Tell(this, "Aucun tableau sélectionné !", "Information Tableau");
    if (!Save()) return Tell(this, "Impossible d'enregistrer la configuration.", "Erreur", Icon::Error);
    saved.setText(QString("Configuration n° %1 enregistrée.").arg(number.currentText()));
    QTimer::singleShot(4000, &saved, &QLabel::clear); // it says nothing of what is changed next
}

bool CTableauPm::Save()
{
    stored.dll = ChosenDriver();
    stored.ini = ChosenPresentation();
    stored.usesPort = useSerial.isChecked();
    if (boxes.rate.count() > 0)
        for (const auto& [box, text] : LineBoxes(stored.port)) *text = box->currentText().trimmed();
    stored.simulates = useSimulator.isChecked();
    stored.nbLines = nbLines.Value();
    stored.nbColumns = nbColumns.Value();
    return stored.Save() && profile().Write(onLine,
                                {{"TEMPS_TOURNANT", runningTimes.isChecked()},
                                    {"CUMUL_TEMPS_TOURNANT", cumul.isChecked()},
                                    {"TEMPS_TOURNANT_SEC", precision.Value() == 0}});
}
