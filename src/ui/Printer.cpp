#include "ui/Printer.h"
#include <QCoreApplication>
#include <QPointer>
#include <QPrinter>
#include <QPrinterInfo>

QPrinter& ChosenPrinter()
{
    struct Owner : QObject { // so that it goes before the application
        using QObject::QObject;
        QPrinter printer{QPrinter::HighResolution};
    };
    static QPointer<Owner> owner;
    if (!owner) owner = new Owner(qApp);
    if (const QString name = QPrinterInfo::defaultPrinterName(); !name.isEmpty()) owner->printer.setPrinterName(name);
    return owner->printer;
}
