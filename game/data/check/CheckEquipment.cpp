// Checks balls and pins, with what raises balls to the next level or class.
#include "game/data/check/ContentChecker.h"

#include "common/GameConstDefine.h"
#include "common/rules/BallAttributes.h"
#include "engine/assets/Assets.h"

#include <set>

namespace game {

namespace {

// Rows that the code names.
constexpr int kTestBall = 0, kTestPins = 30, kAnimatedBall = 70;
// BallController turns balls of these ids in ways of their own, which only suit certain models.
constexpr int kTurnedModels[] = {54, 57, 65, 71, 72};

// With the bonus of the best clubs, a ball must not leave the scales on which attributes are shown.
void CheckScales(ContentChecker& check, const EquipmentData& ball, const GlobalConfigData& config,
                 int clubBonus) {
    // Only the max values of the result are used below, so one call per ball covers its top level.
    const EquipAttributeInfo info = ComputeAttributes(ball, ball.baseLevel, 0, AttributeScales::Of(config));
    const struct {
        const char* name;
        int top, least, most;
    } scales[] = {{"weight", info.maxWeight, config.minWeight, config.maxWeight},
                  {"speed", info.maxSpeed, config.minSpeed, config.maxSpeed},
                  {"size", info.maxSize, config.minSize, config.maxSize},
                  {"trail", info.maxTrail, config.minTrail, config.maxTrail}};
    // The bonus counts only towards the upper end. With a scale up to 100 and a bonus of 5, a top
    // value of 95 passes and 96 doesn't.
    for (const auto& scale : scales)
        check.Expect(scale.top >= scale.least && scale.top + clubBonus <= scale.most,
                     engine::Concat(scale.name, " leaves its scale at the top level with the club's bonus"));
}

void CheckBall(ContentChecker& check, const EquipmentData& ball, const GlobalConfigData& config,
               int clubBonus) {
    // A ball from level 1 to 5 has 4 steps, so each of its lists needs 4 entries. If maxLevel were
    // below baseLevel, the cast would wrap to a huge number that no list can match, so the mistake
    // still shows.
    const auto steps = std::size_t(ball.maxLevel - ball.baseLevel);
    check.Expect(ball.maxLevel <= GameConstDefine::MAX_BALL_LEVEL, "maxLevel is above 5");
    for (const auto* list : {&ball.lvlupWeight, &ball.lvlupSpeed, &ball.lvlupSize, &ball.lvlupTrail,
                             &ball.lvlupNum, &ball.lvlupCoin})
        check.Expect(list->size() == steps, "a lvlup list doesn't have one entry for each level step");
    CheckScales(check, ball, config, clubBonus); // which bears lists of a wrong length
    // A ball unlocked by the ladder names a league; for the others unlockCondition is a text that
    // players read, so it must be a known term.
    if (ball.unlockType == UnlockType::ELO)
        check.Row<EloData>(ball.unlockEloId);
    else
        check.Term(ball.unlockCondition);
    // Fragments are looked up by the ball's own id. CheckFragments tests the same link from the
    // other side.
    check.Row<FragmentData>(ball.id);
}

void CheckPins(ContentChecker& check, const EquipmentData& pins) {
    check.Term(pins.pinWeightDes);
    check.File("layouts/Prefab/Pin/" + pins.pinModel + ".xml");
    // Together with the two length checks below, this means three durations, three costs and three
    // kinds of cost, or none of them.
    check.Expect(pins.duration.empty() || pins.duration.size() == 3, "there must be three offers, or none");
    check.SameLength("duration and cost", pins.duration, pins.cost);
    check.SameLength("duration and costType", pins.duration, pins.costType);
}

void CheckClasses(ContentChecker& check) {
    check.ForEach<EquipmentUpgradeData>([&](const EquipmentUpgradeData& row, int place) {
        // The quality serves as the place in the table: the first row has quality 0, the second 1.
        // A row left out or swapped shifts those after it and is reported.
        check.Expect(int(row.quality) == place, "there must be one row for each quality, in order");
        // These lists have an entry for each level, unlike the lvlup lists of a ball, which have
        // one for each step between levels.
        for (auto* list : {&row.xpOffer, &row.xpRequire, &row.levelUpCoin, &row.attrAdd})
            check.Expect(list->size() == GameConstDefine::MAX_BALL_LEVEL,
                         "a list doesn't have one entry for each level");
        check.Row<UpgradeMaterialData>(row.materialId);
    });
    check.ForEach<QualityData>([&](const QualityData& row, int place) {
        check.Expect(row.id == place, "the ids must be the qualities, in order");
        check.Term(row.qualityName);
        check.Term(row.qualityBallName);
    });
    check.ForEach<UpgradeMaterialData>([&](const UpgradeMaterialData& row, int) {
        check.Term(row.name);
        check.Term(row.description);
        check.Picture(row.icon);
        check.Expect(row.quality >= EquipQuality::D && row.quality <= EquipQuality::S,
                     "quality must be 0 to 4");
    });
}

void CheckFragments(ContentChecker& check) {
    check.ForEach<FragmentData>([&](const FragmentData& row, int) {
        check.Term(row.name);
        check.Picture(row.icon);
        check.Expect(row.compoundNum > 0, "compoundNum must be above 0");
        // For common fragments equipmentId holds a quality, not the id of a ball. Quality 0 is
        // refused, so the lowest class has no common fragments.
        if (row.isCommon) {
            check.Expect(row.equipmentId >= 1 && row.equipmentId <= 4,
                         "equipmentId must be a quality from 1 to 4");
        } else {
            // For a ball with id 12, both id and equipmentId must be 12, and a row 12 must exist
            // in the equipment table.
            check.Expect(row.equipmentId == row.id, "a ball's fragments have its id");
            check.Row<EquipmentData>(row.equipmentId);
        }
    });
}

}

void CheckEquipment(ContentChecker& check) {
    // The settings are read directly and not through ForEach, so the place that messages begin
    // with is set by hand.
    check.place = "GlobalConfig: ";
    const GlobalConfigData& config = *check.hub.GlobalConfig();
    // Applies only when everything is checked. With a minSize of 100, a maxSize of 136 passes and
    // 137 doesn't.
    check.Expect(!check.checksAll || config.maxSize - config.minSize <= 36,
                 "balls more than 36 above minSize bowl badly");
    check.Expect(config.ballControl.size() == 4, "ballControl needs four entries");
    for (int id : config.initBallId) check.Row<EquipmentData>(id);
    for (int id : config.initPinId) check.Row<EquipmentData>(id);

    // The highest bonus of any club is found before the equipment is walked through, since
    // CheckBall needs it for each ball. Without clubs it stays 0.
    int clubBonus = 0;
    for (const ClubBuffData& buff : check.hub.GetAllData<ClubBuffData>())
        clubBonus = std::max(clubBonus, buff.attributeAdd);

    // Collects which types have a ball of class S. As a set it counts each type once, so two such
    // balls of one type don't make up for a type that has none.
    std::set<EBallType> best;
    check.ForEach<EquipmentData>([&](const EquipmentData& row, int) {
        check.Term(row.name);
        check.Picture(row.icon);
        check.Picture(row.iconAfter);
        check.File(engine::Assets::ImagePath("textures/" + row.resource));
        // Stands before pins and balls part ways, so pins may not use these ids either.
        check.Expect(!std::ranges::count(kTurnedModels, row.id),
                     "this id is for models that stand otherwise");
        // Pins leave here: what follows, including the count of types, is about balls only.
        if (row.equipType == EquipType::Pin) return CheckPins(check, row);
        CheckBall(check, row, config, clubBonus);
        check.Expect(row.ballType >= EBallType::Weight && row.ballType <= EBallType::Trail,
                     "ballType must be 0 to 3");
        if (row.equipQuality == EquipQuality::S) best.insert(row.ballType);
    });
    check.Expect(best.size() == 4, "each type needs a ball of class S");
    // The code uses these ids directly, so the rows must exist even if no other table refers to
    // them.
    for (int id : {kTestBall, kTestPins, kAnimatedBall}) check.Row<EquipmentData>(id);
    CheckClasses(check);
    CheckFragments(check);
}

}
