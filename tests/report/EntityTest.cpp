#include "core/Folders.h"
#include "image/codecs/jpeg/RasterImageJPG.h"
#include "report/drawing/PageWalk.h"
#include "report/drawing/PictureFile.h"
#include "report/entities/ReportEntityGrid.h"
#include "report/entities/ReportEntityPicture.h"
#include "report/entities/ReportShapes.h"
#include "report/Pages.h"

class Entities : public ReportTest {
protected:
    Entities()
    {
        for (const char* title : {"A", "B", "C"}) Put<CReportEntityBox>({20, 30, 60, 50}).title = title;
    }
    CDiagramEntity* Named(const QString& title) const
    {
        return *std::ranges::find(page.GetData(), title, &CDiagramEntity::title);
    }
    QString Order() const
    {
        QString titles;
        for (const CDiagramEntity* entity : page.GetData())
            titles += entity->IsSelected() ? entity->title.toLower() : entity->title;
        return titles;
    }
    CDiagramEntityContainer& page = document.GetPage(1);
};

TEST_F(Entities, KeepTheirLimitsAndALineItsDirection)
{
    CDiagramEntity entity;
    entity.maximumSize = {100, -1};
    entity.SetRect({10, 10, 160, 10});
    EXPECT_EQ(entity.GetRect(), (PageRect{10, 10, 110, 11}));
    EXPECT_EQ(Put<CReportEntityBox>({50, 60, 10, 20}).GetRect(), (PageRect{10, 20, 50, 60}));
    EXPECT_TRUE(Last<CReportEntityBox>().BodyInRect({20, 61, 9, 50}));
    EXPECT_FALSE(Last<CReportEntityBox>().BodyInRect({50, 0, 70, 70}));
    EXPECT_EQ(Put<CReportEntityLine>({50, 60, 10, 20}).GetRect(), (PageRect{50, 60, 10, 20}));
    EXPECT_FALSE(Last<CReportEntityLine>().BodyInRect({20, 61, 9, 50}));
    EXPECT_TRUE(Last<CReportEntityLine>().BodyInRect({29, 39, 31, 41}));
    EXPECT_EQ(QRect(page.GetStartPoint(), page.GetTotalSize()), QRect(10, 20, 50, 40));
}

TEST_F(Entities, ChangePlacesButNotNumbers)
{
    using Page = CDiagramEntityContainer;
    const std::tuple<void (Page::*)(const CDiagramEntity*), const char*, const char*> steps[] = {
        {&Page::Down, "A", "ABC"},
        {&Page::Up, "A", "BAC"},
        {&Page::Front, "B", "ACB"},
        {&Page::Up, "B", "ACB"},
        {&Page::Bottom, "B", "BAC"},
        {&Page::Duplicate, "A", "BACA"},
        {&Page::Cut, "B", "ACA"}};
    for (const auto& [command, title, order] : steps) {
        std::invoke(command, page, Named(title));
        EXPECT_EQ(Order(), order);
    }
    page.Up(nullptr);
    EXPECT_EQ(Order(), "ACA");
    EXPECT_EQ(document.GetObjectAt(2), Named("C"));
    EXPECT_EQ(document.GetObjectAt(3)->GetRect(), (PageRect{30, 40, 70, 60}));

    page.GetAt(0)->editable = page.GetAt(2)->editable = true;
    EXPECT_EQ(page.NextEditable(page.FirstEditable()), page.LastEditable());
    EXPECT_EQ(page.PreviousEditable(page.LastEditable()), page.GetAt(0));
    EXPECT_FALSE(page.NextEditable(page.GetAt(2)) || page.NextEditable(nullptr) || page.PreviousEditable(nullptr));
}

TEST_F(Entities, PastedGroupsAreNewGroups)
{
    Named("A")->Select(true);
    Named("C")->Select(true);
    page.Group();
    page.UnselectAll();
    Named("C")->Select(true);
    EXPECT_EQ(Order(), "aBc");

    page.SelectAll();
    page.CopyAllSelected();
    page.Paste();
    page.PasteAt({200, 300});
    page.UnselectAll();
    page.GetAt(3)->Select(true);
    page.GetAt(7)->Select(true);
    EXPECT_EQ(Order(), "ABCaBcAbC");
    EXPECT_EQ(document.GetObjectAt(3)->GetRect(), (PageRect{30, 40, 70, 60}));
    EXPECT_EQ(document.GetObjectAt(8)->GetRect(), (PageRect{200, 300, 240, 320}));
}

TEST_F(Entities, UndoGoesBackAsFarAsItsLevels)
{
    page.Snapshot();
    page.Undo();
    EXPECT_EQ(Named("A")->GetIndex(), 0); // without levels nothing happened

    Named("B")->section = "LOGO";
    page.undoLevels = 2;
    for (int i = 0; i < 3; ++i) {
        page.Snapshot();
        page.RemoveAt(0);
    }
    for (int i = 0; i < 3; ++i) page.Undo();
    EXPECT_EQ(Order(), "BC");
    EXPECT_EQ(Named("B")->section, "LOGO");
    page.Redo();
    EXPECT_EQ(Order(), "C");
    page.Snapshot();
    page.Redo();
    EXPECT_EQ(Order(), "C");
}

