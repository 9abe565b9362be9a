/*
 * Writes small tables into a folder, loads them through the hub and checks the rows, the order of
 * keys and the errors that come of it. A damaged table makes the load fail with the place of the
 * fault, while a missing one is only logged. Most tests follow the same order: write, load, then
 * look up, because the hub sees a changed file only at the next load. Rows that need no hub are
 * tested at the end on their own.
 */
#include "common/tables/LevelConfig.h"
#include "common/tables/SpareRows.h"
#include "engine/base/Worker.h"
#include "engine/scene/World.h"
#include "tests/game/data/TableFolder.h"

#include <gmock/gmock.h>

using namespace game;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

using GameDataHubTest = TableFolder;

TEST_F(GameDataHubTest, KeepsRowsInFileOrderAndLogsMissingKeys) {
    // The key 9 comes first on purpose, as sorting would put 2 before it. No field is called
    // "later", and such extra ones must not stop the load.
    WriteText("Shop", R"([{"id": 9, "later": 1}, {"id": 2}])");
    EXPECT_EQ(hub.GetData<ShopData>(9), nullptr) << "before loading";
    // Asking before the load gives null without a word in the log. After it, a missing key is
    // logged with the type and the id.
    EXPECT_THAT(errors, IsEmpty());

    ASSERT_TRUE(hub.LoadGameData(0));
    EXPECT_THAT(hub.GetKeyList<ShopData>(), ElementsAre(9, 2));
    ASSERT_TRUE(hub.GetData<ShopData>(2));
    EXPECT_EQ(hub.GetData<ShopData>(2)->id, 2);
    EXPECT_EQ(hub.GetData<ShopData>(3), nullptr);
    EXPECT_THAT(errors, Contains(HasSubstr("no row of game::ShopData with the id 3")));
}

TEST_F(GameDataHubTest, LoadsLadderRewardsOnlyForTheLeague) {
    Write<LadderRewardData>("LadderReward", {{.levelId = 1}, {.levelId = 2}});
    ASSERT_TRUE(hub.LoadGameData(0));
    EXPECT_EQ(hub.GetDataManager<LadderRewardData>(), nullptr);
    ASSERT_TRUE(hub.LoadGameData(1));
    // The keys are 0 and 1, the positions in the file, and not the levelId values 1 and 2.
    EXPECT_THAT(hub.GetKeyList<LadderRewardData>(), ElementsAre(0, 1)) << "their places";
}

TEST_F(GameDataHubTest, NamesFileRowAndFieldOfADamagedTable) {
    // Rows are counted from 0, so [1] is the second one. The last text is no complete JSON, so
    // only the file can be named.
    for (auto [text, error] :
         {std::pair{R"([{"id": 1}, {"id": 2, "cost": "x"}])", "Shop.json[1].cost: expected a"},
          std::pair{R"([{"id": 1}, {"id": 1}])", "Shop.json[1]: its key is taken"},
          std::pair{R"([{"id": 1})", "Shop.json"}}) {
        WriteText("Shop", text);
        EXPECT_THAT(hub.LoadGameData(0).error, HasSubstr(error));
        EXPECT_THAT(errors, Contains(HasSubstr("Read game config error")));
    }
    const std::filesystem::path shop = folder / "Json/Shop.json";
    std::filesystem::remove(shop);
    // A folder in the place of the file exists but can't be read. That fails the load, unlike a
    // file that isn't there at all.
    std::filesystem::create_directory(shop);
    EXPECT_EQ(hub.LoadGameData(0).error, "Shop.json: can't be read");
    std::filesystem::remove(shop);
    WriteText("Shop", "[]");
    EXPECT_TRUE(hub.LoadGameData(0)) << "a second try";
}

class ReadTablesAheadTest : public TableFolder {
protected:
    // Work meant for another thread is done at once, so a single frame is enough for the reading
    // to end. The setting is global, hence the destructor that takes it back.
    ReadTablesAheadTest() { engine::Worker::SetSynchronous(true); }
    ~ReadTablesAheadTest() override { engine::Worker::SetSynchronous(false); }
};

