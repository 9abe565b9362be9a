#include "common/records/ActivityRecords.h"
#include "common/records/LoginRecords.h"
#include "common/records/MailRecords.h"
#include "common/records/TournamentRecords.h"
#include "engine/base/Json.h"

#include <gtest/gtest.h>

using namespace game;

TEST(EquipItem, SortsByQualityLevelIdAndUuid) {
    const EquipItem items[] = {{.uuid = "z", .id = 1, .level = 1},
                               {.uuid = "a", .id = 9, .level = 1},
                               {.uuid = "b", .id = 9, .level = 1},
                               {.uuid = "a", .id = 0, .level = 2},
                               {.uuid = "a", .id = 0, .level = 1, .quality = 1}};
    for (std::size_t i = 1; i < std::size(items); i++) {
        EXPECT_TRUE(items[i - 1] < items[i]) << i;
        EXPECT_FALSE(items[i] < items[i - 1]) << i;
    }
}

TEST(PlayerInfo, ShowsTheFacebookNameOnlyWithAnAccount) {
    PlayerInfo player{.name = "Ada", .facebookId = "7"};
    EXPECT_EQ(player.GetDisplayName(), "Ada");
    player.facebookName = "Ada L.";
    EXPECT_EQ(player.GetDisplayName(), "Ada L.");
}

// It has more fields than any other record.
TEST(LoginResponse, TravelsFromItsFirstFieldToItsLast) {
    LoginResponse sent{.name = "Ada", .userEloLevel = 7};
    LoginResponse received;
    ASSERT_TRUE(engine::ReadJson(engine::WriteJson(sent), received));
    EXPECT_EQ(received.name, "Ada");
    EXPECT_EQ(received.userEloLevel, 7);
}

TEST(ActivityRewardRequest, CarriesItsBaseAfterItsOwnFields) {
    ActivityRewardRequest request;
    request.type = {EActivityType::FindTreasure};
    request.rewardId = 3;
    const std::string json = engine::WriteJson(request);
    const std::size_t own = json.find(R"("rewardId":3)");
    const std::size_t first = json.find(R"("requestPlayer":{)"), second = json.find(R"("type":[1])");
    ASSERT_NE(second, json.npos) << json;
    EXPECT_LT(own, first);
    EXPECT_LT(first, second);
}

TEST(Mail, GivesItsRewardOnce) {
    Mail mail;
    EXPECT_FALSE(mail.CanGetReward());
    mail.reward.emplace_back();
    EXPECT_TRUE(mail.CanGetReward());
    mail.status = EMailStatus::Reward;
    EXPECT_FALSE(mail.CanGetReward());
}

TEST(TournamentInfo, IsFinishedWhenLostAfterItsStart) {
    EXPECT_FALSE(TournamentInfo{.stage = EStage::NotStart}.IsFinish());
    EXPECT_TRUE(TournamentInfo{.stage = EStage::First}.IsFinish());
    EXPECT_FALSE((TournamentInfo{.stage = EStage::Fourth, .win = true}.IsFinish()));
}
