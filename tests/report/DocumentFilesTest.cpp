#include "report/output/DocumentFiles.h"
#include "core/Folders.h"
#include "grid/GridCtrl.h"
#include "report/drawing/PageWalk.h"
#include "report/entities/ReportEntityGrid.h"
#include "report/entities/ReportEntityPicture.h"
#include "report/entities/ReportShapes.h"
#include "report/output/DocumentTable.h"
#include "report/output/Printing.h"
#include "report/Pages.h"
#include "Starter.h"

namespace {

class TwoBoats : public BoundGrid {
public:
    TwoBoats()
    {
        grid.SetRowCount(3);
        grid.SetColumnCount(2);
        grid.SetFixedRowCount(1);
        for (int cell = 0; cell < 6; ++cell) grid.SetItemText(cell / 2, cell % 2, CellTexts()[cell / 2][cell % 2]);
    }
    void Print(QPainter& painter, const QRect& area) const override
    {
        grid.printArea = area;
        grid.SetPrintMargins(3, 2, 3, 2);
        grid.PrintGrid(painter, 0, 1, 1, 2);
    }
    QList<QStringList> CellTexts() const override { return {{"Dos", "Bateau"}, {"7", "Dvořák"}, {"12", "A & B"}}; }
    QList<int> Alignments() const override { return {TextAlign::Right, TextAlign::Left}; }

private:
    mutable CGridCtrl grid;
};

// The largest difference between the mean colours of two squares of 12 pixels: what is missing or misplaced shows,
// the way in which edges are smoothed does not.
std::pair<int, QPoint> Difference(const QImage& one, const QImage& other)
{
    const auto means = [&](const QImage& image) {
        return image.copy(one.rect()).scaled(one.size() / 36, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    };
    const QImage a = means(one), b = means(other);
    std::pair<int, QPoint> worst;
    for (int y = 0; y < a.height(); ++y)
        for (int x = 0; x < a.width(); ++x)
            for (const int shift : {0, 8, 16})
                if (const int gap = std::abs(qBlue(a.pixel(x, y) >> shift) - qBlue(b.pixel(x, y) >> shift));
                    gap > worst.first)
                    worst = {gap, 12 * QPoint(x, y)};
    return worst;
}

}

class DocumentFiles : public ReportTest {
protected:
    void WriteTexts();
    void DrawShapes();
    void PlacePicturesAndGrids();
    QString XPath(const QString& query) const
    {
        return QString(ToolOutput("xmllint --nonet --xpath \"" + query + "\" FILE", Path("a.html"))).trimmed();
    }
};

void DocumentFiles::WriteTexts()
{
    const auto line = [&](const StyledText& text, Position width = FREE, Position height = FREE) {
        document.WriteText(text, width, height, LEFTMARGIN, YCURSOR, CURSOR_NEWLN);
    };
    line("['Arial' B S 20]Résultats, 1re manche");
    line("['Arial Narrow' I U S 16 RGB 200 0 0]Jiří Łukasz Œuvré");
    line("['Times New Roman' S 16 BORDER R]À droite", 900, 100);
    line("[N CE]Anticonstitutionnellement", 300, 45);
    line("[L NOBORDER]Un texte qui passe à la ligne tout seul,\npuis à la demande", 600, 240);
    line("['Inconnue' S 16]Police absente ☃ ⅷ");
    for (const char mode : {'S', 'L', 'R'}) {
        document.style.background = {mode, 0x800000, 0x0000C0, 0xC00000};
        line("[N B CE RGB 255 255 255]Titre blanc", 900, 80);
    }
    document.style.background = {};
    document.style.fitFontSize = true;
    line("[N S 40]Ce texte est ajusté à sa case", 700, 100);
    Last().font.strikeOut = true;
    for (const int rotation : {900, 300}) {
        document.style.rotation = rotation;
        document.WriteText("[N CE]Porte 12", FREE, FREE, 1100 + rotation / 2, 150);
    }
    line("Invisible");
    Last().visible = false;
}

void DocumentFiles::DrawShapes()
{
    auto& box = Put<CReportEntityBox>({430, 200, 560, 260});
    box.border = {true, 6, Stroke::Solid, 0x008000};
    box.fill = {true, 0x00FFFF};
    auto& ellipse = Put<CReportEntityEllipse>({500, 230, 700, 330});
    ellipse.border = {true, 3, Stroke::Solid, 0x800080};
    ellipse.fill = {true, 0xFFC080};
    Put<CReportEntityLine>({700, 400, 430, 340}).pen = {true, 4, Stroke::Solid, 0x0000FF};
    for (int style = 0; style <= Stroke::Null; ++style)
        Put<CReportEntityLine>({430, 420 + 16 * style, 700, 420 + 16 * style}).pen = {true, 2, style, 0};
    Put<CReportEntityField>({60, 560, 300, 590});
}

void DocumentFiles::PlacePicturesAndGrids()
{
    int left = 60;
    for (const char* name : {"a.jpg", "b.png", "c.bmp"}) {
        auto& picture = Put<CReportEntityPicture>({left, 600, left + 180, 740});
        picture.SetFileName(MakePicture(name));
        picture.adjustMode = left == 60 ? ADJUST_PICTURE_ALL : ADJUST_PICTURE_HEIGHT;
        picture.background = {'S', 0xC0C0C0};
        left += 200;
    }
    auto& grid = Put<CReportEntityGrid>({60, 760, 660, 830});
    grid.columns = {{"Dossard", 100}, {"Bateau"}, {"Temps", 120, {"Arial", 100, true}, TextAlign::Right}};
    grid.columnLines.on = grid.rowLines.on = true;
    Put<CReportEntityGrid>({60, 860, 700, 1100}).BindGridControl(std::make_shared<TwoBoats>());
}

TEST_F(DocumentFiles, ScreenPaperAndPdfShowTheSamePage)
{
    WriteTexts();
    DrawShapes();
    PlacePicturesAndGrids();
    QImage screen(3 * QSize(792, 1116), QImage::Format_RGB32);
    screen.fill(Qt::white);
    QPainter painter(&screen);
    painter.scale(3, 3);
    PaintPage(painter, document.GetPage(1));
    ASSERT_TRUE(PrintDocument(document, {.file = Path("paper.pdf")}));
    ASSERT_TRUE(WritePdf(document, Path("file.pdf")));

    const auto keep = [](const QImage& image, const QString& name) {
        const QString path = PicturePath(name);
        EXPECT_TRUE(path.isEmpty() || image.save(path));
    };
    keep(screen, "screen.png");
    for (const QString name : {"paper.pdf", "file.pdf"}) {
        ToolOutput("qpdf --check FILE", Path(name));
        const QImage page = QImage::fromData(ToolOutput("pdftoppm -r 288 FILE", Path(name)));
        keep(page, name + ".png");
        const auto [gap, place] = Difference(screen, page);
        EXPECT_LT(gap, 32) << qPrintable(name) << " at " << place.x() << ", " << place.y();
        EXPECT_TRUE(TextOfPdf(Path(name)).contains("Dos Bateau 7 Dvořák 12")) << qPrintable(TextOfPdf(Path(name)));
    }
}

TEST_F(DocumentFiles, APdfHasTheDocumentsPaperAndItsFontsInside)
{
    RdiSetPageFormat(doc, -66);
    RdiSetPageOrientation(doc, 2);
    const QStringList texts{"Jiří Łukasz Œuvré", "Cœur d’Élodie (5 €) \\", "Ελλάδα Россия", "fin"};
    for (const QString& text : texts) {
        RdiWrite(doc, LEFTMARGIN, BOTTOM, FREE, FREE, {{}, text});
        RdiWrite(doc, LEFTMARGIN, BOTTOM, FREE, FREE, "[N 'Arial Narrow' B]écran");
        Last().printable = text == "fin";
        if (text != "fin") RdiPageBreak(doc);
    }
    ASSERT_TRUE(SaveDocument(document, Path("a.txt")));
    ToolOutput("qpdf --check FILE", Path("a.txt"));
    EXPECT_EQ(TextOfPdf(Path("a.txt")), texts.join(' ') + " écran");
    EXPECT_TRUE(ToolOutput("pdfinfo FILE", Path("a.txt")).simplified().contains("Page size: 1683.78 x 1190.55"));
    const QStringList fonts = QString(ToolOutput("pdffonts FILE", Path("a.txt"))).trimmed().split('\n').mid(2);
    EXPECT_EQ(fonts.size(), 3);
    for (const QString& font : fonts) EXPECT_EQ(font.simplified().section(' ', -5, -5), "yes") << qPrintable(font);
}

TEST_F(DocumentFiles, APictureThatIsMissingIsToldOnce)
{
    SaveFile(Path("damaged.jpg"), "\xFF\xD8 and nothing more");
    QImage huge(15000, 14000, QImage::Format_Mono);
    huge.fill(0);
    EXPECT_TRUE(huge.save(Path("huge.png")));
    for (int page = 0; page < 3; ++page) {
        for (const char* name : {"absent.bmp", "damaged.jpg", "huge.png"}) RdiPicture(doc, 0, 0, 100, 100, Path(name));
        RdiWrite(doc, 0, 0, FREE, FREE, "page");
        RdiPageBreak(doc);
    }
    WillAnswer("Le fichier " + Path("absent.bmp") + " n'existe pas !\nLe fichier " + Path("damaged.jpg") +
                   " n'est pas une image lisible !\nLe fichier " + Path("huge.png") + " est une image trop grande !",
        "OK");
    EXPECT_TRUE(RdiWritePdfDoc(doc, Path("a.pdf")));
    EXPECT_EQ(TextOfPdf(Path("a.pdf")), "page page page");
}

TEST_F(DocumentFiles, AFileThatCannotBeWrittenIsToldAndTheOldOneStays)
{
    for (const char* name : {"nowhere/a.pdf", "nowhere/a.HTML", "nowhere/a.xls"}) {
        WillAnswer("Création du fichier " + Path(name) + " Impossible ! ", "OK");
        EXPECT_FALSE(SaveDocument(document, Path(name)));
    }
    SaveFile(Path("a.xls"), "old");
    for (int column = 0; column < 300; ++column) document.AddLabel("1", 5, 50, 5 * column, 0);
    WillAnswer("Création du fichier " + Path("a.xls") +
                   " Impossible ! \nLe document a trop de lignes ou de colonnes pour ce format.",
        "OK");
    EXPECT_FALSE(SaveDocument(document, Path("a.xls")));
    EXPECT_EQ(ToolOutput("cat", Path("a.xls")), "old");
}

TEST_F(DocumentFiles, AbsurdValuesAreBounded)
{
    const QString picture = MakePicture("a.png");
    const int values[] = {INT_MIN, INT_MIN + 1, -1, 0, 1, 70'000, INT_MAX};
    for (const int a : values)
        for (const int b : values) {
            document.SetPaperFormat(a);
            RdiSetOutRect(doc, a, b, b, a);
            RdiSetFontSize(doc, a);
            RdiSetPen(doc, b, a, a);
            RdiSetRotation(doc, b);
            RdiWriteBox(doc, a, b, b, FREE, "a b\nc");
            RdiLine(doc, 0, 0, a, b);
            RdiPicture(doc, a, 0, b, FREE, picture);
            document.style.fitFontSize = b > 0;
            document.SetProperty(BOTTOMMARGIN, b);
            document.WriteText(QString("[BORDER]\t\x01\U0001F6F6") + QChar(0xD800), a, FREE, b, a);
            document.WriteText("[NOBORDER]a", MAX, MAX, FREE, FREE);
            document.Picture({{}, picture}, a, b, 0, 0);
            EXPECT_FALSE(document.SetVisualPage(a) != (a == 1));
        }
    document.SetPaperFormat(ReportDocument::A4);
    EXPECT_TRUE(WritePdf(document, Path("a.pdf")) && WriteXhtml(document, Path("a.html")));
    ToolOutput("qpdf --check FILE", Path("a.pdf"));
    ToolOutput("xmllint --nonet --noout FILE", Path("a.html"));
    QImage screen(200, 200, QImage::Format_RGB32);
    QPainter painter(&screen);
    PaintPage(painter, document.GetPage(1));
    EXPECT_EQ(document.GetPage(INT_MAX).GetPageNumber(), ReportDocument::maxPages);
    EXPECT_FALSE(document.PageBreak());
}

TEST_F(DocumentFiles, AWebPageHoldsTheTextsWithTheirLooks)
{
    RdiSetPageOrientation(doc, 2);
    RdiWrite(doc, 254, 254, Sized(508), FREE, {"'Arial Narrow' B S 12 R RGB 255 0 0", "A & B <C> \"é\""});
    RdiPageBreak(doc);
    Put<CReportEntityGrid>({0, 0, 500, 500}).BindGridControl(std::make_shared<TwoBoats>());
    ASSERT_TRUE(SaveDocument(document, Path("a.html")));

    EXPECT_EQ(XPath("string(//*[name()='div']/*[name()='p'])"), "A & B <C> \"é\"");
    const QString style = XPath("string(//*[name()='div']/*[name()='p']/@style)");
    for (const char* part :
        {"left:25.7mm;top:25.7mm;width:50.8mm", "bold 16px", "'Arial Narrow'", "#ff0000", "text-align:right"})
        EXPECT_TRUE(style.contains(part)) << qPrintable(style);
    EXPECT_FALSE(style.contains("hidden")); // it would cut a text that is whole here where letters are wider
    EXPECT_EQ(XPath("count(//*[starts-with(@style, 'width: 297.0mm; min-height: 210.0mm')])"), "2");
    EXPECT_EQ(XPath("count(//*[starts-with(@style, 'page-break')])"), "1");
    EXPECT_TRUE(XPath("string(//*[name()='style'])").contains("@page{size:297.0mm 210.0mm"));
    EXPECT_EQ(XPath("string((//*[name()='td'])[6])"), "A & B");
    ASSERT_TRUE(SaveDocument(document, Path("b.HTM")));
    EXPECT_TRUE(ToolOutput("cat", Path("b.HTM")).startsWith("<?xml"));
}

TEST_F(DocumentFiles, EachLineOfLabelsIsARow)
{
    RdiSetSection(doc, "Header");
    RdiWrite(doc, 100, 2800, FREE, FREE, "Pied");
    RdiWrite(doc, 100, 100, FREE, FREE, "[N S 20]Titre");
    RdiSetSection(doc, "Row");
    for (const Position height : {Position(FREE), Sized(45), Sized(120), Position(FREE)}) {
        const int top = RdiGet(doc, BOTTOM);
        for (const auto& [x, text] : {std::pair(700, ""), {100, "[N S 6]012345"}, {500, "-62,45"}, {300, "7"}})
            RdiWrite(doc, x, top, Sized(200), height, text);
    }
    RdiPageBreak(doc);
    Put<CReportEntityGrid>({0, 0, 500, 500}).BindGridControl(std::make_shared<TwoBoats>());

    const TextRows boats(4, {"012345", "7", "-62,45", ""});
    EXPECT_EQ(DocumentTable(document, [](const QString& section) { return section == "Row"; }), boats);
    EXPECT_EQ(DocumentTable(document), TextRows{{"Titre"}} + boats + TextRows{{"Pied"}} + TwoBoats().CellTexts());
    ASSERT_TRUE(SaveDocument(document, Path("a.XLS")));
    const QString read =
        "import xlrd, io; print(xlrd.open_workbook('FILE', logfile=io.StringIO()).sheet_by_index(0).row_values(1))";
    EXPECT_EQ(QString(ToolOutput("/usr/bin/python3 -c \"" + read + '"', Path("a.XLS"))), "['012345', 7.0, -62.45]\n");
}

TEST_F(DocumentFiles, TheCellsOfASpreadsheetStandAsOnThePage)
{
    for (const auto& [x, text] : {std::pair(100, "Nom"), {400, "[N CE]K1H"}, {700, "[N R VCE]102,45"}})
        RdiWrite(doc, x, 100, Sized(200), FREE, text);
    RdiPageBreak(doc);
    Put<CReportEntityGrid>({0, 0, 500, 500}).BindGridControl(std::make_shared<TwoBoats>());
    ASSERT_TRUE(SaveDocument(document, Path("a.xls")));
    const QString read = "import xlrd, io; book = xlrd.open_workbook('FILE', logfile=io.StringIO(), formatting_info=1);"
                         "sheet = book.sheet_by_index(0); print([book.xf_list[cell.xf_index].alignment.hor_align"
                         " for row in range(2) for cell in sheet.row(row) if cell.value])";
    EXPECT_EQ(QString(ToolOutput("/usr/bin/python3 -c \"" + read + '"', Path("a.xls"))), "[0, 2, 3, 3, 0]\n");
}
