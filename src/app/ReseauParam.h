#pragma once
#include "ui/Window.h"

/// Shows "10.9.0.2 (pc-arrivee)", of which the address is chosen.
class MachineList : public QStringListModel {
public:
    QVariant data(const QModelIndex& index, int role) const override;
};

/// The machines of the network, searched when the list first drops down.
class MachineCombo : public QComboBox {
public:
    MachineCombo();
    void showPopup() override;

private:
    MachineList machines;
};

/// Whether this computer takes part in the link between the computers of an event, as server or as client, under which
/// name and port, and which judging post it is: the profile section Socket.
class CReseauParam : public CResizingDialog {
public:
    explicit CReseauParam(QWidget* parent);
    void accept() override;

private:
    enum Role { Server, Client };
    void SetDefaults();
    void Load();
    void EnableControls();
    void Test();
    QString ServerAddress() const { return serverAddress.currentText().trimmed(); } // as it may have been pasted
    QString FindMistake() const; // empty when the values may be stored

    QCheckBox network{"Réseau"};
    Choice role{{"Serveur", "Client"}, Qt::Horizontal};
    QLineEdit ownAddress, serverPort, serverName;
    MachineCombo serverAddress;
    QPushButton test{"&Test"};
    QLineEdit clientPort, clientName;
    QLineEdit post;
    QCheckBox freestyle{"Freestyle"}, timeBase{"Lecture des impulsions \"Réseau\" en base de temps"};
    QPushButton defaults{"Par défaut"};
};
