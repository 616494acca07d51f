#pragma once
#include "pagelib/base/RfwStream.h"
#include <cstdio>
#include <memory>

namespace tyx {

/// An open file. Readers share it; a writer has it alone, and is refused while another stream holds it.
class RfwFileStream : public RfwStream {
public:
    enum class Mode {
        Read,
        Peek,   // reads whoever holds it, and keeps no one out
        Update, // reads and writes; a missing file is created
        Create, // the same, but the file must not exist yet
    };
    RfwFileStream(const std::string& path, Mode mode); // not good when that failed
    ~RfwFileStream() override;

    /// A file without a name in the folder for temporary files, for the owner only. It vanishes with the stream.
    static std::unique_ptr<RfwFileStream> Temporary();

    bool Sync();                           // waits until the bytes are on the disk
    bool IsInUse() const { return inUse; } // why it could not be opened
    /// A path that leads to the file while this stream is open, even if the file is renamed or deleted meanwhile.
    std::string GetLastingPath() const;

    std::size_t Read(void* bytes, std::size_t count) override;
    std::size_t Write(const void* bytes, std::size_t count) override;
    std::int64_t Tell() const override { return position; }
    std::int64_t GetSize() const override { return size; }
    void SeekSet(std::int64_t to) override;
    std::string GetName() const override { return name; }
    bool Flush() override;

private:
    RfwFileStream(int descriptor, Mode mode);

    enum class Access { None, Reading, Writing };
    bool TurnTo(Access next);
    void FailWriting();

    std::FILE* file = nullptr;
    std::string name;
    std::int64_t position = 0, size = 0;
    Access access = Access::None;
    bool readOnly, inUse = false;
};

}
