#include "common/records/EquipmentRecords.h"
#include "common/records/ShopRecords.h"
#include "common/tables/GlobalConfigData.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Text.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/guide/Guide.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;
using namespace game;
using testing::Contains;
using testing::Field;
using testing::HasSubstr;

namespace {

constexpr int kApricot = 4, kIcefloe = 3, kLesserBall = 42, kDaybreak = 20; // classes C, C, D and S
constexpr int kBlaze = 61;                                                  // B, only to use up

class EquipLevelupWindowTest : public GameWindowTest {
protected:
    // The player has no balls but this one, which is in the line-up, and the others.
    void Fuse(int id, int level, int exp, std::vector<int> others) {
        std::vector<EquipItem> owned{Item(id, level)};
        owned[0].exp = exp;
        for (int other : others) owned.push_back(Item(other, 1));
        owned.push_back(Item(30, 1));
        equipment.UpdateEquipmentInfo(std::vector<std::string>(6, std::to_string(id)), "30");
        equipment.UpdateEquipmentList(owned);
        Open(EWindow::EquipLevelup, ShowOption::Data(*equipment.GetBall(id)));
    }
    static EquipItem Item(int id, int level) {
        return {.uuid = std::to_string(id),
                .id = id,
                .level = level,
                .remainDuration = -1,
                .quality = int(FindRow<EquipmentData>(id)->equipQuality)};
    }
    std::string Look(const char* button) { return Find(button).Need<Image>().SpriteName(); }
    bool Reacts(const char* button) { return Find(button).Need<Button>().IsInteractable(); }

    EquipDataKeeper& equipment = *Module<EquipDataKeeper>::Instance();
    UserInfoKeeper& player = *Module<UserInfoKeeper>::Instance();
};

}

TEST_F(EquipLevelupWindowTest, BallsAreUsedUpForExperience) {
    Fuse(kIcefloe, 1, 0, {kApricot, kLesserBall, kDaybreak}); // it needs 4; a Pebble gives 1
    EXPECT_EQ(TextOf("progress"), "0/4");
    EXPECT_FALSE(Reacts("fuse"));
    EXPECT_EQ(Look("fuse"), "btn-disabled");
    Tap("suggested");
    EXPECT_EQ(TextOf("progress"), "1/4");
    EXPECT_EQ(equipment.GetBall(kIcefloe)->exp, 0) << "that is only a preview";

    EquipItem better = *equipment.GetBall(kIcefloe);
    better.exp = 1;
    ReplyTo("EquipmentUpLevel", EquipLevelupResponse{better, player.coin, player.cash, {"42"}});
    EXPECT_FALSE(IsSeen("gained"));
    TapAndWait("fuse");
    EXPECT_TRUE(IsSeen("gained"));
    EXPECT_THAT(received, Contains(Field(&Received::json, HasSubstr(R"("materialEquipList":["42"])"))));
    EXPECT_FALSE(equipment.GetBall(kLesserBall));
    EXPECT_TRUE(equipment.GetBall(kApricot));
    EXPECT_EQ(TextOf("progress"), "1/4");
    Tap("suggested");
    EXPECT_EQ(Tip(), LocalizeKey::noRecommandTip());
}

TEST_F(EquipLevelupWindowTest, BallsToUseUpAreChosenByHand) {
    Fuse(kIcefloe, 1, 0, {kApricot, kLesserBall});
    const auto tap = [&](const char* ball) {
        Tap(*FindText(ball).Parent());
        Run(0.2);
    };
    tap("Pebble");
    EXPECT_EQ(TextOf("progress"), "1/4");
    SignalMgr::Raise<EGameEvent::OnSyncData>(); // it comes by itself
    EXPECT_EQ(TextOf("progress"), "1/4") << "the choice is kept";
    tap("Apricot");
    tap("Pebble"); // not after all
    EXPECT_NE(TextOf("progress"), "1/4");
    ReplyTo("EquipmentUpLevel",
            EquipLevelupResponse{*equipment.GetBall(kIcefloe), player.coin, player.cash, {"4"}});
    TapAndWait("fuse");
    EXPECT_THAT(received, Contains(Field(&Received::json, HasSubstr(R"("materialEquipList":["4"])"))));
    EXPECT_FALSE(equipment.GetBall(kApricot));
    EXPECT_TRUE(equipment.GetBall(kLesserBall));
}

