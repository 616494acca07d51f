#include "terminal/windows/SettingsDialog.h"
#include "terminal/windows/Appearance.h"

SettingsDialog::SettingsDialog(Terminal& terminal, QWidget* parent) : QDialog(parent), terminal(terminal)
{
    setWindowTitle("Serial port settings");
    FillPorts(terminal.settings);
    FillOptions(terminal.options);
    FillFilters(terminal.filters);
    Build();
    ok.setDefault(true);
    connect(&ok, &QPushButton::clicked, this, &SettingsDialog::accept);
    connect(&cancel, &QPushButton::clicked, this, &QDialog::reject);
}

void SettingsDialog::accept()
{
    const PortSettings chosen = ChosenPorts();
    if (const QString complaint = PortsComplaint(chosen); !complaint.isEmpty()) {
        QMessageBox::warning(this, productName, complaint);
        return;
    }
    QDialog::accept();
    terminal.ChangeSettings(chosen, ChosenOptions(), TickedFilters());
}

// ---- Layout

void SettingsDialog::Build()
{
    auto* columns = new QHBoxLayout(this);
    columns->setSizeConstraint(QLayout::SetFixedSize);
    columns->setSpacing(20);
    columns->addWidget(Group("Port configuration",
        {{"&Port", &port},
            {"&Baud rate", &baud},
            {"&Data bits", &dataBits},
            {"&Stop bits", &stopBits},
            {"P&arity", &parity},
            {"&Flow control", &flow},
            {"Forward", &forwardPort}}));

    const auto addColumn = [&](QGroupBox* upper, QGroupBox* lower) {
        auto* column = new QVBoxLayout;
        columns->addLayout(column);
        column->setSpacing(8);
        column->addWidget(upper);
        column->addWidget(lower, 1);
        return column;
    };
    auto* transmitted = Group("Transmitted text",
        {{"", &appendNothing}, {"", &appendCr}, {"", &appendLf}, {"", &appendCrLf}, {"", &localEcho}});
    addColumn(transmitted, Group("Received text", {{"&Font", &fontType}, {"", &wordWrap}}));
    auto* options = Group("Options", {{"", &topmost}, {"", &closeOnCancel}});
    auto* last = addColumn(options, Group("Plug-ins", {{"", &filters}}));
    filters.setFixedSize(190, 4 * fontMetrics().height() + 30);
    filters.setAccessibleName("Plug-ins");

    auto* buttons = new QHBoxLayout;
    last->addLayout(buttons);
    buttons->addWidget(&cancel);
    buttons->addWidget(&ok);
}

QGroupBox* SettingsDialog::Group(const QString& title, std::initializer_list<std::pair<const char*, QWidget*>> rows)
{
    auto* box = new QGroupBox(title, this);
    auto* form = new QFormLayout(box);
    form->setContentsMargins(0, 6, 0, 0);
    for (const auto& [caption, control] : rows)
        if (*caption) form->addRow(caption, control);
        else form->addRow(control);
    return box;
}

// ---- Filling

// An editable combo may hold a text that its list lacks.
static void Choose(QComboBox& combo, const QString& text)
{
    combo.setEditable(true);
    combo.setInsertPolicy(QComboBox::NoInsert);
    combo.setCompleter(nullptr); // it would make COM1 into COM11
    combo.setCurrentIndex(combo.findText(text));
    combo.setEditText(text);
}

void SettingsDialog::FillPorts(const PortSettings& settings)
{
    const QString none = "(none)";
    forwardPort.addItem(none);
    for (const int number : EnumeratePorts())
        for (QComboBox* combo : {&port, &forwardPort}) combo->addItem(PortName(number));
    for (const int rate : baudRates) baud.addItem(QString::number(rate));
    baud.setMaxVisibleItems(baud.count());
    dataBits.addItems({"5", "6", "7", "8"});
    stopBits.addItems({"1", "2"});
    parity.addItems({"none", "even", "odd", "mark"});
    flow.addItems({"none", "RTS/CTS", "DTR/DSR", "XON/XOFF"});
    append.addButton(&appendNothing, PortSettings::Nothing);
    append.addButton(&appendCr, PortSettings::Cr);
    append.addButton(&appendLf, PortSettings::Lf);
    append.addButton(&appendCrLf, PortSettings::CrLf);

    Choose(port, PortName(settings.port));
    Choose(forwardPort, settings.forwardPort > 0 ? PortName(settings.forwardPort) : none);
    Choose(baud, QString::number(settings.baud));
    dataBits.setCurrentText(QString::number(settings.dataBits));
    stopBits.setCurrentText(QString::number(settings.stopBits));
    parity.setCurrentIndex(settings.parity);
    flow.setCurrentIndex(settings.flow);
    append.button(settings.append)->setChecked(true);
    localEcho.setChecked(settings.localEcho);
}

void SettingsDialog::FillOptions(const Options& options)
{
    fontType.addItems({"default", "monospaced"});
    if (HasUnifont()) fontType.addItem("unifont");
    if (options.fontType < fontType.count()) fontType.setCurrentIndex(options.fontType);
    wordWrap.setChecked(options.wordWrap);
    topmost.setChecked(options.topmost);
    closeOnCancel.setChecked(options.closeOnCancel);
}

void SettingsDialog::FillFilters(FilterChain& chain)
{
    for (const QString& name : chain.Names()) {
        auto* item = new QListWidgetItem(name, &filters);
        item->setCheckState(chain.IsTicked(name) ? Qt::Checked : Qt::Unchecked);
    }
    filters.sortItems();
    connect(&filters, &QListWidget::itemChanged, this, [&chain](const QListWidgetItem* item) {
        if (item->checkState() == Qt::Checked) chain.Configure(item->text());
    });
    connect(&filters, &QListWidget::itemDoubleClicked, this, [this, &chain](QListWidgetItem* item) {
        if (!chain.Configure(item->text())) return;
        const QSignalBlocker configuredAlready(filters);
        item->setCheckState(Qt::Checked);
    });
}

// ---- Reading

PortSettings SettingsDialog::ChosenPorts() const
{
    return {.port = PortNumber(port.currentText()),
        .baud = baud.currentText().toInt(),
        .dataBits = dataBits.currentText().toInt(),
        .stopBits = stopBits.currentText().toInt(),
        .parity = parity.currentIndex(),
        .flow = flow.currentIndex(),
        .forwardPort = PortNumber(forwardPort.currentText()),
        .localEcho = localEcho.isChecked(),
        .append = append.checkedId()};
}

Options SettingsDialog::ChosenOptions() const
{
    Options options = terminal.options;
    options.fontType = fontType.currentIndex();
    options.wordWrap = wordWrap.isChecked();
    options.topmost = topmost.isChecked();
    options.closeOnCancel = closeOnCancel.isChecked();
    return options;
}

QStringList SettingsDialog::TickedFilters() const
{
    QStringList names;
    for (int row = 0; row < filters.count(); ++row)
        if (filters.item(row)->checkState() == Qt::Checked) names << filters.item(row)->text();
    return names;
}
