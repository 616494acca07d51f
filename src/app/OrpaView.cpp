#include "app/OrpaView.h"
#include "core/Folders.h"
#include "ui/Printer.h"
#include <QPrinter>
#include <QPrintPreviewDialog>

COrpaView::COrpaView(COrpaDoc&)
{
    setWindowTitle("Image d'accueil");
    QTimer::singleShot(50, this, [this] { // behind the splash: the start need not wait for it
        picture.load(FindFile("ondalis.jpg"));
        update();
    });
    setFocusPolicy(Qt::StrongFocus);
    print.setShortcut(QKeySequence::Print);
    addAction(&print);
    connect(&print, &QAction::triggered, this, [this] {
        QPrintPreviewDialog preview(&ChosenPrinter(), this);
        connect(&preview, &QPrintPreviewDialog::paintRequested, this, [this](QPrinter* page) { Draw(*page); });
        preview.exec();
    });
}

void COrpaView::paintEvent(QPaintEvent*) { Draw(*this); }

void COrpaView::Draw(QPaintDevice& device) const
{
    QPainter painter(&device);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    if (!picture.isNull())
        painter.drawPixmap(QRect(0, 0, painter.window().width(), painter.window().height()), picture);
}
