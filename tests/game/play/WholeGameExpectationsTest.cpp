// What the tools expect of the game, on a game with its servers in which something is made wrong.
#include "engine/canvas/Image.h"
#include "game/api/ProfileRoutes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/settings/Preferences.h"
#include "game/core/util/LocalizeKey.h"
#include "server/rules/Belongings.h"
#include "tests/game/play/PlayTest.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

// These stand outside the unnamed namespace below; declared inside it they would name other
// functions, and linking would fail.
std::unique_ptr<::Expectation> MakeAsksOnce(), MakeClearLane(), MakeLaneShadows(), MakeNothingBoughtUnasked(),
    MakeRedDots(), MakeSameAfterRestart(), MakeSecondTaps(), MakeSoundsRingOut(), MakeThrowSounds(),
    MakeTrueReasons(), MakeWaysOut();

namespace {

// Each test hands Expect one expectation and a `spoil` that breaks the one thing it watches for.
// Whatever the case needs to run at all, such as an open battle, is set up before that call.
class WholeGameExpectationsTest : public PlayTest {
protected:
    static void SetUpTestSuite() { PrepareToSuppose(); }

    // Changes the wallet on the server itself, without a request from the game, so no touch in the
    // game accounts for the loss.
    void TakeCoins(int count) {
        OnServer([count](server::Visit& visit) { visit.Mine<server::Wallet>().coin -= count; });
    }

    // In the window that lies open.
    void AddButton(const char* name, float y, const std::function<void()>& onClick) {
        // The button becomes a child of the top window, so a window must be open by now, and
        // closing others has to come first.
        Object& button = Object::Create(name, &UIManager::Instance().GetTop()->Owner());
        button.Add<Image>();
        // At 50 high, buttons at 0, 100 and 200 leave gaps of 50, so a tap on one can't land on
        // its neighbour.
        button.rect->SetSize({100, 50});
        button.rect->SetAnchoredPosition({0, y});
        touches.push_back(button.Add<Button>().clicked.Add(onClick));
    }
    // Kept in the fixture because buttons are added inside `spoil`, whose own locals are gone when
    // the second look begins.
    std::vector<Connection> touches;

    // What it tells of the game as it is, then of the same once `spoil` has changed it.
    static void Expect(std::unique_ptr<::Expectation> expectation, const std::function<void()>& spoil,
                       const char* fault) {
        std::string told;
        expectation->tell = [&](const std::string& words) { told += words + '\n'; };
        const auto look = [&] {
            // 150 frames of half a second make 75 seconds, enough for those that look once a
            // minute.
            for (int i = 0; i < 150; i++) { // some look only once a minute
                Input::NextFrame();
                World::RunFrame(0.5f, false);
                expectation->EachFrame();
            }
            for (int i = 0; i < 5; i++) expectation->AtRest(); // others at one thing each time
        };
        look();
        // Silence is needed first: `told` is not emptied in between, so a complaint from before
        // could otherwise pass for the one that `spoil` should cause.
        EXPECT_EQ(told, "");
        spoil();
        look();
        // Further complaints are let through, as one change may break more than one thing.
        EXPECT_THAT(told, testing::HasSubstr(fault));
    }
};

}

TEST_F(WholeGameExpectationsTest, TheLineIsOnlyBlamedForWhatItDid) {
    Expect(
        MakeTrueReasons(), [] { UIManager::Instance().ShowTip(LocalizeKey::Get("networkerror_try_later")); },
        "the line is good, and nothing was refused");
}

TEST_F(WholeGameExpectationsTest, NothingGoesWithoutATouchOnItsPrice) {
    Expect(MakeNothingBoughtUnasked(), [this] { TakeCoins(100); }, "100 coins were taken");
}

TEST_F(WholeGameExpectationsTest, ARestartChangesNothing) {
    // Only the game's own count grows by 5; the server's wallet is left as it was.
    Expect(
        MakeSameAfterRestart(), [] { Player().coin += 5; }, "a restart changes what the player has: coins");
}

TEST_F(WholeGameExpectationsTest, ARestartKeepsTheSettings) {
    const auto spoil = [] {
        AudioManager::Instance().SetSoundVolume(0);
        // Set last, so that the stored value is 1 while the volume in use is 0, whatever the call
        // above does to the preference.
        Preferences::soundVolume = 1;
    };
    Expect(MakeSameAfterRestart(), spoil, "a restart changes what the player has: sound");
}

TEST_F(WholeGameExpectationsTest, ARedDotLeadsToSomething) {
    const auto spoil = [] {
        UIManager::Instance().CloseAllPopupWindow();                        // what greets the player
        Object::Create("dot", &Find("mail")).Add<Image>().SetSprite("dot"); // which no letter takes away
    };
    Expect(MakeRedDots(), spoil, "mail (1) leads to nothing that can be done");
}

