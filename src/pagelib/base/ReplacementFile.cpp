#include "pagelib/base/ReplacementFile.h"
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
    target = fs::weakly_canonical(path, error); // a link stays one
    if (!target.has_filename()) return TyxError::CannotCreate;
    if (fs::exists(target, error)) {
        older.emplace(target, RfwFileStream::Mode::Update);
        if (!older->IsGood()) return older->IsInUse() ? TyxError::FileInUse : TyxError::CannotCreate;
    }

    std::random_device random;
    const fs::path name = target.parent_path() / (".tyx" + std::to_string(random()) + std::to_string(random()));
    if (!stream.emplace(name, RfwFileStream::Mode::Create).IsGood()) return TyxError::CannotCreate;
    beside = name;
    if (older) fs::permissions(beside, fs::status(target, error).permissions(), error);
    return TyxError::None;
}

bool ReplacementFile::CopyOlderFile() { return !older || stream->CopyFrom(*older); }

TyxError ReplacementFile::Commit()
{
    // A power cut must not leave an empty file where a good one was.
    if (!(older ? stream->Sync() : stream->Flush())) return TyxError::WriteFailed;
    std::error_code error;
    fs::rename(beside, target, error);
    if (error) return TyxError::WriteFailed;
    beside.clear();
    return TyxError::None;
}

}
