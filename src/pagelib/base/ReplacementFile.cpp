#include "pagelib/base/ReplacementFile.h"
#include <fcntl.h>
#include <random>

namespace tyx {

namespace fs = std::filesystem;

ReplacementFile::~ReplacementFile()
{
    std::error_code error;
    if (!beside.empty()) fs::remove(beside, error);
}

TyxError ReplacementFile::Open(const std::string& path)
{
    std::error_code error;
    if (fs::exists(fs::symlink_status(path, error))) {
        older.emplace(path, RfwFileStream::Mode::Update);
        if (!older->IsGood()) return older->IsInUse() ? TyxError::FileInUse : TyxError::CannotCreate;
    }
    target = fs::weakly_canonical(fs::absolute(path, error), error); // a link stays one
    if (!target.has_filename()) return TyxError::CannotCreate;

    std::random_device random;
    const fs::path name = target.parent_path() / (".tyx" + std::to_string(random()) + std::to_string(random()));
    if (!stream.emplace(name, target).IsGood()) return TyxError::CannotCreate;
    beside = name;
    if (older) fs::permissions(beside, fs::status(target, error).permissions(), error);
    return TyxError::None;
}

bool ReplacementFile::CopyOlderFile() { return !older || stream->CopyFrom(*older); }

TyxError ReplacementFile::Commit()
{
    // A power cut must not leave an empty file where a good one was.
    if (!(older ? stream->Sync() : stream->Flush())) return TyxError::WriteFailed;
    int status = renameat2(AT_FDCWD, beside.c_str(), AT_FDCWD, target.c_str(), older ? 0 : RENAME_NOREPLACE);
    if (status != 0 && errno == EEXIST) return TyxError::FileInUse;        // another document has made it meanwhile
    if (status != 0) status = std::rename(beside.c_str(), target.c_str()); // not every file system can promise that
    if (status != 0) return TyxError::WriteFailed;
    beside.clear();
    return TyxError::None;
}

TyxError SaveCopy(RfwStream& source, const std::string& path)
{
    ReplacementFile copy;
    if (const TyxError error = copy.Open(path); error != TyxError::None) return error;
    source.SeekSet(0);
    return copy.GetStream().CopyFrom(source) ? copy.Commit() : TyxError::WriteFailed;
}

}
