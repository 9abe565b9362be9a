#include "WindowTest.h"

#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Graphic.h"
#include "engine/canvas/RectTransform.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Screen.h"
#include "game/core/signal/SignalMgr.h"
#include "game/net/IRequest.h"
#include "game/ui/framework/BubblePopupWindow.h"

using namespace engine;

namespace game {

namespace {
class FreshPopup final : public WindowBase {};
}
REGISTER_WINDOW(FreshPopup, FreshPopup, Popup)

TEST_F(WindowTest, AllHaveTheirNumbersNewOnesByTheirNames) {
    for (int number = 0; number <= int(EWindow::BowlingChallengeResult); number++)
        EXPECT_STRNE(NameOf(EWindow(number)), WindowEntry().name) << number;
    constexpr EWindow kFresh = WindowCalled("FreshPopup");
    EXPECT_TRUE(ui->ShowPopupWindow(kFresh));
    EXPECT_TRUE(ui->GetPopupWindow(kFresh));
    EXPECT_STREQ(NameOf(kFresh), "FreshPopup");
}

TEST_F(WindowTest, StackGoesForthAndBack) {
    ui->ShowWindow(kA, Text("1"));
    EXPECT_EQ(story, "+A=1") << "at once";
    EXPECT_FALSE(ui->GetTop()->IsInteractable());
    EXPECT_EQ(Story(), "+A=1 A!");
    EXPECT_TRUE(ui->GetTop()->IsInteractable());

    ui->ShowWindow(kB);
    EXPECT_EQ(Story(), "-A +B A. B!");
    ui->GetTop()->Close();
    EXPECT_EQ(Story(), "-B +A B. A!") << "comes back without data";
    ui->ShowWindow(kB);
    Story();
    EXPECT_EQ(opens, 4);
    EXPECT_EQ(closes, 3);
    EXPECT_EQ(loaded.size(), 2u) << "nothing is made twice";

    ui->ShowWindow(kA, Text("2"));
    EXPECT_EQ(Story(), "-B +A=2 B. A!");
    EXPECT_EQ(ui->GetWindow(kB), nullptr);
    ui->ShowWindow(kA, Text("3"));
    EXPECT_EQ(Story(), "+A=3 A!");

    const Windows::Kind written = Windows::Register(EWindow::TestDataPlay, {});
    EXPECT_EQ(ui->ShowWindow(EWindow::TestDataPlay), nullptr) << "it has a number only";
    Windows::Register(EWindow::TestDataPlay, written);
    EXPECT_EQ(ui->ShowWindow(EWindow(1000)), nullptr);
    EXPECT_EQ(Story(), "") << "a window that can't be made changes nothing";
    EXPECT_EQ(StackWindowController::CurWndId, kA);
}

TEST_F(WindowTest, WindowsMayCloseAndOpenAnyTime) {
    ui->ShowWindow(kA);
    Story();
    reaction = [&](WindowBase& window) { window.Close(); };
    ui->ShowWindow(kB);
    EXPECT_EQ(Story(), "-A +B -B +A B. A!") << "refuses to open";
    EXPECT_EQ(ui->GetTop()->WindowId(), kA);

    reaction = [&](WindowBase&) { ui->ShowWindow(kC); };
    ui->ShowWindow(kB);
    EXPECT_EQ(Story(), "-A +B -B +C A. B. C!") << "sends on to another one";
    EXPECT_EQ(ui->GetTop()->WindowId(), kC);

    reaction = [](WindowBase&) { throw Fault("on purpose"); };
    ui->ShowWindow(kB);
    EXPECT_EQ(Story(), "-C +B C. B!") << "a fault doesn't keep it from opening";

    ui->GetTop()->WindowLeave();
    ui->GetTop()->Show();
    EXPECT_EQ(Story(), "-B +B B!") << "the leaving is given up";
    EXPECT_EQ(closes, 4) << "only finished leavings count";
}

TEST_F(WindowTest, TakesNoTouchesWhileItEnters) {
    int clicks = 0;
    ui->ShowPopupWindow(kA);
    Find("go")->Need<Button>().clicked.Connect(ui, [&] { clicks++; });
    ui->ShowPopupWindow(kA);
    Click("go");
    EXPECT_EQ(clicks, 0);
    Click("go");
    EXPECT_EQ(clicks, 1);
    const Vec2 place = Canvas::Main().ToScreen(Find("go")->Position());
    Input::Press(0, place);
    Frames(1);
    ui->GetPopupWindow(kA)->Close();
    Input::Release(0, place);
    Frames(1);
    EXPECT_EQ(clicks, 1) << "the finger was down before";
}

TEST_F(WindowTest, TakesNoKeyWhereItTakesNoTouches) {
    const auto back = [] { Input::PressKey({Key::Back}); };
    WindowBase* window = ui->ShowPopupWindow(kA);
    back();
    EXPECT_EQ(Story(), "+A A!") << "it enters";
    auto still = window->StandStill();
    window->StandStill().reset(); // another one
    back();
    EXPECT_EQ(Story(), "");
    still.reset();
    back();
    EXPECT_EQ(Story(), "-A A.");
}

TEST_F(WindowTest, PopupsShareOneMask) {
    ui->ShowWindow(kA);
    std::string mask;
    auto signal =
        SignalMgr::Subscribe<EGameEvent::DisplayPopupMask>([&](bool on) { mask += on ? "on " : "off "; });
    WindowBase* b = ui->ShowPopupWindow(kB);
    WindowBase* c = ui->ShowPopupWindow(kC);
    EXPECT_GT(c->Owner().SiblingIndex(), b->Owner().SiblingIndex());
    ui->ShowPopupWindow(kB);
    EXPECT_LT(c->Owner().SiblingIndex(), b->Owner().SiblingIndex());
    Story();

    auto back = [&] {
        Input::PressKey({Key::Back});
        return Story();
    };
    EXPECT_EQ(back(), "-C C.") << "keeps its rank when it is asked for again";
    EXPECT_EQ(mask, "on ");
    EXPECT_EQ(back(), "-B B.");
    EXPECT_EQ(mask, "on off ");
    EXPECT_EQ(ui->GetTop()->WindowId(), kA);

    ui->ShowPopupWindow(kB);
    ui->ShowPopupWindow(kC);
    ui->CloseAllPopupWindow();
    Story();
    EXPECT_EQ(mask, "on off on off ");
    EXPECT_EQ(loaded.size(), 3u);
}

TEST_F(WindowTest, NeitherPageNorPopupGetsDarkOrBrightAtOnce) {
    WindowBase *a = ui->ShowPopupWindow(kA), *b = nullptr;
    const auto dark = [&](const WindowBase* window) { // by all that lies above it
        const auto& all = ui->Owner().Find("popups")->Children();
        float light = 1;
        for (int i = window ? window->Owner().SiblingIndex() + 1 : 0; i < int(all.size()); i++)
            if (const Graphic* shade = all[i]->rect->graphic; shade && all[i]->IsActive())
                light *= 1 - shade->color.a;
        return 1 - light;
    };
    Frames(20);
    const struct {
        const char* what;
        std::function<void()> happens;
        float page, popup; // in the end
    } kSteps[] = {
        {"another one above", [&] { b = ui->ShowPopupWindow(kB); }, 0.8f, 0.8f},
        {"a message after a message", [&] { b->Close(), Frames(1), ui->ShowPopupWindow(kB); }, 0.8f, 0.8f},
        {"it closes", [&] { b->Close(); }, 0.8f, 0},
        {"one after the other", [&] { ui->CloseAllPopupWindow(), Frames(1), ui->ShowPopupWindow(kA); }, 0.8f,
         0},
        {"none", [&] { a->Close(); }, 0, 0},
    };
    for (const auto& step : kSteps) {
        float page = dark(nullptr), popup = dark(a);
        step.happens();
        for (int frame = 0; frame < 20; frame++) {
            EXPECT_NEAR(dark(nullptr), page, 0.3f) << step.what << ", frame " << frame;
            EXPECT_NEAR(dark(a), popup, 0.3f) << step.what << ", frame " << frame;
            page = dark(nullptr);
            popup = dark(a);
            Frames(1);
        }
        EXPECT_NEAR(page, step.page, 0.01f) << step.what;
        EXPECT_NEAR(popup, step.popup, 0.01f) << step.what;
    }
}

TEST_F(WindowTest, OnlyThePopupOnTopTakesTouches) {
    int clicks = 0;
    ui->ShowPopupWindow(kA);
    Find("go")->Need<Button>().clicked.Connect(ui, [&] { clicks++; });
    WindowBase* above = ui->ShowPopupWindow(kB);
    above->Owner().Find("go")->SetActive(false);
    Frames(3);
    Click("go");
    EXPECT_EQ(clicks, 0);
    above->Close();
    Frames(3);
    Click("go");
    EXPECT_EQ(clicks, 1);
}

TEST_F(WindowTest, PopupsMayLeadToOthersWhenTheyClose) {
    struct Insisting final : WindowBase {
        void OnLeaveBegin() override { UIManager::Instance().ShowPopupWindow(kB); }
    };
    Windows::Register(kA, Windows::MakeKind<Insisting>());
    ui->ShowPopupWindow(kA);
    ui->ShowPopupWindow(kB);
    Frames(3);
    ui->CloseAllPopupWindow();
    Frames(3);
    EXPECT_EQ(ui->currentPopupWindowCount(), 1);
    EXPECT_TRUE(ui->GetPopupWindow(kB)->IsInteractable());
    ui->ShowPopupWindow(kA);
    ui->ClearAll();
    EXPECT_EQ(ui->currentPopupWindowCount(), 0) << "nothing outlives a reload";
    EXPECT_FALSE(Find("mask")->IsActiveSelf());
}

TEST_F(WindowTest, AWindowHasOnePlace) {
    ui->ShowWindow(kA);
    ui->ShowPopupWindow(kB);
    ui->ShowWindow(kB);
    EXPECT_EQ(ui->currentPopupWindowCount(), 0);
    EXPECT_EQ(ui->GetTop()->WindowId(), kB);
    ui->ShowPopupWindow(kB);
    EXPECT_EQ(ui->GetTop()->WindowId(), kA);
    EXPECT_EQ(ui->currentPopupWindowCount(), 1);
    EXPECT_EQ(loaded.size(), 2u);
    Story();
    const auto waiting = ui->ShowLoading();
    ui->ClearAll();
    Frames(1);
    EXPECT_TRUE(ui->Owner().Find("windows")->Children().empty());
    EXPECT_EQ(ui->Owner().Find("popups")->Children().size(), 2u) << "only the mask and its former place";
    EXPECT_FALSE(ui->loadingShow());
}

TEST_F(WindowTest, AWindowCanHoldOthers) {
    Object& host = Object::Create("host", &ui->Owner());
    RectTransform::Of(host).StretchToParent();
    auto& inner = host.Add<StackWindowController>();
    std::string closed;
    inner.closeWindowNotifier.Connect(&inner, [&](WindowBase& window) {
        closed += std::string(NameOf(window.WindowId())) + (inner.GetTop() ? " " : ".");
    });
    ui->ShowWindow(kC);
    inner.ShowWindow(kA);
    inner.ShowWindow(kB);
    EXPECT_EQ(StackWindowController::CurWndId, kB);
    EXPECT_EQ(inner.GetTop()->Owner().Parent(), &host);
    EXPECT_EQ(inner.GetTop()->Owner().rect->Size(), ui->Owner().rect->Size());
    EXPECT_EQ(ui->GetTop()->WindowId(), kC);
    inner.GetTop()->Close();
    inner.CloseTop();
    EXPECT_EQ(closed, "Rank Login.");
    inner.ClearAll();
    Frames(1);
    EXPECT_TRUE(host.Children().empty());
    EXPECT_TRUE(ui->GetTop()->IsShown());
}

TEST_F(WindowTest, RepliesReachOnlyTheOpeningThatAsked) {
    struct Asking final : WindowBase {
        int replies = 0;
        std::function<void(int)> reply;
        void OnEnterBegin(const std::any&) override { reply = WhileShown(&Asking::OnReply); }
        void OnReply(int) { replies++; }
    };
    Windows::Register(kA, Windows::MakeKind<Asking>());
    auto& window = static_cast<Asking&>(*ui->ShowWindow(kA));
    Frames(3);
    auto first = window.reply;
    first(1);
    EXPECT_EQ(window.replies, 1);
    window.Close();
    first(1);
    ui->ShowWindow(kA);
    first(1);
    EXPECT_EQ(window.replies, 1);
    window.reply(1);
    EXPECT_EQ(window.replies, 2);
}

TEST_F(WindowTest, WaitingIsSaidAfterTwoSeconds) {
    struct Request final : IRequest {
        bool open = true;
        void Abort() override { open = false; }
        bool Requesting() const override { return open; }
        std::string Name() const override { return "Test"; }
    } first, second;
    Object& spinner = *Find("spinner");
    ui->WaitNetmessageLoading(nullptr);
    ui->TellOfWaiting(&first);
    Frames(1);
    EXPECT_FALSE(ui->loadingShow()) << "what is open goes on";
    EXPECT_FALSE(CanvasInput::ObjectAt({1, 1}));
    Frames(20, 0.15f);
    EXPECT_TRUE(spinner.IsActiveSelf());
    ui->ShowCommonPopupOK("", "Leave?", "ok");
    Frames(1);
    EXPECT_FALSE(spinner.IsActiveSelf()) << "nothing is drawn over a question";
    ui->CloseAllPopupWindow();
    ui->HideLoading();
    ui->WaitNetmessageLoading(&first);
    EXPECT_TRUE(ui->loadingShow());
    Frames(10, 0.15f);
    ui->WaitNetmessageLoading(&second);
    first.open = false;
    Frames(2, 0.2f);
    EXPECT_FALSE(spinner.IsActiveSelf());
    Frames(1, 0.2f);
    EXPECT_TRUE(spinner.IsActiveSelf()) << "counted from the first of them";
    second.open = false;
    Frames(1);
    EXPECT_FALSE(ui->loadingShow());
    EXPECT_FALSE(spinner.IsActiveSelf());
    const auto waiting = ui->ShowLoading();
    Frames(2, 0.2f);
    EXPECT_TRUE(CanvasInput::ObjectAt({1, 1})) << "touches are held at once";
    EXPECT_FALSE(spinner.IsActiveSelf()) << "it would flash";
    Frames(1, 0.2f);
    EXPECT_TRUE(spinner.IsActiveSelf());
}

TEST_F(WindowTest, NoticesWaitForEachOther) {
    Object& tip = *Find("tip");
    auto shown = [&] {
        return tip.IsActiveSelf() ? tip.FindDeep("label")->Need<engine::Text>().Shown() : "";
    };
    ui->ShowTip("one");
    ui->ShowTip("two");
    Frames(25, 0.1f);
    EXPECT_EQ(shown(), "one");
    Frames(3, 0.1f);
    EXPECT_EQ(shown(), "two");
    ui->ShowTip("three");
    ui->ShowTip("now", true);
    EXPECT_EQ(shown(), "now");
    Frames(28, 0.1f);
    EXPECT_EQ(shown(), "three");
    Frames(28, 0.1f);
    EXPECT_EQ(shown(), "");
    ui->ShowTip("A long one stays for as long as it takes most people to read it.");
    Frames(35, 0.1f);
    EXPECT_NE(shown(), "");
    Frames(10, 0.1f);
    EXPECT_EQ(shown(), "");
}

TEST_F(WindowTest, ABubbleStaysOnTheScreen) {
    Object& object = Object::Create("bubble", &Object::Create("home", &ui->Owner()));
    RectTransform::Of(object).SetSize({500, 100});
    const Vec3 place{400, -2000, 0};
    object.SetLocalPosition(place);
    ui->ShowBubblePopupWindow(object.Add<BubblePopupWindow>());
    Frames(15);
    for (const Vec3& corner : object.rect->WorldCorners()) EXPECT_TRUE(ui->Owner().rect->Contains(corner));
    ui->CloseBubblePopup();
    Frames(15);
    EXPECT_EQ(object.LocalPosition(), place) << "belongs there";
}

TEST_F(WindowTest, ABubbleStaysBesideItsControl) {
    Object& home = Object::Create("home", &ui->Owner());
    RectTransform::Of(home).SetSize({1000, 100});
    Object& object = Object::Create("bubble", &home);
    RectTransform::Of(object).SetAnchor(Anchor::BottomRight);
    object.rect->SetSize({200, 100});
    ui->ShowBubblePopupWindow(object.Add<BubblePopupWindow>());
    Frames(15);
    Screen::SetSize(1920, 1080);
    Frames(1);
    EXPECT_NEAR(home.ToLocal(object.Position()).x, 500, 1);
    Input::Press(0, {5, 5});
    Frames(1);
    const Vec3 place = object.Position();
    Input::Release(0, {5, 5});
    home.SetLocalPosition({0, 300, 0});
    Frames(1);
    EXPECT_EQ(object.Position(), place) << "but for its last moments";
}

TEST_F(WindowTest, AnyTouchClosesTheBubble) {
    Object& home = Object::Create("home", &ui->Owner());
    Object& object = Object::Create("bubble", &home);
    RectTransform::Of(object).SetAnchoredPosition({3, 4});
    auto& bubble = object.Add<BubblePopupWindow>();
    auto tap = [&] {
        Input::Press(0, {5, 5});
        Frames(1);
        Input::Release(0, {5, 5});
        Frames(1);
    };
    ui->ShowBubblePopupWindow(bubble);
    Frames(5, 0.1f);
    EXPECT_EQ(object.Parent()->name, "bubbles");
    ui->KeepBubble();
    tap();
    EXPECT_TRUE(bubble.showing);
    tap();
    EXPECT_FALSE(bubble.showing);
    ui->ShowBubblePopupWindow(bubble); // on its way back
    Frames(5, 0.1f);
    ui->ShowBubblePopupWindow(bubble);
    ui->CloseBubblePopup();
    Frames(5, 0.1f);
    EXPECT_EQ(object.Parent(), &home);
    EXPECT_EQ(object.LocalPosition(), Vec3(3, 4, 0));
    EXPECT_FALSE(object.IsActiveSelf());
    ui->ShowBubblePopupWindow(bubble);
    home.SetActive(false);
    Frames(5, 0.1f);
    EXPECT_EQ(object.Parent(), &home) << "goes with its window";
    home.SetActive(true);
    ui->ShowBubblePopupWindow(bubble);
    ui->ShowPopupWindow(kB);
    Frames(5, 0.1f);
    EXPECT_EQ(object.Parent(), &home) << "lies above no popup that it didn't belong to";
}

}