TEST_F(Entities, PageTextIsReadAsItWasWritten)
{
    const auto check = []<class Entity>(Entity entity, const QString& line) {
        EXPECT_TRUE(entity.FromString(line)) << qPrintable(line);
        EXPECT_EQ(entity.Clone()->GetString(), line);
        EXPECT_EQ(entity.title, "a,b:c|");
        EXPECT_EQ(entity.GetRect(), (PageRect{40, 80, 200, 300}));
        for (const QString& bad : {"x" + line, line + ":", line.section(',', 0, 4), QString()})
            EXPECT_FALSE(entity.FromString(bad));
        return entity.Clone();
    };
    const QString common = ":40.000000,80.000000,200.000000,300.000000,a\\commab\\colonc|,7";
    check(CDiagramLine(), "line" + common + ";");
    check(CReportEntityBox(), "report_box" + common + ",1,0.031250,2,255,1,65280;");
    check(CReportEntityEllipse(), "report_ellipse" + common + ",0,0.010417,1,255,0,16777215;");
    check(CReportEntityLine(), "report_line" + common + ",0.020833,1,16711680;");
    check(CReportEntityLabel(), "report_label" + common + ",Arial,9,1,0,1,0,255,6,1;");
    check(CReportEntityField(), "report_field" + common + ",Times New Roman,120,0,1,0,1,0,2,0;");
    check(CReportEntityPicture(), "picture" + common + ",1,0.052917,0,0,C\\colon\\a\\hash.bmp,6,-750,2270,400,500");
    const auto grid = check(CReportEntityGrid(),
        "report_grid" + common + ",1,0.000000,0,0,1,0.010417,1,2,0,0.020833,2,3,6," +
            "1.250000#Arial#100#0#0#1#0#0#2#Total#0|0.000000#Arial#80#1#0#0#0#255#0#n\\hash\\comma\\bar#0;");
    const CColumnContainer& columns = dynamic_cast<CReportEntityGrid&>(*grid).columns;
    ASSERT_EQ(columns.size(), 2);
    EXPECT_EQ(columns[0], (CColumn{"Total", 120, {"Arial", 100, true}, TextAlign::Right}));
    EXPECT_EQ(columns[1].title, "n#,|");

    EXPECT_FALSE(page.FromString("paper:2100;") || page.FromString("papier:1,2;"));
    EXPECT_TRUE(page.FromString(" paper : 2100, 2970; "));
    EXPECT_EQ(page.GetString(), "paper:2100,2970;");
}

TEST_F(Entities, APictureStaysInPlaceAtEveryZoom)
{
    const std::tuple<int, PageRect, PageRect> cases[] = {{0, {5, 5, 9, 9}, {5, 5, 405, 205}},
        {1, {0, 0, 400, 100}, {100, 0, 300, 100}},
        {1, {0, 0, 100, 100}, {0, 0, 100, 100}},
        {2, {0, 0, 100, 100}, {0, 25, 100, 75}},
        {3, {0, 0, 400, 100}, {0, 0, 400, 100}}};
    const QString file = MakePicture("logo.bmp");
    for (const auto& [mode, place, shown] : cases) {
        page.RemoveAll();
        auto& picture = Put<CReportEntityPicture>(place);
        picture.SetFileName(file);
        picture.adjustMode = mode;
        for (const int zoom : {1, 2, 1}) {
            QImage screen(900, 500, QImage::Format_ARGB32);
            screen.fill(Qt::transparent);
            QPainter painter(&screen);
            painter.scale(zoom, zoom);
            PaintPage(painter, page);
            const QRect painted = QRegion(QBitmap::fromImage(screen.createAlphaMask())).boundingRect();
            EXPECT_EQ(painted, painter.transform().mapRect(shown.ToQRect())) << mode;
        }
    }
}

TEST_F(Entities, APictureFileIsReadOnceUntilItChanges)
{
    const QString file = MakePicture("logo.bmp");
    const auto first = PictureFile::Load(file);
    EXPECT_EQ(PictureFile::Load(file), first);
    MakePicture("logo.bmp", {10, 30});
    auto& picture = Put<CReportEntityPicture>({0, 0, 50, 50});
    picture.SetFileName(file);
    picture.AdjustHeightToImage(true);
    EXPECT_EQ(picture.GetRect().bottom, 150);
}

