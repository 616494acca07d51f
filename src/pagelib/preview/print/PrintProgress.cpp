#include "pagelib/preview/print/PrintProgress.h"
#include "pagelib/devices/Application.h"
#include "pagelib/preview/Texts.h"
#include <QCoreApplication>
#include <QDialog>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <QThread>
#include <QVBoxLayout>

namespace tyx {

class PrintProgress::Dialog : public QDialog {
public:
    Dialog(const DocData& document, const QString& jobName, QWidget* owner)
        : QDialog(owner, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint)
    {
        setObjectName("printProgress");
        setWindowTitle(GuiText(document, TextId::Printing));
        setAttribute(Qt::WA_QuitOnClose, false);
        setWindowModality(Qt::WindowModal);
        constexpr int width = 320;
        auto* layout = new QVBoxLayout(this);
        layout->setSizeConstraint(QLayout::SetFixedSize);
        for (QLabel* line :
            {new QLabel(fontMetrics().elidedText(jobName, Qt::ElideMiddle, width), this), copyLine, pageLine}) {
            line->setTextFormat(Qt::PlainText);
            layout->addWidget(line, 0, Qt::AlignHCenter);
        }
        meter->setMinimumWidth(width);
        layout->addWidget(meter);
        auto* cancel = new QPushButton(GuiText(document, TextId::Cancel), this);
        layout->addWidget(cancel, 0, Qt::AlignHCenter);
        connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    }

    QLabel *copyLine = new QLabel(this), *pageLine = new QLabel(this);
    QProgressBar* meter = new QProgressBar(this);
};

PrintProgress::PrintProgress(
    const DocData& document, const PrintPlan& plan, const QString& jobName, QWidget* owner, bool hidden)
    : document(document), plan(plan)
{
    sinceEvents.start();
    if (hidden || !CanShowWindows()) {
        if (owner && owner->thread() == QThread::currentThread() && owner->isEnabled()) disabledOwner = owner;
        if (!disabledOwner) return;
        focus = disabledOwner->window()->focusWidget();
        disabledOwner->setEnabled(false);
        return;
    }
    dialog = new Dialog(document, jobName, owner);
    QObject::connect(dialog, &QDialog::rejected, [this] { cancelled = true; });
    dialog->copyLine->setVisible(plan.copiesByLoop > 1);
    Show(0);
    dialog->show();
}

PrintProgress::~PrintProgress()
{
    delete dialog.data();
    if (disabledOwner) disabledOwner->setEnabled(true);
    if (focus) focus->setFocus();
}

void PrintProgress::Show(std::size_t side)
{
    if (!dialog) return;
    const auto [page, copy] = plan.sides[side];
    const auto [from, to] = plan.range;
    dialog->copyLine->setText(GuiText(document, TextId::CopyOf, {copy, plan.copiesByLoop}));
    dialog->pageLine->setText(GuiText(document, TextId::PageOf, {page - from + 1, to - from + 1}));
    dialog->meter->setValue(MulDiv(int(side + 1), 100, int(plan.sides.size())));
}

bool PrintProgress::GoesOn()
{
    constexpr int unnoticed = 30; // milliseconds
    return sinceEvents.hasExpired(unnoticed) ? GoesOnAfterAllEvents() : !cancelled;
}

bool PrintProgress::GoesOnAfterAllEvents()
{
    if (QCoreApplication::instance()) QCoreApplication::processEvents();
    sinceEvents.start();
    return !cancelled;
}

}
