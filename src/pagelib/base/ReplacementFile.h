#pragma once
#include "pagelib/base/RfwFileStream.h"
#include "pagelib/base/TyxError.h"
#include <filesystem>
#include <optional>

namespace tyx {

/// A file that is written beside its target and takes its place only when it is whole. Until then, and if it is
/// dropped, an older file stays as it was; meanwhile no other document can open that one.
class ReplacementFile {
public:
    ReplacementFile() = default;
    ~ReplacementFile();

    TyxError Open(const std::string& path);
    RfwStream& GetStream() { return *stream; } // has the name of the target already
    bool CopyOlderFile();                      // for a format that appends
    TyxError Commit();

private:
    struct Beside : RfwFileStream {
        Beside(const std::string& path, std::string target)
            : RfwFileStream(path, Mode::Create), target(std::move(target))
        {}
        std::string GetName() const override { return target; }
        const std::string target;
    };

    std::filesystem::path target, beside;
    std::optional<RfwFileStream> older;
    std::optional<Beside> stream;
};

TyxError SaveCopy(RfwStream& source, const std::string& path); // of the whole stream, in that way

}
