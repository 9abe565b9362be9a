/*
 * Combines an item with the table row of its id to tell its class, its next improvement, its
 * attributes and its order in a list. Rows are looked up anew at each call and nothing is kept
 * here, so the results follow the current tables, equipment and club. An id without a row gives a
 * plain fallback, such as the item's own quality or empty attributes. The attribute overloads all
 * end in ComputeAttributes, with scales from the global row.
 */
#include "game/data/EquipValues.h"

#include "common/GameConstDefine.h"
#include "common/rules/OfferedExperience.h"
#include "common/tables/GlobalConfigData.h"
#include "common/tables/RewardTables.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ClubManager.h"

namespace game {

// An item that is no ball, or has no row, counts as Weight.
EBallType GetBallType(const EquipItem& item) {
    const EquipmentData* row = FindRow<EquipmentData>(item.id);
    return row && row->equipType == EquipType::Ball ? row->ballType : EBallType::Weight;
}

EquipQuality ClassOf(const EquipItem& item) {
    const EquipmentData* row = FindRow<EquipmentData>(item.id);
    if (!row) return EquipQuality(item.quality);
    if (row->equipType != EquipType::Ball) return row->equipQuality;
    // A ball's own quality can be above its row's, but one below it doesn't count: row 2 and item
    // 3 give 3, row 2 and item 1 give 2.
    return std::max(row->equipQuality, EquipQuality(item.quality));
}

bool EnableEffect(const EquipItem& item) {
    const EquipmentData* row = FindRow<EquipmentData>(item.id);
    return row && item.level >= row->unlockEffLevel;
}

// ---- what makes a ball better

std::optional<LevelStep> NextLevel(const EquipItem& ball) {
    const EquipmentData* row = FindRow<EquipmentData>(ball.id);
    return row ? NextLevel(*row, ball.level) : std::nullopt;
}

// False as well when there is no next level, however much experience the ball has.
bool CanLevelUp(const EquipItem& ball) {
    const auto next = NextLevel(ball);
    return next && ball.exp >= next->exp;
}

// Levels come first. Material is asked for only when NextLevel gives nothing, and a step without
// materialId is thus one of experience.
std::optional<BallStep> NextStep(const EquipItem& ball) {
    if (const auto next = NextLevel(ball))
        return BallStep{.has = ball.exp, .needs = next->exp, .coins = next->coin};
    const auto* row = FindRow<EquipmentData>(ball.id);
    const auto* upgrade = Tables().GetEquipUpgradeData(EquipQuality(ball.quality));
    // The row's upgradeQuality is the ceiling: with 4 there, a ball of quality 3 still has a step
    // and one of quality 4 has none.
    if (!row || row->expBall || !upgrade || ball.quality >= int(row->upgradeQuality)) return {};
    return BallStep{.materialId = upgrade->materialId,
                    .has = Player().GetMaterialItemNum(upgrade->materialId),
                    .needs = upgrade->materialNeed,
                    .coins = upgrade->upgradeCoin};
}

// A ball that is both new and ready to level up counts once.
int CountBallsToSee() {
    return int(std::ranges::count_if(Equipment().GetOwnedBallList(), [](const EquipItem& ball) {
        return Equipment().IsNewEquipment(ball.uuid) || CanLevelUp(ball);
    }));
}

// False for a ball that the player doesn't own, and for experience balls.
bool HasAllOf(int ballId) {
    const auto* row = FindRow<EquipmentData>(ballId);
    const EquipItem* ball = Equipment().GetBall(ballId);
    return ball && row && !row->expBall && LackingExperience(*ball, *row) == 0;
}

// ---- attributes

static AttributeScales Scales() {
    // Without row 0 the default scales apply.
    const GlobalConfigData* global = FindRow<GlobalConfigData>(0);
    return global ? AttributeScales::Of(*global) : AttributeScales{};
}

EquipAttributeInfo GetEquipAttributeInfo(const EquipmentData& config, int level, int clubBonus) {
    return ComputeAttributes(config, level, clubBonus, Scales());
}

// Describes the kind of item as it starts out: at its base level and without a club's bonus.
EquipAttributeInfo GetEquipAttributeInfo(const EquipmentData& config) {
    EquipAttributeInfo info = GetEquipAttributeInfo(config, config.baseLevel, 0);
    info.maxLevel = false; // even if it has only one level
    return info;
}

// The first row is the bonus of the best clubs, which have the highest level.
static int ClubBonus(const ClubInfo& club) {
    // With 5 rows, a club of level 5 reads id 0 and one of level 1 reads id 4. An id that isn't in
    // the table gives no bonus.
    const auto levels = int(Tables().GetAllData<ClubBuffData>().size());
    const auto* bonus = FindRow<ClubBuffData>(levels - club.buffLevel);
    return bonus ? bonus->attributeAdd : 0;
}

EquipAttributeInfo GetEquipAttributeInfo(const EquipItem& item, const std::optional<ClubInfo>& club) {
    const EquipmentData* config = FindRow<EquipmentData>(item.id);
    if (!config) return {};
    return ComputeAttributes(*config, item, club ? ClubBonus(*club) : 0, Scales());
}

// The bonus is that of the current club, whoever has the item. Pass a club to the other overload
// to use a different one.
EquipAttributeInfo GetEquipAttributeInfo(const EquipItem& item) {
    const ClubManager* clubs = Module<ClubManager>::Instance();
    return GetEquipAttributeInfo(item, clubs ? clubs->CurClubInfo : std::nullopt);
}

std::array<int, 5> GetPoints(const EquipItem& ball) {
    const EquipAttributeInfo info = GetEquipAttributeInfo(ball);
    // The result is indexed by EquipAttribute, so a new order of the enum must stop the build
    // here. Index 3 stays 0.
    static_assert(int(EquipAttribute::Weight) == 1 && int(EquipAttribute::Speed) == 2 &&
                  int(EquipAttribute::Trail) == 4);
    return {info.size, info.weight, info.speed, 0, info.trail};
}

// ---- balls that nobody owns

EquipItem InitEquipItemFromConfig(int level, const EquipmentData& config) {
    // 999 and 1111 mean nothing: they only show that the item is none of a player's.
    return {.uuid = "test",
            .id = config.id,
            .level = level,
            .remainDuration = 999,
            .quality = int(config.equipQuality),
            .volume = config.sizeShow,
            .weight = config.weightShow,
            .speed = config.speedShow,
            .aim = config.aim,
            .trail = config.trailShow,
            .curAttr = EquipAttribute::Aim,
            .curAttrValue = 1111};
}

// ---- showing and sorting them

engine::Color GameUtil::GetBallTrailColor(EBallType type) {
    using namespace GameConstDefine;
    switch (type) {
    case EBallType::Speed:
        return speedTrailColor;
    case EBallType::Size:
        return sizeTrailColor;
    case EBallType::Trail:
        return trailTrailColor;
    // Takes Weight and any value that isn't listed, so there is a colour in every case.
    default:
        return weightTrailColor;
    }
}

// The id decides between items of the same class, which keeps their order the same from one sort
// to the next.
bool GameUtil::SortEquipItemAscend(const EquipItem& l, const EquipItem& r) {
    return std::pair(ClassOf(l), l.id) < std::pair(ClassOf(r), r.id);
}
// Swaps the arguments instead of negating the result: equal items must compare false both ways, or
// std::sort has undefined behaviour.
bool GameUtil::SortEquipItemDescend(const EquipItem& l, const EquipItem& r) {
    return SortEquipItemAscend(r, l);
}
// Compares rows alone, so a quality that an item has gained plays no part, unlike in
// SortEquipItemAscend.
bool GameUtil::SortEquipmentDataAscend(const EquipmentData& l, const EquipmentData& r) {
    return std::pair(l.equipQuality, l.id) < std::pair(r.equipQuality, r.id);
}
bool GameUtil::SortEquipmentDataDescend(const EquipmentData& l, const EquipmentData& r) {
    return SortEquipmentDataAscend(r, l);
}

}
