#include "designer/preview/ReportPreviewGridDialog.h"
#include "report/output/DocumentFiles.h"
#include "report/output/DocumentTable.h"
#include "Sheet.h"

namespace {

struct GridPreview : testing::Test {
    GridPreview()
    {
        grid->setWindowTitle("Inscrits");
        grid->SetFixedRowCount(1);
        for (const char* title : {"Bateau", "Club", "Lointaine"}) grid->SetColumnWidth(grid->InsertColumn(title), 300);
        for (int boat = 1; boat <= 200; ++boat) grid->InsertRow(QString("B%1.").arg(boat));
        grid->columns.fills = false;
        grid->resize(500, 300);
        grid->show();
    }
    ~GridPreview() override { CloseAllPreviews(); }

    CReportPreviewDialog& Open(int way, int side)
    {
        QMenu menu;
        AppendPreviewMenu(menu, *grid);
        menu.actions()[0]->menu()->actions()[way]->menu()->actions()[side]->trigger();
        return *OpenPreviewList().last();
    }
    QString Printed(const CReportPreviewDialog& preview)
    {
        EXPECT_TRUE(WritePdf(preview.document, folder.filePath("grid.pdf")));
        return PdfText(folder.filePath("grid.pdf"));
    }
    static QStringList BoatsIn(const QString& text)
    {
        QStringList boats;
        for (const auto& match : QRegularExpression("B\\d+\\.").globalMatch(text)) boats << match.captured();
        return boats;
    }
    QStringList Boats(int first, int last)
    {
        QStringList boats;
        for (int row = first; row <= last; ++row) boats << grid->GetItemText(row, 0);
        return boats;
    }

    std::unique_ptr<CGridCtrl> grid = std::make_unique<CGridCtrl>();
    QTemporaryDir folder;
};

}

TEST_F(GridPreview, EachWayHoldsItsRowsOnceBelowTheTitles)
{
    grid->EnsureVisible(100, -1);
    const CCellBlock inView = grid->VisibleCells();
    const struct {
        int first, last;
        bool hasFarColumn, isOnePage;
    } ways[]{{1, 200, true, false},
        {1, 200, false, false},
        {inView.minRow, inView.maxRow, false, true},
        {1, 200, true, true}};
    for (int way = 0; way < 4; ++way)
        for (const int side : {0, 1}) {
            SCOPED_TRACE(testing::Message() << "way " << way << ", side " << side);
            const CReportPreviewDialog& preview = Open(way, side);
            const int pages = preview.document.GetPageCount();
            const QString text = Printed(preview);
            EXPECT_EQ(BoatsIn(text), Boats(ways[way].first, ways[way].last));
            EXPECT_EQ(text.count("Bateau"), pages);
            EXPECT_EQ(text.contains("Lointaine"), ways[way].hasFarColumn);
            EXPECT_EQ(pages == 1, ways[way].isOnePage);
            EXPECT_EQ(preview.document.GetPageWidth(), side == 0 ? 2970 : 2100);
            EXPECT_EQ(preview.windowTitle(), "Inscrits");
        }
}

TEST_F(GridPreview, ItsColumnsStandInATableAsInTheGrid)
{
    grid->SetColumnWidth(grid->InsertColumn("Temps", DrawRight, 1), 100);
    RowAlignments alignments;
    const TextRows rows = DocumentTable(Open(0, 1).document, {}, &alignments);
    ASSERT_EQ(rows.size(), alignments.size());
    EXPECT_EQ(alignments.last(), (QList<int>{TextAlign::Left, TextAlign::Right, TextAlign::Left, TextAlign::Left}));
}

TEST_F(GridPreview, TheSearchFindsARowWhereItIsDrawn)
{
    grid->GetCell(150, 1)->background = Qt::red;
    CReportPreviewDialog& preview = Open(0, 1);
    const LabelSearch::Hit hit = LabelSearch().Step(preview.document, {"b150"}, true);
    preview.SetSearchText("b150");
    preview.Search(true);
    EXPECT_EQ(preview.status.state.text(), "1 occurrence trouvée");
    const QImage shown = preview.editor.viewport()->grab().toImage();
    const QColor found = shown.pixelColor(preview.editor.PageToScreen(hit.place).ToQRect().center());
    EXPECT_GT(found.red(), found.blue() + 100);
}

TEST_F(GridPreview, FollowsItsGridAndClosesWithIt)
{
    grid->SetRowHeight(1, 5000); // higher than a page
    CReportPreviewDialog& preview = Open(0, 1);
    auto sponsor = std::make_unique<CReportEntityBox>();
    sponsor->dockable = true;
    preview.document.GetPage(3).Add(std::move(sponsor));
    for (const int count : {260, 20}) {
        QApplication::setActiveWindow(grid.get());
        grid->SetRowCount(count);
        preview.grab();
        for (int row = 1; row < count; ++row) grid->SetItemText(row, 0, QString("B%1.").arg(row));
        QApplication::setActiveWindow(&preview);
        EXPECT_EQ(BoatsIn(Printed(preview)).last(), grid->GetItemText(count - 1, 0));
        const int page = std::min(3, preview.document.GetPageCount());
        EXPECT_TRUE(preview.document.GetPage(page).GetData().back()->dockable) << "what the user drew";
        EXPECT_TRUE(preview.document.IsModified());
    }
    grid.reset();
    EXPECT_TRUE(OpenPreviewList().isEmpty());
}
