#include "common/records/ChallengeRecords.h"
#include "engine/canvas/Text.h"
#include "game/core/service/Module.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "tests/game/play/PlayTest.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;

namespace game {

namespace {

class ChallengeWaitTest : public GameWindowTest {
protected:
    void Answer(EErrorCode code) {
        ReplyTo("Challenge", ChallengeResponse{}, code);
        Open(EWindow::ChallengeWait);
        Run(1);
    }
    bool IsOpen() const { return ui->GetPopupWindow(EWindow::ChallengeWait); }
};

TEST_F(ChallengeWaitTest, GivesUpAfterHalfAMinute) {
    Answer(EErrorCode::WaitChallengeResponse);
    EXPECT_TRUE(TextOf("status").starts_with("Waiting for an answer…"));
    Run(27);
    EXPECT_TRUE(IsOpen());
    Run(3);
    EXPECT_FALSE(IsOpen());
    const std::string last = received.back().json;
    Run(10);
    EXPECT_EQ(received.back().json, last) << "it asks no more";
}

TEST_F(ChallengeWaitTest, SaysWhyNothingComesOfIt) {
    for (auto [code, text] : {std::pair{EErrorCode::FriendRefuseChallenge, "Sorry, I have to go."},
                              {EErrorCode::ChallengeBusy, "Your friend is playing right now."},
                              {EErrorCode::ChallengeCancel, "The challenge was withdrawn."}}) {
        Answer(code);
        EXPECT_EQ(TextOf("status"), text);
        const std::size_t asked = received.size();
        Tap("cancel");
        Run(1);
        EXPECT_FALSE(IsOpen());
        EXPECT_EQ(received.size(), asked);
    }
}

class ChallengeBannerTest : public PlayTest {
protected:
    static bool IsSeen() { return Banner("panel").IsActive(); }
    static Object& Banner(const char* part) {
        return *UIManager::Instance().Owner().Find("challenge")->FindDeep(part);
    }
    FriendDataKeeper& friends = *Module<FriendDataKeeper>::Instance();
};

TEST_F(ChallengeBannerTest, ShowsOneAfterAnotherWhileThePlayerIsFree) {
    FriendDataKeeper::checkChallenge = true;
    friends.challengeFriendList = {{.name = "Ann", .userId = "1"}, {.name = "Ben", .userId = "2"}};
    Frames(50);
    ASSERT_TRUE(IsSeen());
    EXPECT_EQ(Banner("challenger").Need<engine::Text>().Shown(), "Ann challenges you!");
    Frames(31 * 50); // no answer
    EXPECT_EQ(Banner("challenger").Need<engine::Text>().Shown(), "Ben challenges you!");
    EXPECT_EQ(friends.challengeFriendList.size(), 1u);

    FriendDataKeeper::checkMatchSearch = true;
    Frames(50);
    EXPECT_FALSE(IsSeen());
    EXPECT_TRUE(friends.challengeFriendList.empty());
    friends.challengeClubMemberList = {{.name = "Cleo", .userId = "3"}};
    Frames(10);
    EXPECT_FALSE(IsSeen()) << "it waits";
    FriendDataKeeper::checkMatchSearch = false;
    Frames(10);
    EXPECT_TRUE(IsSeen());
    EXPECT_EQ(friends.challengeType, ChallengeType::Club);
}

}

}
