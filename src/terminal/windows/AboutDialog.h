#pragma once
#include <QDialog>

/// What the program is, and where it comes from.
class AboutDialog : public QDialog {
public:
    AboutDialog(const QString& makerAddress, QWidget* parent); // without an address there is no link
};