TEST_F(WholeGameExpectationsTest, AllWaysOutDoTheSame) {
    // The first look needs an open window whose ways out still agree.
    UIManager::Instance().ShowPopupWindow(EWindow::Setting);
    // Declared outside the lambda so that the connection outlasts it: the second look comes after
    // `spoil` has returned.
    Connection another;
    const auto spoil = [&] {
        another = CanvasInput::backPressed.Add([this] { TakeCoins(1); });
        UIManager::Instance().ShowPopupWindow(EWindow::ContactUs);
    };
    Expect(MakeWaysOut(), spoil, "don't do the same");
}

TEST_F(WholeGameExpectationsTest, AChangeIsKeptWithoutDone) {
    int picked = 0;
    const auto spoil = [&] {
        UIManager::Instance().CloseAllPopupWindow(); // what greets the player
        for (float y : {100.f, 200.f}) AddButton("ball", y, [&] { picked++; });
        AddButton("done", 0, [&] {
            // Two picks count only if "done" is pressed after them; by any other way out they are
            // gone without a trace.
            if (picked == 2) TakeCoins(1);
        });
    };
    Expect(MakeWaysOut(), spoil, "loses what");
}

TEST_F(WholeGameExpectationsTest, ASecondTapMeansWhatTheFirstOneDid) {
    const auto spoil = [this] {
        UIManager::Instance().CloseAllPopupWindow(); // what greets the player
        // The new button gets the same place as the one tapped, so the second tap of a quick pair
        // meets "pay" instead of "show".
        AddButton("show", 0, [this] { AddButton("pay", 0, [this] { TakeCoins(1); }); });
    };
    Expect(MakeSecondTaps(), spoil, "show, tapped twice, leads to");
}

TEST_F(WholeGameExpectationsTest, NothingCoversARunningTurn) {
    // Comes before Expect, as even the first look has to see a turn that is running.
    GameFramework::StartSinglePlay(0);
    UntilShown(EWindow::Battle);
    Expect(
        MakeClearLane(), [] { NeedChild(UIManager::Instance().Owner(), "rewards").SetActive(true); },
        "a reward covers the lane");
}

TEST_F(WholeGameExpectationsTest, WhatStandsOnTheLaneHasAShadow) {
    GameFramework::StartSinglePlay(0);
    UntilShown(EWindow::Battle);
    const auto spoil = [] {
        // Takes in all meshes below the pin, as one that still casts would leave it a shadow.
        for (auto* mesh : Lane().Pins().bowlingPins().at(0)->Owner().AllInChildren<MeshView>())
            mesh->castsShadow = false;
    };
    Expect(MakeLaneShadows(), spoil, "without a shadow");
}

TEST_F(WholeGameExpectationsTest, PinsAreHeardWhenTheBallIsThere) {
    GameFramework::StartSinglePlay(0);
    UntilShown(EWindow::Battle);
    Expect(
        MakeThrowSounds(), [] { AudioManager::Instance().PlayEffect(AudioEnum::ballHitPin); },
        "before the ball is there");
}

TEST_F(WholeGameExpectationsTest, LongSoundsRingOut) {
    const auto play = [](AudioEnum sound, float pause, bool isTouched = false) {
        for (int i = 0; i < 15; i++) {
            // Pressed before NextFrame, so that the sound begins in a frame that knows of the
            // touch.
            if (isTouched) Input::Press(0, {});
            Input::NextFrame();
            AudioManager::Instance().PlayEffect(sound);
            if (isTouched) Input::Release(0, {});
            World::RunFrame(pause, false);
        }
    };
    // Made before anything sounds, so that it exists during the four rows below. Expect's first
    // look then proves that it has nothing against them.
    std::unique_ptr<::Expectation> expectation = MakeSoundsRingOut();
    play(AudioEnum::levelUp, 3);
    play(AudioEnum::coinHit, 0.1f);
    play(AudioEnum::seasonRewardItem, 0.1f); // a row of cards
    play(AudioEnum::chestOpen, 0.4f, true);
    // The same sound was fine with 3 seconds between two starts; at 0.3 it is cut off.
    Expect(std::move(expectation), [&] { play(AudioEnum::levelUp, 0.3f); }, "levelUp begins again and again");
}

TEST_F(WholeGameExpectationsTest, OneDeedSendsOneRequest) {
    const auto spoil = [] {
        // Both calls come without a frame between them, so the first can't have been answered when
        // the second is made.
        for (int i = 0; i < 2; i++) NetworkManager::ChangeNationRequest(3, {});
    };
    Expect(MakeAsksOnce(), spoil, "asks twice at once: UserUpdateNation");
}
