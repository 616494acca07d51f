#include "pagelib/export/PictureFolder.h"
#include "pagelib/base/RfwFileStream.h"
#include <charconv>
#include <filesystem>

namespace tyx {

namespace fs = std::filesystem;

PictureFolder::PictureFolder(RfwStream& target) : target(target), path(target.GetName())
{
    if (IsPossible()) path += ".img";
}

PictureFolder::~PictureFolder()
{
    std::error_code error;
    for (const std::string& file : added) fs::remove(file, error);
    if (isNew) fs::remove(path, error); // only if it is empty
}

PictureFolder::Added PictureFolder::Add(const PictureFile& picture)
{
    std::error_code error;
    if (added.empty()) isNew |= fs::create_directory(path, error);
    if (error) return {{}, TyxError::Failed};

    std::string name;
    do {
        char digits[8];
        name = path + '/';
        name.append(digits, std::to_chars(digits, std::end(digits), ++number, 16).ptr).append(picture.GetExtension());
    } while (fs::exists(fs::symlink_status(name, error)));

    RfwFileStream file(name, RfwFileStream::Mode::Create);
    if (!file.IsGood()) return {{}, TyxError::WriteFailed};
    added.push_back(name);
    file.WriteText(picture.bytes);
    return file.Flush() ? Added{name} : Added{{}, TyxError::WriteFailed};
}

void PictureFolder::Keep()
{
    if (target.Flush()) added.clear();
}

}
