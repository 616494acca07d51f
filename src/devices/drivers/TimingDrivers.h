#pragma once
#include <QStringList>

/// The timing devices that can be chosen: one for each file in the folder Chrono.
class TimingDrivers {
public:
    struct Device {
        QString path, brand, model;
        bool operator==(const Device&) const = default;
    };

    TimingDrivers(); // asks each file; the user is told once of all that are no drivers

    QStringList Brands() const; // each once, whatever its letter case
    QList<Device> OfBrand(const QString& brand) const;
    const Device* Find(const QString& storedName) const;

private:
    QList<Device> devices;
};

/// For the about box: "/opt/ondalis/Chrono/Rendax.so [Rendax] Version 2.17".
QStringList DescribeTimingDrivers();
