#include "HostDocument.h"
#include "Judges.h"
#include "pagelib/core/EmbeddedFlags.h"
#include "pagelib/core/PaperFormats.h"
#include "pagelib/devices/Application.h"
#include "pagelib/devices/WaitCursor.h"
#include "pagelib/TyxEvent.h"
#include <gtest/gtest.h>
#include <QApplication>
#include <QWidget>
#include <random>

using namespace tyx;

TEST(PageDocument, AHandleIsNeverGivenAgain)
{
    const TyxHandle first = TyxOpenDoc(nullptr, nullptr, 0), points = TyxPolyLine(first, 2);
    EXPECT_EQ(TyxCloseDoc(first), 1);
    const HostDocument second;
    EXPECT_EQ(TyxCloseDoc(first), 1);
    EXPECT_EQ(TyxCloseDoc(nullptr), 1);
    EXPECT_EQ(TyxGetPageCount(second), 1);
    EXPECT_EQ(TyxGetPageCount(first), 0);
    EXPECT_EQ(TyxAddPolyPoint(second, points, 1, 1), nullptr);
    EXPECT_EQ(TyxGetPageCount(TyxCreateMemoryStream(second, 0)), 0);
    EXPECT_EQ(TyxGetStreamSize(second), 0);
}

TEST(PageDocument, CoordinatesMayBeEdgesAndSizes)
{
    const std::pair<std::array<double, 4>, Rect> cases[] = {
        {{1, 2, -5, -3}, {100000, 200000, 600000, 500000}},
        {{-2, -1, 9, 4}, {700000, 300000, 900000, 400000}},
        {{TYX_OUT_LEFT, TYX_OUT_TOP, TYX_OUT_RIGHT, TYX_OUT_BOTTOM}, {200000, 200000, 1900000, 2770000}},
        {{TYX_LAST_RIGHT, TYX_LAST_BOTTOM, -1, -1}, {500000, 600000, 600000, 700000}},
        {{TYX_LAST_LEFT, TYX_LAST_TOP, TYX_FREE, TYX_FREE}, {300000, 400000, -1, -1}},
        {{NAN, 0.000019, 1e300, INFINITY}, {0, 1, INT32_MAX, INT32_MAX}},
    };
    for (const auto& [given, expected] : cases) {
        const HostDocument doc;
        TyxBox(doc, 3, 4, 5, 6);
        TyxBox(doc, given[0], given[1], given[2], given[3]);
        EXPECT_EQ(doc.Last().rect, expected);
    }
}

TEST(PageDocument, PositionsAreReadSetAndStacked)
{
    const HostDocument doc;
    TyxBox(doc, 1, 2, 4, 7);
    EXPECT_EQ(TyxGet(doc, TYX_LAST_WIDTH), 3);
    EXPECT_EQ(TyxGet(doc, TYX_LAST_HEIGHT), 5);
    EXPECT_EQ(TyxGet(doc, 5), 0);
    EXPECT_EQ(TyxGet(doc, -2), 0);
    TyxStorePos(doc);
    TyxSet(doc, TYX_LAST_BOTTOM, 9);
    TyxStorePos(doc);
    TyxAddBookmark(doc, nullptr, "leaves it");
    EXPECT_EQ(TyxGet(doc, TYX_LAST_BOTTOM), 9);
    TyxPageBreak(doc);
    for (const double bottom : {2, 9, 7, 7}) {
        EXPECT_EQ(TyxGet(doc, TYX_LAST_BOTTOM), bottom);
        TyxRestorePos(doc);
    }
}

TEST(PageDocument, ANewSizeKeepsTheMarginsAndTheEarlierPages)
{
    const HostDocument doc;
    const TyxLayout& layout = doc.Data().layout;
    TyxSetOutRect(doc, 1, 1, 20, 28.5);
    TyxPageBreak(doc);
    TyxSetPageOrientation(doc, TYX_LANDSCAPE);
    TyxSetPageOrientation(doc, TYX_LANDSCAPE);
    EXPECT_EQ(layout.GetPage().outRect, (Rect{100000, 100000, 2870000, 1980000}));
    for (const int format : {int(TYX_PAPER_A5), 5, 0, -119, INT32_MIN}) TyxSetPageFormat(doc, format);
    TyxPageBreak(doc);
    EXPECT_EQ(layout.GetPage().size, (Size{2100000, 1480000}));
    EXPECT_EQ(layout.GetPage().outRect, (Rect{100000, 100000, 2000000, 1360000}));
    TyxGotoPage(doc, -4);
    EXPECT_EQ(TyxGetPageHeight(doc), 29.7);
    EXPECT_EQ(TyxGetPageOrientation(doc), TYX_PORTRAIT);
}

TEST(PageDocument, APaperIsFoundByItsSizeOrItsPrintersCode)
{
    EXPECT_EQ(PaperFormatFromSize({2100000 - 8999, 2970000 + 8999}), TYX_PAPER_A4);
    EXPECT_EQ(PaperFormatFromSize({2100000 - 9000, 2970000}), 0);
    EXPECT_EQ(PaperFormatFromDeviceCode(8), TYX_PAPER_A3);
    EXPECT_EQ(PaperFormatFromDeviceCode(118), -118);
}

