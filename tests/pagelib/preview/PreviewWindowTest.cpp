#include "HostDocument.h"
#include "Judges.h"
#include "pagelib/devices/Application.h"
#include "pagelib/preview/Texts.h"
#include "preview/ShownPreview.h"
#include <gtest/gtest.h>
#include <QApplication>
#include <QDialog>
#include <QLabel>
#include <QLineEdit>
#include <QProgressBar>
#include <QScreen>
#include <QScrollBar>
#include <QStatusBar>
#include <QTest>

namespace {

QScrollBar& BarOf(const QWidget& widget, Qt::Orientation orientation)
{
    const auto bars = widget.findChildren<QScrollBar*>();
    return **std::ranges::find(bars, orientation, &QScrollBar::orientation);
}

QPoint PixelOf(const ShownPreview& preview, double x, double y) // centimetres
{
    const QPoint lines(BarOf(preview.Page(), Qt::Horizontal).value(), BarOf(preview.Page(), Qt::Vertical).value());
    return (QPointF(x, y) * TyxGetScale(preview) * preview.Page().logicalDpiX() / 2.54).toPoint() - lines * 30;
}

}

TEST(PreviewWindow, EachOpenFlagHidesWhatItNames)
{
    const struct {
        int flags;
        const char *buttons, *status = "1 / 3|Ready";
        bool hasRulers = true, hasScroller = true;
    } cases[] = {
        {0, "OS|Pe|SFZZ|GGGG|HP|C"},
        {0x1, ""},
        {0x8 | 0x40 | 0x200 | 0x80000, "O|e|SFZZ|S|GGGG|H|C"},
        {0x10 | 0x20 | 0x100 | 0x40000, "S|P|GGGG|P|C"},
        {0x80 | 0x400 | 0x800, "OS|Pe|SFZZ|HP", "", true, false},
        {0x1 | 0x1000, "", "1 / 3|Ready", true, false},
        {0x1 | 0x2000 | 0x4000, "", "1 / 3", false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.flags);
        const ShownPreview preview(3, c.flags);
        EXPECT_EQ(preview.Buttons(), c.buttons);
        EXPECT_EQ(preview.Status().section('|', 1), c.status);
        EXPECT_EQ(preview.Page().x(), c.hasRulers ? 24 : 0);
        EXPECT_EQ(preview.Frame().findChildren<QScrollBar*>().size(), c.hasScroller ? 3 : 2);
    }
}

TEST(PreviewWindow, KeysAndButtonsTurnPagesAndZoom)
{
    const ShownPreview preview(5);
    TyxSetScale(preview, 1);
    EXPECT_EQ(preview.Status(), " 100 %|1 / 5|Ready");
    EXPECT_FALSE(preview.Button("Go to Previous Page")->isEnabled());
    preview.Type(Qt::Key_End);
    QScrollBar& vertical = BarOf(preview.Page(), Qt::Vertical);
    EXPECT_EQ(vertical.value(), vertical.maximum());
    preview.Type(Qt::Key_PageDown);
    EXPECT_EQ(vertical.value(), 0);
    TyxSetPreviewCtrl(preview, 0);
    preview.Type(Qt::Key_Down);
    preview.Press("Go to Last Page");
    EXPECT_EQ(vertical.value(), 1);
    EXPECT_FALSE(preview.Button("Go to Next Page")->isEnabled());
    TyxPageBreak(preview);
    EXPECT_TRUE(preview.Button("Go to Next Page")->isEnabled());

    preview.Type(Qt::Key_Insert);
    preview.Type(Qt::Key_Insert);
    EXPECT_TRUE(preview.Button("Zoom in")->isChecked());
    EXPECT_EQ(preview.Status(), " 125 %|5 / 6|Ready");
    preview.Type(Qt::Key_Escape);
    EXPECT_EQ(TyxGetScaleMode(preview), TYX_SCALE_FREE);
    preview.Press("Show Full Page");
    preview.Press("Show Full Page");
    EXPECT_TRUE(preview.Button("Show Full Page")->isChecked());
    EXPECT_FALSE(vertical.isVisible());
    TyxSetScalePercent(preview, 57);
    EXPECT_EQ(TyxGetScalePercent(preview), 57);
}