TEST_F(EquipLevelupWindowTest, ALevelIsPaidOnTheOtherSide) {
    player.UpdateCurrencies(499, 0);
    Module<ShopDataKeeper>::Instance()->StoreShopData({}); // or coins would be offered
    Fuse(kIcefloe, 1, 0, {kDaybreak});
    Tap("all");
    TapAndWait("fuse"); // the other ball is better
    ASSERT_EQ(Front(), EWindow::CommonPopup);
    TapAndWait("ok");
    TapAndWait("levelUp");
    EXPECT_EQ(Front(), EWindow::CommonPopup) << "it costs 500";
    EXPECT_NE(received.back().route, "EquipmentUpLevel");
    Back();
    player.UpdateCurrencies(500, 0);
    EquipItem better = *equipment.GetBall(kIcefloe);
    better.level = 2;
    ReplyTo("EquipmentUpLevel", EquipLevelupResponse{better, 0, 0, {"20"}});
    Tap("levelUp");
    Run(3);
    EXPECT_EQ(TextOf("progress"), "0/8");
    EXPECT_TRUE(IsSeen("none"));
}

TEST_F(EquipLevelupWindowTest, LevelsThatWerePaidForAreNotUsedUpUnasked) {
    Fuse(kDaybreak, 1, 0, {kLesserBall});
    for (const int level : {1, 2}) {
        std::vector<EquipItem> owned = {Item(kDaybreak, 1), Item(kLesserBall, level), Item(30, 1)};
        equipment.UpdateEquipmentList(owned);
        Open(EWindow::EquipLevelup, ShowOption::Data(owned[0]));
        Tap("all");
        TapAndWait("fuse");
        EXPECT_EQ(Front() == EWindow::CommonPopup, level > 1);
    }
}

TEST_F(EquipLevelupWindowTest, TrainingBallsAreUsedUpWithoutAQuestion) {
    Fuse(kIcefloe, 1, 0, {kBlaze});
    Tap("all");
    TapAndWait("fuse"); // which costs nothing yet, however soon
    EXPECT_EQ(Front(), EWindow::EquipLevelup);
    EXPECT_TRUE(IsSeen("levelUp"));
}

TEST_F(EquipLevelupWindowTest, TheBestBallHasNothingLeftToDo) {
    Fuse(kDaybreak, 5, 0, {kLesserBall});
    EXPECT_TRUE(IsSeen("finished"));
    EXPECT_FALSE(IsSeen("fodder"));
    EXPECT_FALSE(IsSeen("fuse"));
}

TEST_F(EquipLevelupWindowTest, MaterialsAreBoughtByTheNumber) {
    player.UpdateCurrencies(1'000'000, 0);
    player.UpdateMaterials({{2, 9}});
    Fuse(kIcefloe, 5, 0, {});
    EXPECT_EQ(TextOf("progress"), "9/10");
    EXPECT_EQ(Look("fuse"), "btn-secondary");
    Tap("fuse");
    EXPECT_EQ(Tip(), LocalizeKey::lackMaterial());
    for (auto [typed, number] : {std::pair("0", "1"), {"-3", "1"}, {"a", "1"}, {"5000", "1000"}}) {
        Find("number").Need<InputField>().ended.Raise(typed);
        EXPECT_EQ(TextOf("number/window/label"), number) << typed;
    }
    const auto price = [&] { return Find("buy").FindDeep("cost")->Need<Text>().Shown(); };
    Tap("plus");
    EXPECT_EQ(price(), "900,900");
    Type("number", "7"); // in place of what was there
    EXPECT_EQ(TextOf("number/window/label"), "7");
    EXPECT_EQ(price(), "6,300") << "while typing goes on";
    for (const auto& [typed, cost] : {std::pair("１２", "10,800"),
                                      {"x1,000", "900,000"},
                                      {"-5", "900"},
                                      {"－5", "900"},
                                      {"7.5", "6,300"},
                                      {"7-2", "6,300"},
                                      {"7", "6,300"}}) {
        Find("number").Need<InputField>().EndEdit();
        Type("number", typed);
        EXPECT_EQ(price(), cost) << typed;
    }
    ReplyTo(
        "ShopBuyMaterial",
        BuyShopMaterialResponse{RewardItem{.type = ERewardItemType::Material, .itemId = 2, .num = 1}, 0, 0});
    TapAndWait("buy");
    EXPECT_THAT(received, Contains(Field(&Received::json, HasSubstr(R"("num":7)"))));
    EXPECT_EQ(TextOf("progress"), "10/10");
    EXPECT_EQ(Look("fuse"), "btn-primary");
}