TEST(PageDocument, ALandscapeDocumentOnAFileGoesOnSo)
{
    const Judges judges;
    TyxSetPageOrientation(HostDocument(judges.Path("a.tyx")), TYX_LANDSCAPE);
    const HostDocument doc(judges.Path("a.tyx"));
    TyxPageBreak(doc);
    TyxSetPageOrientation(doc, TYX_LANDSCAPE);
    EXPECT_EQ(TyxGetPageWidth(doc), 29.7);
}

TEST(PageDocument, PagesInMemoryAndOnAFileFollowAPlainList)
{
    const Judges judges;
    for (const std::string& fileName : {std::string(), judges.Path("pages.tyx")}) {
        std::vector<int> marks{0};
        {
            const HostDocument doc(fileName);
            std::mt19937 random(22);
            for (int step = 1, at = 0; step < 600; ++step) {
                switch (random() % 7) {
                case 0: TyxPageBreak(doc), marks.push_back(0), at = int(marks.size()) - 1; break;
                case 1: TyxInsertPage(doc), marks.insert(marks.begin() + at, 0); break;
                case 2: TyxRemovePage(doc), marks.erase(marks.begin() + at); break;
                case 3: TyxClearPage(doc), marks[at] = 0; break;
                case 4: at = int(random() % marks.size()), TyxGotoPage(doc, at + 1); break;
                default: // outgrows its blocks now and then
                    if (!marks[at]) doc.Mark(marks[at] = step % 90 + 1);
                    for (int count = random() % 40; count > 0; --count) TyxBox(doc, 1, 1, random() % 99999 / 1e4, 9);
                }
                if (marks.empty()) marks = {0};
                at = std::min(at, int(marks.size()) - 1);
                ASSERT_EQ(TyxGetCurrentPage(doc), at + 1) << step;
                ASSERT_EQ(TyxGetLastError(doc), 0) << step;
            }
            EXPECT_EQ(doc.Marks(), marks);
        }
        if (fileName.empty()) continue;
        EXPECT_EQ(HostDocument(fileName).Marks(), marks);
    }
}

TEST(PageDocument, APageThatGoesToItsFileKeepsItsPositionButNotItsHandles)
{
    const Judges judges;
    const HostDocument doc(judges.Path("a.tyx"));
    const TyxHandle points = TyxPolyLine(doc, 3);
    EXPECT_EQ(TyxAddPolyPoint(doc, points, 1, 1), points);
    TyxSet(doc, TYX_LAST_BOTTOM, 12);
    TyxPageBreak(doc);
    EXPECT_EQ(TyxAddPolyPoint(doc, points, 2, 2), nullptr);
    TyxGotoPage(doc, 1);
    EXPECT_EQ(TyxGet(doc, TYX_LAST_BOTTOM), 12);
}

TEST(PageDocument, AHostThatCrashesLeavesTheStoredPages)
{
    const Judges judges;
    const auto afterACrash = [&] {
        judges.Put("left.tyx", judges.Get("a.tyx"));
        return HostDocument(judges.Path("left.tyx")).Marks();
    };
    {
        const HostDocument fresh(judges.Path("a.tyx"));
        EXPECT_EQ(afterACrash(), std::vector{0});
        fresh.MarkPages({1, 2});
    }
    const HostDocument doc(judges.Path("a.tyx"));
    TyxLine(doc, 5, 5, 6, 6);
    TyxPageBreak(doc);
    doc.Mark(3);
    EXPECT_EQ(afterACrash(), (std::vector{1, 2}));
    TyxGotoPage(doc, 1);
    EXPECT_EQ(afterACrash(), (std::vector{1, 2, 3}));
    TyxRemovePage(doc);
    EXPECT_EQ(afterACrash(), (std::vector{2, 3}));
}

TEST(PageDocument, TheShownPageStaysWhileOthersChange)
{
    const Judges judges;
    const HostDocument doc(judges.Path("a.tyx"));
    TyxLayout& layout = doc.Data().layout;
    const auto shownMark = [&] { return layout.GetVisualPage().objects.at(0)->rect.left / unitsPerCentimetre; };
    doc.MarkPages({1, 2, 3});
    EXPECT_EQ(shownMark(), 1);
    layout.GotoVisualPage(2);
    TyxGotoPage(doc, 1);
    TyxInsertPage(doc);
    EXPECT_EQ(shownMark(), 2);
    TyxRemovePage(doc);
    EXPECT_EQ(layout.GetVisualPageNumber(), 2);
    TyxGotoPage(doc, 2);
    TyxRemovePage(doc);
    EXPECT_EQ(shownMark(), 3);
}

