#include "ui/Pictures.h"
#include "core/Folders.h"

QIcon Picture(const QString& name)
{
    const QString file = FindFile("Icons/" + name + ".svg");
    if (file.isEmpty()) qWarning("No picture is called \"%s\"", qPrintable(name));
    return QIcon(file);
}

QSize GetImageSize(const QString& path)
{
    const QString file = FindFile(path);
    return file.isEmpty() ? QSize(0, 0) : QImageReader(file).size().expandedTo({0, 0});
}

static QPixmap Read(const QString& path)
{
    const QString file = FindFile(path);
    return file.isEmpty() ? QPixmap() : QPixmap(file);
}

bool CWndImage::Load(const QString& path)
{
    picture = Read(path);
    updateGeometry();
    update();
    return !picture.isNull();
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
    if (picture.isNull()) return;
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawPixmap(Place(mode, size(), picture.size()), picture);
}

QIcon CImageListMemory::AddImage(const QString& path)
{
    const QString key = path.toCaseFolded();
    if (const auto known = icons.constFind(key); known != icons.constEnd()) return *known;
    QPixmap picture = Read(path);
    if (!picture.isNull()) {
        picture.setMask(picture.createMaskFromColor(transparent));
        picture = picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    }
    return icons[key] = picture.isNull() ? QIcon() : QIcon(picture);
}
