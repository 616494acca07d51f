#pragma once
#include "PseudoTerminal.h"
#include "terminal/PortSettings.h"
#include <QCoreApplication>
#include <QDir>
#include <QTemporaryDir>

inline QByteArray Contents(const QString& path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

/// The folders of a terminal that is set to COM3.
struct Installation {
    Installation() { file.Write("Settings", {{"Port", 3}}); }

    /// One of tests/terminal/filters, under a file name.
    void AddFilter(const QString& filter, const QString& as, bool isTicked = true)
    {
        QFile::copy(
            QCoreApplication::applicationDirPath() + "/Filters/" + filter + ".flt", program.filePath(as + ".flt"));
        if (isTicked) file.Write("Filters", {{qPrintable(as), 1}});
    }

    /// The terminal will then look for a port, and must not open those of this machine: dead links take their names.
    void RemoveSettings(const PseudoTerminal& device)
    {
        QFile::remove(file.Path());
        for (const int number : EnumeratePorts())
            QFile::link("unplugged", QFileInfo(device.path).dir().filePath(PortName(number)));
    }

    QByteArray CallsOfPanel() const { return Contents(file.Path() + ".calls"); }

    QTemporaryDir program, user;
    Profile file{program.filePath("Kestrin.ini")};
};