TEST(PreviewWindow, SomeActionsNeedTheirButton)
{
    ShownPreview preview(1, TYX_OPEN_NO_PRINT_BUTTON | TYX_OPEN_NO_CLOSE_BUTTON | TYX_OPEN_NO_OPEN_BUTTON);
    for (const int action : {TYX_ACTION_PRINT, TYX_ACTION_CLOSE, TYX_ACTION_GRID})
        EXPECT_EQ(TyxSendKey(preview, action), 0);
    for (const int noAction : {-1, 28}) EXPECT_EQ(TyxSendKey(preview, noAction), 0);
    preview.onMessage = [](int) { return 1; };
    TyxEnableHelpRouting(preview, 1);
    preview.Type(Qt::Key_O, Qt::ControlModifier);
    preview.Type(Qt::Key_F3);
    preview.Type(Qt::Key_F1);
    EXPECT_EQ(preview.TakeHeard(), "3347 3339 3335");
}

TEST(PreviewWindow, APageNumberCanBeTyped)
{
    const ShownPreview preview(30);
    const struct {
        const char* typed;
        Qt::Key end;
        int page;
    } cases[] = {
        {"1gi2", Qt::Key_Return, 12},
        {"7", Qt::Key_Escape, 12},
        {"99999999999999", Qt::Key_Tab, 30},
        {"0", Qt::Key_Enter, 1},
    };
    for (const auto& c : cases) {
        preview.Type(Qt::Key_Return);
        QTest::keyClicks(QApplication::focusWidget(), c.typed);
        preview.Type(Qt::Key_PageDown);
        preview.Type(c.end);
        EXPECT_EQ(TyxGetVisualPage(preview), c.page) << c.typed;
        EXPECT_FALSE(preview.Find<QLineEdit>()->isVisible());
        EXPECT_TRUE(preview.Page().hasFocus());
    }
}

TEST(PreviewWindow, ThePageScrollerTracksOnlyIfAsked)
{
    const ShownPreview preview(30);
    QScrollBar& scroller = BarOf(*preview.Find<QStatusBar>(), Qt::Horizontal);
    for (const auto& [tracks, target, meanwhile] : {std::tuple(1, 9, 9), std::tuple(0, 20, 9)}) {
        TyxSetPageScrollerTracking(preview, tracks);
        scroller.setSliderDown(true);
        scroller.setSliderPosition(target);
        EXPECT_EQ(TyxGetVisualPage(preview), meanwhile);
        EXPECT_EQ(preview.Status().section('|', 1, 1), QString("%1 / 30").arg(target));
        scroller.setSliderDown(false);
        EXPECT_EQ(TyxGetVisualPage(preview), target);
    }
    scroller.triggerAction(QScrollBar::SliderPageStepSub);
    EXPECT_EQ(TyxGetVisualPage(preview), 10);
}

TEST(PreviewWindow, TheWheelAddsUpSmallTurns)
{
    const ShownPreview preview;
    TyxSetScale(preview, 1);
    const auto turn = [&](int times, int angle, Qt::KeyboardModifiers held) {
        QWheelEvent event({}, {}, {}, {0, angle}, {}, held, Qt::NoScrollPhase, false);
        for (int k = 0; k < times; ++k) QCoreApplication::sendEvent(&preview.Frame(), &event);
    };
    turn(8, -15, {});
    EXPECT_EQ(BarOf(preview.Page(), Qt::Vertical).value(), QApplication::wheelScrollLines());
    turn(5, 40, Qt::ControlModifier);
    EXPECT_EQ(TyxGetScale(preview), 1.25);
}

TEST(PreviewWindow, IsCentredAndStaysOnTheScreen)
{
    const ShownPreview preview;
    const QRect screen = preview.Frame().screen()->availableGeometry();
    const auto place = [&] { return QRect(preview.Frame().pos(), preview.Frame().size()); };
    TyxCenterPreview(preview, 500, 300, nullptr);
    EXPECT_EQ(place().center(), screen.center());
    QWidget inCorner;
    inCorner.setGeometry(screen.right() - 50, 0, 40, 40);
    TyxCenterPreview(preview, 0, -2, &inCorner);
    EXPECT_EQ(place(), QRect(screen.width() - 500, 0, 500, screen.height()));
}

