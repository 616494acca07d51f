#include "app/AboutDlg.h"
#include "core/Folders.h"
#include "core/Profile.h"
#include "core/Version.h"
#include "ui/Background.h"
#include "ui/Openers.h"
#include "ui/Pictures.h"

CAboutDlg::CAboutDlg(CBase& base, QWidget* parent) : CResizingDialog(1001, parent)
{
    SetBackground(*this, Qt::white, Qt::white);
    versions.setText(QString("ONDALIS Version %1\nBase Version %2\n%3 %4")
            .arg(ProgramVersion())
            .arg(base.GetBaseVersion())
            .arg(base.driver.GetName(), base.driver.GetEngine().GetVersion()));
    const QString address = profile().Text("PC", "SITE");
    site.setText(address);
    site.SetURL(address);
    drivers.addItems(openers.timingDrivers());
    drivers.resize(420, 90);
    notices.setText("ONDALIS est la propriété de ses auteurs. Il est mis à la disposition des clubs\n"
                    "et de la fédération pour organiser leurs compétitions de canoë-kayak.\n"
                    "Il est fourni sans garantie : vérifiez les résultats avant de les publier.");
    ok.SetText("OK");
    Animate();

    Build("A propos de ONDALIS",
        Row(&picture, &versions),
        address.isEmpty() ? Item() : Row("La mise à jour du logiciel est disponible sur Internet : ", &site),
        "Chronomètres :",
        &drivers,
        &notices,
        Row(Gap, &ok));
}

// A first picture, then those of a second file but its last one, over and over.
void CAboutDlg::Animate()
{
    if (!animation.Load(FindFile("ondalis.dat"), ImageType::Gif))
        return picture.setPixmap(Picture("ondalis").pixmap(96));
    picture.setPixmap(QPixmap::fromImage(animation.ToBitmap()));
    const QString frames = FindFile("tarvik.dat");
    const QSize roomForEither = animation.GetDimensions().expandedTo(CRasterImage::ReadSize(frames));
    picture.resize(roomForEither.boundedTo({800, 450})); // the buttons stay on the screen
    auto* timer = new QTimer(this);
    timer->callOnTimeout([this, frames] {
        const int next = animation.GetFrame() + 1;
        animation.SetFrame(next < animation.GetNumFrames() - 1 ? next : 0);
        if (animation.Load(frames, ImageType::Gif)) picture.setPixmap(QPixmap::fromImage(animation.ToBitmap()));
    });
    timer->start(100);
}
