// Popups lie above the page. Only the one on top takes touches, and a mask darkens all below it.
#include "WindowTest.h"

#include "engine/canvas/Graphic.h"

using namespace engine;

namespace game {

// Opens popups over each other and checks who hears touches and the back key, in what order they
// close, and how the mask behind them darkens. Show throws when a popup doesn't open, so the tests
// can use its result at once. Clicks on the button "go" add to one counter, whichever popup it
// belongs to. As popups enter and leave over several frames, many checks depend on whether frames
// have been played in between.
class PopupsTest : public WindowTest {
protected:
    WindowBase& Show(EWindow id) const {
        if (WindowBase* popup = ui->ShowPopupWindow(id)) return *popup;
        throw Fault("it doesn't open");
    }
    static Object& GoOf(const WindowBase& window) { return NeedChild(window.Owner(), "go"); } // its button
    void CountClicksOn(const WindowBase& window) {
        GoOf(window).Need<Button>().clicked.Connect(ui, [this] { clicks++; });
    }
    int clicks = 0;
};

// ---- touches and keys

TEST_F(PopupsTest, TakeNoTouchesWhileTheyEnter) {
    CountClicksOn(Show(kA));
    // Asked for a second time while it enters; this must not make it take touches sooner.
    Show(kA);
    Click("go");
    EXPECT_EQ(clicks, 0);
    Click("go");
    EXPECT_EQ(clicks, 1);
}

TEST_F(PopupsTest, HearNoFingerThatGoesUpWhileTheyLeave) {
    WindowBase& popup = Show(kA);
    CountClicksOn(popup);
    Frames(3);
    Click("go");
    EXPECT_EQ(clicks, 1);
    const Vec2 place = Canvas::Main().ToScreen(Find("go").Position());
    Input::Press(0, place);
    Frames(1);
    // The press began on an open popup, but the popup is leaving when the finger goes up, so the
    // count stays at 1.
    popup.Close();
    Input::Release(0, place);
    Frames(1);
    EXPECT_EQ(clicks, 1);
}

TEST_F(PopupsTest, TakeNoKeyWhereTheyTakeNoTouches) {
    WindowBase& popup = Show(kA);
    // The key comes while it enters and is dropped, not kept for later: the story has no "-A".
    PressBack(0);
    EXPECT_EQ(Story(), "+A A!") << "it enters";
    auto still = popup.StandStill();
    // The reasons are counted apart: ending this one must not free the popup while `still` is
    // held.
    popup.StandStill().reset(); // another reason, which ends before the first
    PressBack(0);
    EXPECT_EQ(Story(), "");
    still.reset();
    PressBack(0);
    EXPECT_EQ(Story(), "-A A.");
}

TEST_F(PopupsTest, TakeTouchesOnlyOnTop) {
    CountClicksOn(Show(kA));
    WindowBase& above = Show(kB);
    GoOf(above).SetActive(false); // so that nothing of it lies over the other button
    Frames(3);
    Click("go");
    EXPECT_EQ(clicks, 0);
    above.Close();
    Frames(3);
    Click("go");
    EXPECT_EQ(clicks, 1);
}

// ---- their order

TEST_F(PopupsTest, KeepTheirRankWhenTheyAreAskedForAgain) {
    const Object &b = Show(kB).Owner(), &c = Show(kC).Owner();
    EXPECT_GT(c.SiblingIndex(), b.SiblingIndex());
    Show(kB);
    EXPECT_LT(c.SiblingIndex(), b.SiblingIndex());
    Story();
    // Being asked for again brings B to the front of the drawing, but the back key still closes C,
    // which was opened after B.
    PressBack(0);
    EXPECT_EQ(Story(), "-C C.");
}

TEST_F(PopupsTest, MayOpenOthersWhenTheyClose) {
    struct Insisting final : WindowBase {
        // Runs in the midst of closing, so the popups change while they are being gone through.
        void OnLeaveBegin() override { UIManager::Instance().ShowPopupWindow(kB); }
    };
    // This has to come before A is first shown, since a window once made is used again.
    UseFor<Insisting>(kA);
    Show(kA);
    Show(kB);
    Frames(3);
    ui->CloseAllPopupWindow();
    Frames(3);
    // Both were closed, and the leaving of A asked for B again, so B is left alone and has to take
    // touches as usual.
    EXPECT_EQ(ui->currentPopupWindowCount(), 1);
    ASSERT_TRUE(ui->GetPopupWindow(kB));
    EXPECT_TRUE(ui->GetPopupWindow(kB)->IsInteractable());
    ui->ShowPopupWindow(kA);
    ui->ClearAll();
    EXPECT_EQ(ui->currentPopupWindowCount(), 0) << "nothing outlives a new sign-in";
    EXPECT_FALSE(Find("mask").IsActiveSelf());
}

// ---- the mask behind them

TEST_F(PopupsTest, ShareOneMask) {
    // Declared before `signal`, so that it outlives the handler that writes to it.
    std::string mask;
    const auto signal =
        SignalMgr::Subscribe<EGameEvent::DisplayPopupMask>([&](bool on) { mask += on ? "on " : "off "; });
    ui->ShowWindow(kA);
    Show(kB);
    Show(kC);
    Story();
    PressBack(0);
    EXPECT_EQ(Story(), "-C C.");
    // C has gone, but B still needs the mask, so no "off" is sent. One "on" and one "off" frame
    // the whole time that popups are open.
    EXPECT_EQ(mask, "on ");
    PressBack(0);
    EXPECT_EQ(Story(), "-B B.");
    EXPECT_EQ(mask, "on off ");
    EXPECT_EQ(Page().WindowId(), kA);

    Show(kB);
    Show(kC);
    ui->CloseAllPopupWindow();
    Story();
    // Closing two popups at once sends a single "off".
    EXPECT_EQ(mask, "on off on off ");
    EXPECT_EQ(loaded.size(), 3u);
}

TEST_F(PopupsTest, DarkenNothingAtOnce) {
    // The popups and the masks between them, from the back to the front.
    const auto& layers = Find("popups").Children();
    // Shades multiply the light that is left: one of 0.8 leaves 0.2, so it is 0.8 dark, while two
    // of 0.8 would leave 0.04 and be 0.96 dark. Two of 0.4, as in a change from one mask to
    // another, leave 0.36 and give 0.64.
    const auto darknessFrom = [&](int layer) {
        float light = 1;
        for (const auto& each : std::span(layers).subspan(std::size_t(layer))) {
            const Graphic* shade = each->rect->graphic;
            if (shade && each->IsActive()) light *= 1 - shade->color.a;
        }
        return 1 - light;
    };
    WindowBase &a = Show(kA), *b = nullptr; // `b` comes with the first step
    const auto darknessOfPage = [&] { return darknessFrom(0); };
    // Counts just the layers in front of `a`, and asks for its place anew each time, because the
    // order changes with the steps. With `a` in front the span is empty and the darkness 0.
    const auto darknessOfPopup = [&] { return darknessFrom(a.Owner().SiblingIndex() + 1); };
    // The first popup's mask has to be fully dark before the steps compare frames.
    Frames(20);
    const struct {
        const char* what;
        std::function<void()> happens;
        float page, popup; // how dark both are in the end
    } steps[] = {
        {"another one above", [&] { b = &Show(kB); }, 0.8f, 0.8f},
        {"a message after a message",
         [&] {
             b->Close();
             Frames(1);
             Show(kB);
         },
         0.8f, 0.8f},
        {"it closes", [&] { b->Close(); }, 0.8f, 0},
        {"one after the other",
         [&] {
             // `a` is called back one frame into its leaving, so the mask has to turn round from
             // where it is.
             ui->CloseAllPopupWindow();
             Frames(1);
             Show(kA);
         },
         0.8f, 0},
        {"none", [&] { a.Close(); }, 0, 0},
    };
    for (const auto& step : steps) {
        SCOPED_TRACE(step.what);
        constexpr float kMostInAFrame = 0.3f;
        // Taken before the step happens, so the first round of the loop also catches a jump made
        // by the step itself, with no frame in between.
        float page = darknessOfPage(), popup = darknessOfPopup();
        step.happens();
        for (int frame = 0; frame < 20; frame++) {
            // A mask that went from 0 to 0.8 at once would fail here, and so would one that
            // vanished for a frame while the next took over.
            EXPECT_NEAR(darknessOfPage(), page, kMostInAFrame) << "frame " << frame;
            EXPECT_NEAR(darknessOfPopup(), popup, kMostInAFrame) << "frame " << frame;
            page = darknessOfPage();
            popup = darknessOfPopup();
            Frames(1);
        }
        EXPECT_NEAR(page, step.page, 0.01f);
        EXPECT_NEAR(popup, step.popup, 0.01f);
    }
}

}
