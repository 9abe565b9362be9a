// Modes for fun, of which two are open each day: a few tries, paid by the score.
#include "common/records/FunPlayRecords.h"
#include "common/tables/MatchTables.h"
#include "common/tables/RewardTables.h"
#include "server/rules/Belongings.h"
#include "server/rules/Leagues.h"
#include "server/rules/Times.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

class FunPlaysTest : public NewPlayerTest {
protected:
    using enum FunPlayType;
    static constexpr double kPlay = 60; // seconds, more than one takes

    void SetUp() override { // on a day with both
        for (int day = 0; day < 3 && !(Info(drunkBowling).isOpen && Info(strikeMaster).isOpen); day++)
            now += kDay;
        ASSERT_TRUE(Info(drunkBowling).isOpen && Info(strikeMaster).isOpen);
    }
    FunPlayInfo Info(FunPlayType type) {
        return Ask<FunPlayInfoResponse>(client, "FunPlayInfo", FunPlayInfoRequest{})
            .data->funPlayInfos.at(std::size_t(type));
    }
    EErrorCode Start(FunPlayType type) {
        return StatusOf<FunPlayStartResponse>(client, "FunplayStart",
                                              FunPlayStartRequest{.funPlayType = type});
    }
    Answered<FunPlayUploadResultResponse> Upload(FunPlayType type, int score) {
        return Ask<FunPlayUploadResultResponse>(
            client, "FunplayUploadResult", FunPlayUploadResultRequest{.funPlayType = type, .score = score});
    }
    void UseUpTries(FunPlayType type) {
        constexpr int kMany = 100;
        for (int i = 0; i < kMany && Start(type) == EErrorCode::None; i++) {
        }
    }
    // What the makers can set for all games.
    void SetTag(ETagType tag) { const_cast<OperationData&>(servers->store.tables.operation).tag = int(tag); }
};

TEST_F(FunPlaysTest, PaysTheGradeOfAScoreOnce) {
    const auto& row = servers->store.tables.GetAllData<ActivityConfigData>().at(0);
    for (auto [score, grade] :
         {std::pair(row.scoreGrade[2] - 1, ScoreGrade::B), {row.scoreGrade[3], ScoreGrade::S}}) {
        ASSERT_EQ(Start(drunkBowling), EErrorCode::None);
        now += kPlay;
        const auto result = Upload(drunkBowling, score).data.value();
        EXPECT_EQ(result.grade, grade);
        EXPECT_EQ(result.rewardItem->num, row.rewardNum[std::size_t(grade)]);
        EXPECT_EQ(result.funPlayInfo->bestScore, score);
        EXPECT_EQ(Upload(drunkBowling, score).status, EErrorCode::PlayCountLimited);
    }
    EXPECT_EQ(Start(drunkBowling), EErrorCode::PlayCountLimited) << "no try is left";
    now += kDay;
    EXPECT_EQ(Info(drunkBowling).bestScore, row.scoreGrade[3]) << "of all days";
}

// A few defeats don't cost a league, but games may show the one of the rating alone.
TEST_F(FunPlaysTest, PaysByTheLeagueThatGamesShow) {
    const ServerTables& tables = servers->store.tables;
    const auto& leagues = tables.GetAllData<EloData>();
    const auto& rows = tables.GetAllData<ActivityConfigData>();
    Change(client, [&](Visit& visit) {
        int& rating = visit.Mine<Profile>().eloScore;
        rating = leagues.at(1).scoreMin;
        NoteRating(visit, visit.me);
        rating--;
    });
    for (const auto& [tag, league] : {std::pair(ETagType::Newtag, 1), {ETagType::DefaultTag, 0}}) {
        SCOPED_TRACE(int(tag));
        SetTag(tag);
        ASSERT_EQ(Start(drunkBowling), EErrorCode::None);
        now += kPlay;
        const int shown = leagues[std::size_t(league)].id;
        const auto row = std::ranges::find_if(rows, [&](const ActivityConfigData& each) {
            return each.type == drunkBowling && each.eloId == shown;
        });
        ASSERT_NE(row, rows.end());
        EXPECT_EQ(Upload(drunkBowling, row->scoreGrade[3]).data->rewardItem->num, row->rewardNum[3]);
    }
}

