#include "common/records/FriendRecords.h"
#include "common/records/InviteRecords.h"
#include "game/core/service/Module.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "tests/game/ui/framework/GameWindowTest.h"

namespace game {

TEST_F(GameWindowTest, InvitationsAreSharedAndRewarded) {
    ReplyTo("InviteRefesh", InviteRefreshResponse{InviteData{.cash = 10, .num = 3}});
    ReplyTo("ClubDashboard", EErrorCode::ServerInnerError);
    Open(EWindow::Social);
    Run(1);
    Tap(FindText("Invite"));
    Run(1);
    EXPECT_EQ(TextOf("rewards"), "x3");
    Tap("invite");
    Run(1);
    EXPECT_TRUE(Tip().starts_with("The link is copied.")) << "this device can't share";

    const std::int64_t cash = Module<UserInfoKeeper>::Instance()->cash;
    const RewardItem reward{.type = ERewardItemType::Cash, .num = 30};
    ReplyTo("GetInviteAward", GetInviteAwardResponse{{reward}, 0});
    Tap("collect");
    Run(1);
    EXPECT_EQ(Module<UserInfoKeeper>::Instance()->cash, cash + 30);
    EXPECT_FALSE(ui->Owner().FindDeep("reward")->IsActive());
}

}
