/*
 * Plays scripted videos through MoPubAdManager and checks what the caller is told and which steps
 * reach the server. TestVideos stands in as the provider and ends each video as a test has laid
 * down, while RouteFixture collects the AdLog requests that the manager sends. Tests call
 * TakeSteps both to let posted work and requests happen and to empty the list, so where it is
 * called decides which steps a check sees. The income from videos takes another way, through the
 * reports of TestReports.
 */
#include "game/data/managers/MoPubAdManager.h"

#include "common/records/ReportRecords.h"
#include "engine/base/Json.h"
#include "engine/base/MainThread.h"
#include "game/makers/services/TestVideos.h"
#include "tests/game/api/RouteFixture.h"
#include "tests/game/core/TestReports.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace game {
namespace {

using enum EVideoActivity;
constexpr auto kChannel = EVideoChannel::box_video; // the place in the game that shows the videos
constexpr bool kLoads = true;                       // IsVideoAvailable begins to load one if none is there
using Steps = std::vector<std::pair<EVideoChannel, EVideoActivity>>;

class MoPubAdManagerTest : public RouteFixture, protected TestReports {
protected:
    MoPubAdManagerTest() {
        // The reply is in place before the manager exists, so its first report already finds an
        // answer.
        ReplyTo("AdLog", EErrorCode::None);
        Module<MoPubAdManager>::Create();
    }
    ~MoPubAdManagerTest() override {
        // The videos end while the manager is still there, the reverse of how a test sets them up.
        TestVideos::End();
        Module<MoPubAdManager>::Destroy();
    }

    // Lets things happen, and gives the steps that the server has heard of since the last call. Loading
    // belongs to no channel.
    Steps TakeSteps() {
        // One thing leads to another: a posted call may send a request or post more work. Three
        // rounds let such a chain run out before the steps are read.
        for (int i = 0; i < 3; i++) {
            engine::MainThread::RunPosted();
            Run();
        }
        Steps steps;
        for (const auto& [route, json] : received) {
            VideoEventRequest event;
            EXPECT_TRUE(engine::ReadJson(json, event));
            steps.emplace_back(event.channel, event.activity);
        }
        // Without this, the steps of loading would turn up again among those of playing.
        received.clear();
        return steps;
    }
    void Show() {
        // Answers from an earlier show would otherwise be counted with this one's.
        answers.clear();
        MoPubAdManager::ShowVideo(kChannel, [this](bool watched) { answers.push_back(watched); });
    }
    std::vector<bool> answers; // to whoever has shown the video: whether it was watched

