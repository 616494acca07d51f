#include "core/Folders.h"
#include "designer/dialogs/ColourChoice.h"
#include "designer/dialogs/ExListBox.h"
#include "designer/dialogs/FontDialog.h"
#include "designer/dialogs/SettingsDialogs.h"
#include "designer/dialogs/TextProperties.h"
#include "report/entities/ReportEntityGrid.h"
#include "report/entities/ReportEntityPicture.h"
#include "report/output/DocumentFiles.h"
#include "Sheet.h"

namespace {

void WillChooseColour(const QColor& colour)
{
    WillUse([=](QDialog& dialog) {
        static_cast<QColorDialog&>(dialog).setCurrentColor(colour);
        dialog.accept();
    });
}

void WillChooseFont(const QFont& font)
{
    WillUse([=](QDialog& dialog) {
        static_cast<QFontDialog&>(dialog).setCurrentFont(font);
        dialog.accept();
    });
}

void Select(QWidget& dialog, const QString& list, const QString& item)
{
    static_cast<QComboBox*>(Control(dialog, list))->setCurrentText(item);
}

QImage Rendered(const QString& pdf) // its first page, in pixels of the page
{
    return QImage::fromData(ToolOutput("pdftoppm -r 96 -singlefile FILE", pdf));
}

struct Properties : Sheet {
    Properties() { preview.SetMode(CReportPreviewDialog::Mode::Picture); }
    ~Properties() override { EntitySettings() = {}; }

    QDialog& Shown()
    {
        for (auto* dialog : editor.findChildren<CDiagramPropertyDlg*>())
            if (dialog->isVisible()) return *dialog;
        ADD_FAILURE() << "no property dialog is shown";
        return preview;
    }
    QDialog& Open(const CDiagramEntity& entity)
    {
        const QPoint middle = entity.GetRect().ToQRect().center();
        Click(middle);
        QTest::mouseDClick(editor.viewport(), Qt::LeftButton, {}, OnScreen(middle));
        return Shown();
    }
    const PageRect place{100, 100, 300, 200};
};

}

TEST_F(Properties, EachDialogIsTidyAndLeavesItsEntityAsItIsWhenConfirmedUnchanged)
{
    const Stroke odd{true, 3, Stroke::DashDot, 0x102030};
    EntitySettings() = {{"Absente", 105, true, false, true, true, 0x405060, 1}, 2, odd, odd, {true, 7}, odd, odd};
    Add<CReportEntityBox>(place), Add<CReportEntityEllipse>(place), Add<CReportEntityLine>(place);
    Add<CReportEntityField>(place), Add<CReportEntityLabel>(place), Add<CReportEntityPicture>(place).anchor = 5;
    Add<CReportEntityGrid>(place).columns = {{"Nom", 77}, {"Club", 0}};
    for (CDiagramEntity* entity : document.GetPage(1).GetData()) {
        const QString before = entity->GetString();
        editor.SelectOnly(entity);
        editor.ShowProperties();
        QDialog& dialog = Shown();
        ExpectTidy(dialog);
        Press(dialog, "OK");
        EXPECT_FALSE(dialog.isVisible());
        EXPECT_EQ(entity->GetString(), before);
    }
    CEfsProperties format("Fonte du titre", "B S 12", nullptr);
    ExpectTidy(format);
}

TEST_F(Properties, AColourSwitchesOnTheFillOfABoxButNotOfAnEllipse)
{
    CReportEntityShape* shapes[]{&Add<CReportEntityEllipse>(place), &Add<CReportEntityBox>(place.Moved(250, 0))};
    for (CReportEntityShape* shape : shapes) {
        QDialog& dialog = Open(*shape);
        TypeInto(dialog, "Thickness", "4");
        Select(dialog, "Style", "Pointillé");
        WillChooseColour(Qt::red);
        Press(*dialog.findChild<ColourChoice*>(), "Color...");
        Press(dialog, "OK");
        EXPECT_EQ(shape->fill, (ShapeFill{shape == shapes[1], 0x0000FF}));
        EXPECT_EQ(shape->border, (Stroke{true, 4, Stroke::Dot, 0}));
    }
    EXPECT_EQ(CReportEntityBox().fill, shapes[1]->fill);
    EXPECT_EQ(CReportEntityBox().border, shapes[1]->border);
    EXPECT_TRUE(editor.IsModified());
}

