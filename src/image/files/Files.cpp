// CRasterImage to and from files.
#include "core/Folders.h"
#include "image/files/Formats.h"
#include <QBuffer>
#include <QFile>

static const char wrongFormat[] = "Decode: Unknown or wrong format";

bool CRasterImage::Load(const QString& path, ImageType asked)
{
    QFile file(path);
    if (path.isEmpty() || !file.open(QIODevice::ReadOnly)) return false;
    if (asked == ImageType::Unknown) return Decode(file);
    if (FindFormat(asked)) {
        if (Decode(file, asked)) return true;
        if (lastError == cancelled) return false;
    }
    const QString ofAskedType = lastError;
    return Decode(file) || (lastError != cancelled && Fail(ofAskedType));
}

bool CRasterImage::Decode(QIODevice& from, ImageType asked)
{
    if (from.isSequential()) { // codecs go back and forth
        QBuffer buffer;
        buffer.setData(from.readAll());
        return buffer.open(QIODevice::ReadOnly) && Decode(buffer, asked);
    }
    if (const ImageFormat* format = FindFormat(asked)) return DecodeAs(from, *format);
    if (asked != ImageType::Unknown) return Fail(wrongFormat);
    for (const ImageFormat& format : ImageFormats()) {
        if (!format.isTried) continue;
        if (DecodeAs(from, format)) return true;
        if (lastError == cancelled) return false;
    }
    return Fail(wrongFormat);
}

// After a failure the device is where it was.
bool CRasterImage::DecodeAs(QIODevice& from, const ImageFormat& format)
{
    const qint64 start = from.pos();
    CByteReader in(from);
    bool goesOn = true;
    in.mayRead = [&](qint64 position) { return goesOn = goesOn && GoesOn(position, in.Size()); };
    CRasterImage fresh;
    fresh.settings = settings;
    const auto codec = format.MakeCodec();
    if (codec->Decode(in, fresh) && fresh.IsValid() && goesOn) {
        *this = std::move(fresh);
        return true;
    }
    from.seek(start);
    if (!goesOn) return Fail(cancelled);
    if (fresh.info.frames > 0) info.frames = fresh.info.frames;
    if (!fresh.lastError.isEmpty()) return Fail(fresh.lastError);
    return Fail(codec->GetLastError().isEmpty() ? wrongFormat : codec->GetLastError());
}

QSize CRasterImage::ReadSize(const QString& path)
{
    QFile file(path);
    if (path.isEmpty() || !file.open(QIODevice::ReadOnly)) return {0, 0};
    for (const ImageFormat& format : ImageFormats()) {
        if (!format.isTried || !file.seek(0)) continue;
        CByteReader in(file);
        if (const QSize size = format.MakeCodec()->ReadSize(in); !size.isEmpty()) return size;
    }
    return {0, 0};
}

bool CRasterImage::Save(const QString& path, ImageType as) const
{
    QBuffer buffer;
    return buffer.open(QIODevice::WriteOnly) && Encode(buffer, as) && SaveFile(path, buffer.data());
}

bool CRasterImage::Encode(QIODevice& to, ImageType as) const
{
    const ImageFormat* format = FindFormat(as);
    if (!format) return Fail("Encode: Unknown format");
    if (!to.isWritable()) return Fail("null file handler");
    if (!IsValid()) return Fail("null image!!!");
    const auto codec = format->MakeCodec();
    CByteWriter out;
    if (!codec->Encode(*this, out)) return Fail(codec->GetLastError());
    auto* file = qobject_cast<QFileDevice*>(&to);
    return (to.write(out.bytes) == out.bytes.size() && (!file || file->flush())) || Fail(format->writeError);
}
