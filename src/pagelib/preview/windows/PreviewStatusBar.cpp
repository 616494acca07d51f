#include "pagelib/preview/windows/PreviewStatusBar.h"
#include "pagelib/preview/ThemeColors.h"
#include "pagelib/preview/windows/Preview.h"
#include "pagelib/tyx.h"
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QProgressBar>
#include <QRegularExpressionValidator>
#include <QScrollBar>

namespace tyx {

namespace {

constexpr int scrollerWidth = 208, meterWidth = 250, pagesOfAStep = 10;
constexpr int exportShownEvery = 40; // milliseconds: painting each number would slow a long export

constexpr auto barStyle = R"(
    QStatusBar { background: qlineargradient(x1: 0, y1: 0, x2: 0, y2: 1, stop: 0 %1, stop: 1 %2);
                 border-top: 1px solid %3 }
    QStatusBar::item { border: none })";

}

PreviewStatusBar::PreviewStatusBar(Preview& preview, QWidget* frame)
    : QStatusBar(frame),
      preview(preview),
      zoom(AddSegment("3200 %", Qt::AlignLeft)),
      page(AddSegment("000 / 0000", Qt::AlignRight)),
      entry(new QLineEdit(page))
{
    setSizeGripEnabled(frame->isWindow());
    page->setCursor(Qt::PointingHandCursor);
    page->installEventFilter(this);
    entry->hide();
    entry->setAlignment(Qt::AlignRight);
    entry->setValidator(new QRegularExpressionValidator(QRegularExpression("[0-9]{0,14}"), entry));
    entry->installEventFilter(this);

    const int flags = preview.GetDocument().openFlags;
    if (!(flags & TYX_OPEN_NO_PAGE_SCROLLER)) AddScroller();
    if (!(flags & TYX_OPEN_NO_STATUS_TEXT)) AddStatus();
}

QLabel* PreviewStatusBar::AddSegment(const QString& widestText, Qt::Alignment alignment)
{
    constexpr int margin = 4;
    auto* segment = new QLabel(this);
    segment->setTextFormat(Qt::PlainText);
    segment->setAlignment(alignment | Qt::AlignVCenter);
    segment->setIndent(margin);
    segment->setMinimumSize(fontMetrics().horizontalAdvance(widestText) + 3 * margin, fontMetrics().height() + margin);
    addWidget(segment, widestText.isEmpty() ? 1 : 0);
    return segment;
}

void PreviewStatusBar::AddScroller()
{
    scroller = new QScrollBar(Qt::Horizontal, this);
    scroller->setPageStep(1); // which is the length of its handle
    scroller->setMaximumWidth(scrollerWidth);
    addWidget(scroller, scrollerWidth); // it has its width before the status gets any
    connect(scroller, &QScrollBar::actionTriggered, this, [this](int action) {
        if (action == QScrollBar::SliderPageStepAdd) scroller->setSliderPosition(scroller->value() + pagesOfAStep);
        if (action == QScrollBar::SliderPageStepSub) scroller->setSliderPosition(scroller->value() - pagesOfAStep);
    });
    connect(scroller, &QScrollBar::sliderPressed, this, [this] { EndPageEntry(); });
    connect(scroller, &QScrollBar::sliderMoved, this, [this](int number) { ShowPageNumber(number); });
    connect(scroller, &QScrollBar::valueChanged, this, [this](int number) { preview.ShowPage(number); });
}

void PreviewStatusBar::AddStatus()
{
    status = AddSegment({}, Qt::AlignLeft);
    status->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred); // a long text must not widen the window
    meter = new QProgressBar(status);
    meter->hide();
    meter->setFormat("%p %");
    meter->setAlignment(Qt::AlignCenter);
}

