// Checks what players can win, clubs, and what a profile shows.
#include "game/data/check/ContentChecker.h"

#include "engine/base/Localization.h"
#include "game/data/managers/PerttyManager.h"

namespace game {

namespace {

constexpr int kSectors = 10;     // of each wheel
constexpr int kGrades = 4;       // that a score in a fun mode can have
constexpr int kScoreOptions = 6; // for the rating that a club can ask of new members

void CheckFunModes(ContentChecker& check) {
    check.ForEach<ActivityConfigData>([&](const ActivityConfigData& row, int) {
        // The three lists are read side by side: entry 2 of each belongs to the same grade.
        for (std::size_t size : {row.scoreGrade.size(), row.rewardType.size(), row.rewardNum.size()})
            check.Expect(size == kGrades, "a list doesn't have one entry for each grade");
        // Equal neighbours pass, so 50, 50, 80, 90 is accepted, but 50, 40, 80, 90 isn't.
        check.Expect(std::ranges::is_sorted(row.scoreGrade), "the grades must ascend");
        check.Expect(row.round > 0, "it has no rounds");
    });
    // Every mode needs a row in every league. With 8 leagues that makes 24 pairs, and each pair
    // without a row gets a message of its own.
    for (FunPlayType mode :
         {FunPlayType::drunkBowling, FunPlayType::dominoBowling, FunPlayType::strikeMaster})
        for (const EloData& league : check.hub.EloDataList()) {
            // A row fits only if both its mode and its league match. One is enough, and further
            // rows for the same pair aren't reported.
            const auto fits = [&](const auto& row) { return row.type == mode && row.eloId == league.id; };
            check.Expect(std::ranges::any_of(check.hub.GetAllData<ActivityConfigData>(), fits),
                         engine::Concat("no row for mode ", int(mode), " in league ", league.id));
        }
}

void CheckClubs(ContentChecker& check) {
    check.ForEach<ClubBuffData>([&](const ClubBuffData& row, int place) {
        // The strength falls as the rank's number rises. At place 1 the row must have id 1,
        // buffLevel 5 - 1 = 4 and clubRank 1 + 1 = 2.
        check.Expect(row.id == place && row.buffLevel == 5 - place && row.clubRank == 1 + place,
                     "id, buffLevel and clubRank must be 0 5 1, 1 4 2 … 4 1 5");
    });
    // The loop above can't notice rows missing at the end, so the number of rows is checked apart.
    check.Expect(check.hub.GetAllData<ClubBuffData>().size() == 5, "there must be five rows");
    check.place = "ClubConfig: ";
    const ClubConfigData& club = *check.hub.ClubConfig();
    for (int id : {club.clubChest, club.clubChestPurchase}) check.Row<BoxData>(id);
    check.Row<IdentifierData>(club.clubChestPurchasePoint);
    check.Expect(club.winNormal.size() == 2 && club.winClub.size() == 2, "a range isn't least and most");
    // More entries than options are accepted; fewer would leave an option without a rating.
    check.Expect(club.ladderRequire.size() >= kScoreOptions, "ladderRequire is too short");
}

void CheckProfile(ContentChecker& check) {
    check.ForEach<AvatarIconData>([&](const AvatarIconData& row, int) { check.Picture(row.icon); });
    // PerttyManager names these avatars by id, so they must stay in the table even if nothing else
    // refers to them.
    for (int id : PerttyManager::kSpecialAvatars) check.Row<AvatarIconData>(id);
    check.ForEach<NationConfigData>([&](const NationConfigData& row, int) { check.Picture(row.icon); });
    check.ForEach<EmojiData>([&](const EmojiData& row, int) {
        // The same field holds a term for emojis made of text, and the name of a picture for the
        // others.
        if (row.type == EEmojiType::Text)
            check.Term(row.resource);
        else
            check.Picture(row.resource);
    });
    check.ForEach<LocalizationData>([&](const LocalizationData& row, int) {
        check.Term(row.nameKey);
        // Only when everything is checked must the game have texts in each language listed here.
        check.Expect(!check.checksAll || std::ranges::count(engine::Localization::Languages(), row.name),
                     "there are no texts for it");
    });
}

void CheckWheels(ContentChecker& check) {
    check.ForEach<WheelData>([&](const WheelData& row, int) {
        // What a reward points to depends on its type. Fragments are found by PiecesQuality and
        // not by numOrId, a FragmentCard needs no row, and the rest goes through the common check
        // of rewards.
        if (row.rewardType == EItemType::Fragment)
            check.Row<FragmentData>(row.PiecesQuality);
        else if (row.rewardType != EItemType::FragmentCard)
            check.Reward(row.rewardType, row.numOrId);
        check.Expect(row.wheelType == 0 || row.wheelType == 1, "there is no such wheel");
    });
    const auto& rows = check.hub.GetAllData<WheelData>();
    const auto ofFirst = std::ranges::count(rows, 0, &WheelData::wheelType);
    // As wheelType can only be 0 or 1, ten sectors of the first wheel and twenty in all leave ten
    // for the second. A split of 11 and 9 has the right sum, yet fails on the first number.
    check.Expect(ofFirst == kSectors && std::ssize(rows) == 2 * kSectors, "each wheel must have ten sectors");
}

}

void CheckRewards(ContentChecker& check) {
    check.ForEach<SevenRewardData>(
        [&](const SevenRewardData& row, int) { check.Reward(row.rewardType, row.numOrId); });
    const auto& week = check.hub.GetAllData<SevenRewardData>();
    // The size is compared first, so back() isn't called on an empty table.
    check.Expect(week.size() == 7 && week.back().rewardType == EItemType::Equip,
                 "seven days must end with a ball");
    CheckWheels(check);
    check.ForEach<PlacardData>([&](const PlacardData& row, int place) {
        // These ids start at 1, unlike those of the lanes and leagues, which equal the place
        // itself.
        check.Expect(row.id == place + 1, "the ids must count from 1");
        check.Expect(row.pointPerLevel > 0, "it takes no points");
        // Each level has a paid and a free reward, and both must lead to something that exists.
        check.Reward(row.payRewardType, row.payRewardId);
        check.Reward(row.freeRewardType, row.freeRewardId);
    });
    check.ForEach<AchievementData>([&](const AchievementData& row, int) {
        check.Term(row.name);
        check.Term(row.description);
        check.Picture(row.icon);
        check.Expect(row.goalNum > 0, "goalNum must be above 0");
        // The number is passed where other tables give an id or a number, as its meaning depends
        // on the type of the reward.
        check.Reward(row.rewardType, row.rewardNum);
    });
    check.place = "GlobalConfig: ";
    const GlobalConfigData& config = *check.hub.GlobalConfig();
    // The settings refer to these chests by id, so a chest removed from the table is noticed here.
    for (int id : {config.videoTaskBoxId, config.bindFbBoxId, config.tokenAdditionalReward})
        check.Row<BoxData>(id);
    CheckFunModes(check);
    CheckClubs(check);
    CheckProfile(check);
}

}
