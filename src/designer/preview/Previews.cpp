#include "designer/preview/Previews.h"

static std::vector<std::unique_ptr<CReportPreviewDialog>> previews;

RdiDoc RdiOpenDoc(QWidget* parent, const QString& title)
{
    auto& preview = OpenPreview<CReportPreviewDialog>(title);
    if (parent) preview.setScreen(parent->screen());
    preview.ShowCentered();
    return &preview.document;
}

void KeepPreview(std::unique_ptr<CReportPreviewDialog> preview) { previews.push_back(std::move(preview)); }

QList<CReportPreviewDialog*> OpenPreviewList()
{
    QList<CReportPreviewDialog*> list;
    for (const auto& preview : previews) list << preview.get();
    return list;
}

std::unique_ptr<CReportPreviewDialog> TakePreview(CReportPreviewDialog& preview)
{
    const auto found = std::ranges::find(previews, &preview, [](const auto& open) { return open.get(); });
    if (found == previews.end()) return nullptr;
    std::unique_ptr<CReportPreviewDialog> taken = std::move(*found);
    previews.erase(found);
    return taken;
}

void CloseAllPreviews()
{
    while (!previews.empty()) previews.back()->CloseUnasked();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); // no event loop may run any more
}
