#include "pagelib/base/RfwFileStream.h"
#include <fcntl.h>
#include <filesystem>
#include <stdio_ext.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace tyx {

namespace {

int Open(const std::string& path, RfwFileStream::Mode mode)
{
    using enum RfwFileStream::Mode;
    const int flags = mode == Read || mode == Peek ? O_RDONLY : O_RDWR | O_CREAT | (mode == Create ? O_EXCL : 0);
    return open(path.c_str(), flags | O_CLOEXEC | O_NONBLOCK, 0666); // a named pipe must not hold the host up
}

bool StillHasItsName(std::FILE* file, const std::string& path)
{
    struct stat opened, named;
    return fstat(fileno(file), &opened) == 0 && stat(path.c_str(), &named) == 0 && opened.st_ino == named.st_ino;
}

std::string TempDirectory()
{
    std::error_code error;
    for (const char* variable : {"TMPDIR", "TMP", "TEMP"})
        if (const char* folder = std::getenv(variable); folder && std::filesystem::is_directory(folder, error))
            return folder;
    return std::filesystem::is_directory("/tmp", error) ? "/tmp" : ".";
}

}

RfwFileStream::RfwFileStream(const std::string& path, Mode mode) : RfwFileStream(Open(path, mode), mode)
{
    std::error_code error;
    name = std::filesystem::absolute(path, error);
    if (!file || mode != Mode::Update || StillHasItsName(file, path)) return;
    // Between opening and locking, another writer has put its new file in the place of this one.
    std::fclose(std::exchange(file, nullptr));
    inUse = true;
    Fail();
}

RfwFileStream::RfwFileStream(int descriptor, Mode mode) : readOnly(mode == Mode::Read || mode == Mode::Peek)
{
    struct stat status;
    if (descriptor >= 0) {
        inUse = mode != Mode::Peek && flock(descriptor, LOCK_NB | (readOnly ? LOCK_SH : LOCK_EX)) != 0 &&
                errno == EWOULDBLOCK;
        if (!inUse && fstat(descriptor, &status) == 0 && S_ISREG(status.st_mode))
            file = fdopen(descriptor, readOnly ? "rb" : "r+b");
        if (!file) close(descriptor);
    }
    if (file) size = status.st_size;
    else Fail();
}

RfwFileStream::~RfwFileStream()
{
    if (file) std::fclose(file);
}

std::unique_ptr<RfwFileStream> RfwFileStream::Temporary()
{
    std::string path = TempDirectory() + "/tyxXXXXXX";
    const int descriptor = mkostemp(path.data(), O_CLOEXEC);
    if (descriptor >= 0) unlink(path.c_str());
    return std::unique_ptr<RfwFileStream>(new RfwFileStream(descriptor, Mode::Create));
}

bool RfwFileStream::Flush()
{
    if (access == Access::Writing && std::fflush(file) != 0) FailWriting();
    return IsGood();
}

bool RfwFileStream::Sync() { return Flush() && (fdatasync(fileno(file)) == 0 || errno == EINVAL); }

std::string RfwFileStream::GetLastingPath() const
{
    const std::string link = "/proc/self/fd/" + std::to_string(file ? fileno(file) : -1);
    return ::access(link.c_str(), R_OK) == 0 ? link : name;
}

std::size_t RfwFileStream::Read(void* bytes, std::size_t count)
{
    if (count == 0) return 0;
    const std::size_t read = TurnTo(Access::Reading) ? fread_unlocked(bytes, 1, count, file) : 0;
    position += read;
    if (read < count) Fail();
    return read;
}

std::size_t RfwFileStream::Write(const void* bytes, std::size_t count)
{
    if (count == 0) return 0;
    const std::size_t written = !readOnly && TurnTo(Access::Writing) ? fwrite_unlocked(bytes, 1, count, file) : 0;
    position += written;
    size = std::max(size, position);
    if (written < count) FailWriting();
    return written;
}

void RfwFileStream::SeekSet(std::int64_t to)
{
    if (to == position) return;
    Flush();
    access = Access::None;
    if (to < 0 || to > size) Fail();
    else position = to;
}

// What the disk refused is forgotten, so that the stream can go on once there is room again.
void RfwFileStream::FailWriting()
{
    Fail();
    if (std::exchange(access, Access::None) != Access::Writing) return;
    __fpurge(file);
    if (struct stat status; fstat(fileno(file), &status) == 0) size = status.st_size;
    position = std::min(position, size);
}

// The C library wants a seek between a read and a write.
bool RfwFileStream::TurnTo(Access next)
{
    if (access == next) return true;
    if (!file || fseeko(file, position, SEEK_SET) != 0) return false;
    access = next;
    return true;
}

}
