#include "script/LuaReport.h"
#include "script/Scripts.h"
#include "Tool.h"
#include <QtTest/QTest>

namespace {

/// A script that has opened the preview `p`.
class RdiModule : public Scripts {
protected:
    RdiModule() { EXPECT_TRUE(Run("p = rdi.Open('Essai')")); }
    CReportPreviewDialog& Preview() const { return *engine.GetPreviews().last(); }
    ReportDocument& Document() const { return Preview().document; }

    QPoint MiddleOf(int id) const
    {
        return Preview().editor.PageToScreen(Document().GetObjectAt(id)->GetRect()).ToQRect().center();
    }
    void Click(int id) { QTest::mouseClick(Preview().editor.viewport(), Qt::LeftButton, {}, MiddleOf(id)); }
    void Type(const QString& keys) { QTest::keyClicks(Preview().focusWidget(), keys); }
    void Key(Qt::Key key) { QTest::keyClick(Preview().focusWidget(), key); }
    bool Becomes(const QString& condition)
    {
        return QTest::qWaitFor([&] { return Answer("return " + condition) == "true"; }, 20'000);
    }

    void AddInputs()
    {
        ASSERT_TRUE(Run(R"(
            for id, text in ipairs{"un", "deux"} do
                rdi.SetObjectEditable(p, rdi.WriteText(p, text, 400, 60, 200, 100 * id + 100), true)
            end)"));
    }
};

}

TEST_F(RdiModule, WritesAndAnswersAsThePageModel)
{
    QImage(400, 200, QImage::Format_RGB32).save(home.filePath("logo.png"));
    const std::pair<const char*, const char*> cases[] = {
        {"rdi.SetOrientation(p, rdi.LANDSCAPE) return rdi.GetPageWidth(p), rdi.GetPaperWidth(p)", "2970|2100"},
        {"rdi.SetPaperFormat(p, 2100 + 3000 * 65536) return rdi.GetPageHeight(p), rdi.ToPixels(p, 254)", "3000|96"},
        {"rdi.RdiSetPageFormat(p, -14) return rdi.GetPaperHeight(p), rdi.RdiGetEdition()", "2100|6000"},
        {"rdi.SetDefaultMargins(p, 10, 20, 30, 40) rdi.PageBreak(p) return rdi.GetProperty(p, rdi.XCURSOR), "
         "rdi.GetPageBottomMargin(p, 2), rdi.GetPageBottomMargin(p, 1), rdi.GetCurrentPage(p)",
            "10|40|150|2"},
        {"rdi.SetPageTopMargin(p, 3, 70) return rdi.GetPageCount(p), rdi.GetPageTopMargin(p, 3), "
         "rdi.SetCurrentPage(p, 4), rdi.SetVisualPage(p, 2), rdi.GotoVisualPage(p, 3), rdi.GetVisualPage(p)",
            "3|70|false|true|true|3"},
        {"rdi.WriteText(p, 'a', 500, 50, 100, 200, rdi.CURSOR_NEWLN) return rdi.GetProperty(p, rdi.WIDTH), "
         "rdi.GetProperty(p, rdi.XCURSOR), rdi.GetProperty(p, rdi.YCURSOR)",
            "500|150|250"},
        {"rdi.WriteText(p, 'a', rdi.MAX) return rdi.GetProperty(p, rdi.RIGHT)", "1950"},
        {R"(return rdi.Text(p, 'a\\[b[B]c[N I]d'), rdi.GetObjectText(p, 0), rdi.GetObjectText(p, 2))", "3|a[b|d"},
        {"return rdi.GetObjectText(p, rdi.AddLabel(p, '[ROUX] Léa', 300, 50, 0, 0))", "[ROUX] Léa"},
        {"rdi.SetSimulation(p, true) return rdi.WriteText(p, 'a', 90), rdi.GetProperty(p, rdi.XCURSOR), "
         "rdi.GetNbObjects(p)",
            "-1|240|0"},
        {"local w, h = rdi.RenderText(p, 'a\\nb') return h == 2 * select(2, rdi.RenderText(p, 'a')) or h, "
         "rdi.FitFontSize(p, 'trop long', 1, 1)",
            "true|2"},
        {"rdi.SetPen(p, 5, rdi.PS_DOT, rdi.RGB(255, 0, 1)) local saved = rdi.SaveContext(p) rdi.NoPen(p) "
         "return rdi.GetPenSize(p), rdi.RestoreContext(p, saved), rdi.GetPenSize(p), rdi.GetPenStyle(p), "
         "rdi.GetPenColor(p), rdi.RestoreContext(p, 1)",
            "0|true|5|2|65791|false"},
        {"rdi.SetSection(p, 'A') rdi.RdiSaveContext(p, 'k') rdi.SetSection(p, 'B') rdi.RdiRestoreContext(p, 'k') "
         "return rdi.GetObject(p, rdi.Line(p, 0, 0, 254, 0)).section, rdi.GetObject(p, 0).right, rdi.GetObject(p, 1)",
            "A|254|nil"},
        {"rdi.SetBkgMode(p, 'S') rdi.SetBkgColor(p, 7) rdi.SetStyle(p, 'RGB 1 0 0') rdi.WriteText(p, 'a') "
         "return rdi.GetObjectBkgMode(p, 0), rdi.GetObjectBkgColor(p, 0), rdi.GetObjectTextColor(p, 0)",
            "S|7|1"},
        {"rdi.Line(p, 0, 0, 9, 9) return rdi.SetObjectText(p, 0, 'a'), rdi.SetObjectBold(p, 0, true), "
         "rdi.GetObjectBkgMode(p, 0), rdi.GetObjectPenColor(p, 5), rdi.SetObjectVisible(p, 0, false)",
            "false|false| |0|true"},
        {"rdi.Picture(p, 'logo.png', 508, 0, 0, 0) return rdi.GetObject(p, 0).bottom, rdi.GetObjectPictureAdjust(p, "
         "0), "
         "rdi.GetPictureSize('absent.png'), rdi.GetPictureSize('LOGO.png')",
            "254|2|nil|400|200"},
        {"rdi.RdiWriteBox(p, 100, 100, -500, -50, 'a') return rdi.RdiGet(p, rdi.RIGHT), rdi.GetObject(p, 0).type",
            "600|report_box"},
        {"return rdi.RdiWrite(p, 0, 0, -100, -101, 'a'), rdi.RdiGet(p, rdi.RIGHT)", "101|100"},
        {"rdi.SetSection(p, 'Header') rdi.Text(p, 'a') rdi.SetSection(p, 'Row') rdi.Text(p, 'b') "
         "rdi.SetAllVisible(p, false) rdi.SetSectionVisible(p, true, 'Row') "
         "return rdi.GetObject(p, 0).visible, rdi.GetObject(p, 1).visible",
            "false|true"},
        {"rdi.Text(p, 'a') rdi.RemoveAllPages(p) return rdi.GetPageCount(p), rdi.WriteText(p, 'b'), "
         "rdi.GetPageCount(p)",
            "0|0|1"},
        {"return rdi.GetMonitorCount(), rdi.GetMonitorInfo(0).primary, rdi.GetMonitorInfo(1), rdi.ShowMonitorMax(p, 1)",
            "1|true|nil|false"},
    };
    for (const auto& [text, expected] : cases) {
        ASSERT_TRUE(Run("rdi.Close(p) p = rdi.Open('Essai')"));
        EXPECT_EQ(Answer(text), expected) << text;
    }
}

// The sanitizers are the judge.
TEST_F(RdiModule, NoNumberIsTooLargeOrTooSmallToBeDrawn)
{
    ASSERT_TRUE(Run(R"lua(
        function Try(value)
            for name, call in pairs(rdi) do
                local waits = name:find("^Propert") or name:find("Pdf") or name == "Print" or name == "DoModal"
                if type(call) == "function" and not waits and not name:find("Page.*Margin") and name ~= "Close" then
                    rdi.SetSimulation(p, false)
                    pcall(call, p, value, value, value, value, value, value)
                    pcall(call, p, rdi.WriteText(p, "[BORDER]a b\nc"), value)
                    rdi.RdiWriteBox(p, rdi.LEFT, rdi.BOTTOM, nil, nil, "a")
                end
            end
        end)lua"));
    for (const QString value : {"2^31", "-2^31", "-1", "0"}) {
        ASSERT_TRUE(Run("p = rdi.Open() Try(" + value + ") rdi.SetAllVisible(p, true)")) << qPrintable(Told());
        EXPECT_FALSE(Preview().grab().isNull());
        EXPECT_EQ(Answer("return rdi.WritePdf(p, 'a.pdf')"), "true");
        Told(); // there are no such pictures
    }
}

TEST_F(RdiModule, AWindowOfPixelsIsItsPageAndTakesNoKeyboardFromABoard)
{
    ASSERT_TRUE(Run(R"(
        function report.OnSize(window, width, height) size = width .. "x" .. height end
        p = rdi.Open("Tableau", rdi.PREVIEW_CAPTION))"));
    EXPECT_FALSE(Preview().isVisible());
    EXPECT_TRUE(Preview().testAttribute(Qt::WA_ShowWithoutActivating));
    EXPECT_EQ(Answer("rdi.SetUnit(p, rdi.UNIT_PIXEL) rdi.SetWindowSize(p, 500, 300) "
                     "return size, rdi.GetPageWidth(p), rdi.GetPageHeight(p)"),
        "500x300|500|300");
    EXPECT_EQ(Answer("return rdi.ShowMonitorMax(p, 0)"), "true");
    EXPECT_TRUE(Preview().isMaximized());
}

TEST_F(RdiModule, ABoardWhoseScreenIsGoneLeavesTheKeysToTheTimingWindowAndReturnsWithTheScreen)
{
    QWidget timing;
    timing.show();
    CLuaEngine script(&timing, "report", &database.base);
    ASSERT_TRUE(script.script.RunFile(
        Write("Script/Tableau.lua", "rdi.ShowMonitorMax(rdi.Open('Tableau', rdi.PREVIEW_CAPTION), 0)")));
    QWidget& board = *script.GetPreviews().last();
    board.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&board));

    qGuiApp->screenRemoved(qGuiApp->primaryScreen());
    EXPECT_TRUE(QTest::qWaitForWindowActive(&timing));
    board.showNormal();
    qGuiApp->screenAdded(qGuiApp->primaryScreen());
    EXPECT_TRUE(board.isMaximized());
}

TEST_F(RdiModule, ALoopOpensNeitherWindowsNorTimersWithoutEnd)
{
    EXPECT_EQ(Answer("local id = 0 while rdi.SetTimer(p, id, 60000) do id = id + 1 end return id"), "100");
    EXPECT_TRUE(Answer("while true do rdi.Open('', 0) end").contains("trop d'aperçus"));
}

TEST_F(RdiModule, TheScriptChoosesTheEditorAndJudgesWhatIsTyped)
{
    AddInputs();
    Click(0);
    Type("kept");
    Key(Qt::Key_Return);
    EXPECT_EQ(Document().GetObjectText(0), "kept") << "without any event function";

    ASSERT_TRUE(Run(R"(
        function report.OnInputObject(p, id)
            if id == 0 then rdi.StartInPlaceEdit(p, id, rdi.ES_RIGHT, 5)
            else rdi.StartInPlaceCombo(p, id, {"K1", "C1"}, rdi.CBS_DROPDOWNLIST) end
        end
        function report.OnInputChange(p, id, text) rdi.ChangeInput(p, text:upper()) end
        function report.OnInputSave(p, id, text) return text ~= "NON" end)"));
    Click(0);
    Type("abcdefg");
    Key(Qt::Key_Tab);
    Type("c");
    Click(0);
    Type("non");
    Key(Qt::Key_Return);
    EXPECT_EQ(
        Answer("return rdi.GetObjectText(p, 0), rdi.GetObjectText(p, 1), rdi.ChangeInput(p, 'x')"), "ABCDE|C1|false");
}

TEST_F(RdiModule, AnEventMayRemoveThePagesOrCloseThePreview)
{
    for (const QString event : {"report.OnInputObject", "report.OnInputChange", "report.OnInputSave", "global_timer1"})
        for (const QString action : {"RemoveAllPages", "Close"}) {
            SCOPED_TRACE(qPrintable(event + ' ' + action));
            ASSERT_TRUE(Run("p, done = rdi.Open(), false rdi.SetTimer(p, 1, 10)"));
            AddInputs();
            const QPointer preview = &Preview();
            ASSERT_TRUE(Run(QString("function %1(p) rdi.%2(p) done = true end").arg(event, action)));
            Click(0);
            for (const Qt::Key key : {Qt::Key_A, Qt::Key_Tab})
                if (preview->isVisible()) Key(key);
            EXPECT_TRUE(Becomes("done"));
            ASSERT_TRUE(Run(event + " = nil pcall(rdi.Close, p)"));
        }
}

TEST_F(RdiModule, AFormWaitsForTheUserBeyondTheTimeOfACall)
{
    CLuaVirtualMachine::timeLimit = std::chrono::seconds(3);
    AddInputs();
    ASSERT_TRUE(Run(R"(
        function global_timer7(p) rdi.KillTimer(p, 7) again = pcall(rdi.DoModal, p) rdi.Show(p, false) end
        function report.OnInputObject(p, id) first = id end)"));
    WillUse([](QDialog& form) { EXPECT_TRUE(QTest::qWaitFor([&] { return form.isHidden(); }, 20'000)); });
    EXPECT_EQ(Answer("rdi.SetTimer(p, 7, 3200) rdi.DoModal(p) for i = 1, 1000 do end return first, again"), "0|false");
}

TEST_F(RdiModule, DialogsAnswerWhatWasConfirmed)
{
    const auto willType = [](const char* field, const char* text, const char* button) {
        WillUse([=](QDialog& dialog) { TypeInto(dialog, field, text), Press(dialog, button); });
    };
    willType("Libellé", "Dos", "OK");
    EXPECT_EQ(Answer("local t = rdi.PropertiesLabel(p, 'i', 'Dossard', '40', 'B') return t.label, t.width, t.efs"),
        "Dos|40|B");
    willType("Fonte et Format", "S 12", "OK");
    willType("Fonte et Format", "S 14", "Annuler");
    EXPECT_EQ(Answer("return rdi.PropertiesEfs(p, 'Police', 'B'), rdi.PropertiesEfs(p, 'Police', 'B')"), "S 12|nil");
    willType("Droite", "200", "OK");
    EXPECT_EQ(
        Answer("return rdi.PropertiesMargin(p), rdi.GetProperty(p, rdi.RIGHTMARGIN), rdi.GetPageLeftMargin(p, 1)"),
        "true|1900|150");
}

TEST_F(RdiModule, WritesAPdfIntoTheTemporaryFolder)
{
    EXPECT_EQ(Answer("rdi.Text(p, 'Écrit') return rdi.WritePdf(p, 'a.pdf'), rdi.GetNbObjects(p)"), "true|1");
    EXPECT_EQ(QString(ToolOutput("pdftotext FILE -", TemporaryFolder() + "a.pdf")).trimmed(), "Écrit");
    EXPECT_EQ(Answer("return rdi.RdiWritePdfDoc(p, 'absent/a.pdf'), rdi.GetNbObjects(p)"), "false|1");
    EXPECT_TRUE(Told().contains("Impossible"));
}

// ---- Exports

namespace {

class ScriptExport : public Scripts {
protected:
    QByteArray Export(int kind, QChar separator, const QStringList& sections)
    {
        CLuaReport report(nullptr, database.base);
        report.SetEnvironment({kind, separator, path, sections});
        EXPECT_TRUE(report.script.RunFile(Write("Script/Essai.lua", R"(
            function report.print()
                local p = rdi.Open("A & B")
                rdi.ShowCentered(p) rdi.DoModal(p)
                rdi.SetSection(p, "Header")
                rdi.WriteText(p, report.outputKind .. report.separator .. #report.sections, nil, nil, 0, 0)
                rdi.SetSection(p, "ROWS")
                for x, text in ipairs{"7", "ŒUF; \"Zoé\"", "", "A /\nB <"} do rdi.WriteText(p, text, 300, 90, 300 * x, 200) end
                return p
            end)")));
        report.Print({});
        EXPECT_TRUE(OpenPreviewList().isEmpty());
        QFile file(path);
        return file.open(QFile::ReadOnly) ? file.readAll() : "none";
    }
    QString path = TemporaryFolder() + "a.out";
};

}

TEST_F(ScriptExport, WritesTheChosenSectionsAsATable)
{
    EXPECT_EQ(
        Export(CArvReportEnv::Text, ';', {"Rows", "Header"}), "\"8;2\"\r\n7;\"\x8CUF; \"\"Zo\xE9\"\"\";;A / B <\r\n");
    EXPECT_EQ(Told(), "Fichier créé : " + path);
    EXPECT_EQ(Export(CArvReportEnv::Text, '\t', {"ROWS"}), "7\t\"\x8CUF; \"\"Zo\xE9\"\"\"\t\tA / B <\r\n");
    Export(CArvReportEnv::Html, '-', {});
    EXPECT_EQ(QString(ToolOutput("xmllint --xpath string(//*[name()='tr'][2]) FILE", path)), "7ŒUF; \"Zoé\"A / B <\n");
    Export(CArvReportEnv::Excel, '-', {});
    const QString read =
        "import xlrd, io; print(xlrd.open_workbook('FILE', logfile=io.StringIO()).sheet_by_index(0).cell_value(1, 0))";
    EXPECT_EQ(ToolOutput("/usr/bin/python3 -c \"" + read + '"', path), "7.0\n");
    Told();
}

TEST_F(ScriptExport, SaysSoAndLeavesTheOldFileWhenItFails)
{
    Write("Tmp/a.out", "old");
    EXPECT_EQ(Export(CArvReportEnv::Text, ';', {"Other"}), "old");
    EXPECT_TRUE(Told().startsWith("Aucune ligne à exporter"));
    path = TemporaryFolder() + "absent/a.out";
    EXPECT_EQ(Export(CArvReportEnv::Text, ';', {}), "none");
    EXPECT_TRUE(Told().contains("Impossible"));
}