TEST(PageNotifications, TheCallbackMayCloseTheDocument)
{
    static std::vector<int> messages;
    const Judges judges;
    const HostDocument doc(judges.Path("a.tyx"));
    TyxSetMsgCallback(doc, [](int32_t message, int32_t, TyxHandle document) {
        messages.push_back(message);
        return TyxCloseDoc(document);
    });
    TyxPrint(doc, 2, 26, std::string(100, '\n').c_str());
    EXPECT_EQ(std::exchange(messages, {}), (std::vector<int>{TYX_MSG_AUTO_PAGE_BREAK, TYX_MSG_DESTROY_WINDOW}));
    EXPECT_EQ(TyxGetPageCount(doc), 0);
    EXPECT_EQ(TyxGetPageCount(HostDocument(judges.Path("a.tyx"))), 3);
}

TEST(PageNotifications, ReachTheParentWidgetAsEvents)
{
    struct Parent : QWidget {
        bool event(QEvent* event) override
        {
            if (event->type() < QEvent::User) return QWidget::event(event);
            auto& told = *static_cast<TyxEvent*>(event);
            heard.push_back({told.type(), told.wParam, told.document});
            told.answer = 7;
            return true;
        }
        std::vector<std::tuple<int, int, TyxHandle>> heard;
    };
    ASSERT_TRUE(EnsureApplication());
    auto parent = std::make_unique<Parent>();

    const TyxHandle fixed = TyxOpenDoc(parent.get(), nullptr, TYX_OPEN_FIXED_MESSAGES);
    TyxCloseDoc(fixed);
    EXPECT_EQ(parent->heard.at(0), std::tuple(3330, 0, fixed));

    const TyxHandle doc = TyxOpenDoc(parent.get(), nullptr, 0);
    const HostLink& host = HandleTarget::Find(doc).document->host;
    EXPECT_TRUE(host.Post(TyxHostMessage::Help));
    EXPECT_EQ(host.Send(TyxHostMessage::AfterSaveFile, 205), 7);
    QApplication::sendPostedEvents();
    EXPECT_EQ(std::get<1>(parent->heard.at(1)), 205);
    EXPECT_EQ(TyxMapMessage(doc, std::get<0>(parent->heard.at(1))), 3350);
    EXPECT_EQ(TyxMapMessage(doc, std::get<0>(parent->heard.at(2))), 3335);
    EXPECT_EQ(TyxMapMessage(doc, 3335), 0);

    parent.reset();
    EXPECT_EQ(TyxCloseDoc(doc), 1);
}

TEST(PageWaitCursor, ShowsWhereTheHostHasAWindow)
{
    ASSERT_TRUE(EnsureApplication());
    const auto isShown = [](const WaitCursor&) { return QApplication::overrideCursor() != nullptr; };
    EXPECT_FALSE(isShown({}));
    QWidget window;
    window.winId();
    EXPECT_TRUE(isShown({}));
    EXPECT_EQ(QApplication::overrideCursor(), nullptr);
}

TEST(PageEmbeddedFlags, ChangeTheStateAndLeaveTheText)
{
    using State = const DrawingState&;
    const std::tuple<std::string_view, std::string_view, bool (*)(State)> cases[] = {
        {"B]x", "B]x", [](State s) { return !s.bold; }},
        {"[[B]x", "[B]x", [](State s) { return !s.bold; }},
        {"[ bold,i ; unknown U] x", " x", [](State s) { return s.bold && s.italic && s.underline; }},
        {"[S 14 'Times New Roman' Ce]x",
            "x",
            [](State s) {
                return s.fontSize == 14 && s.fontName == "Times New Roman" && s.alignment == Alignment::Center;
            }},
        {"['Symbol']", "", [](State s) { return s.charset == 2; }},
        {"[PS 0.125 PRGB 255 0 1 PSDADO]",
            "",
            [](State s) { return s.pen.size == 12500 && s.pen.color == 0x0100FF && s.pen.style == 3; }},
        {"[C ltred BC Nothing TO HSC]",
            "",
            [](State s) {
                return s.textColor == 0xFF && s.fill.color == 0 && s.fill.mode == BkgMode::Solid &&
                       s.fill.hatchStyle == 4;
            }},
        {"[GRDE GRDMCP 30]",
            "",
            [](State s) { return s.fill.mode == BkgMode::GradientEllipse && s.gradient.middle == 30; }},
        {"[SH PAO VAO VA ROT 900 AF]",
            "",
            [](State s) { return s.flags == 10 && s.rotation == 900 && s.autoBreak == AutoBreak::Full; }},
        {"[B S 99999999999999999999 '\xE9", "", [](State s) { return s.bold; }},
    };
    for (auto [text, rest, holds] : cases) {
        SCOPED_TRACE(text);
        DocData document;
        EmbeddedFlags{document, text};
        EXPECT_EQ(text, rest);
        EXPECT_TRUE(holds(document.state));
    }
}

TEST(PageEmbeddedFlags, NoHoldLastsForOneText)
{
    for (std::string_view text : {"[N B]", "[ nohold, B]"}) {
        DocData document;
        {
            const EmbeddedFlags flags(document, text);
            EXPECT_TRUE(document.state.bold);
        }
        EXPECT_FALSE(document.state.bold);
    }
}
