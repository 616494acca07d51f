#include "devices/drivers/TimingDrivers.h"
#include "core/Notify.h"
#include "core/Number.h"
#include "devices/drivers/DllChrono.h"

static void ForEachDriver(const std::function<void(const QString& path, const CDllChrono&)>& use)
{
    QStringList reports;
    for (const QString& path : ListDrivers(CDllChrono::folder)) {
        QStringList faults;
        const CDllChrono driver(path, &faults);
        use(path, driver);
        if (!faults.isEmpty()) reports << (driver.library.IsLoaded() ? path + "\n" : "") + faults.join('\n');
    }
    if (!reports.isEmpty()) Notify(reports.join("\n\n"), "Erreur", Icon::Error);
}

TimingDrivers::TimingDrivers()
{
    ForEachDriver([this](const QString& path, const CDllChrono& driver) {
        devices << Device{path, driver.GetMarque(), driver.GetModele()};
    });
}

QStringList TimingDrivers::Brands() const
{
    QStringList brands;
    for (const Device& device : devices)
        if (!brands.contains(device.brand, Qt::CaseInsensitive)) brands << device.brand;
    return brands;
}

QList<TimingDrivers::Device> TimingDrivers::OfBrand(const QString& brand) const
{
    QList<Device> found = devices;
    found.removeIf([&](const Device& device) { return device.brand.compare(brand, Qt::CaseInsensitive) != 0; });
    return found;
}

const TimingDrivers::Device* TimingDrivers::Find(const QString& storedName) const
{
    const auto found = std::ranges::find(devices, FindDriver(CDllChrono::folder, storedName), &Device::path);
    return found == devices.end() ? nullptr : &*found;
}

QStringList DescribeTimingDrivers()
{
    QStringList lines;
    ForEachDriver([&](const QString& path, const CDllChrono& driver) {
        lines << path + " [" + driver.GetCodex() + "] Version " + FormatNumber("%.2lf", driver.GetVersionDll());
    });
    return lines;
}
