// A Qt program with the page library's preview inside its own window: a list of posters, and the one that is chosen.
#include <QApplication>
#include <QHBoxLayout>
#include <QListWidget>
#include <QPainter>
#include <tyx.h>
#include <TyxEvent.h>

class Posters : public QWidget {
public:
    Posters()
    {
        const QStringList titles = {"Slalom", "Sprint", "Descente"};
        for (const QString& title : titles) PlacePoster(title);
        list->addItems(titles);
        connect(list, &QListWidget::currentRowChanged, [this](int row) { TyxGotoVisualPage(doc, row + 1); });

        auto* row = new QHBoxLayout(this);
        row->addWidget(list, 1);
        row->addWidget(static_cast<QWidget*>(TyxGetWindowHandle(doc)), 4);
        TyxSetScaleMode(doc, TYX_SCALE_FULL_PAGE);
        TyxSetRulersMeasure(doc, TYX_INCHES);
        TyxPreviewDoc(doc, nullptr, TYX_SHOW_NORMAL);
    }

    ~Posters() override { TyxCloseDoc(doc); }

protected:
    bool event(QEvent* event) override
    {
        switch (TyxMapMessage(doc, event->type())) {
        case TYX_MSG_OBJECT_CLICKED: list->setCurrentRow(TyxGetObjectID(doc) % list->count()); return true;
        case TYX_MSG_UDO_PAINT: PaintGate(*static_cast<QPainter*>(TyxGetUDODC(doc))); return true;
        default: return QWidget::event(event);
        }
    }

private:
    void PlacePoster(const QString& title)
    {
        if (++pageCount > 1) TyxPageBreak(doc);
        TyxWrite(doc, 2.54, 2.54, -15.24, -3, ("[N Ce B S 60]" + title).toLatin1());
        TyxCreateUDO(doc, 2.54, 7.62, -15.24, -12.7, 0);
        TyxSetObjectID(doc, pageCount);
        TyxWriteBox(doc, 5.08, 22.86, -10.16, -1.27, "[N Ce S 28]Next poster");
        TyxSetObjectID(doc, 0);
    }

    void PaintGate(QPainter& painter) const
    {
        constexpr int rings = 5;
        const double width = TyxGet(doc, TYX_UDO_WIDTH), height = TyxGet(doc, TYX_UDO_HEIGHT);
        for (int ring = 0; ring < rings; ++ring)
            for (const double x : {0.25, 0.7})
                painter.fillRect(QRectF(x * width, ring * height / rings, width / 20, height / rings)
                                     .translated(TyxGet(doc, TYX_UDO_LEFT), TyxGet(doc, TYX_UDO_TOP)),
                    ring % 2 ? Qt::lightGray : Qt::darkGreen);
    }

    TyxHandle doc = TyxOpenDoc(this, "Posters", TYX_OPEN_EMBEDDED | TYX_OPEN_NO_CLOSE_BUTTON | TYX_OPEN_GRID_BUTTON);
    QListWidget* list = new QListWidget(this);
    int pageCount = 0;
};

int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    Posters window;
    window.resize(900, 680);
    window.show();
    return QApplication::exec();
}
