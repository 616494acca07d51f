#pragma once
#include "pagelib/base/RfwStream.h"
#include "pagelib/export/odt/Deflater.h"

namespace tyx {

/// Writes a zip archive into a stream, from its position on. Any failure makes the stream not good.
class ZipWriter {
public:
    explicit ZipWriter(RfwStream& target);
    ZipWriter(const ZipWriter&) = delete;
    ~ZipWriter() { Close(); }

    void Add(const std::string& name, std::string_view bytes);
    void Add(const std::string& name, std::string_view beginning, Deflater& rest); // which it ends
    void Close();

private:
    static ZipWriter& Of(void* opaque) { return *static_cast<ZipWriter*>(opaque); }

    RfwStream& target;
    const std::int64_t start;
    void* archive = nullptr;
    int entries = 0;
};

}
