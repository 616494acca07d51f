#include "ui/Printer.h"
#include <QCoreApplication>
#include <QPointer>
#include <QPrinter>

QPrinter& ChosenPrinter()
{
    struct Owner : QObject { // so that it goes before the application
        using QObject::QObject;
        QPrinter printer{QPrinter::HighResolution};
    };
    static QPointer<Owner> owner;
    if (!owner) owner = new Owner(qApp);
    return owner->printer;
}
