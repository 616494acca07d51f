#pragma once
#include "terminal/Terminal.h"
#include <QtWidgets>

/// Ports, line ends, fonts and filters. OK hands them to the terminal.
class SettingsDialog : public QDialog {
public:
    SettingsDialog(Terminal& terminal, QWidget* parent);
    void accept() override;

private:
    void Build();
    QGroupBox* Group(const QString& title, std::initializer_list<std::pair<const char*, QWidget*>> rows);
    void FillPorts(const PortSettings& settings);
    void FillOptions(const Options& options);
    void FillFilters(FilterChain& chain);
    PortSettings ChosenPorts() const;
    Options ChosenOptions() const;
    QStringList TickedFilters() const;

    Terminal& terminal;
    QComboBox port, baud, dataBits, stopBits, parity, flow, forwardPort, fontType;
    QRadioButton appendNothing{"Append &nothing"}, appendCr{"Append &CR"}, appendLf{"Append &LF"},
        appendCrLf{"Append C&R-LF"};
    QButtonGroup append;
    QCheckBox localEcho{"Local &echo"}, wordWrap{"&Word wrap"}, topmost{"Stay on &top"},
        closeOnCancel{"Close on ca&ncel"};
    QListWidget filters;
    QPushButton ok{"OK"}, cancel{"Cancel"};
};
