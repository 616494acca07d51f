#include "pagelib/base/Paths.h"
#include <algorithm>
#include <filesystem>

namespace tyx {

using std::filesystem::path;

std::string ResolveRelativePath(const std::string& baseFile, std::string storedName)
{
    std::ranges::replace(storedName, '\\', '/');
    return (path(baseFile).parent_path() / storedName).lexically_normal();
}

std::string MakeRelativePath(const std::string& baseFile, const std::string& target)
{
    const path folder = path(baseFile).parent_path().lexically_normal(), file = path(target).lexically_normal();
    const auto common = std::distance(folder.begin(), std::ranges::mismatch(folder, file).in1);
    std::string name = common > 1 ? file.lexically_relative(folder) : file; // the root counts as one
    std::ranges::replace(name, '/', '\\');
    return name;
}

}