void PreviewStatusBar::Follow()
{
    const DocData& document = preview.GetDocument();
    const PreviewState& state = preview.GetState();
    zoom->setText(QString("%1 %").arg(state.model.GetPercent(), 4));
    if (scroller && !scroller->isSliderDown()) {
        const QSignalBlocker silent(scroller);
        scroller->setTracking(document.settings.pageScrollerTracking);
        scroller->setRange(1, document.layout.GetPageCount());
        scroller->setValue(document.layout.GetVisualPageNumber());
    }
    if (state.exporting) page->setText(QString::number(state.exporting->page));
    else ShowPageNumber(scroller ? scroller->sliderPosition() : document.layout.GetVisualPageNumber());
    if (status) FollowWithStatus();

    if (!state.exporting) sinceExportWasShown.invalidate();
    else if (!sinceExportWasShown.isValid() || sinceExportWasShown.hasExpired(exportShownEvery)) {
        sinceExportWasShown.start();
        repaint();
    }
}

void PreviewStatusBar::ShowPageNumber(int number)
{
    page->setText(QString("%1 / %2").arg(number).arg(preview.GetDocument().layout.GetPageCount()));
}

// The host that shows these is busy, and handles no events: they are painted at once.
void PreviewStatusBar::FollowWithStatus()
{
    const PreviewState& state = preview.GetState();
    const std::optional<int> percent = state.exporting ? state.exporting->percent : state.progress;
    const QString text = percent                    ? QString()
                         : state.statusText.empty() ? GuiText(preview.GetDocument(), TextId::Ready)
                                                    : HostText(state.statusText).simplified();
    const bool hasChanged = text != status->text() || percent.value_or(0) != meter->value();
    status->setText(text);
    meter->setGeometry(0, 0, std::min(meterWidth, status->width()), status->height());
    meter->setVisible(percent.has_value());
    meter->setValue(percent.value_or(0));
    if (hasChanged && !state.exporting && status->isVisible()) status->repaint();
}

void PreviewStatusBar::ApplyLook(const ThemeColors& colors, bool isFlat)
{
    setStyleSheet(
        QString(barStyle).arg(colors.gradientStart.name(), colors.gradientEnd.name(), colors.darkLine.name()));
    const std::pair<QLabel*, TextId> segments[] = {
        {zoom, TextId::ZoomFactor}, {page, TextId::PageEntry}, {status, TextId::Status}};
    for (const auto& [segment, tip] : segments) {
        if (!segment) continue;
        segment->setFrameStyle(isFlat ? int(QFrame::Panel) | QFrame::Sunken : int(QFrame::NoFrame));
        segment->setToolTip(GuiText(preview.GetDocument(), tip));
    }
}

// ---- The entry of a page number

void PreviewStatusBar::BeginPageEntry()
{
    if (!entry->isHidden()) return;
    entry->setGeometry(page->rect());
    entry->setText(QString::number(preview.GetDocument().layout.GetVisualPageNumber()));
    entry->selectAll();
    entry->show();
    entry->setFocus();
}

void PreviewStatusBar::EndPageEntry()
{
    if (entry->isHidden()) return;
    if (entry->hasFocus()) parentWidget()->setFocus();
    entry->hide();
}

bool PreviewStatusBar::HandleEntryKey(const QKeyEvent& event)
{
    const int key = event.key();
    const bool confirms = key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Tab;
    if (confirms || key == Qt::Key_Escape) EndPageEntry();
    if (confirms && !entry->text().isEmpty()) preview.ShowPage(Saturated(entry->text().toLongLong()));
    return confirms || key == Qt::Key_Escape;
}

bool PreviewStatusBar::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::KeyPress) // what the field leaves must not work on the page behind it
        return watched == page || HandleEntryKey(*static_cast<QKeyEvent*>(event));
    if (event->type() == QEvent::FocusOut && watched == entry) EndPageEntry();
    if (event->type() != QEvent::MouseButtonPress) return false;
    watched == entry ? EndPageEntry() : BeginPageEntry();
    return true;
}

}
