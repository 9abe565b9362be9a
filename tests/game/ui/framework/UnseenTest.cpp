// What players have got is seen, whatever comes over it.
#include "engine/canvas/Text.h"
#include "game/ui/framework/GameUtil.h"
#include "tests/game/play/PlayTest.h"

#include <set>

using namespace engine;
using namespace game;

namespace {

class UnseenTest : public PlayTest {
protected:
    static std::vector<RewardItem> Coins(std::initializer_list<int> numbers) {
        std::vector<RewardItem> rewards;
        for (int number : numbers) rewards.push_back({.type = ERewardItemType::Coin, .num = number});
        return rewards;
    }
    void Look(int frames) {
        for (; frames > 0; frames -= 5, Frames(5))
            for (const engine::Text* text : UIManager::Instance().Owner().AllInChildren<engine::Text>(false))
                seen.insert(text->Shown());
    }
    static void PlayLevel() {
        GameFramework::StartSinglePlay(0);
        Until([] { return Windows::KindOf(Shown()).isLane; });
        EXPECT_EQ(UIManager::Instance().InFront(), EFront::Page);
        GameUtil::LeaveBattleToMainPage();
    }
    static void SignInAnew() {
        GameFramework::ReloadGame();
        Until([] { return GameFramework::IsLoginSuccess; });
    }

    std::set<std::string> seen; // texts
};

}

TEST_F(UnseenTest, GiftsAndChestsAreSeenAfterAPlayOrANewSignIn) {
    constexpr int kChest = 101, kMost = 40;
    UIManager& ui = UIManager::Instance();
    for (void (*come)() : {PlayLevel, SignInAnew}) {
        SCOPED_TRACE(come == PlayLevel ? "play" : "sign-in");
        CloseWhatCovers();
        ui.ShowBoxReward({{kChest, Coins({21})}, {kChest, Coins({22, 23})}});
        ui.ShowReward(Coins({11, 12, 13, 14, 15}), {});
        seen.clear();
        Look(50);
        come();
        const std::set<std::string> all{"x11", "x12", "x13", "x14", "x15", "x21", "x22", "x23"};
        for (int taps = 0; taps < kMost && !std::ranges::includes(seen, all); taps++) {
            Look(75);
            if (ui.InFront() != EFront::Page) GoBack();
        }
        EXPECT_THAT(seen, testing::IsSupersetOf(all));
    }
}
