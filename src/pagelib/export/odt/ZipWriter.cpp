#include "pagelib/export/odt/ZipWriter.h"
#include "pagelib/export/Markup.h"
#include <minizip/zip.h>
#include <tuple>
#include <utility>

namespace tyx {

ZipWriter::ZipWriter(RfwStream& target) : target(target), start(target.Tell())
{
    zlib_filefunc64_def access{};
    access.opaque = this;
    access.zopen64_file = [](void* opaque, const void*, int) { return opaque; };
    access.zwrite_file = [](void* opaque, void*, const void* bytes, uLong count) -> uLong {
        return Of(opaque).target.Write(bytes, count);
    };
    access.ztell64_file = [](void* opaque, void*) -> ZPOS64_T { return Of(opaque).target.Tell() - Of(opaque).start; };
    access.zseek64_file = [](void* opaque, void*, ZPOS64_T offset, int origin) -> long {
        if (origin != ZLIB_FILEFUNC_SEEK_SET) return -1; // only to add to an archive
        Of(opaque).target.SeekSet(Of(opaque).start + offset);
        return 0;
    };
    access.zclose_file = access.zerror_file = [](void*, void*) { return 0; };
    archive = zipOpen2_64("", APPEND_STATUS_CREATE, nullptr, &access);
    if (!archive) target.SetGood(false);
}

void ZipWriter::Add(const std::string& name, std::string_view bytes)
{
    Deflater nothing;
    Add(name, bytes, nothing);
}

void ZipWriter::Add(const std::string& name, std::string_view beginning, Deflater& rest)
{
    const std::tm now = LocalTime();
    zip_fileinfo info{};
    tm_zip& time = info.tmz_date;
    std::tie(time.tm_year, time.tm_mon, time.tm_mday) = std::tuple(now.tm_year, now.tm_mon, now.tm_mday);
    std::tie(time.tm_hour, time.tm_min, time.tm_sec) = std::tuple(now.tm_hour, now.tm_min, now.tm_sec);

    Deflater first;
    first.Add(beginning, Z_SYNC_FLUSH);
    rest.Add({}, Z_FINISH);
    const std::size_t size = first.plainSize + rest.plainSize;
    const uLong checksum = crc32_combine(first.checksum, rest.checksum, z_off_t(rest.plainSize));

    constexpr int isDeflated = 1;
    const auto open = [&] {
        return zipOpenNewFileInZip2(archive,
                   name.c_str(),
                   &info,
                   nullptr,
                   0,
                   nullptr,
                   0,
                   nullptr,
                   Z_DEFLATED,
                   Z_BEST_COMPRESSION,
                   isDeflated) == ZIP_OK;
    };
    const auto write = [&](const Deflater& part) {
        return zipWriteInFileInZip(archive, part.bytes.data(), unsigned(part.bytes.size())) == ZIP_OK;
    };
    const bool fits = ++entries < UINT16_MAX && size < UINT32_MAX; // word processors read no larger archive
    const bool isAdded = fits && target.IsGood() && open() && write(first) && write(rest) &&
                         zipCloseFileInZipRaw(archive, size, checksum) == ZIP_OK;
    if (!isAdded) target.SetGood(false);
}

void ZipWriter::Close()
{
    if (archive && zipClose(std::exchange(archive, nullptr), nullptr) != ZIP_OK) target.SetGood(false);
}

}