TEST_F(EquipLevelupWindowTest, ShowsWhatTheNextStepAddsToAnAttribute) {
    const int price = Module<GameDataHub>::Instance()->GlobalConfig()->resetAttrCost;
    player.guideEquip = false;
    player.UpdateCurrencies(0, price - 1);
    Fuse(kLesserBall, 1, 4, {});
    TapAndWait("fuse");
    EXPECT_FALSE(IsSeen("speed/light"));
    TapAndWait("reset");
    ASSERT_EQ(Front(), EWindow::CommonPopup) << "one is missing";
    Back();
    player.UpdateCurrencies(0, price);
    EquipItem other = *equipment.GetBall(kLesserBall);
    other.curAttr = EquipAttribute::Speed;
    other.curAttrValue = 2;
    ReplyTo("EquipmentResetAttr", ResetEquipAttrResponse{other, 0, 0});
    TapAndWait("reset");
    EXPECT_TRUE(IsSeen("speed/light"));
    const std::string gain = Concat("+", FindRow<EquipmentData>(kLesserBall)->lvlupSpeed.front() + 2);
    EXPECT_EQ(TextOf("speed/offset"), gain);
    equipment.curSelectBallId = kLesserBall;
    Open(EWindow::EquipBallPopup);
    EXPECT_EQ(TextOf("attributes/speed/gain"), gain) << "the same step";
}

TEST_F(EquipLevelupWindowTest, TheOlderGuideLeadsToTheNextLevel) {
    const auto follow = [&] { // the spotlight
        Tap(*ui->Owner().Find("guide")->FindDeep("centre"));
        Run(2);
    };
    ReplyTo("UserFinishTutorial", EErrorCode::None);
    GuideManager::StartGuideEquip();
    GuideManager::guideEquipStage = GuideManager::GUIDE_EQUIP_CHOOSE_FUSE;
    Fuse(kIcefloe, 1, 3, {kLesserBall}); // a Pebble is what it lacks
    Run(1);
    follow();
    EXPECT_EQ(TextOf("progress"), "4/4");
    follow();
    EXPECT_TRUE(IsSeen("upgradePanel"));
    EquipItem better = *equipment.GetBall(kIcefloe);
    ReplyTo("EquipmentResetAttr", ResetEquipAttrResponse{better, player.coin, player.cash});
    follow();
    better.level = 2;
    better.exp = 0;
    ReplyTo("EquipmentUpLevel", EquipLevelupResponse{better, player.coin, player.cash, {"42"}});
    follow();
    EXPECT_EQ(equipment.GetBall(kIcefloe)->level, 2);
    follow();
    EXPECT_FALSE(IsOpen(EWindow::EquipLevelup)) << "the last step leaves";
    EXPECT_FALSE(GuideManager::guidingEquip);
}

TEST_F(EquipLevelupWindowTest, TheOlderGuideLeadsToABallThatIsThereTwice) {
    constexpr int kCobble = 2; // before a Pebble in the list
    for (bool isNew : {false, true}) {
        GuideManager::StartGuideEquip();
        GuideManager::guideEquipStage = GuideManager::GUIDE_EQUIP_CHOOSE_FUSE;
        Fuse(kIcefloe, 1, 0, {kCobble, kLesserBall});
        EquipItem second = Item(kLesserBall, 1);
        second.uuid = "second";
        equipment.UpdateItem(second);
        if (!isNew) equipment.MarkEquipViewed(second.uuid);
        SignalMgr::Raise<EGameEvent::OnSyncData>();
        Run(1);
        TapAndWait(*ui->Owner().Find("guide")->FindDeep("centre"));
        ReplyTo("EquipmentUpLevel", EquipLevelupResponse{*equipment.GetBall(kIcefloe), 0, 0, {}});
        ReplyTo("UserFinishTutorial", EErrorCode::None);
        TapAndWait("fuse");
        const char* used = isNew ? R"("materialEquipList":["second"])" : R"("materialEquipList":["42"])";
        EXPECT_THAT(received, Contains(Field(&Received::json, HasSubstr(used))));
        Back();
    }
}
