#include "metafile/Metafile.h"
#include "metafile/Canvas.h"
#include "metafile/Records.h"

using namespace metafile;

static constexpr quint32 placeableKey = 0x9AC6CDD7, emfSignature = 0x464D4520;
static constexpr int placeableSize = 22;
static constexpr double millimetresPerInch = 25.4;

static int WholePart(double value) { return value > 0 && value <= INT_MAX ? int(value) : 0; }

std::optional<CMetafile> CMetafile::Read(const QByteArray& bytes)
{
    CMetafile file;
    file.bytes = bytes;
    if (!file.ReadWmfHeader() && !file.ReadEmfHeader()) return {};
    return file;
}

bool CMetafile::ReadWmfHeader()
{
    CFields header(bytes);
    if (header.UInt32() != placeableKey) return false;
    header.Skip(2);
    const QPointF corner = header.Point16();
    frame = QRectF(corner, header.Point16());
    xDpi = yDpi = header.UInt16();
    header.Skip(6);
    const int type = header.UInt16();
    header.Skip(16);

    kind = Wmf;
    size = frame.size().toSize();
    perMillimetre = QSizeF(xDpi, yDpi) / millimetresPerInch;
    return header.IsWhole() && (type == 1 || type == 2);
}

bool CMetafile::ReadEmfHeader()
{
    CFields header(bytes);
    if (header.UInt32() != 1) return false;
    header.Skip(4);
    const QRectF bounds = header.Rect32(), hundredths = header.Rect32();
    if (header.UInt32() != emfSignature) return false;
    header.Skip(28);
    const QSizeF pixels = header.Size32(), millimetres = header.Size32();

    kind = Emf;
    size = QSize(WholePart(bounds.width()), WholePart(bounds.height()));
    frame = bounds;
    perMillimetre = QSizeF(96, 96) / millimetresPerInch;
    if (pixels.isEmpty() || millimetres.isEmpty()) return header.IsWhole();

    xDpi = WholePart(pixels.width() / (millimetres.width() / millimetresPerInch));
    yDpi = WholePart(pixels.height() / (millimetres.height() / millimetresPerInch));
    perMillimetre = QSizeF(pixels.width() / millimetres.width(), pixels.height() / millimetres.height());
    const auto toDevice = QTransform::fromScale(perMillimetre.width() / 100, perMillimetre.height() / 100);
    if (!hundredths.isEmpty()) frame = toDevice.mapRect(hundredths);
    return header.IsWhole();
}

bool CMetafile::Play(QPainter& painter, const QRectF& target) const
{
    if (frame.isEmpty()) return false;
    if (target.isEmpty()) return true;
    const CFields wmf = CFields(bytes).From(placeableSize);
    const auto original = kind == Wmf ? Read(EmbeddedEmf(wmf)) : std::nullopt;
    if (original && original->kind == Emf) return original->Play(painter, target);

    CSurface surface(painter, target);
    CCanvas canvas(surface, frame, perMillimetre);
    if (kind == Emf) return PlayEmf(CFields(bytes), canvas);

    // A WMF expects whoever plays it to have mapped its box onto the picture.
    CMapping& mapping = canvas.state.mapping;
    mapping.SetMode(CMapping::Anisotropic);
    mapping.window = mapping.viewport = frame;
    return PlayWmf(wmf, canvas);
}
