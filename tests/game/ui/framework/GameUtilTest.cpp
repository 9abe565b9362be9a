#include "game/ui/framework/GameUtil.h"

#include "WindowTest.h"
#include "common/tables/ShopTables.h"

#include "engine/base/Culture.h"
#include "engine/base/Log.h"
#include "engine/base/TempFolder.h"
#include "engine/canvas/Text.h"
#include "game/core/providers/SDKHelper.h"
#include "game/core/service/Module.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/net/OwnServer.h"
#include "game/ui/framework/BubbleClicks.h"
#include "game/ui/framework/GameUtilItems.h"
#include "game/ui/framework/NetworkErrors.h"
#include "game/ui/framework/TroubleText.h"

using namespace engine;

namespace game {

namespace {

class TableTest : public WindowTest {
protected:
    TableTest() {
        Culture::SetCurrent("en-US");
        auto& hub = Module<GameDataHub>::Create();
        for (auto [id, price] : {std::pair(1, "0.99"), {2, "19.99"}}) {
            rows.push_back({id, price, Concat("product", id), ""});
        }
        GameDataHub::Save(file, rows);
        hub.LoadGameConfig<IdentifierData>(file);
    }
    ~TableTest() override {
        Module<GameDataHub>::Destroy();
        SDKHelper::prices.clear();
    }
    TempFolder folder;
    std::filesystem::path file = folder / "Identifier";
    std::vector<IdentifierData> rows;
};

}

TEST_F(TableTest, PricesAreThoseOfTheStore) {
    struct {
        int id, discount;
        const char *store, *text, *origin;
        float value;
    } const cases[] = {
        {1, 0, "", "$0.99", "$0.99", 99},
        {2, 50, "", "$19.99", "$39.98", 1999},
        {1, 50, "4,99 €?4990000?EUR", "4,99 €", "9,98 €", 499},
        {1, 0, "US$ 5?5000000?USD", "$5.00", "$5.00", 500},
        {1, 0, "4.99?soon?USD", "$0.99", "$0.99", 99},
        {1, 0, "4.99?4990000?XXY", "$0.99", "$0.99", 99},
        {7, 0, "", "", "", 0},
    };
    for (auto& test : cases) {
        SDKHelper::prices = {{Concat("product", test.id), test.store}};
        GameUtil::StorePrice price = GameUtil::GetStorePrice(test.id, test.discount);
        auto plain = [](std::string text) { return ReplaceAll(text, "\u00a0", " "); };
        EXPECT_EQ(plain(price.text), test.text) << test.store;
        EXPECT_EQ(plain(price.originText), test.origin) << test.store;
        EXPECT_FLOAT_EQ(GameUtil::GetCpPriceValue(test.id), test.value) << test.store;
    }
}

TEST(GameUtil, TextsOfColouredTexts) {
    EXPECT_EQ(GameUtil::CancelColor("<color=red>Spare</color>"), "Spare");
    EXPECT_EQ(GameUtil::CancelColor("Spare"), "");
    EXPECT_EQ(GameUtil::GetCommonFragmentDesc(EquipQuality::D), "");
    EXPECT_EQ(GameUtil::GetCommonFragmentDesc(EquipQuality(5)), "");
}

// Which message follows which status.
TEST_F(WindowTest, ErrorsAreAnsweredAlike) {
    auto shown = [&]() -> std::string {
        if (!ui->currentPopupWindowCount()) return "";
        std::string text = Find("content")->GetInChildren<engine::Text>()->Shown();
        if (Find("no")->IsActiveSelf()) text += " or not";
        ui->CloseAllPopupWindow();
        return text;
    };
    struct {
        EErrorCode code;
        const char *withOk, *withBoth, *always;
    } const cases[] = {
        {EErrorCode::Unknow, "request_refused", "", "request_refused or not"},
        {EErrorCode::ConfigChanged, "config_version_change", "", "config_version_change"},
        {EErrorCode::NetworkError, "not_done", "mine or not", "networkerror_try_later or not"},
        {EErrorCode::RequestTimeout, "networkerror_try_later", "mine or not",
         "networkerror_try_later or not"},
        {EErrorCode::CoinNotEnough, "coin_not_enough_here", "", "coin_not_enough_here"}, // nor any cash
        {EErrorCode::FriendOffline, "friend_offline", "", "friend_offline or not"},
    };
    for (auto& test : cases) {
        GameUtil::CommonNetworkErrorOK(test.code, {}, "");
        EXPECT_EQ(shown(), test.withOk) << NameOf(test.code);
        EXPECT_EQ(GameUtil::CommonNetworkErrorYesNo(test.code, "mine", "ok", "no", {}, {}, ""),
                  *test.withBoth != 0);
        EXPECT_EQ(shown(), test.withBoth) << NameOf(test.code);
        GameUtil::CommonNetworkError(test.code, {}, {}, "");
        EXPECT_EQ(shown(), test.always) << NameOf(test.code);
    }
}

TEST_F(WindowTest, NobodyHearsOfTheLineToTheOwnServer) {
    OwnServer::isUsed = true;
    EXPECT_EQ(GameUtil::TroubleText(EErrorCode::NetworkError), "request_timeout");
    OwnServer::isUsed = false;
    EXPECT_EQ(GameUtil::TroubleText(EErrorCode::NetworkError), "networkerror_try_later");
}

TEST_F(WindowTest, MessagesAreAnsweredOnce) {
    std::string answers;
    auto ask = [&] {
        ui->ShowCommonPopup(
            "", "Leave?", "ok", "no", [&] { answers += "ok "; }, [&] { answers += "no "; },
            [&] { answers += "none "; });
        Frames(60);
    };
    ask();
    Click("ok");
    Click("ok");
    ask();
    Click("no");
    ask();
    Input::PressKey({Key::Back});
    Frames(1);
    EXPECT_EQ(answers, "ok no none ");

    answers.clear();
    ui->ShowCommonPopupOK("", "First", "ok", [&] { ui->ShowCommonPopupOK("", "Second", "ok"); });
    Frames(60);
    EXPECT_FALSE(Find("no")->IsActiveSelf());
    Click("ok");
    Frames(60);
    EXPECT_EQ(Find("content")->GetInChildren<engine::Text>()->Shown(), "Second");
    EXPECT_EQ(ui->currentPopupWindowCount(), 1);
}

TEST_F(WindowTest, NoQuestionIsLost) {
    std::string answers;
    auto ask = [&](const char* name) {
        ui->ShowCommonPopup("", name, "ok", "no", {}, [&, name] { answers += name; });
    };
    ask("a");
    ask("b");
    ask("c");
    ask("d");
    Frames(60);
    Click("ok");
    EXPECT_EQ(answers, "");
    Frames(60);
    Input::PressKey({Key::Back});
    Frames(60);
    EXPECT_EQ(answers, "b") << "the back key says no, and the next one comes";
    ui->ClearAll();
    EXPECT_EQ(answers, "bcd") << "a restart says no to all";
    Frames(2);
    EXPECT_EQ(ui->currentPopupWindowCount(), 0);

    ui->ShowCommonPopupOK("", "only", "ok", [&] { answers = "ok"; });
    Frames(60);
    Input::PressKey({Key::Back});
    Frames(1);
    EXPECT_EQ(answers, "ok") << "there is no other answer";
}

TEST_F(WindowTest, AnUrgentQuestionComesBeforeTheOpenOne) {
    std::string answers;
    ui->ShowCommonPopup("", "Again?", "ok", "no", [&] { answers += "again "; }, [&] { answers += "no "; });
    Frames(60);
    ui->ShowMessage({.comesFirst = true, .content = "Leave?", .okString = "ok", .noString = "no"});
    Frames(60);
    EXPECT_EQ(Find("content")->GetInChildren<engine::Text>()->Shown(), "Leave?");
    Click("no");
    Frames(60);
    EXPECT_EQ(Find("content")->GetInChildren<engine::Text>()->Shown(), "Again?");
    Click("ok");
    Frames(60);
    EXPECT_EQ(answers, "again ");
    EXPECT_EQ(ui->currentPopupWindowCount(), 0);
}

TEST_F(WindowTest, NothingIsToldTwiceAtATime) {
    for (int i = 0; i < 5; i++) {
        ui->ShowCommonPopupOK("", "No connection", "ok");
        ui->ShowCommonPopupOK("", "No friends", "ok");
        Frames(60);
    }
    for (const char* message : {"No connection", "No friends"}) {
        EXPECT_EQ(Find("content")->GetInChildren<engine::Text>()->Shown(), message);
        Click("ok");
        Frames(60);
    }
    EXPECT_EQ(ui->currentPopupWindowCount(), 0);
    ui->ShowCommonPopupOK("", "No connection", "ok");
    EXPECT_EQ(ui->currentPopupWindowCount(), 1) << "again";
}

TEST_F(WindowTest, RequestsCanBeTriedAgain) {
    using Reply = std::function<void(EErrorCode, const int&, const std::string&)>;
    struct Asking final : WindowBase {
        Reply answer;
        int sent = 0, got = 0;
        void OnEnterBegin(const std::any&) override {
            auto send = [this](auto reply) -> IRequest* {
                sent++;
                answer = reply;
                return nullptr;
            };
            auto mine = [](EErrorCode code) { return code == EErrorCode::FriendOffline; };
            Request(send, &Asking::OnReply, {.answer = mine});
        }
        void OnReply(int reply) { got = reply; }
    };
    Windows::Register(kA, Windows::MakeKind<Asking>());
    auto& window = static_cast<Asking&>(*ui->ShowWindow(kA));
    Frames(3);
    window.answer(EErrorCode::FriendOffline, 0, "");
    EXPECT_EQ(ui->currentPopupWindowCount(), 0) << "the window's own business";
    window.answer(EErrorCode::RequestTimeout, 0, "");
    Frames(60);
    Click("ok");
    EXPECT_EQ(window.sent, 2);
    const Reply late = window.answer;
    late(EErrorCode::None, 7, "");
    EXPECT_EQ(window.got, 7);
    window.Close();
    Frames(60);
    late(EErrorCode::None, 8, "");
    late(EErrorCode::RequestTimeout, 0, "");
    EXPECT_EQ(window.got, 7);
    EXPECT_EQ(ui->currentPopupWindowCount(), 0);
}

TEST_F(WindowTest, DataOfTheWrongTypeIsReported) {
    int errors = 0;
    SetLogSink([&](LogLevel level, const std::string&) { errors += level == LogLevel::Error; });
    EXPECT_EQ(*OpenedWith<int>(std::any(5)), 5);
    EXPECT_EQ(OpenedWith<int>({}), nullptr);
    EXPECT_EQ(errors, 0);
    EXPECT_EQ(OpenedWith<int>(std::any(5.0)), nullptr);
    EXPECT_EQ(errors, 1);
    SetLogSink({});
}

TEST_F(WindowTest, ABubbleGoesWithTheNextTouchOrWindow) {
    std::string gone;
    RegisterBubble([&] { gone += "a"; });
    RegisterBubble([&] { gone += "b"; });
    EXPECT_EQ(gone, "a") << "there is one at a time";
    ui->ShowCommonPopupOK("", "Hello", "ok");
    Frames(60);
    EXPECT_EQ(gone, "a");
    Click("content");
    EXPECT_EQ(gone, "ab");
    RegisterBubble([&] { gone += "c"; });
    ui->CloseAllPopupWindow();
    EXPECT_EQ(gone, "abc");
}

TEST(GameUtil, ItemsBecomeRewards) {
    const struct {
        Item item;
        ERewardItemType type;
        int id, num;
    } cases[] = {{{0, EItemType::Coin, 50}, ERewardItemType::Coin, 0, 50},
                 {{0, EItemType::Cash, 5}, ERewardItemType::Cash, 0, 5},
                 {{7, EItemType::Equip, 1}, ERewardItemType::Equip, 7, 1},
                 {{2, EItemType::Material, 3}, ERewardItemType::Material, 2, 3},
                 {{9, EItemType::Fragment, 4}, ERewardItemType::Fragment, 9, 4}};
    for (const auto& test : cases) {
        const RewardItem reward = GameUtil::ItemToRewardItem(test.item);
        EXPECT_EQ(reward.type, test.type);
        EXPECT_EQ(reward.itemId, test.id);
        EXPECT_EQ(reward.num, test.num);
    }
}

TEST(GameUtil, ThingsToTryOutAreWhole) {
    const EquipItem known = GameUtil::GetDummyEquipItem(EquipmentData{.id = 7, .baseLevel = 3});
    EXPECT_EQ(Concat(known.uuid, " ", known.id, " ", known.level), "7 7 3");
    for (int i = 0; i < 50; i++) {
        const EquipItem any = GameUtil::GetDummyEquipItem(-1);
        EXPECT_EQ(any.uuid, std::to_string(any.id));
        EXPECT_TRUE(any.id >= 0 && any.id <= 33) << any.id;
    }
    const RewardItem coins = GameUtil::GetDummyRewardItem(EItemType::Coin, 500);
    EXPECT_EQ(coins.num, 500);
    EXPECT_FALSE(coins.equipItem);
    EXPECT_EQ(GameUtil::GetDummyRewardItem(EItemType::Equip, 7, "mine").equipItem->uuid, "mine");
}

TEST(GameUtil, KnowsHowFarLocalTimeIsAhead) {
    const char* set = std::getenv("TZ");
    const std::optional<std::string> before = set ? std::optional<std::string>(set) : std::nullopt;
    for (auto [zone, seconds] : {std::pair("IST-5:30", 19800), {"EST5", -18000}, {"UTC0", 0}}) {
        setenv("TZ", zone, 1);
        tzset();
        EXPECT_EQ(GameUtil::GetCurTimeZone(), seconds) << zone;
    }
    before ? setenv("TZ", before->c_str(), 1) : unsetenv("TZ");
    tzset();
}

TEST(GameUtil, TheBestIsFirstOrLast) {
    std::vector<EquipItem> balls{{.id = 3, .quality = 1}, {.id = 9, .quality = 0}, {.id = 2, .quality = 1}};
    const auto order = [&] { return Concat(balls[0].id, balls[1].id, balls[2].id); };
    std::ranges::sort(balls, GameUtil::SortEquipItemAscend);
    EXPECT_EQ(order(), "923");
    std::ranges::sort(balls, GameUtil::SortEquipItemDescend);
    EXPECT_EQ(order(), "329");
}

}
