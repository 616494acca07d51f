#include "views/BibFinder.h"
#include "ui/Prompts.h"

namespace {

QWidget* ViewAround(const QWidget& grid)
{
    QWidget* view = grid.parentWidget();
    while (!view->isWindow() && !dynamic_cast<Form*>(view)) view = view->parentWidget();
    return view;
}

// It lies within the view. A window of its own would miss the keys typed while the desktop moves the keyboard there and
// back: "29" would find boat 9, and 92,31 become 2,31.
class BibFinder : public CFindDossard {
public:
    BibFinder(QWidget& grid, std::function<bool(int)> goTo)
        : CFindDossard(ViewAround(grid)), grid(grid), goTo(std::move(goTo))
    {
        setWindowFlags(Qt::Widget);
        setStyleSheet("QDialog { border: 2px solid palette(highlight); background: palette(window) }");
        show();
        adjustSize();
        const QPoint corner = grid.mapTo(parentWidget(), grid.rect().center()) - rect().center();
        const QSize room = parentWidget()->size() - size();
        move(qBound(0, corner.x(), std::max(room.width(), 0)), qBound(0, corner.y(), std::max(room.height(), 0)));
        bib.setFocus();
        connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, const QWidget* now) {
            const bool isMenu = qobject_cast<const QMenuBar*>(now); // which gives the keyboard back
            if (now && now->window() == window() && !isAncestorOf(now) && !isMenu) Leave();
        });
        connect(&grid, &QObject::destroyed, this, &BibFinder::Leave);
    }

    void done(int isAccepted) override
    {
        if (isAccepted && !goTo(bib.Value())) {
            bib.setFocus();
            return bib.selectAll();
        }
        grid.setFocus();
        Leave();
    }

private:
    void Leave()
    {
        hide();
        deleteLater();
    }

    QWidget& grid;
    const std::function<bool(int)> goTo;
};

}

void AskForBib(QWidget& grid, std::function<bool(int bib)> goTo) { new BibFinder(grid, std::move(goTo)); }

void TellUnknownBib(QWidget* owner, int bib)
{
    Tell(owner, QString("Le Dossard %1 n'existe pas ! ").arg(bib), "Recherche Dossard");
}
