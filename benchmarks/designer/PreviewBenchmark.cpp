// How long the reader of a report of 500 pages of 300 labels waits: for a page to be painted, turned and searched.
#include "Bench.h"
#include "designer/preview/Previews.h"
#include "report/entities/ReportEntityLabel.h"
#include "ui/Look.h"

static void Write(ReportDocument& document)
{
    document.style.font = {"Arial Narrow", 8};
    for (int page = 1; page <= 500; ++page) {
        if (page > 1) document.PageBreak();
        for (int i = 0; i < 300; ++i)
            document.AddLabel(
                QString("MARTIN Léa %1").arg(page * 300 + i), 360, 44, 150 + i % 5 * 360, 150 + i / 5 * 44);
    }
}

// The same texts at the same places, of which Qt skips what it can.
static void DrawBare(QPixmap& screen, const CDiagramEditor& editor)
{
    const auto& labels = editor.GetContainer()->GetData();
    QPainter painter(&screen);
    painter.fillRect(screen.rect(), Qt::white);
    painter.translate(editor.PageOrigin());
    painter.scale(editor.GetZoom(), editor.GetZoom());
    painter.setFont(static_cast<const CReportEntityLabel*>(labels.front())->FontAt(8));
    for (const CDiagramEntity* label : labels)
        painter.drawText(label->GetRect().left, label->GetRect().bottom - 4, label->GetText());
}

void Measure()
{
    ApplyLook();
    auto& preview = OpenPreview<CReportPreviewDialog>("Résultats");
    Write(preview.document);
    preview.resize(1229, 691);
    preview.show();
    QCoreApplication::processEvents();
    CDiagramEditor& editor = preview.editor;
    QPixmap screen(editor.viewport()->size());
    const auto paint = [&] { editor.viewport()->render(&screen); };

    editor.ZoomToPage();
    Compare("paint a whole page of 300 labels / bare drawText", paint, [&] { DrawBare(screen, editor); }, Ratio(2));
    for (const double zoom : {0.05, 0.5, 1.0, 1.5, 3.0, 10.0}) {
        editor.SetZoom(zoom);
        editor.EnsureVisible(editor.GetContainer()->GetAt(152)->GetRect());
        Report({QString("paint a page at zoom %1").arg(zoom), Time(paint)}, AtMost(16));
    }

    editor.ZoomToPage();
    const auto turn = [&] {
        preview.GotoVisualPage(preview.document.GetVisualPage() % 500 + 1);
        QCoreApplication::processEvents();
    };
    Report({"turn a page of 500, and paint it", Time(turn)}, AtMost(16));
    for (const char* text : {"léa 150000", "martin"}) {
        const auto search = [&] {
            preview.SetSearchText(text);
            preview.Search(true);
        };
        Report({QString("search 150,000 labels for \"%1\"").arg(text), Time(search)}, AtMost(100));
        Require(editor.OnlySelected(), "the search finds a label");
    }
    CloseAllPreviews();
}
