#include "report/drawing/MissingPictures.h"
#include "core/Profile.h"
#include "report/drawing/PictureFile.h"

QString DescribeMissingPictures(QStringList names)
{
    names << profile().Text("Edition", "Logo2") << profile().Text("Edition", "Bandeau");
    names.removeIf([](const QString& name) { return name.isEmpty() || PictureFile::Load(name); });
    names.removeDuplicates();
    for (QString& name : names)
        name.prepend(PictureFile::IsTooLarge(name) ? "Image trop grande : " : "Image introuvable : ");
    return names.join(", ");
}