TEST_F(FunPlaysTest, AVideoBringsATry) {
    UseUpTries(drunkBowling);
    const auto watch = [&] {
        now += 15;
        return StatusOf<FunPlayWatchAdResponse>(client, "FunPlayWatchAd",
                                                FunPlayWatchAdRequest{.funPlayType = drunkBowling});
    };
    for (int left = Info(drunkBowling).watchAdPlayCnt; left > 0; left--) {
        EXPECT_EQ(watch(), EErrorCode::None);
        EXPECT_EQ(Start(drunkBowling), EErrorCode::None);
    }
    EXPECT_EQ(watch(), EErrorCode::PlayCountLimited);
}

TEST_F(FunPlaysTest, TakesNoResultThatNobodyCanHaveThrown) {
    EXPECT_NE(Upload(drunkBowling, 10).status, EErrorCode::None) << "none was begun";
    Start(drunkBowling);
    EXPECT_NE(Upload(drunkBowling, 10).status, EErrorCode::None) << "at once";
    now += kPlay;
    for (auto [type, score] : {std::pair(drunkBowling, 151),
                               {drunkBowling, -1},
                               {dominoBowling, 10},
                               {BowlingChallenge, 10},
                               {FunPlayType(-1), 10}})
        EXPECT_NE(Upload(type, score).status, EErrorCode::None) << int(type) << ' ' << score;
    EXPECT_EQ(Upload(drunkBowling, 150).status, EErrorCode::None);

    Start(strikeMaster);
    now += kPlay;
    EXPECT_NE(Upload(strikeMaster, 21).status, EErrorCode::None) << "so many strikes take longer";
    EXPECT_EQ(Upload(strikeMaster, 12).status, EErrorCode::None);
}

TEST_F(FunPlaysTest, APlayThatWasCutShortComesBackOnce) {
    const int tries = Info(drunkBowling).freePlayCnt;
    for (int i = 0; i < 3; i++) {
        Start(drunkBowling);
        EXPECT_EQ(Info(drunkBowling).freePlayCnt, tries) << "its reply was lost, or it had no lane";
    }
    EXPECT_EQ(Upload(drunkBowling, 0).status, EErrorCode::PlayCountLimited) << "it is over";
    const auto triesAfterQuitting = [&] {
        Start(drunkBowling);
        now += kPlay;
        return Info(drunkBowling).freePlayCnt;
    };
    EXPECT_EQ(triesAfterQuitting(), tries) << "the game has ended";
    EXPECT_EQ(triesAfterQuitting(), tries - 1) << "who ends bad plays so has no more of them";
    EXPECT_EQ(Upload(drunkBowling, 10).status, EErrorCode::None);
    EXPECT_EQ(triesAfterQuitting(), tries - 1) << "this one may come back again";
    Start(drunkBowling);
    now += kPlay;
    const auto left =
        Ask<FunPlayInfoResponse>(client, "FunPlayInfo", FunPlayInfoRequest{.nothingThrown = true});
    EXPECT_EQ(left.data->funPlayInfos.at(0).freePlayCnt, tries - 1)
        << "who only looks at the lane loses nothing";
}

TEST_F(FunPlaysTest, APlayMayGoOnOverMidnight) {
    const int tries = Info(strikeMaster).freePlayCnt;
    Start(strikeMaster);
    now += kDay;
    EXPECT_EQ(Info(strikeMaster).freePlayCnt, tries) << "a new day has all its tries";
    EXPECT_EQ(Upload(strikeMaster, 1).status, EErrorCode::None);
}

TEST_F(FunPlaysTest, EachModeHasItsDays) {
    for (int day = 0; day < 3; day++, now += kDay) {
        int open = 0;
        for (auto type : {drunkBowling, dominoBowling, strikeMaster}) {
            open += Info(type).isOpen;
            EXPECT_EQ(Start(type) == EErrorCode::None, Info(type).isOpen);
        }
        EXPECT_EQ(open, 2);
    }
}

TEST_F(FunPlaysTest, TellsWhenAModeOpensOrCloses) {
    for (auto type : {drunkBowling, dominoBowling, strikeMaster})
        for (int change = 0; change < 2; change++) {
            const FunPlayInfo before = Info(type);
            now += double(before.timeRemain) - 1;
            EXPECT_EQ(Info(type).isOpen, before.isOpen);
            now++;
            EXPECT_NE(Info(type).isOpen, before.isOpen) << int(type);
        }
}

}

}