TEST_F(ReadTablesAheadTest, CountsForTheNextLoadOnly) {
    WriteText("Shop", R"([{"id": 9}])");
    // Broken on purpose: the reading ahead ends without trouble, and the error is told only by the
    // load that uses what was read.
    WriteText("Wheel", "[{");
    engine::Entity reader;
    const auto task = engine::StartTask(reader, ReadTablesAhead());
    engine::World::RunFrame(0.02f);
    ASSERT_FALSE(task.IsRunning());
    // Changed after the reading, so the keys tell where the rows came from: 9 from the reading
    // ahead, 2 from the file.
    WriteText("Shop", R"([{"id": 2}])");
    EXPECT_THAT(hub.LoadGameData(0).error, HasSubstr("Wheel.json"));
    // The shop has its rows although the load failed because of another table.
    EXPECT_THAT(hub.GetKeyList<ShopData>(), ElementsAre(9));
    WriteText("Wheel", "[]");
    // What was read ahead is used up by the failed load too, so this one reads both files anew.
    EXPECT_TRUE(hub.LoadGameData(0));
    EXPECT_THAT(hub.GetKeyList<ShopData>(), ElementsAre(2));
}

TEST_F(GameDataHubTest, GoesOnWithoutAMissingTable) {
    std::filesystem::remove(folder / "Json/PinShape.json");
    EXPECT_TRUE(hub.LoadGameData(0));
    EXPECT_THAT(errors,
                Contains(HasSubstr("Load game config error " + (folder / "Json/PinShape.json").string())));
    // The table has no manager at all, rather than an empty one, so callers must expect null here.
    EXPECT_EQ(hub.GetDataManager<PinSolution>(), nullptr);
}

TEST_F(GameDataHubTest, FindsTheBandOfARating) {
    // -1 says that there are no bands yet. Once they are loaded, every rating tried below finds
    // one.
    EXPECT_EQ(hub.GetEloDataIndex(500), -1);
    // The rows are out of order on purpose. Indices count the bands by rising scoreMin, so the ids
    // 3, 7 and 5 have the indices 0, 1 and 2.
    Write<EloData>("Elo",
                   {{.id = 7, .scoreMin = 1000}, {.id = 3, .scoreMin = 0}, {.id = 5, .scoreMin = 2000}});
    ASSERT_TRUE(hub.LoadGameData(0));
    // A scoreMin belongs to its own band: 999 is still in the first, 1000 in the second. Ratings
    // below the lowest band or far above the highest get the nearest one.
    for (auto [score, index, id] :
         {std::tuple{-5, 0, 3}, {999, 0, 3}, {1000, 1, 7}, {1999, 1, 7}, {2000, 2, 5}, {10000, 2, 5}}) {
        EXPECT_EQ(hub.GetEloDataIndex(score), index) << score;
        EXPECT_EQ(hub.GetEloDataId(score), id) << score;
    }
    EXPECT_EQ(hub.GetEloDataIndexById(5), 2);
    // An unknown id gives the lowest band, not -1.
    EXPECT_EQ(hub.GetEloDataIndexById(4), 0);
}

TEST_F(GameDataHubTest, MakesSolutionsOfPinLayouts) {
    Write<PinLayoutData>("PinLayout", {{.id = 7, .shape = {1, 2, 3}}});
    ASSERT_TRUE(hub.LoadGameData(0));
    ASSERT_THAT(hub.PinSolutions(), SizeIs(1));
    const PinSolution& solution = hub.PinSolutions()[0];
    // The solution takes the layout's id as its index, and each number in shape becomes the id of
    // one entry in datas, in the same order.
    EXPECT_EQ(solution.index, 7);
    ASSERT_THAT(solution.datas, SizeIs(3));
    EXPECT_EQ(solution.datas[2].id, 3);
}