TEST_F(Entities, ADamagedPictureIsNotReadAgainUntilItChanges)
{
    QFile file(MakePicture("logo.png"));
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    const QByteArray whole = file.readAll();
    const QDateTime written = QFileInfo(file).lastModified();
    const auto write = [&](const QByteArray& bytes, const QDateTime& time) {
        file.seek(0);
        file.write(bytes);
        file.flush();
        return file.setFileTime(time, QFileDevice::FileModificationTime);
    };
    ASSERT_TRUE(write(whole.chopped(20) + QByteArray(20, 0), written));
    EXPECT_FALSE(PictureFile::Load(file.fileName()));
    ASSERT_TRUE(write(whole, written));
    EXPECT_FALSE(PictureFile::Load(file.fileName()));
    ASSERT_TRUE(write(whole, written.addSecs(1)));
    EXPECT_TRUE(PictureFile::Load(file.fileName()));
}

TEST_F(Entities, APhotographBeyondTheMemoryOfAPictureIsReadReduced)
{
    QFile file(MakePicture("photo.jpg", {12000, 16}));
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    const int frame = file.readAll().indexOf("\xFF\xC0");
    file.seek(frame + 5);
    file.write("\x23\x28", 2); // 9000 rows
    file.close();
    const auto photo = PictureFile::Load(file.fileName());
    ASSERT_TRUE(photo);
    EXPECT_EQ(std::pair(photo->size, photo->bitmap.size()), std::pair(QSize(12000, 9000), QSize(6000, 4500)));
}

TEST_F(Entities, APdfTakesTheFileOfAJpegOnlyWhenItIsWhole)
{
    QFile file(MakePicture("logo.jpg"));
    EXPECT_EQ(PictureFile::Load(file.fileName())->jpeg.size(), file.size());
    ASSERT_TRUE(file.resize(file.size() - 200));
    const auto cut = PictureFile::Load(file.fileName());
    EXPECT_EQ(std::pair(cut->jpeg.size(), cut->bitmap.size()), std::pair(qsizetype(0), QSize(400, 200)));
}

TEST_F(Entities, APdfTakesThePixelsOfAJpegThatItWouldShowInOtherColours)
{
    const QString plain = MakePicture("logo.bmp"), name = Path("logo.jpg");
    const auto converted = [&](const char* options) {
        return SaveFile(name, ToolOutput(QString("convert FILE %1 jpeg:-").arg(options), plain));
    };
    const auto isTaken = [&] { return !PictureFile::Load(name)->jpeg.isEmpty(); };
    EXPECT_TRUE(converted("-type Grayscale") && isTaken());
    EXPECT_TRUE(converted("-interlace Plane") && isTaken());
    EXPECT_TRUE(converted("-colorspace CMYK") && !isTaken());

    CRasterImage image;
    ASSERT_TRUE(image.Load(plain));
    image.SetCodecOption(CRasterImageJPG::EncodeArithmetic, ImageType::Jpeg);
    EXPECT_TRUE(image.Save(name, ImageType::Jpeg) && !isTaken());
}

TEST_F(Entities, APictureWithAPaletteKeepsItsColoursWhenItIsReduced)
{
    const QRgb blue = qRgb(0, 85, 164);
    QRandomGenerator random(1);
    for (const auto format : {QImage::Format_Mono, QImage::Format_Indexed8}) {
        QImage logo(160, 160, format); // blue, beside more colours than a palette holds once they are averaged
        QList<QRgb> colors{blue};
        while (colors.size() < 1 << logo.depth()) colors << (random.generate() | ~RGB_MASK);
        logo.setColorTable(colors);
        logo.fill(0);
        for (int x = 80; x < 160; ++x)
            for (int y = 0; y < 160; ++y) logo.setPixel(x, y, random.bounded(int(colors.size())));
        const QString file = Path(QString("logo%1.png").arg(format));
        ASSERT_TRUE(logo.save(file));
        const QImage reduced = PictureFile::Load(file)->Reduced({40, 40});
        for (int x = 0; x < 19; ++x) EXPECT_EQ(reduced.pixel(x, 20), blue) << format;
    }
}

TEST_F(Entities, TheLastColumnWithoutAWidthTakesWhatIsLeft)
{
    page.RemoveAll();
    auto& grid = Put<CReportEntityGrid>({0, 0, 600, 40});
    for (const int width : {100, 0, 0, 200}) grid.columns.push_back({{}, width});
    grid.border.on = false;
    grid.columnLines.on = grid.rowLines.on = true;
    const auto lines = [&](QPoint from, QPoint step) {
        QImage screen(700, 50, QImage::Format_RGB32);
        screen.fill(Qt::white);
        QPainter painter(&screen);
        PaintPage(painter, page);
        QList<int> dark;
        for (int i = 0; screen.valid(from + i * step); ++i)
            if (screen.pixelColor(from + i * step) == Qt::black) dark << i;
        return dark;
    };
    EXPECT_EQ(lines({0, 5}, {1, 0}), QList({100, 400}));
    EXPECT_EQ(lines({5, 0}, {0, 1}), QList({0, 16, 32}));
    grid.rowsPerInch = 0;
    EXPECT_EQ(lines({5, 0}, {0, 1}), QList<int>());
}