TEST_F(Properties, TheNextLineTakesTheWidthButNotTheStyle)
{
    auto& line = Add<CReportEntityLine>(place);
    for (const char* button : {"Cancel", "OK"}) {
        EXPECT_FALSE(editor.IsModified());
        QDialog& dialog = Open(line);
        EXPECT_EQ(TextOf(dialog, "Thickness"), "0");
        TypeInto(dialog, "Thickness", "12");
        Select(dialog, "Style", "Tiret");
        Press(dialog, button);
    }
    EXPECT_EQ(line.pen, (Stroke{true, 12, Stroke::Dash, 0}));
    EXPECT_EQ(CReportEntityLine().pen, (Stroke{true, 12, Stroke::Solid, 0}));
}

TEST_F(Properties, AFieldTakesItsFontInTenthsOfAPoint)
{
    auto& field = Add<CReportEntityField>(place);
    QDialog& dialog = Open(field);
    TypeInto(dialog, "Name", "Dossard");
    Press(dialog, "Right");
    WillChooseFont(QFont("Liberation Mono", 14, QFont::Bold));
    Press(dialog, "Font...");
    WillUse([](QDialog&) {});
    Press(dialog, "Font...");
    Press(dialog, "OK");
    EXPECT_EQ(field.font, (ReportFont{"Liberation Mono", 140, true}));
    EXPECT_EQ(std::pair(field.title, field.alignment), std::pair(QString("Dossard"), 2));
}

TEST_F(Properties, ALabelIsDescribedWhereverItGoesWhileItsTextIsTyped)
{
    auto& label = Add<CReportEntityLabel>({10, 20, 110, 40});
    label.title = "T", label.font.size = 12;
    QDialog& dialog = Open(label);
    TypeInto(dialog, "Libellé", "Jean-Christophe DE LA ROCHEFOUCAULD");
    QTest::keyClick(&editor, Qt::Key_Right);
    EXPECT_EQ(TextOf(dialog, "Nom"), "Name=T,Id=0,FontSize=12,left=11,right=111,top=20,bottom=40");
    Press(dialog, "OK");
    EXPECT_EQ(label.GetText(), "Jean-Christophe DE LA ROCHEFOUCAULD");
    EXPECT_TRUE(label.IsWhole() && editor.IsModified());
}

TEST_F(Properties, ColumnsAreAddedEditedMovedAndDeleted)
{
    auto& grid = Add<CReportEntityGrid>(place);
    QDialog& dialog = Open(grid);
    auto& list = *dialog.findChild<CExListBox*>();
    const auto lineAt = [&](int line) { return list.visualItemRect(list.topLevelItem(line)).center(); };
    const auto willEnter = [](const char* name, const char* width) {
        WillUse([=](QDialog& column) {
            ExpectTidy(column);
            TypeInto(column, "Name", name);
            TypeInto(column, "Width", width);
            Press(column, "OK");
        });
    };
    EXPECT_EQ(static_cast<QComboBox*>(Control(dialog, "Measurements"))->currentText(), "Centimeters");
    for (const auto& [name, width] : {std::pair("A", "2,54"), {"B", "0"}, {"C", "x"}, {"D", "1"}}) {
        willEnter(name, width);
        Press(dialog, "Add...");
    }
    WillAnswer("You can only have one zero-width column.", "OK");
    Press(dialog, "OK");
    EXPECT_TRUE(grid.columns.empty());

    Press(dialog, "Move down");
    Press(dialog, "Move up"); // A B D C
    QTest::mousePress(list.viewport(), Qt::LeftButton, {}, lineAt(3));
    QTest::mouseRelease(list.viewport(), Qt::LeftButton, {}, lineAt(0)); // C A B D
    Select(dialog, "Measurements", "Pixels");
    EXPECT_EQ(list.topLevelItem(1)->text(1), "96");
    willEnter("E", "50");
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, lineAt(0));
    QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, lineAt(0));
    list.Select(3);
    QTest::keyClick(&list, Qt::Key_Delete);
    Press(dialog, "Show row dividers");
    Press(dialog, "OK");
    EXPECT_EQ(grid.columns, (CColumnContainer{{"E", 50}, {"A", 96}, {"B", 0}}));
    EXPECT_TRUE(grid.rowLines.on && !grid.columnLines.on);
    EXPECT_EQ(preview.findChild<CCornerBox*>()->text(), "px");
}