TEST(PreviewWindow, TheZoomToolTakesClicksAndDrags)
{
    const ShownPreview preview;
    const auto loseFocus = [&] { preview.Page().clearFocus(); };
    const auto rightClick = [&] { QTest::mouseClick(&preview.Page(), Qt::RightButton); };
    const auto escape = [&] { preview.Type(Qt::Key_Escape); };
    const struct {
        QPoint to;
        std::function<void()> meanwhile;
        double scale;
    } cases[] = {
        {{202, 290}, {}, 1.25},
        {{100, 100}, {}, 1.25},
        {{200 + preview.Page().width() / 4, 210}, {}, 4},
        {{300, 300}, loseFocus, 1},
        {{300, 300}, rightClick, 0.75},
        {{300, 300}, escape, 1},
    };
    for (const auto& c : cases) {
        TyxSetScale(preview, 1);
        QTest::mouseClick(&preview.Page(), Qt::MiddleButton);
        preview.Drag({200, 200}, c.to, c.meanwhile);
        EXPECT_NEAR(TyxGetScale(preview), c.scale, c.scale / 40) << &c - cases;
    }
}

TEST(PreviewWindow, TheFirstObjectUnderAClickReachesTheHost)
{
    ShownPreview preview(1);
    for (const int id : {0, 7, 8}) {
        TyxSetObjectID(preview, id);
        TyxBox(preview, 10, 20, 6 + id + 1, 22);
    }
    TyxSetScale(preview, 2);
    TyxSetPreviewPosition(preview, 8, 18);
    for (const auto& [x, id] : {std::pair(11.0, 7), std::pair(14.5, 8), std::pair(9.0, -1)}) {
        QTest::mouseClick(&preview.Page(), Qt::LeftButton, {}, PixelOf(preview, x, 21));
        EXPECT_EQ(TyxGetObjectID(preview), id);
        EXPECT_EQ(preview.TakeHeard(), id > 0 ? "3337" : "");
    }
    TyxEnableClickEvents(preview, 0);
    QTest::mouseClick(&preview.Page(), Qt::LeftButton, {}, PixelOf(preview, 11, 21));
    EXPECT_EQ(TyxGetObjectID(preview), 0);
}

TEST(PreviewWindow, PaintsPaperObjectsAndGrid)
{
    const ShownPreview preview(1);
    TyxSetBkgMode(preview, TYX_BKG_SOLID);
    TyxSetBkgColor(preview, 0x0000FF);
    TyxBox(preview, 2, 2, 8, 8);
    TyxSetViewable(preview, 0);
    TyxBox(preview, 9, 2, 12, 8);
    TyxSetScale(preview, 0.5);
    const auto colorAt = [&](double x, double y) {
        return preview.Picture().pixelColor(PixelOf(preview, x, y)).name();
    };
    EXPECT_EQ(colorAt(4.5, 4.5) + colorAt(10.5, 4.5) + colorAt(23, 4.5), "#ff0000#ffffff#808080");
    TyxSetPaperView(preview, 0);
    EXPECT_EQ(colorAt(23, 4.5), "#ffffff");

    TyxSetRulersMeasure(preview, TYX_INCHES);
    TyxSetGridVisible(preview, 1);
    const auto hasGridAt = [&](double y) {
        const QImage picture = preview.Picture();
        const QPoint point(preview.Page().logicalDpiX(), PixelOf(preview, 0, y).y()); // two inches at half the size
        return picture.pixel(point) != picture.pixel(point + QPoint(0, 1));
    };
    EXPECT_TRUE(hasGridAt(4.5));
    TyxSetGridMode(preview, 0);
    EXPECT_FALSE(hasGridAt(4.5));
    EXPECT_TRUE(hasGridAt(9.5));
}

TEST(PreviewWindow, ScrollingLeavesNoSeams)
{
    const ShownPreview preview(1);
    for (int k = 0; k < 40; ++k) {
        TyxWriteBox(preview, k % 7 * 1.3, k * 0.53, -9, -0.5, "[N I S 12]Jiffy gyp, fjord Wq");
        TyxLine(preview, 12, k * 0.53, 15, k * 0.53);
        TyxEllipse(preview, 15, k * 0.53, -2, -0.4);
    }
    TyxSetGridVisible(preview, 1);
    TyxSetScale(preview, 1.7);
    preview.Picture();
    for (int step = 0; step < 24; ++step) {
        preview.Type(step % 3 ? Qt::Key_Down : Qt::Key_Right);
        preview.Picture();
    }
    const QImage scrolled = preview.Picture();
    TyxRefreshDoc(preview);
    const QImage whole = preview.Picture();
    int worst = 0;
    for (int y = 0; y < whole.height(); ++y)
        for (int x = 0; x < whole.width(); ++x)
            worst = std::max(worst, std::abs(qGray(whole.pixel(x, y)) - qGray(scrolled.pixel(x, y))));
    EXPECT_LT(worst, 40);
}

