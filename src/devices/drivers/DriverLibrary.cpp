#include "devices/drivers/DriverLibrary.h"
#include "core/Folders.h"
#include "core/Text1252.h"
#include <dlfcn.h>
#include <link.h>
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

// The system maps a library without looking at its length, and kills the program when it touches what is not there.
static bool IsCutShort(const QString& path)
{
    QFile file(path);
    const auto read = [&](auto& into) { return file.read(reinterpret_cast<char*>(&into), sizeof into) == sizeof into; };
    ElfW(Ehdr) header;
    if (!file.open(QFile::ReadOnly) || !file.peek(SELFMAG).startsWith(ELFMAG) || !read(header)) return false;
    if (header.e_phentsize != sizeof(ElfW(Phdr)) || !file.seek(qint64(header.e_phoff))) return false;
    for (int i = 0; i < header.e_phnum; ++i)
        if (ElfW(Phdr) segment; !read(segment) || segment.p_offset + segment.p_filesz > quint64(file.size()))
            return true;
    return false;
}

DriverLibrary::DriverLibrary(const QString& folder, const QString& name)
{
    const QString path = name.isEmpty() ? name : FindDriver(folder, name);
    if (path.isEmpty() || IsCutShort(path)) {
        errorText = path.isEmpty() ? "Fichier introuvable." : "Fichier incomplet.";
        return;
    }
    handle = dlopen(QFile::encodeName(path), RTLD_NOW | RTLD_LOCAL);
    if (!handle) errorText = QString::fromLocal8Bit(dlerror());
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
