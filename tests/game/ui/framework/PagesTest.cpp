// Full-screen windows, "pages": they lie in a stack, and the one on top is seen.
#include "WindowTest.h"

#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "game/core/state/GameFramework.h"
#include "game/data/managers/QuitRecord.h"
#include "tests/game/core/ChangedValue.h"

using namespace engine;

namespace game {

// Opens pages, lets them cover each other and close, and compares the order of what they are told
// with a short text. In it "+A" is the start of entering, "A!" its end, "-A" the start of leaving
// and "A." its end; "=1" is what the page was opened with. Story() plays this to the end and hands
// it over, so the next call begins with an empty text, while `story` is what has happened up to
// now. Later tests interfere halfway, and the last ones check replies, data of a wrong type and
// the note made on quitting.
class FreshPopup final : public WindowBase {};
REGISTER_WINDOW(FreshPopup, FreshPopup, Popup)

// ---- which windows there are

TEST_F(WindowTest, EachNumberBelongsToAWindow) {
    // A number without a window would get the name of an empty entry, so a gap in the numbers
    // shows up here.
    for (int number = 0; number <= int(EWindow::BowlingChallengeResult); number++)
        EXPECT_STRNE(NameOf(EWindow(number)), WindowEntry().name) << number;
}

TEST_F(WindowTest, ANewWindowIsKnownByItsName) {
    // The name is looked up at compile time, so a wrong one would not get as far as running.
    constexpr EWindow kFresh = WindowCalled("FreshPopup");
    EXPECT_TRUE(ui->ShowPopupWindow(kFresh));
    EXPECT_TRUE(ui->GetPopupWindow(kFresh));
    EXPECT_STREQ(NameOf(kFresh), "FreshPopup");
}

TEST_F(WindowTest, AWindowThatCantBeMadeChangesNothing) {
    ui->ShowWindow(kA);
    Story();
    UseFor(EWindow::TestDataPlay, {});
    EXPECT_EQ(ui->ShowWindow(EWindow::TestDataPlay), nullptr) << "it has a number, but no class";
    EXPECT_EQ(ui->ShowWindow(EWindow(1000)), nullptr) << "there is no such number";
    // The new window has to be found before the old one is told to leave; otherwise A would have
    // gone with nothing to follow it.
    EXPECT_EQ(Story(), "");
    EXPECT_EQ(StackWindowController::CurWndId, kA);
}

// ---- the stack

TEST_F(WindowTest, APageTakesTouchesOnceItHasEntered) {
    ui->ShowWindow(kA, WithText("1"));
    EXPECT_EQ(story, "+A=1") << "at once";
    EXPECT_FALSE(Page().IsInteractable());
    EXPECT_EQ(Story(), "+A=1 A!");
    EXPECT_TRUE(Page().IsInteractable());
}

TEST_F(WindowTest, APageComesBackWhenTheNextOneCloses) {
    ui->ShowWindow(kA, WithText("1"));
    Story();
    ui->ShowWindow(kB);
    EXPECT_EQ(Story(), "-A +B A. B!");
    Page().Close();
    EXPECT_EQ(Story(), "-B +A B. A!") << "without what it was opened with";
    ui->ShowWindow(kB);
    Story();
    // Entered: A, B, A, B. Left: A, B, A. Two objects served all of it.
    EXPECT_EQ(opens, 4);
    EXPECT_EQ(closes, 3);
    EXPECT_EQ(loaded.size(), 2u) << "nothing is made twice";
}

TEST_F(WindowTest, APageThatIsShownAgainClosesThoseAboveIt) {
    ui->ShowWindow(kA);
    ui->ShowWindow(kB);
    Story();
    ui->ShowWindow(kA, WithText("2"));
    EXPECT_EQ(Story(), "-B +A=2 B. A!");
    EXPECT_EQ(ui->GetWindow(kB), nullptr);
    // A is already on top, so nobody leaves; it just enters again with the new text.
    ui->ShowWindow(kA, WithText("3"));
    EXPECT_EQ(Story(), "+A=3 A!");
}

TEST_F(WindowTest, AWindowIsEitherPageOrPopup) {
    ui->ShowWindow(kA);
    ui->ShowPopupWindow(kB);
    // Asking for the same window in the other way moves it: it leaves the popups, and later the
    // stack, so that A is on top again. Its object is kept, as the count of two loadings shows.
    ui->ShowWindow(kB);
    EXPECT_EQ(ui->currentPopupWindowCount(), 0);
    EXPECT_EQ(Page().WindowId(), kB);
    ui->ShowPopupWindow(kB);
    EXPECT_EQ(Page().WindowId(), kA);
    EXPECT_EQ(ui->currentPopupWindowCount(), 1);
    EXPECT_EQ(loaded.size(), 2u);
}

TEST_F(WindowTest, ANewSignInTakesAllWindowsAway) {
    ui->ShowWindow(kA);
    ui->ShowPopupWindow(kB);
    Story();
    const auto waiting = ui->ShowLoading();
    ui->ClearAll();
    Frames(1);
    EXPECT_TRUE(Find("windows").Children().empty());
    EXPECT_EQ(Find("popups").Children().size(), 2u) << "only the mask and its former place";
    // The wait is over although `waiting` still holds what ShowLoading gave.
    EXPECT_FALSE(ui->loadingShow());
}

TEST_F(WindowTest, AWindowCanHoldAStackOfItsOwn) {
    Object& host = Object::Create("host", &ui->Owner());
    RectTransform::Of(host).StretchToParent();
    auto& inner = host.Add<StackWindowController>();
    std::string closedInside; // with a full stop behind the last one
    inner.closeWindowNotifier.Connect(&inner, [&](WindowBase& window) {
        // The closed window is already off the stack when this is called, so an empty stack marks
        // the last one.
        closedInside += std::string(NameOf(window.WindowId())) + (inner.GetTop() ? " " : ".");
    });
    ui->ShowWindow(kC);
    inner.ShowWindow(kA);
    inner.ShowWindow(kB);
    WindowBase* top = inner.GetTop();
    ASSERT_TRUE(top);
    // This number is shared by all stacks, so it names the window opened last, here one of the
    // inner stack, while the outer page is still C.
    EXPECT_EQ(StackWindowController::CurWndId, kB);
    EXPECT_EQ(top->Owner().Parent(), &host);
    EXPECT_EQ(top->Owner().rect->Size(), ui->Owner().rect->Size());
    EXPECT_EQ(Page().WindowId(), kC);
    top->Close();
    inner.CloseTop();
    EXPECT_EQ(closedInside, "Rank Login.");
    inner.ClearAll();
    Frames(1);
    EXPECT_TRUE(host.Children().empty());
    EXPECT_TRUE(Page().IsShown());
}

// ---- while a page enters or leaves

TEST_F(WindowTest, APageMayRefuseToOpen) {
    ui->ShowWindow(kA);
    Story();
    reaction = [](WindowBase& window) { window.Close(); };
    ui->ShowWindow(kB);
    // B closes while it is being told that it enters. A has not finished leaving, so there is no
    // "A."; it simply enters again.
    EXPECT_EQ(Story(), "-A +B -B +A B. A!");
    EXPECT_EQ(Page().WindowId(), kA);
    EXPECT_EQ(closes, 1) << "only finished leavings count";
}

TEST_F(WindowTest, APageMaySendThePlayerOn) {
    ui->ShowWindow(kA);
    Story();
    reaction = [this](WindowBase&) { ui->ShowWindow(kC); };
    ui->ShowWindow(kB);
    // B is left before it has fully entered, so there is no "B!", yet both A and B finish their
    // leaving.
    EXPECT_EQ(Story(), "-A +B -B +C A. B. C!");
    EXPECT_EQ(Page().WindowId(), kC);
}

TEST_F(WindowTest, AFaultDoesNotKeepAPageFromOpening) {
    ui->ShowWindow(kA);
    Story();
    // Thrown while B is told that it enters; B must still get to "B!", or it would stay on screen
    // without taking touches.
    reaction = [](WindowBase&) { throw Fault("on purpose"); };
    ui->ShowWindow(kB);
    EXPECT_EQ(Story(), "-A +B A. B!");
}

TEST_F(WindowTest, APageThatLeavesMayBeShownAgain) {
    ui->ShowWindow(kB);
    Story();
    Page().WindowLeave();
    Page().Show();
    // No "B." follows, so the leaving never ended, and `closes`, which counts ends, stays 0.
    EXPECT_EQ(Story(), "-B +B B!") << "the leaving is given up";
    EXPECT_EQ(closes, 0);
}

// ---- what a window is told

TEST_F(WindowTest, RepliesReachOnlyTheOpeningThatAsked) {
    struct Asking final : WindowBase {
        int replies = 0;
        std::function<void(int)> reply;
        // The reply is bound to this opening of the window, not just to the window: after the next
        // opening the older one stays deaf.
        void OnEnterBegin(const std::any&) override { reply = WhileShown(&Asking::OnReply); }
        void OnReply(int) { replies++; }
    };
    auto& window = ShowPageAs<Asking>(kA);
    Frames(3);
    // A copy, because opening the window again replaces `reply`.
    const auto first = window.reply;
    first(1);
    EXPECT_EQ(window.replies, 1);
    window.Close();
    first(1);
    ui->ShowWindow(kA);
    // The window is open once more, but this reply belongs to the former opening and is dropped.
    first(1);
    EXPECT_EQ(window.replies, 1);
    window.reply(1);
    EXPECT_EQ(window.replies, 2);
}

TEST_F(WindowTest, DataOfTheWrongTypeIsReported) {
    int errors = 0;
    SetLogSink([&](LogLevel level, const std::string&) {
        if (level == LogLevel::Error) errors++;
    });
    const std::any five = 5, half = 0.5;
    EXPECT_THAT(OpenedWith<int>(five), testing::Pointee(5));
    // No data at all is a normal way to open a window, so it gives null without an error; data of
    // another type gives null and one error.
    EXPECT_EQ(OpenedWith<int>({}), nullptr);
    EXPECT_EQ(errors, 0);
    EXPECT_EQ(OpenedWith<int>(half), nullptr);
    EXPECT_EQ(errors, 1);
    // The sink refers to the local `errors`, so it has to go before the test ends.
    SetLogSink({});
}

TEST_F(WindowTest, QuittingNotesTheFirstPageOrTheLastPopup) {
    const ChangedValue player(QuitRecord::player, "7");
    const ChangedValue isSignedIn(GameFramework::IsLoginSuccess, false);
    const auto noteAfterQuit = [this] {
        ui->QuitGameUILog();
        return Settings::GetString("QUITUI");
    };
    // Not a list that could be added to, so the first real note has to replace it.
    Settings::SetString("QUITUI", "damaged");
    ui->ShowWindow(kA);
    EXPECT_EQ(noteAfterQuit(), "damaged") << "not signed in";
    GameFramework::IsLoginSuccess = true;
    const std::string first = noteAfterQuit();
    // The literal is raw, so the backslashes are part of the expected text: the note is stored
    // with its letters escaped.
    EXPECT_EQ(first, R"([{"userId":"7","ui":"Login \u767b\u5f55\u754c\u9762","num":1}])");
    ui->ShowWindow(kB);
    EXPECT_EQ(noteAfterQuit(), first) << "the first one stays";
    ui->ShowPopupWindow(EWindow::CommonPopup);
    EXPECT_THAT(noteAfterQuit(), testing::HasSubstr(R"("num":100)"));
}

}