TEST_F(Properties, APictureIsAddedMovedAndResizedAndThePdfShowsIt)
{
    const QTemporaryDir folder;
    QImage red(40, 20, QImage::Format_RGB32);
    red.fill(Qt::red);
    red.save(folder.filePath("logo.png"));
    Press(preview, "Ajouter une Image");
    Drag({100, 100}, {300, 300});
    QDialog& dialog = Shown();
    WillPick(folder.filePath("logo.png"));
    Press(dialog, "...");
    Select(dialog, "Encrage", "Bas, Droit");
    Press(dialog, "OK");
    const auto& picture = *document.GetObjectAs<CReportEntityPicture>(0);
    EXPECT_EQ(std::pair(picture.GetRect(), picture.anchor), std::pair(place, 5));
    Drag({200, 150}, {400, 250});
    Drag({500, 300}, {600, 350});

    ASSERT_TRUE(WritePdf(document, folder.filePath("page.pdf")));
    const QImage page = Rendered(folder.filePath("page.pdf"));
    for (const auto& [point, isRed] : {std::pair(QPoint(303, 203), true), {{597, 347}, true}, {{200, 150}, false}})
        EXPECT_EQ(page.pixelColor(point) == Qt::red, isRed) << point.x();

    TypeInto(Open(picture), "Fichier", ProgramFolder() + "ondalis.jpg");
    Press(Shown(), "Ajustement automatique de la hauteur");
    Press(Shown(), "OK");
    EXPECT_EQ(picture.GetFileName(), ".\\ondalis.jpg");
    EXPECT_EQ(picture.GetRect().Height(), 150);
}

TEST_F(Properties, ThePdfShowsWhatWasChangedOnAPageOfEveryKind)
{
    const QTemporaryDir folder;
    const auto row = [](int index) { return PageRect{100, 20 + 50 * index, 300, 60 + 50 * index}; };
    const CDiagramEntity* outlined[]{
        &Add<CReportEntityBox>(row(0)), &Add<CReportEntityEllipse>(row(1)), &Add<CReportEntityLine>(row(2))};
    auto& field = Add<CReportEntityField>(row(3));
    auto& grid = Add<CReportEntityGrid>(row(4));
    Add<CReportEntityPicture>(row(5)).SetFileName(".\\ondalis.jpg");
    AddLabel("DUPOND", 330);
    for (const CDiagramEntity* entity : outlined) {
        TypeInto(Open(*entity), "Thickness", "6");
        Press(Shown(), "OK");
    }
    TypeInto(Open(field), "Name", "Dossard");
    Press(Shown(), "OK");
    WillUse([](QDialog& column) { TypeInto(column, "Name", "Club"), column.accept(); });
    Press(Open(grid), "Add...");
    Press(Shown(), "OK");
    Press(preview, "Mode Image");
    TypeInto(preview, "Rechercher", "dupond");
    Key("Return");
    Click(editor.OnlySelected()->GetRect().ToQRect().center());
    Type("DUPONT");
    WillChoose("Enregistrer Sous");
    WillPick(folder.filePath("page.pdf"));
    Press(preview, "Enregistrer");

    EXPECT_EQ(PdfText(folder.filePath("page.pdf")).simplified(), "Dossard Club DUPONT");
    const QImage page = Rendered(folder.filePath("page.pdf"));
    for (const QPoint withinPen : {QPoint(200, 22), {200, 72}, {200, 141}})
        EXPECT_EQ(page.pixelColor(withinPen), QColor(Qt::black)) << withinPen.y();
}

TEST(FontDialog, WritesBackOnlyWhatTheUserChose)
{
    const auto confirmed = [](QString text, bool bracket) { return ParseFontSpec(text, bracket, nullptr), text; };
    for (const auto& [given, expected] : {std::pair("'Arial Narrow' S 10 VCE", "VCE 'Arial Narrow' S 10"),
             {"B I U 'Absente' S 13 RGB 1 2 3", "'Absente' S 13 B I U RGB 1 2 3"}}) {
        WillUse([](QDialog& dialog) { dialog.accept(); });
        EXPECT_EQ(confirmed(given, false), expected);
    }
    WillChooseFont(QFont("Liberation Serif", 12, QFont::Bold));
    EXPECT_EQ(confirmed("", true), "['Liberation Serif' S 12 B]");

    WillUse([](QDialog& dialog) {
        WillChooseColour(Qt::red);
        Press(dialog, "Couleur ...");
        dialog.accept();
    });
    EXPECT_EQ(confirmed("R", false), "R 'Arial Narrow' S 9 RGB 255 0 0");
    WillUse([](QDialog&) {});
    EXPECT_EQ(confirmed("B 'Arial' R", false), "B 'Arial' R");
}
