// What is in front of the player, and what may come before it.
#include "WindowTest.h"

#include "engine/canvas/RectTransform.h"
#include "game/ui/framework/BubblePopupWindow.h"

using namespace engine;

namespace game {

namespace {

struct TwoPages final : WindowBase {
    void OnCreate() override {
        for (const char* name : {"one", "other"}) Object::Create(name, &Owner());
    }
    Task Turn(Object* page) {
        const auto still = StandStill();
        co_await Until([page] { return !page; });
    }
};

struct Lobby final : WindowBase {
    static inline bool isHome = true;
    bool TakesOffers() const override { return isHome; }
};
struct Lane final : WindowBase {
    static constexpr bool kIsLane = true;
};
struct LanePopup final : WindowBase {
    static constexpr bool kIsForLane = true;
};

}

TEST_F(WindowTest, TheBackKeyGoesToWhatIsInFront) {
    const auto back = [&] {
        Input::PressKey({Key::Back});
        Frames(20);
        return ui->InFront();
    };
    ui->ShowWindow(kA);
    ui->ShowPopupWindow(kB);
    ui->ShowReward(RewardItem{.num = 7});
    Object& object = Object::Create("bubble", &ui->Owner());
    ui->ShowBubblePopupWindow(object.Add<BubblePopupWindow>());
    auto waiting = ui->ShowLoading();
    Frames(20);
    EXPECT_EQ(back(), EFront::Waiting) << "it can't be left";
    waiting.reset();
    EXPECT_EQ(ui->InFront(), EFront::Bubble);
    EXPECT_EQ(back(), EFront::Reward);
    EXPECT_EQ(back(), EFront::Popup);
    EXPECT_EQ(back(), EFront::Page);
    EXPECT_EQ(back(), EFront::Nothing);
}

TEST_F(WindowTest, NoWindowWaitsForATaskThatHasEnded) {
    Windows::Register(kA, Windows::MakeKind<TwoPages>());
    auto& window = static_cast<TwoPages&>(*ui->ShowWindow(kA));
    Frames(3);
    Object& one = *window.Owner().Find("one");
    StartTask(one, window.Turn(&one));
    Frames(3);
    EXPECT_FALSE(window.IsInteractable());
    one.SetActive(false);
    EXPECT_TRUE(window.IsInteractable()) << "another page has come in its place";
}

TEST_F(WindowTest, WhileThePlayerThrowsEverythingElseWaits) {
    Windows::Register(kA, Windows::MakeKind<Lane>());
    Windows::Register(kC, Windows::MakeKind<LanePopup>());
    ui->ShowWindow(kA);
    Frames(3);
    EXPECT_FALSE(ui->ShowPopupWindow(kB));
    ui->ShowReward(RewardItem{.num = 7});
    EXPECT_EQ(ui->InFront(), EFront::Page);
    EXPECT_TRUE(ui->ShowPopupWindow(kC)) << "is made for it";
    ui->GetTop()->Close();
    Frames(3);
    ui->ShowWindow(EWindow::TestMessage);
    ui->CloseAllPopupWindow();
    Frames(5);
    EXPECT_TRUE(ui->GetPopupWindow(kB));
    ui->CloseAllPopupWindow();
    Frames(5);
    EXPECT_EQ(ui->InFront(), EFront::Reward);
}

TEST_F(WindowTest, APlayClearsItsStage) {
    std::string answers;
    ui->ShowWindow(kA);
    ui->ShowPopupWindow(kB);
    for (const char* question : {"one", "two"})
        ui->ShowCommonPopup("", question, "ok", "no", {}, [&] { answers += "no "; });
    ui->ShowReward(RewardItem{.num = 7});
    Frames(20);
    auto stage = ui->PrepareStage();
    EXPECT_EQ(ui->InFront(), EFront::Waiting);
    EXPECT_FALSE(ui->ShowPopupWindow(kC)) << "what arrives now waits";
    ui->ClearStage();
    stage.reset();
    EXPECT_EQ(ui->InFront(), EFront::Page);
    EXPECT_EQ(answers, "") << "a question that nobody has answered doesn't restart the game";
}

TEST_F(WindowTest, OffersComeWhenTheyDisturbNobody) {
    former[EWindow::MainPage] = Windows::Register(EWindow::MainPage, Windows::MakeKind<Lobby>());
    int offers = 0;
    const auto offer = [&](UIManager&) { offers++; };
    ui->ShowWindow(kC);
    ui->OfferInLobby(offer);
    Frames(100);
    EXPECT_EQ(offers, 0) << "not in the lobby";
    ui->ShowWindow(EWindow::MainPage);
    ui->ShowPopupWindow(kB);
    Frames(100);
    EXPECT_EQ(offers, 0) << "behind a popup";
    auto quiet = ui->KeepQuiet();
    ui->CloseAllPopupWindow();
    Frames(100);
    EXPECT_EQ(offers, 0) << "during a search";
    Lobby::isHome = false;
    quiet.reset();
    Frames(100);
    EXPECT_EQ(offers, 0) << "on a page that the player went to";
    Input::Press(0, {5, 5});
    Frames(1);
    Lobby::isHome = true;
    Frames(100);
    EXPECT_EQ(offers, 0) << "under a finger";
    Input::Release(0, {5, 5});
    Frames(100);
    EXPECT_EQ(offers, 0) << "once the player is there";
    const auto comeAgain = [&] {
        for (bool isHome : {false, true}) {
            Lobby::isHome = isHome;
            Frames(1);
        }
    };
    comeAgain();
    EXPECT_EQ(offers, 1);
    ui->OfferInLobby(offer);
    ui->PrepareStage().reset();
    comeAgain();
    EXPECT_EQ(offers, 1) << "a play has begun meanwhile";
}

}
