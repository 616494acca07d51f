#include "app/OrpaView.h"
#include "core/Folders.h"
#include "core/Notify.h"
#include "ui/Printer.h"
#include <QPrinter>
#include <QPrintPreviewDialog>

COrpaView::COrpaView(COrpaDoc&)
{
    setWindowTitle("Image d'accueil");
    QTimer::singleShot(200, this, [this] { // behind the splash: the start need not wait for it
        const QString file = FindFile("ondalis.jpg"), shipped = ProgramFolder() + "ondalis.jpg";
        const bool isRead = Load(file) || file == shipped;
        if (!isRead) Load(shipped);
        update();
        static QString told; // this view comes back whenever all others were closed
        if (!isRead && std::exchange(told, file) != file)
            Notify("Votre image d'accueil ne peut pas être lue : celle d'origine la remplace.\n" + file,
                "Attention",
                Icon::Warning);
    });
    setFocusPolicy(Qt::StrongFocus);
    print.setShortcut(QKeySequence::Print);
    addAction(&print);
    connect(&print, &QAction::triggered, this, [this] {
        QPrintPreviewDialog preview(&ChosenPrinter(), this);
        connect(&preview, &QPrintPreviewDialog::paintRequested, this, [this](QPrinter* printer) {
            const QSize page = printer->pageRect(QPrinter::DevicePixel).size().toSize();
            Draw(*printer, size().scaled(page, Qt::KeepAspectRatio));
        });
        preview.exec();
    });
}

bool COrpaView::Load(const QString& file)
{
    picture.SetJpegScale(CRasterImage::JpegScaleFor(CRasterImage::ReadSize(file), 3000)); // more than a screen has
    return picture.Load(file, ImageType::Jpeg);
}

void COrpaView::paintEvent(QPaintEvent*) { Draw(*this, size()); }

void COrpaView::Draw(QPaintDevice& device, QSize area) const
{
    if (!picture.IsValid()) return;
    QPainter painter(&device);
    picture.Draw(painter, {0, 0}, area, {}, true);
}
