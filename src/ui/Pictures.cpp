#include "ui/Pictures.h"
#include "core/Folders.h"

// One icon a file: Qt caches what it has drawn for each icon apart, so every new window would add to its cache.
QIcon Picture(const QString& name)
{
    static QHash<QString, QIcon> icons;
    if (icons.isEmpty()) qAddPostRoutine([] { icons.clear(); }); // before their plug-in goes
    const QString file = FindFile("Icons/" + name + ".svg");
    if (file.isEmpty()) qWarning("No picture is called \"%s\"", qPrintable(name));
    const auto known = icons.constFind(file);
    return known != icons.cend() ? *known : icons[file] = QIcon(file);
}

QSize GetImageSize(const QString& path) { return CRasterImage::ReadSize(FindFile(path)); }

bool CWndImage::Load(const QString& path)
{
    if (!picture.Load(FindFile(path))) return false;
    updateGeometry();
    update();
    return true;
}

void CWndImage::SetMode(Mode newMode)
{
    mode = newMode;
    update();
}

QRect CWndImage::Place(Mode mode, QSize window, QSize picture)
{
    if (mode == Stretched) return {{0, 0}, window};
    if (mode == Fitted) picture.scale(window, Qt::KeepAspectRatio);
    const QSize room = (window - picture).expandedTo({0, 0}) / 2;
    return {{room.width(), room.height()}, picture};
}

void CWndImage::paintEvent(QPaintEvent*)
{
    if (!picture.IsValid()) return;
    QPainter painter(this);
    picture.DrawInRect(painter, Place(mode, size(), picture.GetDimensions()), {}, true);
}

static QIcon ReadIcon(const QString& path, QSize size, QRgb transparent)
{
    CRasterImage picture;
    if (!picture.Load(FindFile(path))) return {};
    if (!picture.IsIndexed() && !picture.IsTransparent()) picture.SetTransIndex(0), picture.SetTransColor(transparent);
    for (int i = 0; i < picture.GetNumColors(); ++i)
        if (picture.GetPaletteColor(i) == transparent) picture.SetPaletteColor(i, transparent & RGB_MASK);
    // With an alpha plane and no palette, edges become smooth.
    if (!picture.FromIcon(picture.ToBitmap())) return {};
    if (!picture.Resample(size, Interpolation::GeneralisedBicubic, Overflow::Repeat)) return {};
    return QPixmap::fromImage(picture.ToBitmap());
}

QIcon CImageListMemory::AddImage(const QString& path)
{
    const QString key = path.toCaseFolded();
    if (const auto known = icons.constFind(key); known != icons.constEnd()) return *known;
    return icons[key] = ReadIcon(path, size, transparent.rgb());
}
