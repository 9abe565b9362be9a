// What is in front of the player, and what may come before it.
#include "WindowTest.h"

#include "game/ui/framework/BubblePopupWindow.h"

using namespace engine;

namespace game {

// Over a page with this mark, only popups marked `kIsForLane` open at once. Others, and rewards,
// wait until the page is left.
struct LaneWindow final : WindowBase {
    static constexpr bool kIsLane = true;
};
struct LanePopup final : WindowBase {
    static constexpr bool kIsForLane = true;
};

TEST_F(WindowTest, TheBackKeyGoesToWhatIsInFront) {
    const auto inFrontAfterBack = [this] {
        PressBack(20);
        return ui->InFront();
    };
    // Shown from back to front: page, popup, reward, bubble, waiting. Each press of the key may
    // then remove only the foremost.
    ui->ShowWindow(kA);
    ui->ShowPopupWindow(kB);
    ui->ShowReward(RewardItem{.num = 7});
    Object& object = Object::Create("bubble", &ui->Owner());
    ui->ShowBubblePopupWindow(object.Add<BubblePopupWindow>());
    auto waiting = ui->ShowLoading();
    Frames(20);
    EXPECT_EQ(inFrontAfterBack(), EFront::Waiting) << "it can't be left";
    // Waiting lasts as long as this is held. The bubble is still there afterwards, so the key
    // pressed meanwhile didn't reach through to it.
    waiting.reset();
    EXPECT_EQ(ui->InFront(), EFront::Bubble);
    EXPECT_EQ(inFrontAfterBack(), EFront::Reward);
    EXPECT_EQ(inFrontAfterBack(), EFront::Popup);
    EXPECT_EQ(inFrontAfterBack(), EFront::Page);
    EXPECT_EQ(inFrontAfterBack(), EFront::Nothing);
}

TEST_F(WindowTest, NoWindowWaitsForATaskThatHasEnded) {
    struct Busy final : WindowBase {
        Task WaitForEver() {
            // Held by the task itself, whose condition never comes true. So the window is released
            // only when the task is ended from outside.
            const auto still = StandStill();
            co_await Until([] { return false; });
        }
    };
    auto& window = ShowPageAs<Busy>(kA);
    Frames(3);
    // The task belongs to this part and not to the window. Switching off the part has to release
    // the window, which stays open.
    Object& part = Object::Create("part", &window.Owner());
    StartTask(part, window.WaitForEver());
    Frames(3);
    EXPECT_FALSE(window.IsInteractable());
    part.SetActive(false);
    EXPECT_TRUE(window.IsInteractable()) << "tasks end with the part that they belong to";
}

// ---- while the player throws

TEST_F(WindowTest, OverALaneOnlyItsOwnPopupsOpen) {
    UseFor<LanePopup>(kC);
    auto& lane = ShowPageAs<LaneWindow>(kA);
    Frames(3);
    EXPECT_FALSE(ui->ShowPopupWindow(kB));
    ui->ShowReward(RewardItem{.num = 7});
    EXPECT_EQ(ui->InFront(), EFront::Page);
    EXPECT_TRUE(ui->ShowPopupWindow(kC)) << "is made for it";

    lane.Close();
    Frames(3);
    // The lane's own popup is still to be closed before those that waited get their turn. They
    // come one after the other: first the popup, and the reward once that is closed.
    ui->ShowWindow(EWindow::TestMessage);
    ui->CloseAllPopupWindow();
    Frames(5);
    EXPECT_TRUE(ui->GetPopupWindow(kB)) << "it has waited until the lane was left";
    ui->CloseAllPopupWindow();
    Frames(5);
    EXPECT_EQ(ui->InFront(), EFront::Reward) << "so has this";
}

TEST_F(WindowTest, APlayClearsItsStage) {
    std::string answers;
    ui->ShowWindow(kA);
    ui->ShowPopupWindow(kB);
    // Two questions, so that at least one is still waiting behind other things. Both have to go
    // without their "no" being called, as that would count as an answer of the player.
    for (const char* question : {"one", "two"})
        ui->ShowCommonPopup("", question, "ok", "no", {}, [&] { answers += "no "; });
    ui->ShowReward(RewardItem{.num = 7});
    Frames(20);
    auto stage = ui->PrepareStage();
    EXPECT_EQ(ui->InFront(), EFront::Waiting);
    EXPECT_FALSE(ui->ShowPopupWindow(kC)) << "what arrives now waits";
    // Cleared while the stage is still held, so the popup, the questions and the reward don't come
    // back into view when it is let go.
    ui->ClearStage();
    stage.reset();
    EXPECT_EQ(ui->InFront(), EFront::Page);
    EXPECT_EQ(answers, "") << "a question that nobody has answered doesn't restart the game";
}

// ---- offers come when they disturb nobody

class LobbyOffersTest : public WindowTest {
protected:
    // `isHome`: the lobby shows its first page, where offers may open.
    struct Lobby final : WindowBase {
        // Static, so a test can change it without having the window that the UIManager made. It
        // keeps its value between tests, which is why the fixture sets it anew.
        static inline bool isHome = true;
        bool TakesOffers() const override { return isHome; }
    };

    LobbyOffersTest() {
        Lobby::isHome = true;
        UseFor<Lobby>(EWindow::MainPage);
    }
    void Offer() {
        ui->OfferInLobby([this](UIManager&) { offers++; });
    }
    // Being at home isn't enough for an offer; coming home is. So the lobby is away for one frame
    // and back for the next.
    static void ComeHomeAgain() {
        for (const bool isHome : {false, true}) {
            Lobby::isHome = isHome;
            Frames(1);
        }
    }
    int offers = 0; // that were made
};

// One hindrance after another is taken away, and the 100 frames after each show that the next one
// is enough to hold the offer back.
TEST_F(LobbyOffersTest, WaitUntilThePlayerComesHomeAndRests) {
    ui->ShowWindow(kC);
    Offer();
    const auto offersLater = [this] {
        Frames(100);
        return offers;
    };
    EXPECT_EQ(offersLater(), 0) << "not in the lobby";
    ui->ShowWindow(EWindow::MainPage);
    ui->ShowPopupWindow(kB);
    EXPECT_EQ(offersLater(), 0) << "behind a popup";
    auto quiet = ui->KeepQuiet();
    ui->CloseAllPopupWindow();
    EXPECT_EQ(offersLater(), 0) << "during a search";
    Lobby::isHome = false;
    quiet.reset();
    EXPECT_EQ(offersLater(), 0) << "on a page that the player went to";
    Input::Press(0, {5, 5});
    Frames(1);
    Lobby::isHome = true;
    EXPECT_EQ(offersLater(), 0) << "under a finger";
    // The player came home while the finger was down, so that arrival has passed. Lifting the
    // finger doesn't make up for it, and the offer waits for another.
    Input::Release(0, {5, 5});
    EXPECT_EQ(offersLater(), 0) << "the player has been there for a while";
    ComeHomeAgain();
    EXPECT_EQ(offers, 1);
}

TEST_F(LobbyOffersTest, EndWhenAPlayBegins) {
    ui->ShowWindow(EWindow::MainPage);
    Frames(100);
    Offer();
    ComeHomeAgain();
    EXPECT_EQ(offers, 1);
    Offer();
    // Beginning a play drops the second offer, even though the stage is let go at once. Coming
    // home again therefore leaves the count at 1.
    ui->PrepareStage().reset();
    ComeHomeAgain();
    EXPECT_EQ(offers, 1);
}

}
