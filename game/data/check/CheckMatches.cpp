// Checks lanes, pins, the ladder and its cups, and single levels.
#include "common/tables/LevelConfig.h"
#include "game/data/check/ContentChecker.h"

#include <set>

namespace game {

namespace {

constexpr int kPins = 10, kSpots = 61; // the grid in which they stand
constexpr int kLastTune = 7;           // the music of matches has the numbers 1 to this
constexpr int kMaxRounds = 10;

void CheckLanes(ContentChecker& check) {
    // Starts as true so that the first row may be of any type. With scene types 0, 0, 1, 0 the
    // fourth row is reported, as the row before it had already left the ladder.
    bool isLadder = true; // the row before was a lane of the ladder
    check.ForEach<SceneConfigData>([&](const SceneConfigData& row, int place) {
        check.Term(row.sceneNameKey);
        check.File("layouts/Scene/Hall/" + row.scenePath + ".xml");
        check.Picture(row.miniTexture);
        check.Picture(row.miniSpine);
        check.Picture(row.nameBackground);
        check.Picture(row.eloBackground);
        check.Expect(row.id == place, "the id must be the place in the table");
        check.Expect(isLadder || row.sceneType != 0, "the lanes of the ladder come first");
        // Must come after the check above, which needs the state of the row before.
        isLadder = row.sceneType == 0;
        check.Expect(row.bgm > 0 && row.bgm <= kLastTune, "bgm isn't a match's music");
        for (int id : row.pinShape) check.Row<PinLayoutData>(id);
        check.Expect(!row.pinShape.empty(), "no pin layout is offered");
    });
    check.place = "GlobalConfig: ";
    const GlobalConfigData& config = *check.hub.GlobalConfig();
    for (int id : {config.drunkSceneId, config.dominoSceneId, config.strikeSceneId, config.tutorialSceneId})
        check.Row<SceneConfigData>(id);
}

void CheckPinLayouts(ContentChecker& check) {
    check.ForEach<PinLayoutData>([&](const PinLayoutData& row, int place) {
        check.Expect(row.id == place, "the id must be the place in the table");
        check.Expect(row.shape.size() == kPins, "it must have ten pins");
        // Finds the first pair whose left spot is not below its right one: in 3, 5, 5 it stops at
        // the first 5. Reaching the end means that the spots strictly ascend, so no spot is used
        // twice.
        const auto wrong = std::ranges::adjacent_find(row.shape, std::ranges::greater_equal());
        check.Expect(wrong == row.shape.end(), "the spots must ascend");
        // Spots count from 0, so 60 is the last one in the grid.
        check.Expect(std::ranges::all_of(row.shape, [](int spot) { return spot >= 0 && spot < kSpots; }),
                     "a spot isn't in the grid");
    });
    check.ForEach<PinSolution>([&](const PinSolution& row, int) {
        check.Expect(row.datas.size() == kPins, "it must have ten pins");
        // Each pin's id must equal its index, so order matters as well as completeness.
        for (int i = 0; i < int(row.datas.size()); i++)
            check.Expect(row.datas[i].id == i, "its pins must be 0 to 9");
    });
}

void CheckLadderRewards(ContentChecker& check) {
    check.ForEach<LadderRewardData>([&](const LadderRewardData& row, int place) {
        check.Expect(row.levelId == place + 1, "levelId must count from 1");
        // Levels count from 1 and leagues from 0: the reward of level 1 belongs to league 0.
        check.Row<EloData>(row.levelId - 1);
        check.SameLength("reward_type and reward_id", row.reward_type, row.reward_id);
        check.SameLength("reward_type and reward_count", row.reward_type, row.reward_count);
        // Bounded by the shorter list, so lists of different lengths, reported above, aren't read
        // past their end.
        for (std::size_t i = 0; i < std::min(row.reward_type.size(), row.reward_id.size()); i++)
            check.Reward(row.reward_type[i], row.reward_id[i]);
        // The season's row at the same place may be missing, in which case the pointer is null and
        // the coins aren't compared.
        const auto* season = check.hub.GetData<EloSeasonRewardData>(place);
        for (std::size_t i = 0; i < std::min(row.reward_type.size(), row.reward_count.size()); i++)
            if (season && row.reward_type[i] == EItemType::Coin)
                check.Expect(!check.checksAll || row.reward_count[i] == season->seasonRewardCoin,
                             "EloSeasonReward must name the same coins");
    });
}

void CheckLadder(ContentChecker& check) {
    // Holds scoreMin of the row before. The first row is compared with 0 instead, so minimums of
    // 0, 100, 100 fail at the third row.
    int lastScore = -1;
    check.ForEach<EloData>([&](const EloData& row, int place) {
        check.Term(row.nameKey);
        check.Picture(row.icon);
        check.Row<SceneConfigData>(row.sceneId);
        check.Expect(row.id == place, "the id must be the place in the table");
        check.Expect(place > 0 ? row.scoreMin > lastScore : row.scoreMin == 0, "scoreMin must ascend from 0");
        check.Expect(row.round > 0 && row.round <= kMaxRounds, "round must be 1 to 10");
        // Updated last, so that the check above still sees the previous league.
        lastScore = row.scoreMin;
    });
    check.ForEach<EloSeasonRewardData>([&](const EloSeasonRewardData& row, int place) {
        check.Expect(row.eloId == place, "there must be one row for each league, in order");
        check.SameLength("rewardQuality and rewardNum", row.rewardQuality, row.rewardNum);
    });
    // The loop above sees only rows that exist, so leagues without a row at the end of the table
    // show up only by comparing lengths.
    check.SameLength("the table and Elo", check.hub.GetAllData<EloSeasonRewardData>(),
                     check.hub.EloDataList());
    CheckLadderRewards(check);
    check.ForEach<TournamentConfigData>([&](const TournamentConfigData& row, int) {
        check.Row<EloData>(row.eloId);
        // A fee in real money isn't an amount but the id of a product, which must exist.
        if (row.entryFeeType == CostType::CP) check.Row<IdentifierData>(row.entryFee);
        for (std::size_t size : {row.winCurrencyType.size(), row.winCurrencyNum.size(),
                                 row.rewardQuality.size(), row.rewardEquipNum.size()})
            check.Expect(size == 4, "a list doesn't have one entry for each stage");
    });
}

void CheckLevels(ContentChecker& check) {
    int levels = 0;
    check.ForEach<SingleGameConfigData>([&](const SingleGameConfigData& row, int) {
        check.Row<SceneConfigData>(row.sceneId);
        // Groups hold several levels each; the sum is compared with the number of levels that the
        // game knows.
        levels += row.levelNum;
    });
    // A server of a newer version may have more.
    const bool areEnough = check.checksAll ? levels == kLevelCount : levels >= kLevelCount;
    check.Expect(areEnough, engine::Concat("the groups have ", levels, " levels in all"));
    // Many levels may share an obstacle. Gathering the names in a set means that each layout is
    // looked for once.
    std::set<std::string> obstacles;
    // Goes by the game's own count and not by a table, so that a level that is absent is noticed.
    for (int id = 0; id < kLevelCount; id++) {
        check.place = engine::Concat("level ", id, ": ");
        check.Row<SingleGameRewardData>(id);
        const LevelConfig* level = check.hub.GetLevelConfig(id);
        if (!level) {
            check.Fault("is missing");
            // Without a level there is nothing to look at below, and the pointer must not be
            // followed.
            continue;
        }
        check.Expect(level->levelID == id, "has the id of another");
        check.Expect(level->LevelRounds() >= 3 && level->LevelRounds() <= kMaxRounds,
                     "must have 3 to 10 rounds");
        // A frame of bowling brings at most 30 points, so 10 rounds allow a goal of up to 300 and
        // 3 rounds one of up to 90. The upper limit applies only when everything is checked.
        check.Expect(level->completeScore > 0 &&
                         (!check.checksAll || level->completeScore <= 30 * level->LevelRounds()),
                     "nobody could reach the score");
        for (const RoundObstacleList& round : level->roundObstacleList)
            for (const ObstacleConfig& obstacle : round.obstacleList)
                obstacles.insert(obstacle.obstaclePrefab);
    }
    // The obstacles come from all levels together, so messages can't name a single level any more.
    check.place = "levels: ";
    for (const std::string& obstacle : obstacles) check.File("layouts/" + obstacle + ".xml");
}

}

void CheckMatches(ContentChecker& check) {
    CheckLanes(check);
    CheckPinLayouts(check);
    CheckLadder(check);
    CheckLevels(check);
    check.place = "GrandPrixConfig: ";
    // Row 0 is asked for by number, so it must exist whatever else the table holds.
    check.Row<MatchConfigData>(0);
    check.place = "Unlock: ";
    // The loop includes END, so a row is needed for that value too.
    for (int feature = 0; feature <= int(Features::END); feature++) check.Row<UnlockConditionData>(feature);
}

}
