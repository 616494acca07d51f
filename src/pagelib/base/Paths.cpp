#include "pagelib/base/Paths.h"
#include "pagelib/base/CodePage.h"
#include <algorithm>
#include <filesystem>
#include <QString>

namespace tyx {

using std::filesystem::path;

static path InAnyCase(const path& file)
{
    std::error_code error;
    path found = file.is_absolute() ? "/" : ".";
    for (const path& part : file.relative_path()) {
        path next = found / part;
        const QString wanted = QString::fromStdString(part);
        if (!exists(next, error))
            for (std::filesystem::directory_iterator entry(found, error), end; entry != end; entry.increment(error))
                if (wanted.compare(QString::fromStdString(entry->path().filename()), Qt::CaseInsensitive) == 0)
                    next = *entry;
        if (!exists(next, error)) return {};
        found = next;
    }
    return found;
}

std::string ResolveRelativePath(const std::string& baseFile, std::string storedName)
{
    std::ranges::replace(storedName, '\\', '/');
    return (path(baseFile).parent_path() / storedName).lexically_normal();
}

std::string FindStoredFile(const std::string& baseFile, const std::string& storedName)
{
    for (const std::string& name : {storedName, CharsetToUtf8(storedName, defaultCharset)})
        if (const path found = InAnyCase(ResolveRelativePath(baseFile, name)); !found.empty()) return found;
    return ResolveRelativePath(baseFile, storedName);
}

std::string MakeRelativePath(const std::string& baseFile, const std::string& target)
{
    const path folder = path(baseFile).parent_path().lexically_normal(), file = path(target).lexically_normal();
    const auto common = std::distance(folder.begin(), std::ranges::mismatch(folder, file).in1);
    std::string name = common > 1 ? file.lexically_relative(folder) : file; // the root counts as one
    std::ranges::replace(name, '/', '\\');
    return name;
}

std::string StoredName(const std::string& baseFile, const std::string& name)
{
    return name.starts_with('/') ? MakeRelativePath(baseFile, name) : name;
}

}
