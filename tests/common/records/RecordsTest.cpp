#include "common/records/AccountRecords.h"
#include "common/records/AchievementRecords.h"
#include "common/records/ChallengeRecords.h"
#include "common/records/EquipmentRecords.h"
#include "common/records/FriendRecords.h"
#include "common/records/FunPlayRecords.h"
#include "common/records/LevelRecords.h"
#include "common/records/LoginRecords.h"
#include "common/records/MailRecords.h"
#include "common/records/ProfileRecords.h"
#include "common/records/PurchaseRecords.h"
#include "common/records/ReportRecords.h"
#include "common/records/ServerConfigRecords.h"
#include "common/records/WheelRecords.h"
#include "engine/base/Json.h"

#include <gtest/gtest.h>

using namespace game;

namespace {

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

}
