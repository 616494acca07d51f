#include "devices/windows/ChronoParam.h"
#include "core/Folders.h"
#include "core/Profile.h"
#include "devices/DeviceLink.h"
#include "ui/Pictures.h"

CChronoParam::CChronoParam(const TimingPort& received, QWidget* parent)
    : CResizingDialog(5003, parent), timing(received)
{
    banner.SetIcon(Picture("stopwatch"));
    configure.setEnabled(false);
    for (QListWidget* list : {&brands, &models}) list->resize(180, 120);

    Build("Configuration Chronomètre",
        &banner,
        &useDevice,
        Row(Group("Chronomètre", Row(Column("Marque", &brands), Column("Modele", &models)), Row(Gap, &configure)),
            Group("Paramètres de communication", boxes.Rows())),
        Row(Column(&backup, &deviceBibs, &secondBox), Column(&tracking, &printing)),
        Row(&ok, Gap, &cancel));
    AddKey("F2", &ok);

    connect(&useDevice, &QCheckBox::clicked, this, [this] { EnableControls(); });
    connect(&brands, &QListWidget::itemSelectionChanged, this, [this] { ShowModels(); });
    connect(&models, &QListWidget::itemSelectionChanged, this, [this] { ChooseModel(); });
    connect(&configure, &QPushButton::clicked, this, [this] { Configure(); });
    ShowReceived();
}

std::vector<std::pair<QComboBox*, QString*>> CChronoParam::LineBoxes()
{
    return {{&boxes.port, &timing.port},
        {&boxes.rate, &timing.vitesse},
        {&boxes.dataBits, &timing.bits},
        {&boxes.stopBits, &timing.stop},
        {&boxes.parity, &timing.parite},
        {&boxes.flow, &timing.flux}};
}

static QString Selected(const QListWidget& list)
{
    return list.selectedItems().isEmpty() ? QString() : list.selectedItems().first()->text();
}

static void Select(QListWidget& list, const QString& text)
{
    list.setCurrentItem(list.findItems(text, Qt::MatchFixedString).value(0));
}

std::optional<TimingDrivers::Device> CChronoParam::ChosenDevice() const
{
    if (models.selectedItems().isEmpty()) return {};
    return drivers.OfBrand(Selected(brands)).value(models.row(models.selectedItems().first()));
}

void CChronoParam::ShowReceived()
{
    useDevice.setChecked(timing.useChrono);
    for (const auto& [box, section, key] : options) box.setChecked(profile().Number(section, key));
    brands.addItems(drivers.Brands());
    EnableControls();

    const TimingDrivers::Device* device = drivers.Find(timing.dll);
    if (!device) return;
    Select(brands, device->brand);
    models.setCurrentRow(int(drivers.OfBrand(device->brand).indexOf(*device)));
    for (const auto& [box, text] : LineBoxes())
        if (const int index = box->findText(*text, Qt::MatchStartsWith); index >= 0) box->setCurrentIndex(index);
    boxes.port.setCurrentIndex(boxes.port.findText(timing.port));
    boxes.port.setEditText(timing.port); // though it may be unplugged just now
}

void CChronoParam::ShowModels()
{
    models.clear();
    for (const auto& device : drivers.OfBrand(Selected(brands))) models.addItem(device.model);
}

void CChronoParam::ChooseModel()
{
    const auto device = ChosenDevice();
    if (!device) return;
    const CDllChrono driver(device->path);
    hasChosen = true;
    usesPort = driver.UsesSerialPort();
    timing.dll = StoredName(device->path);

    boxes.Offer(usesPort ? driver.GetConfig() : LineChoices());
    ShowPorts();

    EnableControls();
    configure.setEnabled(driver.HasSettings());
    secondBox.setEnabled(useDevice.isChecked() && driver.GetCode() == DeviceCode::ContactBox);
}

void CChronoParam::ShowPorts()
{
    const QString shown = boxes.port.currentText(), ofBoard = profile().Text("TABLEAU", "Port", "COM99");
    boxes.port.clear();
    if (usesPort) boxes.ListPorts(ofBoard);
    if (boxes.port.count() == 0) boxes.port.setEditText(shown);
    else boxes.port.setCurrentIndex(std::max(boxes.port.findText(shown), 0));
}

void CChronoParam::EnableControls()
{
    const bool isUsed = useDevice.isChecked();
    for (QListWidget* list : {&brands, &models}) list->setEnabled(isUsed);
    for (const auto& [box, text] : LineBoxes()) box->setEnabled(isUsed && usesPort);
    for (const Option& option : options) option.box.setEnabled(isUsed);
}

void CChronoParam::Configure()
{
    if (const auto device = ChosenDevice()) CDllChrono(device->path).SetConfig(static_cast<QWidget*>(this));
}

void CChronoParam::accept()
{
    if (useDevice.isChecked() && !ChosenDevice())
        return Tell(this, "Aucun chronomètre sélectionné !", "Information Chronomètre");
    timing.useChrono = useDevice.isChecked();
    if (hasChosen)
        for (const auto& [box, text] : LineBoxes()) *text = box->currentText().trimmed();
    for (const auto& [box, section, key] : options)
        if (!profile().Write(section, {{key, int(box.isChecked())}}))
            return Tell(this, "Impossible d'enregistrer la configuration.", "Erreur", Icon::Error);
    CResizingDialog::accept();
}