    static inline const Steps kLoaded{{EVideoChannel::None, VideoNetworkRequest},
                                      {EVideoChannel::None, VideoNetworkSuccess}};
};

TEST_F(MoPubAdManagerTest, ThereAreNoneWithoutAProvider) {
    EXPECT_FALSE(MoPubAdManager::IsVideoAvailable(kLoads));
    // The refusal comes at once, without waiting for a frame: answers is read before anything has
    // been run.
    Show();
    EXPECT_THAT(answers, ElementsAre(false));
    EXPECT_THAT(TakeSteps(), IsEmpty());
}

TEST_F(MoPubAdManagerTest, EachEndsAsItDoes) {
    const struct {
        EVideoEnd end;
        std::vector<bool> answers;
        std::vector<EVideoActivity> steps; // of the video; meanwhile the next one is loaded
    } cases[] = {
        {EVideoEnd::Watched, {true}, {VideoPlayTime, VideoReward}},
        {EVideoEnd::CutShort, {}, {VideoPlayTime}},
        {EVideoEnd::Refused, {false}, {FailedToPlay}},
    };
    // The callback has three outcomes: true after a whole video, false if it can't play, and no
    // call at all if the player cuts it short.
    for (const auto& [end, answered, steps] : cases) {
        TestVideos::Use({end});
        // Drops the steps of loading the first video, so that kLoaded below stands for the one
        // loaded after it.
        TakeSteps();
        ASSERT_TRUE(MoPubAdManager::IsVideoAvailable());
        Show();
        EXPECT_FALSE(MoPubAdManager::IsVideoAvailable()) << "it plays";
        Steps expected = kLoaded;
        for (const EVideoActivity step : steps) expected.emplace_back(kChannel, step);
        // The order is left open, because the next video loads while this one's steps are still
        // being reported.
        EXPECT_THAT(TakeSteps(), testing::UnorderedElementsAreArray(expected));
        EXPECT_EQ(answers, answered);
        EXPECT_TRUE(MoPubAdManager::IsVideoAvailable()) << "the next one";
    }
}

TEST_F(MoPubAdManagerTest, OneThatDoesntLoadIsTriedAgainByTheNextWindow) {
    // The first load finds nothing and the second gets a video that is watched to its end.
    TestVideos::Use("missing,watched");
    EXPECT_FALSE(MoPubAdManager::IsVideoAvailable(kLoads)) << "it is on its way";
    const Steps failed{{EVideoChannel::None, VideoNetworkRequest}, {EVideoChannel::None, VideoNetworkFail}};
    EXPECT_EQ(TakeSteps(), failed);
    // Asking without kLoads only looks: no new request follows the failure, as the empty list
    // shows.
    EXPECT_FALSE(MoPubAdManager::IsVideoAvailable());
    EXPECT_THAT(TakeSteps(), IsEmpty());
    EXPECT_FALSE(MoPubAdManager::IsVideoAvailable(kLoads));
    EXPECT_EQ(TakeSteps(), kLoaded);
    EXPECT_TRUE(MoPubAdManager::IsVideoAvailable());
}

TEST_F(MoPubAdManagerTest, PlayersMayWatchSoMany) {
    TestVideos::Use();
    TakeSteps();
    MoPubAdManager::SetWatchAdRemainCount(1);
    // This uses up the one video allowed. The next is loaded all the same, but isn't offered until
    // the count rises again. The empty callback is allowed, too.
    MoPubAdManager::ShowVideo(kChannel, {});
    TakeSteps();
    EXPECT_FALSE(MoPubAdManager::IsVideoAvailable(kLoads));
    // No frame runs between this and the check, so the video must have been waiting already.
    MoPubAdManager::AddAdRemainCount();
    EXPECT_TRUE(MoPubAdManager::IsVideoAvailable());
}

TEST_F(MoPubAdManagerTest, ARewardMayShowTheNextOne) {
    TestVideos::Use();
    TakeSteps();
    int watched = 0;
    // The function captures itself by reference, so it has to outlive the posted calls. Posting
    // lets the first video's callback return before the next is shown, and the count stops the
    // chain at two.
    const std::function<void(bool)> showNext = [&](bool isWatched) {
        if (isWatched) watched++;
        engine::MainThread::Post([&] { // done before the test ends
            if (watched < 2) MoPubAdManager::ShowVideo(kChannel, showNext);
        });
    };
    MoPubAdManager::ShowVideo(kChannel, showNext);
    TakeSteps();
    TakeSteps();
    EXPECT_EQ(watched, 2);
}

TEST_F(MoPubAdManagerTest, WhatTheyEarnIsPassedOn) {
    // Only four values are given. The report still has to name its other fields, as null or empty,
    // and in this order, since the whole text is compared.
    VideoProvider::revenuePaid.Raise({.unit = "u", .networkName = "n", .placement = "p", .amount = 0.5});
    EXPECT_THAT(
        Take(),
        ElementsAre(
            R"({"AppVersion":null,"AdUnitId":"u","AdUnitName":null,"AdUnitFormat":null,"ImpressionId":null,"Currency":"0.5","PublisherRevenue":null,"AdGroupId":null,"AdGroupName":null,"AdGroupType":null,"AdGroupPriority":null,"Country":"","Precision":null,"NetworkName":"n","NetworkPlacementId":"","JsonRepresentation":null,"Placement":"p"})"));
}

// One unknown word is enough to refuse the list, though "watched" is a proper ending.
TEST(TestVideos, EndOnlyInWaysThatThereAre) { EXPECT_FALSE(TestVideos::Use("watched,perhaps")); }

}
}