TEST(PreviewWindow, AnExportShowsItsProgressAndLeavesTheHostsMeter)
{
    ShownPreview preview(11);
    const QProgressBar& meter = *preview.Find<QProgressBar>();
    for (const int page : {2, 10}) {
        TyxGotoPage(preview, page);
        TyxCreateUDO(preview, 2, 2, -1, -1, 0); // by which the host can look on
    }
    QStringList seen;
    preview.onMessage = [&](int) {
        seen << preview.Status().section('|', 1, 1) + ": " + (meter.isVisible() ? meter.text() : "");
        return 0;
    };
    const Judges judges;
    EXPECT_TRUE(TyxWriteDoc(preview, judges.Path("a.html").c_str()));
    EXPECT_FALSE(meter.isVisible());
    int timesHalfDone = 0;
    const auto watch =
        QObject::connect(&meter, &QProgressBar::valueChanged, [&](int value) { timesHalfDone += value == 50; });
    EXPECT_TRUE(TyxWriteDoc(preview, judges.Path("a.xml").c_str()));
    QObject::disconnect(watch);
    EXPECT_EQ(timesHalfDone, 1);
    TyxOpenProgressBar(preview);
    TyxSetProgressBar(preview, 40);
    TyxSetProgressBar(preview, 150);
    EXPECT_TRUE(TyxWriteDoc(preview, judges.Path("a.pdf").c_str()));
    EXPECT_EQ(seen.join(", "), "2: 20 %, 10: 100 %, 11: 100 %, 11: 100 %");
    EXPECT_EQ(meter.text(), "40 %");
    TyxCloseProgressBar(preview);
    TyxWriteStatusbar(preview, "Termin\xE9");
    EXPECT_EQ(preview.Status().section('|', 1), "1 / 11|Terminé");
}

TEST(PreviewWindow, SpeaksTheLanguageThatTheHostChooses)
{
    ShownPreview preview;
    TyxWriteStatusbar(preview, "Busy");
    TyxSetGUILanguage(preview, TYX_LANGUAGE_FRENCH);
    TyxSetGUILanguage(preview, 11);
    EXPECT_TRUE(preview.Status().endsWith("Prêt"));
    preview.InDialog([](QDialog& dialog) { EXPECT_EQ(dialog.windowTitle(), "Utilisation"); });
    preview.Press("Aide à l'utilisation");

    TyxSetGUILanguage(preview, TYX_LANGUAGE_OF_HOST);
    for (const int index : {-1, 8, 35}) TyxSetResourceString(preview, index, "Moullat");
    EXPECT_TRUE(preview.Button("Moullat"));
    EXPECT_EQ(preview.Status().section('|', 2), "");
}

TEST(PreviewTexts, AreThereInEveryLanguageAndAreNoFormats)
{
    using enum tyx::TextId;
    const HostDocument doc;
    for (int language = 0; language <= TYX_LANGUAGE_PORTUGUESE; ++language) {
        TyxSetGUILanguage(doc, language);
        EXPECT_EQ(GuiText(doc.Data(), MouseUsage).count('\n'), 5) << language;
        EXPECT_EQ(GuiText(doc.Data(), KeyboardUsage).count('\n'), 24) << language;
        EXPECT_FALSE(GuiText(doc.Data(), PageOf, {3, 5}).contains('%')) << language;
    }
    TyxSetGUILanguage(doc, TYX_LANGUAGE_OF_HOST);
    TyxSetResourceString(doc, 1, "%s%n %d/%u %1 %u");
    EXPECT_EQ(GuiText(doc.Data(), PageOf, {3, 5}), "%s%n 3/5 %1 %u");

    const HostDocument ofUser;
    for (const auto& [locale, text] : {std::pair("de_AT", "Bereit"), {"nn_NO", "Klar"}, {"ja_JP", "Ready"}}) {
        QLocale::setDefault(QLocale(locale));
        EXPECT_EQ(GuiText(ofUser.Data(), Ready), text);
    }
    QLocale::setDefault(QLocale::system());
}

