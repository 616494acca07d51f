#pragma once
#include "plugins/Driver.h"
#include <array>
#include <QStringList>

/// The drivers in a folder, "Chrono" or "Tableau": the user's own and the shipped ones.
QStringList ListDrivers(const QString& folder);

/// The driver that a stored name means. One from another installation, "C:\x\Chrono\rendax.dll", is found by its stem.
/// Empty when there is none.
QString FindDriver(const QString& folder, const QString& name);

/// A text buffer for a driver, with a terminator beyond its reach.
class DriverBuffer {
public:
    explicit DriverBuffer(std::string_view preset = {}) { preset.copy(bytes.data(), driverBufferSize); }
    operator char*() { return bytes.data(); }
    QByteArray Bytes() const { return bytes.data(); }
    QString Text() const;

private:
    std::array<char, driverBufferSize + 1> bytes{};
};

/// A function of Driver.h with its name: library.Find(DRIVER_FUNCTION(GetMarque)).
template <class Function> struct DriverFunction {
    const char* name;
};
#define DRIVER_FUNCTION(name)                                                                                          \
    DriverFunction<decltype(driver::name)> { #name }

/// A driver's file, loaded for as long as this object lives.
class DriverLibrary {
public:
    DriverLibrary(const QString& folder, const QString& name); // as for FindDriver
    ~DriverLibrary();
    Q_DISABLE_COPY_MOVE(DriverLibrary)

    bool IsLoaded() const { return handle; }
    const QString& GetErrorText() const { return errorText; } // why it is not

    bool Has(const char* name) const { return Address(name); }
    template <class Function> Function* Find(DriverFunction<Function> function) const // null when it has none
    {
        return reinterpret_cast<Function*>(Address(function.name));
    }

private:
    void* Address(const char* name) const;
    void* handle = nullptr;
    QString errorText;
};

/// The line settings that a device understands; the first of each list is its default.
struct LineChoices {
    QStringList rates, dataBits, parities, stopBits, flows;
};
LineChoices LineChoicesOf(const DriverLibrary& library);
