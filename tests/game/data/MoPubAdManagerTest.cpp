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
constexpr auto kChannel = EVideoChannel::box_video;

class MoPubAdManagerTest : public RouteFixture, protected TestReports {
protected:
    MoPubAdManagerTest() {
        ReplyTo("AdLog", EErrorCode::None);
        Module<MoPubAdManager>::Create();
    }
    ~MoPubAdManagerTest() override {
        TestVideos::End();
        Module<MoPubAdManager>::Destroy();
    }

    // What the server has heard since the last time: steps, those of a placement as negative numbers.
    std::vector<int> Steps() {
        for (int i = 0; i < 3; i++) {
            engine::MainThread::RunPosted();
            Run();
        }
        std::vector<int> steps;
        for (auto& [route, json] : std::exchange(received, {})) {
            VideoEventRequest event;
            EXPECT_TRUE(engine::ReadJson(json, event));
            EXPECT_TRUE(event.channel == EVideoChannel::None || event.channel == kChannel);
            steps.push_back(event.channel == kChannel ? -int(event.activity) : int(event.activity));
        }
        return steps;
    }
    static std::vector<int> List(std::initializer_list<EVideoActivity> ofNone,
                                 std::initializer_list<EVideoActivity> ofChannel = {}) {
        std::vector<int> steps;
        for (auto step : ofNone) steps.push_back(int(step));
        for (auto step : ofChannel) steps.push_back(-int(step));
        return steps;
    }
    void Show() {
        answers.clear();
        MoPubAdManager::ShowVideo(kChannel, [this](bool watched) { answers.push_back(watched); });
    }
    std::vector<bool> answers;
};

TEST_F(MoPubAdManagerTest, ThereAreNoneWithoutAProvider) {
    EXPECT_FALSE(MoPubAdManager::IsVideoAvailable(true));
    Show();
    EXPECT_THAT(answers, ElementsAre(false));
    EXPECT_THAT(Steps(), IsEmpty());
}

TEST_F(MoPubAdManagerTest, EachEndsAsItDoes) {
    const struct {
        EVideoEnd end;
        std::vector<bool> answers;
        std::vector<int> steps; // without their order
    } cases[] = {
        {EVideoEnd::Watched,
         {true},
         List({VideoNetworkRequest, VideoNetworkSuccess}, {VideoPlayTime, VideoReward})},
        {EVideoEnd::CutShort, {}, List({VideoNetworkRequest, VideoNetworkSuccess}, {VideoPlayTime})},
        {EVideoEnd::Refused, {false}, List({VideoNetworkRequest, VideoNetworkSuccess}, {FailedToPlay})},
    };
    for (auto& [end, answered, steps] : cases) {
        TestVideos::Use({end});
        Steps();
        ASSERT_TRUE(MoPubAdManager::IsVideoAvailable());
        Show();
        EXPECT_FALSE(MoPubAdManager::IsVideoAvailable()) << "it plays";
        EXPECT_THAT(Steps(), testing::UnorderedElementsAreArray(steps));
        EXPECT_EQ(answers, answered);
        EXPECT_TRUE(MoPubAdManager::IsVideoAvailable()) << "the next one";
    }
}

TEST_F(MoPubAdManagerTest, OneThatDoesntLoadIsTriedAgainByTheNextWindow) {
    TestVideos::Use("missing,watched");
    EXPECT_FALSE(MoPubAdManager::IsVideoAvailable(true)) << "it is on its way";
    EXPECT_EQ(Steps(), List({VideoNetworkRequest, VideoNetworkFail}));
    EXPECT_FALSE(MoPubAdManager::IsVideoAvailable());
    EXPECT_THAT(Steps(), IsEmpty());
    EXPECT_FALSE(MoPubAdManager::IsVideoAvailable(true));
    EXPECT_EQ(Steps(), List({VideoNetworkRequest, VideoNetworkSuccess}));
    EXPECT_TRUE(MoPubAdManager::IsVideoAvailable());
    EXPECT_FALSE(TestVideos::Use("watched,perhaps"));
}

TEST_F(MoPubAdManagerTest, PlayersMayWatchSoMany) {
    TestVideos::Use();
    Steps();
    MoPubAdManager::SetWatchAdRemainCount(1);
    MoPubAdManager::ShowVideo(kChannel, {});
    Steps();
    EXPECT_FALSE(MoPubAdManager::IsVideoAvailable(true));
    MoPubAdManager::AddAdRemainCount();
    EXPECT_TRUE(MoPubAdManager::IsVideoAvailable());
}

TEST_F(MoPubAdManagerTest, ARewardMayShowTheNextOne) {
    TestVideos::Use();
    Steps();
    int watched = 0;
    std::function<void(bool)> again = [&](bool isWatched) {
        watched += isWatched;
        engine::MainThread::Post([&] {
            if (watched < 2) MoPubAdManager::ShowVideo(kChannel, again);
        });
    };
    MoPubAdManager::ShowVideo(kChannel, again);
    Steps();
    Steps();
    EXPECT_EQ(watched, 2);
}

TEST_F(MoPubAdManagerTest, WhatTheyEarnIsPassedOn) {
    VideoProvider::revenuePaid.Raise({.unit = "u", .networkName = "n", .placement = "p", .amount = 0.5});
    EXPECT_THAT(
        Take(),
        ElementsAre(
            R"({"AppVersion":null,"AdUnitId":"u","AdUnitName":null,"AdUnitFormat":null,"ImpressionId":null,"Currency":"0.5","PublisherRevenue":null,"AdGroupId":null,"AdGroupName":null,"AdGroupType":null,"AdGroupPriority":null,"Country":"","Precision":null,"NetworkName":"n","NetworkPlacementId":"","JsonRepresentation":null,"Placement":"p"})"));
}

}
}
