// Bubbles explain a control beside it, until the next touch.
#include "WindowTest.h"

#include "game/ui/framework/BubbleClicks.h"
#include "game/ui/framework/BubblePopupWindow.h"

using namespace engine;

namespace game {

class BubblesTest : public WindowTest {
protected:
    void Show() { ui->ShowBubblePopupWindow(bubble); }

    // The bubble lies in a window until it is shown.
    Object& home = Object::Create("home", &ui->Owner());
    Object& object = Object::Create("bubble", &home);
    BubblePopupWindow& bubble = object.Add<BubblePopupWindow>();
};

// The place lies 2000 below the middle of its home, far off the screen, so the bubble has to be
// moved while it shows. Closing must bring back exactly the old place and not the corrected one.
TEST_F(BubblesTest, StayOnTheScreen) {
    RectTransform::Of(object).SetSize({500, 100});
    const Vec3 place{400, -2000, 0};
    object.SetLocalPosition(place);
    Show();
    Frames(15);
    for (const Vec3& corner : object.rect->WorldCorners()) EXPECT_TRUE(ui->Owner().rect->Contains(corner));
    ui->CloseBubblePopup();
    Frames(15);
    EXPECT_EQ(object.LocalPosition(), place) << "belongs there";
}

TEST_F(BubblesTest, StayBesideTheirControl) {
    RectTransform::Of(home).SetSize({1000, 100});
    RectTransform::Of(object).SetAnchor(Anchor::BottomRight);
    object.rect->SetSize({200, 100});
    Show();
    Frames(15);
    Screen::SetSize(1920, 1080);
    Frames(1);
    // The anchor is the right end of a home that is 1000 wide, so the bubble stands 500 from its
    // middle, and still does after the screen has changed.
    EXPECT_NEAR(home.ToLocal(object.Position()).x, 500, 1);
    // The press begins the closing. From then on the bubble no longer follows its home, which
    // moves by 300.
    Input::Press(0, {5, 5});
    Frames(1);
    const Vec3 place = object.Position();
    Input::Release(0, {5, 5});
    home.SetLocalPosition({0, 300, 0});
    Frames(1);
    EXPECT_EQ(object.Position(), place) << "but for its last moments";
}

TEST_F(BubblesTest, CloseWithAnyTouchButTheOneTheyWereKeptFor) {
    Show();
    Frames(5, 0.1f);
    EXPECT_EQ(object.Parent()->name, "bubbles");
    // This spares the bubble one touch only: the first tap leaves it, the second closes it.
    ui->KeepBubble();
    Tap({5, 5});
    EXPECT_TRUE(bubble.showing);
    Tap({5, 5});
    EXPECT_FALSE(bubble.showing);
}

TEST_F(BubblesTest, GoHomeAlsoWhenTheyWereShownAgainMeanwhile) {
    RectTransform::Of(object).SetAnchoredPosition({3, 4});
    Show();
    Frames(5, 0.1f);
    Tap({5, 5});
    // The bubble is shown three times and closed twice. The place to return to must remain {3, 4}
    // in `home`, and must not be read anew from where the bubble happens to be.
    Show(); // on its way back
    Frames(5, 0.1f);
    Show();
    ui->CloseBubblePopup();
    Frames(5, 0.1f);
    EXPECT_EQ(object.Parent(), &home);
    EXPECT_EQ(object.LocalPosition(), Vec3(3, 4, 0));
    EXPECT_FALSE(object.IsActiveSelf());
}

TEST_F(BubblesTest, GoWithTheirWindow) {
    Show();
    // A bubble that shows hangs under "bubbles" and not under its home, so it isn't switched off
    // along with it and has to be fetched back.
    home.SetActive(false);
    Frames(5, 0.1f);
    EXPECT_EQ(object.Parent(), &home);
}

TEST_F(BubblesTest, LieAboveNoPopupThatTheyDoNotBelongTo) {
    Show();
    ui->ShowPopupWindow(kB);
    Frames(5, 0.1f);
    EXPECT_EQ(object.Parent(), &home);
}

// What else explains something only registers how it goes (BubbleClicks.h).
TEST_F(WindowTest, AnExplanationGoesWithTheNextTouchOrWindow) {
    std::string gone;
    RegisterBubble([&] { gone += "a"; });
    RegisterBubble([&] { gone += "b"; });
    EXPECT_EQ(gone, "a") << "there is one at a time";
    // A message that opens doesn't end "b" yet; the click on it does. Closing all popups ends "c".
    ui->ShowCommonPopupOK("", "Hello", "ok");
    LetMessagesOpen();
    EXPECT_EQ(gone, "a");
    Click("content");
    EXPECT_EQ(gone, "ab");
    RegisterBubble([&] { gone += "c"; });
    ui->CloseAllPopupWindow();
    EXPECT_EQ(gone, "abc");
}

}
