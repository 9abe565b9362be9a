#include "common/records/EquipmentRecords.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Input.h"
#include "engine/scene/Scene.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/FragmentManager.h"
#include "game/equipment/CardGroups.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/widgets/ListView.h"
#include "game/ui/guide/Guide.h"
#include "game/ui/openings/EquipWindowData.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;
using testing::ElementsAre;

namespace game {

class EquipWindowTest : public GameWindowTest {
protected:
    EquipWindowTest() { ReplyTo("EquipmentApplyBall", EquipItemResponse{}); }

    EquipDataKeeper& Equipment() { return *Module<EquipDataKeeper>::Instance(); }
    void OpenPage(EEquipPage page) { Open(EWindow::Equip, ShowOption::Data(EquipWindowData{page})); }
    // The names of the balls in the line-up, row by row.
    std::vector<std::string> Shown() {
        std::map<std::pair<float, float>, std::string> byPlace;
        for (const auto& slot : Find("grid").Children()) {
            const Vec2 place = slot->rect->AnchoredPosition(); // upwards
            const auto* name = slot->FindDeep("name")->GetInChildren<engine::Text>();
            byPlace[{-std::round(place.y), place.x}] = name->Shown();
        }
        std::vector<std::string> names;
        for (const auto& [place, name] : byPlace) names.push_back(name);
        return names;
    }
    Object& Ball(const char* name) { return *FindText(name).Parent(); }
    void Drag(Object& what, Object& to) {
        const Vec2 from = Canvas::Main().ToScreen(what.Position()),
                   end = Canvas::Main().ToScreen(to.Position());
        Input::Press(0, from);
        Run(0);
        for (int step = 1; step <= 5; step++) {
            Input::Move(0, from + (end - from) * (float(step) / 5));
            Run(0);
        }
        Input::Release(0, end);
        Run(0.5);
    }
    int Changes() const { return TimesAsked("EquipmentApplyBall"); } // of the line-up
    std::string SentLineUp() const { return LastSent("EquipmentApplyBall"); }
};

TEST_F(EquipWindowTest, ADraggedBallTakesAnothersPlace) {
    OpenPage(EEquipPage::BallPage);
    EXPECT_THAT(Shown(), ElementsAre("Daybreak", "Velvet", "Riptide", "Comet", "Fernway", "Pebble"));
    ReplyTo("EquipmentApplyBall", EquipItemResponse{{"18", "19", "20", "11", "9", "42"}, "35"});
    received.clear();
    Drag(Ball("Daybreak"), Ball("Riptide"));
    ASSERT_EQ(Changes(), 1);
    EXPECT_THAT(SentLineUp(), testing::HasSubstr(R"(["18","19","20","11","9","42"])"));
    EXPECT_THAT(Shown(), ElementsAre("Riptide", "Velvet", "Daybreak", "Comet", "Fernway", "Pebble"));
    EXPECT_EQ(Equipment().useEquipBallList[0].id, 18) << "the next match begins with it";
    Drag(Ball("Velvet"), Ball("Velvet"));
    EXPECT_EQ(Changes(), 1);
}

TEST_F(EquipWindowTest, AFailedChangeDoesNotCount) {
    OpenPage(EEquipPage::BallPage);
    ReplyTo("EquipmentApplyBall", EErrorCode::EquipNotFound);
    Drag(Ball("Daybreak"), Ball("Riptide"));
    Run(1);
    EXPECT_THAT(Shown(), ElementsAre("Daybreak", "Velvet", "Riptide", "Comet", "Fernway", "Pebble"));
    ReplyTo("EquipmentApplyBall", EErrorCode::ServerInnerError);
    Drag(Ball("Daybreak"), Ball("Riptide"));
    Run(1);
    EXPECT_EQ(Equipment().useEquipBallList[0].id, 20);
    ExpectError("error_popup ServerInnerError");
    ReplyTo("EquipmentApplyBall", EquipItemResponse{{"18", "19", "20", "11", "9", "42"}, "35"});
    TapAndWait(FindText("Retry"));
    EXPECT_EQ(Equipment().useEquipBallList[0].id, 18);
}

TEST_F(EquipWindowTest, EachSwapCountsHoweverThePlayerLeaves) {
    OpenPage(EEquipPage::BallPage);
    received.clear();
    const auto change = [&](std::initializer_list<const char*> taps, std::vector<std::string> order) {
        ReplyTo("EquipmentApplyBall", EquipItemResponse{order, "35"});
        for (const char* ball : taps) {
            Tap(Ball(ball));
            Run(0.5);
        }
        EXPECT_EQ(Equipment().equipBallUuids(), order);
    };
    Tap(Ball("Daybreak"));
    Run(0.5);
    Tap(FindText("Swap places"));
    Run(0.5);
    change({"Daybreak", "Daybreak", "Velvet"}, {"19", "20", "18", "11", "9", "42"});
    change({"Pebble", "Comet"}, {"19", "20", "18", "42", "9", "11"});
    EXPECT_EQ(Changes(), 2);
    Tap(Ball("Velvet"));
    ReplyTo("EquipmentApplyBall", EquipItemResponse{{"11", "20", "18", "42", "9", "19"}, "35"});
    const float height = Find("panel").Position().y;
    Drag(Ball("Comet"), Ball("Velvet")); // in the other row
    EXPECT_EQ(Changes(), 3);
    Drag(Find("hint"), Ball("Riptide"));
    EXPECT_EQ(Find("panel").Position().y, height) << "nothing scrolls";
    Tap(Ball("Riptide"));
    Run(0.5);
    EXPECT_EQ(Changes(), 3) << "the drag has ended what the tap before began";
    Back();
    EXPECT_EQ(Front(), EWindow::Equip) << "only the swapping ends";
    Back();
    EXPECT_FALSE(ui->Front());
}

TEST_F(EquipWindowTest, SwappedBallsMoveToEachOthersPlace) {
    OpenPage(EEquipPage::BallPage);
    ReplyTo("EquipmentApplyBall", EquipItemResponse{{"18", "19", "20", "11", "9", "42"}, "35"});
    Tap(Ball("Daybreak"));
    Run(0.5);
    EXPECT_TRUE(Ball("Daybreak").FindDeep("exp")->IsActive());
    Tap(FindText("Swap places"));
    Run(0.5);
    EXPECT_FALSE(Ball("Daybreak").FindDeep("exp")->IsActive());
    const Object &first = *Ball("Daybreak").Parent(), &second = *Ball("Riptide").Parent();
    const float from = first.Position().x, to = second.Position().x;
    Tap(Ball("Daybreak"));
    Tap(Ball("Riptide"));
    Run(0.1);
    ASSERT_EQ(Equipment().useEquipBallList[0].id, 18) << "the answer is there before they are";
    for (const Object* ball : {&first, &second}) {
        EXPECT_GT(ball->Position().x, from);
        EXPECT_LT(ball->Position().x, to);
    }
    Run(0.3);
    EXPECT_EQ(first.Position().x, to);
    EXPECT_EQ(second.Position().x, from);
}

TEST_F(EquipWindowTest, TheLineUpTellsWhatKindABallIs) {
    OpenPage(EEquipPage::BallPage);
    std::string kinds;
    for (auto& slot : Find("grid").Children()) kinds += slot->FindDeep("type")->Need<Text>().Shown() + " ";
    EXPECT_EQ(kinds, "Size Size Size Speed Speed Weight ");
}

TEST_F(EquipWindowTest, TheMarkOfABallToSwapGoesWithThePage) {
    OpenPage(EEquipPage::BallPage);
    Tap(Ball("Daybreak"));
    Run(0.5);
    Tap(FindText("Swap places"));
    Run(0.5);
    Tap(Ball("Daybreak"));
    const Object& mark = *Ball("Daybreak").FindDeep("select");
    EXPECT_TRUE(mark.IsActive());
    for (int page : {1, 0}) {
        Tap(*Find("pageTabs").Children()[std::size_t(page)]);
        Run(0.5);
    }
    EXPECT_FALSE(mark.IsActive());
}

TEST_F(EquipWindowTest, ANewBallGoesWhereThePlayerSays) {
    OpenPage(EEquipPage::BallPage);
    received.clear();
    SignalMgr::Raise<EGameEvent::ChangeEquipBall>(EquipItem{.uuid = "somebody's", .id = 13});
    Tap(Ball("Comet"));
    Run(0.5);
    EXPECT_TRUE(received.empty()) << "it isn't theirs";
    ui->CloseBubblePopup();
    Run(0.5);
    constexpr float kFurtherDown = 900;
    const ListView& list = Find("balls").Need<ListView>();
    Find("balls").Need<ListView>().ScrollTo(kFurtherDown);
    Run(0.5);
    Equipment().curSelectBallId = 5;
    Open(EWindow::EquipBallPopup);
    TapAndWait("equip");
    EXPECT_EQ(list.Scrolled(), 0);
    ReplyTo("EquipmentApplyBall", EquipItemResponse{{"20", "19", "18", "5", "9", "42"}, "35"});
    Tap(Ball("Comet"));
    Run(0.5);
    EXPECT_THAT(SentLineUp(), testing::HasSubstr(R"(["20","19","18","5","9","42"])"));
    EXPECT_NEAR(list.Scrolled(), kFurtherDown, 1) << "where the player chose it";
}

TEST_F(EquipWindowTest, ANewBallFillsThePlaceOfOneThatTheGameDoesNotKnow) {
    Equipment().SetEquipBallUuid({"20", "19", "unknown", "11", "9", "42"});
    OpenPage(EEquipPage::BallPage);
    errors.clear(); // it has been reported
    ReplyTo("EquipmentApplyBall", EquipItemResponse{{"20", "19", "5", "11", "9", "42"}, "35"});
    SignalMgr::Raise<EGameEvent::ChangeEquipBall>(*Equipment().GetEquipItem("5"));
    Run(0.5);
    EXPECT_THAT(SentLineUp(), testing::HasSubstr(R"(["20","19","5","11","9","42"])"));
    EXPECT_EQ(Equipment().useEquipBallList.size(), 6u);
}

TEST_F(EquipWindowTest, TheListIsWhereItWasOnceABallIsChosenOrNot) {
    OpenPage(EEquipPage::BallPage);
    ListView& list = Find("balls").Need<ListView>();
    for (const float down : {600.f, 2000.f})
        for (const bool isChosen : {false, true}) {
            SCOPED_TRACE(Concat(down, isChosen));
            list.ScrollTo(down);
            Run(0.5);
            int row = list.Count() - 1; // the last in sight
            while (!list.Cell(row)) row--;
            const float place = list.Cell(row)->Position().y;
            Equipment().curSelectBallId = 5;
            Open(EWindow::EquipBallPopup);
            TapAndWait("equip");
            if (isChosen) {
                Tap(Ball("Comet"));
            } else {
                TapAndWait(FindText(LocalizeKey::Get("equip_tab_pins")));
                Tap(FindText(LocalizeKey::Get("map_balls")));
            }
            Run(1);
            ASSERT_TRUE(list.Cell(row));
            EXPECT_NEAR(list.Cell(row)->Position().y, place, 1);
        }
}

TEST_F(EquipWindowTest, AComparedBallCanBeLookedAtPagedAwayAndEquipped) {
    constexpr int kStarling = 5; // owned, but not taken along
    OpenPage(EEquipPage::BallPage);
    Equipment().curSelectBallId = kStarling;
    const auto isLit = [] {
        const auto isOn = [](auto& root) { return root->name == "CompareLights" && root->IsActive(); };
        return std::ranges::any_of(Scene::Active().Roots(), isOn);
    };
    Open(EWindow::EquipBallCompare);
    EXPECT_TRUE(isLit());
    const std::string name = TextOf("chosen/name");
    const auto look = [&] {
        TapAndWait(*Find("chosen").Find("stage"));
        EXPECT_EQ(Front(), EWindow::EquipBallPopup);
        EXPECT_EQ(TextOf("title"), name);
    };
    look();
    EXPECT_TRUE(IsSeen("lock") && IsSeen("fuse"));
    ReplyTo("EquipmentLock", LockEquipResponse{"5", true});
    TapAndWait("lock");
    for (int page = 0; page < 100 && IsSeen("right"); page++) Tap("right"); // to the last one
    EXPECT_NE(TextOf("title"), name);
    SignalMgr::Raise<EGameEvent::EquipmentUpdate>();
    EXPECT_NE(TextOf("title"), name) << "whatever changes, the same ball stays";
    Back();
    EXPECT_EQ(TextOf("chosen/name"), name);
    look();
    EXPECT_TRUE(IsSeen("exp")) << "those to be won have no such bar";
    TapAndWait("equip");
    EXPECT_FALSE(isLit());
    Tap(Ball("Comet"));
    Run(0.5);
    EXPECT_THAT(SentLineUp(), testing::HasSubstr(R"(["20","19","18","5","9","42"])"));
}

TEST_F(EquipWindowTest, ExperienceBallsTellWhatTheyAreFor) {
    constexpr int kBlaze = 61, kLast = 9; // of the first group
    Equipment().UpdateItem(EquipItem{.uuid = "61", .id = kBlaze, .level = 1, .exp = 2, .quality = 2});
    Player().displayCompareToggle = true;
    OpenPage(EEquipPage::BallPage);
    Object* card = Find("balls").Need<CardGroups>().JumpTo(0, kLast);
    ASSERT_TRUE(card);
    EXPECT_EQ(card->FindDeep("num")->Need<Text>().Shown(), "x3");
    TapAndWait(*card);
    EXPECT_EQ(TextOf("expTip"), "Not for bowling: it gives other balls experience.");
    for (const char* absent : {"equip", "fuse", "levelUp", "points", "attributes", "unlock"})
        EXPECT_FALSE(IsSeen(absent));
}

TEST_F(EquipWindowTest, TheGuideShowsHowToSwap) {
    OpenPage(EEquipPage::BallPage);
    Player().guideChangeBallPos = true;
    ReplyTo("UserFinishTutorial", EErrorCode::None);
    ReplyTo("EquipmentApplyBall", EquipItemResponse{{"19", "20", "18", "11", "9", "42"}, "35"});
    Tap(Ball("Velvet"));
    Run(0.5);
    TapAndWait(FindText("Swap places"));
    Tap(Ball("Riptide")); // in the dark
    TapAndWait(Ball("Velvet"));
    TapAndWait(Ball("Daybreak"));
    EXPECT_EQ(Shown()[0], "Velvet");
    EXPECT_FALSE(Player().guideChangeBallPos);
    Tap(FindText("Done"));
    Run(0.5);
    EXPECT_THAT(SentLineUp(), testing::HasSubstr(R"(["19","20","18")"));
}

TEST_F(EquipWindowTest, ABallIsLockedInTheLineUp) {
    OpenPage(EEquipPage::BallPage);
    for (const bool locks : {true, false}) {
        ReplyTo("EquipmentLock", LockEquipResponse{"19", locks});
        Tap(Ball("Velvet"));
        Run(0.5);
        Tap(FindText(locks ? "Lock" : "Unlock"));
        Run(0.5);
        EXPECT_THAT(received.back().json, testing::HasSubstr(locks ? "Equip\":true" : "Equip\":false"));
        EXPECT_EQ(Tip(), locks ? "Locked: it can't be fused." : "Unlocked");
        EXPECT_EQ(Equipment().GetBall(19)->locked, locks);
        Run(4);
    }
}

TEST_F(EquipWindowTest, TabsCountWhatIsNew) {
    OpenPage(EEquipPage::BallPage);
    const auto dots = [&] {
        std::string all;
        for (auto& tab : Find("pageTabs").Children()) {
            auto* dot = tab->Find("dot");
            all += dot->IsActive() ? dot->GetInChildren<engine::Text>()->Shown() : "-";
        }
        return all;
    };
    EXPECT_EQ(dots(), "21-2"); // balls ready to level up, new pins, shards that make a ball
    Equipment().MarkEquipViewed("34");
    EXPECT_EQ(dots(), "2--2");
    auto& player = *Module<UserInfoKeeper>::Instance();
    player.UpdateCurrencies(0, 0);
    EquipItem ball = *Equipment().GetBall(11);
    ball.level = FindRow<EquipmentData>(ball.id)->maxLevel;
    ball.exp = 1000;
    Equipment().UpdateItem(ball);
    player.UpdateMaterials({{1, 1000}, {2, 1000}, {3, 1000}, {4, 1000}});
    SignalMgr::Raise<EGameEvent::OnSyncData>();
    EXPECT_EQ(dots(), "2--2") << "coins don't matter, nor does the next class of a ball at its top level";
}

TEST_F(EquipWindowTest, ANewBallLeavesTheLineUpInSight) {
    const EquipmentData& lastBall = *Equipment().BallConfigList(EBallType::Trail).back(); // far down
    ASSERT_FALSE(Equipment().IsBallOwned(lastBall.id));
    Equipment().UpdateItem(EquipItem{.uuid = "new", .id = lastBall.id, .level = 1});
    OpenPage(EEquipPage::BallPage);
    EXPECT_EQ(Find("balls").Need<ListView>().Scrolled(), 0) << "the line-up is in sight";
}

TEST_F(EquipWindowTest, ShardsLeadToABallEachTimeThatTheyMakeIt) {
    auto& fragments = *Module<FragmentManager>::Instance();
    const FragmentData& last = *fragments.Groups().back().fragments.back(); // far down
    fragments.InitData({{"last", last.id, last.compoundNum}});
    for (const bool isFirst : {true, false}) {
        OpenPage(EEquipPage::FragmentPage);
        ListView& list = Find("fragments").Need<ListView>();
        EXPECT_GT(list.Scrolled(), 0) << isFirst;
        list.JumpTo(0);
        fragments.RefreshData({"last", last.id, -last.compoundNum}); // made
        Back();
        fragments.RefreshData({"last", last.id, last.compoundNum});
    }
}

TEST_F(EquipWindowTest, WhatIsInUseIsNotNew) {
    Equipment().UpdateItem(EquipItem{.uuid = "p", .id = 33, .remainDuration = 3600});
    ASSERT_TRUE(Equipment().IsNewEquipment("p"));
    Equipment().SetEquipPinUuid("p");
    EXPECT_FALSE(Equipment().IsNewEquipment("p"));
}

TEST_F(EquipWindowTest, PinsAreSetUp) {
    OpenPage(EEquipPage::PinPage);
    EXPECT_TRUE(IsSeen("inUse"));
    TapAndWait(Ball("House pins"));
    Back(); // from its popup
    EXPECT_EQ(TextOf("time"), "Yours forever");
    EXPECT_FALSE(IsSeen("extend"));
    ReplyTo("EquipmentApplyPin", EquipItemResponse{Equipment().equipBallUuids(), "30"});
    Tap("equip");
    Run(0.5);
    EXPECT_EQ(Equipment().currentPin()->id, 30);
    EXPECT_TRUE(IsSeen("inUse"));
    TapAndWait(Ball("Neon pins"));
    Back();
    EXPECT_FALSE(IsSeen("time") || IsSeen("equip"));
    UserInfoKeeper& player = *Module<UserInfoKeeper>::Instance();
    player.UpdateCurrencies(5000, 500);
    player.questStatus = -1; // no questions
    const EquipItem neon{.uuid = "n", .id = Equipment().curSelectPinId, .remainDuration = 86400};
    ReplyTo("EquipmentAddPinDuration", BuyPinDurationResponse{neon, 4000, 500});
    TapAndWait("extend");
    TapAndWait(*Find("second").Find("buy"));
    EXPECT_THAT(received.back().json, testing::HasSubstr("Index\":1"));
    Back(); // to the page
    EXPECT_TRUE(IsSeen("equip"));
    EXPECT_THAT(TextOf("time"), testing::StartsWith("23h"));
}

TEST_F(EquipWindowTest, EnoughShardsMakeABall) {
    OpenPage(EEquipPage::FragmentPage);
    auto& fragments = *Module<FragmentManager>::Instance();
    ReplyTo("FragmentCompoundStage", EErrorCode::FragmentNotEnough);
    Tap(FindText("Make"));
    Run(0.5);
    EXPECT_EQ(Tip(), "Not enough shards.");
    EXPECT_EQ(fragments.Count(5), 31);
    const EquipItem starling{.uuid = "5", .id = 5, .level = 3, .exp = 13};
    ReplyTo("FragmentCompoundStage",
            FragmentCompoundResponse{
                {{.type = ERewardItemType::Equip, .itemId = 5, .num = 1, .equipItem = starling}},
                FragmentSingleItem{"5", 5, -30}});
    Run(3);
    Tap(FindText("Make"));
    Run(0.5);
    EXPECT_EQ(fragments.Count(5), 1);
    EXPECT_EQ(Equipment().GetBall(5)->exp, 13);
}

TEST_F(EquipWindowTest, ShardsTellWhatTheyAreFor) {
    constexpr int kPebble = 42;
    auto& fragments = *Module<FragmentManager>::Instance();
    fragments.InitData({{"42", kPebble, 4}});
    OpenPage(EEquipPage::FragmentPage);
    const auto tell = [&](const char* card) {
        TapAndWait(Ball(card));
        EXPECT_EQ(TextOf("title"), card);
        return TextOf("content");
    };
    using testing::HasSubstr;
    EXPECT_THAT(tell("Class C shards"), AllOf(HasSubstr("20 of these"), HasSubstr("You have 0")));
    Back();
    EXPECT_THAT(tell("Pebble shards"), AllOf(HasSubstr("10 of these"), HasSubstr("You have 4")));
    TapAndWait("ok");
    EXPECT_EQ(Front(), EWindow::GainEquipBox);
}

TEST_F(EquipWindowTest, TheDotOfShardsLeadsToThoseThatMakeABall) {
    auto& fragments = *Module<FragmentManager>::Instance();
    const auto last = fragments.Groups().back(); // far down
    const FragmentData& row = *last.fragments.back();
    fragments.InitData({{"f", row.id, row.compoundNum}});
    OpenPage(EEquipPage::FragmentPage);
    const Object& make = *FindText("Make").Parent();
    EXPECT_EQ(make.Parent()->FindDeep("name")->Need<Text>().Shown(), GameUtil::GetFragmentName(row));
    constexpr float kDock = 200;
    const Object& list = Find("fragments");
    EXPECT_GT(list.ToLocal(make.Position()).y, list.rect->LocalRect().y + kDock);
}

TEST_F(EquipWindowTest, ShardsOfABallAtItsTopLevelBecomeCoins) {
    constexpr int kPebble = 42, kWorth = 200;
    EquipItem ball = *Equipment().GetBall(kPebble);
    ball.level = 5;
    Equipment().UpdateItem(ball);
    Module<FragmentManager>::Instance()->InitData({{"42", kPebble, 299}});
    OpenPage(EEquipPage::FragmentPage);
    auto& player = *Module<UserInfoKeeper>::Instance();
    const auto before = player.coin;
    ReplyTo("FragmentCompoundStage",
            FragmentCompoundResponse{{{.type = ERewardItemType::Coin, .num = 29 * kWorth}},
                                     FragmentSingleItem{"42", kPebble, -290}});
    TapAndWait(FindText("Get 5,800 coins"));
    EXPECT_EQ(player.coin, before + 29 * kWorth);
    EXPECT_NO_THROW(FindText(LocalizeKey::Get(LocalizeKey::COIN))) << "no ball is shown";
    EXPECT_EQ(Module<FragmentManager>::Instance()->IsShowRedDot(), 0);
}

TEST_F(EquipWindowTest, TheOlderGuideShowsNewPins) {
    ReplyTo("UserFinishTutorial", EErrorCode::None);
    ReplyTo("EquipmentApplyPin", EquipItemResponse{Equipment().equipBallUuids(), "34"});
    OpenPage(EEquipPage::FragmentPage);
    GuideManager::StartGuideEquipPin();
    SignalMgr::Raise<EGameEvent::GuidePinToggle>();
    Run(1);
    for (int step = 0; step < 3; step++) { // the tab, the pins, the button
        ASSERT_TRUE(GuideManager::guidingEquipPin) << step;
        TapAndWait(*ui->Owner().Find("guide")->FindDeep("centre"));
    }
    EXPECT_EQ(Equipment().currentPin()->id, 34);
    EXPECT_FALSE(GuideManager::guidingEquipPin);
}

}