TEST_F(GameDataHubTest, FindsUpgradesByClass) {
    Write<EquipmentUpgradeData>("EquipmentUpgrade", {{.id = 4, .quality = EquipQuality::A}});
    ASSERT_TRUE(hub.LoadGameData(0));
    // The search goes by quality. The row's id 4 plays no part in it.
    const auto* upgrade = hub.GetEquipUpgradeData(EquipQuality::A);
    ASSERT_TRUE(upgrade);
    EXPECT_EQ(upgrade->id, 4);
    EXPECT_EQ(hub.GetEquipUpgradeData(EquipQuality::S), nullptr);
}

TEST_F(GameDataHubTest, AMissingLevelLeavesItsPlaceEmpty) {
    // Level 1 is left out. Its place stays empty instead of being closed up, or else level 2 would
    // be found under 1.
    for (int level : {0, 2}) WriteLevel(level, engine::WriteJson(LevelConfig{.levelID = level}));
    ASSERT_TRUE(hub.LoadGameData(0));
    EXPECT_THAT(errors, Contains("Cannot get level config 1"));
    EXPECT_EQ(hub.GetLevelConfig(1), nullptr);
    ASSERT_TRUE(hub.GetLevelConfig(2));
    EXPECT_EQ(hub.GetLevelConfig(2)->levelID, 2);
    for (int id : {-1, 36}) {
        EXPECT_EQ(hub.GetLevelConfig(id), nullptr);
        // The newest error is checked, so each id has to log its own message.
        EXPECT_EQ(errors.back(), engine::Concat("level ", id, " not exist"));
    }
}

TEST_F(GameDataHubTest, SavesWhatItCanLoad) {
    const std::filesystem::path file = folder / "layouts.json";
    ASSERT_TRUE(
        GameDataHub::Save<PinSolution>(file, {{.index = 4, .datas = {{.id = 2, .realPos = {1, 0, -2}}}}}));
    ASSERT_TRUE(hub.LoadGameConfig<PinSolution>(file));
    ASSERT_TRUE(hub.GetData<PinSolution>(4));
    EXPECT_EQ(hub.GetData<PinSolution>(4)->datas[0].realPos, engine::Vec3(1, 0, -2));
}

TEST(EquipmentUpgrade, AnswersOnlyForItsLevels) {
    EquipmentUpgradeData row{.xpOffer = {5, 6}, .xpRequire = {10, 20}, .levelUpCoin = {100, 200}};
    // Levels count from 1 and the lists from 0, so level 1 takes the first entry. Levels 0 and 3
    // lie outside and give 0 instead of reading past the list.
    for (auto [level, offer, require, coin] :
         {std::tuple{0, 0, 0, 0}, {1, 5, 10, 100}, {2, 6, 20, 200}, {3, 0, 0, 0}}) {
        EXPECT_EQ(row.GetXpOffer(level), offer);
        EXPECT_EQ(row.GetXpRequire(level), require);
        EXPECT_EQ(row.GetLevelUpCost(level), coin);
    }
}

TEST(SpareRows, AreReadLikeAllOthers) {
    LevelConfiguration levels;
    ASSERT_TRUE(
        engine::ReadJson(R"({"version":"2","levelConfigs":[{"levelId":4,"bowlingScene":3}]})", levels));
    EXPECT_EQ(levels.levelConfigs.at(0).round, 1) << "unless it says so";
    DataManager<EloProductionData> bands;
    // Init takes the JSON text itself, so no file or hub is needed. Enums are written as numbers:
    // the 3 in equipQuality is read as A.
    ASSERT_TRUE(bands.Init(R"([{"id":7,"coinRange":[10,50],"equipQuality":[0,3]}])"));
    EXPECT_EQ(bands.GetData(7)->coinRange.back(), 50);
    EXPECT_EQ(bands.GetData(7)->equipQuality.back(), EquipQuality::A);
    DataManager<ActivityOpenData> days;
    ASSERT_TRUE(days.Init(R"([{"id":1,"day":6,"type":[1,2]}])"));
    EXPECT_EQ(days.GetData(1)->type.back(), FunPlayType::strikeMaster);
}

}