// ---- Its end

TEST(PreviewWindow, ClosesAsTheHostAllows)
{
    ShownPreview preview;
    preview.onMessage = [](int) { return 1; };
    preview.Press("Close Preview");
    EXPECT_EQ(preview.TakeHeard(), "3341");
    EXPECT_TRUE(TyxIsPreviewVisible(preview));

    preview.onMessage = {};
    TyxEnableAutoDelete(preview, 0);
    preview.Frame().close();
    EXPECT_EQ(preview.TakeHeard(), "3341 3336");
    EXPECT_FALSE(TyxIsPreviewVisible(preview));
    EXPECT_EQ(TyxPreviewDoc(preview, nullptr, TYX_SHOW_NORMAL), 0);

    TyxEnableAutoDelete(preview, 1);
    const QPointer frame = &preview.Frame();
    preview.Press("Close Preview");
    EXPECT_EQ(preview.TakeHeard(), "3341 3330");
    EXPECT_EQ(TyxDispatchAllMessages(preview), 1);
    EXPECT_FALSE(frame);
}

TEST(PreviewWindow, TheHostMayCloseTheDocumentInAnyNotification)
{
    const std::map<int, std::function<void(ShownPreview&)>> causes = {
        {TYX_MSG_CAN_CLOSE, [](ShownPreview& p) { p.Frame().close(); }},
        {TYX_MSG_HELP, [](ShownPreview& p) { p.Press("Help on Control"); }},
        {TYX_MSG_BEFORE_SAVE_FILE, [](ShownPreview& p) { p.Type(Qt::Key_S, Qt::ControlModifier); }},
        {TYX_MSG_OBJECT_CLICKED, [](ShownPreview& p) { QTest::mouseClick(&p.Page(), Qt::LeftButton); }},
        {TYX_MSG_UDO_PAINT, [](ShownPreview& p) { p.Page().repaint(); }},
        {TYX_MSG_AFTER_OPEN_FILE,
            [](ShownPreview& p) {
                p.InDialog([](QDialog&) {});
                p.Press("Open");
            }},
    };
    for (const auto& [message, cause] : causes) {
        SCOPED_TRACE(message);
        const Judges judges;
        ShownPreview preview(2, 0, nullptr, judges.Path("own.tyx"));
        TyxEnableHelpRouting(preview, 1);
        TyxGotoPage(preview, 1);
        TyxSetObjectID(preview, 1);
        for (int twice : {0, 1}) TyxCreateUDO(preview, 0, 0, 21, 29, twice);
        preview.onMessage = [&, wanted = message](int heard) { return heard == wanted && !TyxCloseDoc(preview); };
        cause(preview);
        EXPECT_TRUE(preview.TakeHeard().ends_with(std::to_string(message) + (message == 3348 ? "(2)" : "") + " 3330"));
        EXPECT_EQ(TyxGetPageCount(HostDocument(judges.Path("own.tyx"))), 2) << "its file is complete at once";
    }
}

TEST(PreviewWindow, ADialogEndsWithItsDocument)
{
    ShownPreview preview;
    preview.InDialog([&](QDialog& dialog) {
        TyxCloseDoc(preview);
        EXPECT_FALSE(dialog.isVisible());
    });
    preview.Press("Save");
    EXPECT_EQ(preview.TakeHeard(), "3349 3330");
}

TEST(PreviewWindow, AnEmbeddedOneEndsWithItsParent)
{
    tyx::EnsureApplication();
    auto parent = std::make_unique<QWidget>();
    parent->show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(parent.get()));
    ShownPreview preview(3, TYX_OPEN_EMBEDDED, parent.get());
    EXPECT_EQ(preview.Frame().window(), parent.get());
    QTest::mouseClick(&preview.Page(), Qt::LeftButton);
    preview.Type(Qt::Key_PageDown);
    EXPECT_EQ(TyxGetVisualPage(preview), 2);
    parent->setFocusPolicy(Qt::StrongFocus);
    QTest::mouseClick(&preview.Page(), Qt::LeftButton);
    EXPECT_TRUE(parent->hasFocus());

    preview.InDialog([&](QDialog&) { parent.reset(); });
    TyxSendKey(preview, TYX_ACTION_HELP);
    EXPECT_EQ(preview.TakeHeard(), "3330");
    EXPECT_EQ(TyxDispatchAllMessages(preview), 1);
}
