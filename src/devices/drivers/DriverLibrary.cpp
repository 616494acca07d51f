#include "devices/drivers/DriverLibrary.h"
#include "core/Folders.h"
#include "core/Text1252.h"
#include <dlfcn.h>
#include <QFileInfo>

QStringList ListDrivers(const QString& folder) { return ListFiles(folder + "/*.so"); }

static QString StemOf(QString name) { return QFileInfo(name.replace('\\', '/')).completeBaseName().toLower(); }

QString FindDriver(const QString& folder, const QString& name)
{
    if (const QString file = FindFile(name); file.endsWith(".so", Qt::CaseInsensitive)) return file;
    for (const QString& file : ListDrivers(folder))
        if (StemOf(file) == StemOf(name)) return file;
    return {};
}

QString DriverBuffer::Text() const { return From1252(Bytes()); }

DriverLibrary::DriverLibrary(const QString& folder, const QString& name)
{
    const QString path = name.isEmpty() ? name : FindDriver(folder, name);
    if (!path.isEmpty()) handle = dlopen(QFile::encodeName(path), RTLD_NOW | RTLD_LOCAL);
    if (!handle) errorText = path.isEmpty() ? "Fichier introuvable." : QString::fromLocal8Bit(dlerror());
}

DriverLibrary::~DriverLibrary()
{
    if (handle) dlclose(handle);
}

void* DriverLibrary::Address(const char* name) const { return handle ? dlsym(handle, name) : nullptr; }

LineChoices LineChoicesOf(const DriverLibrary& library)
{
    DriverBuffer rates, dataBits, parities, stopBits, flows;
    if (auto* getConfig = library.Find(DRIVER_FUNCTION(GetConfig)))
        getConfig(rates, dataBits, parities, stopBits, flows);
    const auto list = [](const DriverBuffer& buffer) { return buffer.Text().split('|', Qt::SkipEmptyParts); };
    return {list(rates), list(dataBits), list(parities), list(stopBits), list(flows)};
}
