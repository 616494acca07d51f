#include "core/Profile.h"
#include "Sheet.h"

namespace {

struct LayoutMode : Sheet {
    LayoutMode() { preview.SetMode(CReportPreviewDialog::Mode::Picture); }
    CReportEntityBox &a = Add({100, 100, 200, 150}), &b = Add({250, 120, 300, 200});
    CDiagramEntityContainer& page = document.GetPage(1);
    using Entities = std::vector<CDiagramEntity*>;
};

}

TEST_F(LayoutMode, MovesAndResizesAtAnyZoom)
{
    Drag({150, 120}, {151, 120});
    EXPECT_FALSE(editor.IsModified()) << "a click that slips changes nothing";
    for (const double zoom : {1.0, 2.0, 0.5}) {
        a.SetRect({100, 100, 200, 150});
        editor.SetZoom(zoom);
        editor.EnsureVisible(a.GetRect());
        Drag({150, 120}, {130, 160});
        EXPECT_EQ(a.GetRect(), (PageRect{80, 140, 180, 190})) << zoom;
        Drag({180, 190}, {220, 200});
        EXPECT_EQ(a.GetRect(), (PageRect{80, 140, 220, 200})) << zoom;
    }
    EXPECT_TRUE(editor.IsModified());
}

TEST_F(LayoutMode, PicksOnlyWhatIsDockable)
{
    CReportEntityLabel& fixed = AddLabel("Titre", 300);
    Click({150, 310});
    EXPECT_EQ(editor.Selected(), Entities());
    Drag({400, 400}, {50, 50});
    EXPECT_EQ(editor.Selected(), (Entities{&a, &b}));
    Click({150, 120}, Qt::ControlModifier);
    EXPECT_EQ(editor.Selected(), Entities{&b});
    Key("Ctrl+A");
    Drag({150, 120}, {160, 120});
    EXPECT_EQ(fixed.GetRect().left, 110);
}

TEST_F(LayoutMode, AGroupIsPickedMovedAndResizedTogether)
{
    Key("Ctrl+A");
    Press(preview, "Grouper");
    Click({500, 300});
    Drag({150, 120}, {160, 130});
    Drag({210, 160}, {215, 170});
    EXPECT_EQ(b.GetRect(), (PageRect{260, 130, 313, 226})) << "in proportion";
    Press(preview, "Dégrouper");
    Click({500, 300});
    Click({150, 120});
    EXPECT_EQ(editor.Selected(), Entities{&a});
}

TEST_F(LayoutMode, AlignsOnTheLowestEntity)
{
    for (const auto& [button, expected] : {std::pair("Aligner gauche", PageRect{100, 120, 150, 200}),
             {"Aligner droit", {150, 120, 200, 200}},
             {"Aligner haut", {250, 100, 300, 180}},
             {"Aligner bas", {250, 70, 300, 150}},
             {"Taille Identique", {250, 120, 350, 170}}}) {
        b.SetRect({250, 120, 300, 200});
        Key("Ctrl+A");
        Press(preview, button);
        EXPECT_EQ(b.GetRect(), expected) << button;
    }
}

TEST_F(LayoutMode, SnapsAndStaysWithinTheMargins)
{
    editor.restraint = CDiagramEditor::InsideMargins; // at 57
    Key("Ctrl+A");
    Drag({150, 120}, {60, 120});
    EXPECT_EQ(std::pair(a.GetRect().left, b.GetRect().left), std::pair(57, 207));
    Press(preview, "Snap");
    Drag({100, 120}, {125, 120});
    EXPECT_EQ(std::pair(a.GetRect().left, b.GetRect().left), std::pair(80, 224));
    preview.StartDrawing(std::make_unique<CReportEntityBox>());
    Drag({40, 300}, {200, 350});
    EXPECT_EQ(page.GetSize(), 2);
}

TEST_F(LayoutMode, TheDesignersBarDrawsEachKindOnce)
{
    preview.ShowDesignerToolBar();
    for (const auto& [button, type, expected] : {std::tuple("Cadre", "report_box", PageRect{300, 250, 400, 300}),
             {"Ellipse", "report_ellipse", {300, 250, 400, 300}},
             {"Ligne", "report_line", {400, 300, 300, 250}},
             {"Champ", "report_field", {300, 250, 400, 300}},
             {"Texte", "report_label", {300, 250, 400, 300}}}) {
        Press(preview, button);
        Drag({400, 300}, {300, 250});
        ASSERT_TRUE(editor.OnlySelected()) << button;
        EXPECT_EQ(editor.OnlySelected()->GetTypeName(), type);
        EXPECT_EQ(editor.OnlySelected()->GetRect(), expected);
    }
    Press(preview, "Cadre");
    Click({500, 50});
    EXPECT_EQ(editor.OnlySelected()->GetRect(), (PageRect{500, 50, 596, 98}));
    Press(preview, "Cadre");
    Key("Esc");
    Click({600, 300});
    EXPECT_EQ(page.GetSize(), 8);
    EXPECT_TRUE(preview.isVisible());
}

TEST_F(LayoutMode, KeysMoveCopyReorderAndUndo)
{
    page.undoLevels = -1;
    Click({150, 120});
    for (const char* key : {"Right", "Down", "Down", "Shift+Left", "PgUp"}) Key(key);
    EXPECT_EQ(a.GetRect(), (PageRect{101, 102, 200, 152}));
    EXPECT_EQ(page.GetData(), (Entities{&b, &a}));
    for (const char* key : {"Ctrl+C", "Ctrl+V", "Ins"}) Key(key);
    EXPECT_EQ(editor.OnlySelected()->GetRect(), (PageRect{121, 122, 220, 172}));
    for (const auto& [key, count] : {std::pair("Del", 3), {"Ctrl+Z", 4}, {"Ctrl+Z", 3}, {"Ctrl+Y", 4}}) {
        Key(key);
        EXPECT_EQ(page.GetSize(), count) << key;
    }
}

TEST_F(LayoutMode, TheRightButtonActsOnWhatIsUnderIt)
{
    WillChoose("To back");
    RightClick({270, 150});
    EXPECT_EQ(page.GetData(), (Entities{&b, &a}));
    WillChoose("Cut");
    RightClick({150, 120});
    WillChoose("Paste to position");
    RightClick({400, 300});
    EXPECT_EQ(page.GetAt(1)->GetRect(), (PageRect{400, 300, 500, 350}));
    EXPECT_EQ(page.GetSize(), 2);
}

TEST_F(LayoutMode, ForgetsWhatIsRemovedUnderTheMouse)
{
    Click({150, 120});
    Key("Ctrl+Return");
    QTest::mousePress(editor.viewport(), Qt::LeftButton, {}, OnScreen({150, 120}));
    page.Remove(&a);
    MoveTo({170, 170}, Qt::LeftButton);
    QTest::mouseRelease(editor.viewport(), Qt::LeftButton);
    EXPECT_FALSE(editor.findChild<QDialog*>()->isVisible());
    EXPECT_EQ(b.GetRect().left, 250);
}

TEST(ReportEditor, TakesItsSettingsFromTheProfile)
{
    profile().Write("Application", {{"GridSize", 0}, {"Restraint", 2}, {"ColorBg", 0x0000FF}});
    ReportDocument document;
    const CReportEditor editor(document);
    EXPECT_EQ(editor.gridSize, QSize(1, 1));
    EXPECT_EQ(editor.restraint, CDiagramEditor::InsideMargins);
    EXPECT_EQ(editor.backgroundColour, QColor(Qt::red));
}
