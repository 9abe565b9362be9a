#include "tools/stage/Facts.h"

#include "engine/base/Json.h"
#include "engine/base/Text.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/settings/Preferences.h"
#include "game/data/keepers/AchievementDataKeeper.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/FunPlayDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/keepers/WheelDataKeeper.h"
#include "game/data/managers/BowlingChallengeManager.h"
#include "game/data/managers/ClubManager.h"
#include "game/data/managers/FragmentManager.h"
#include "game/data/managers/InviteManager.h"
#include "game/data/managers/TokenManager.h"

using namespace engine;
using namespace game;

namespace {

std::string Describe(const EquipItem& item) {
    return Concat("ball ", item.id, ": level ", item.level, ", class ", item.quality, ", experience ",
                  item.exp, ", locked ", item.locked);
}

}

std::vector<std::string> KnownFacts(bool withOthers) {
    std::vector<std::string> all;
    const auto add = [&](const auto&... words) { all.push_back(Concat(words...)); };

    const UserInfoKeeper& player = Player();
    add("coins ", player.coin);
    add("cash ", player.cash);
    add("name ", player.guestName, ", picture ", player.avatarId, ", flag ", player.nationId);
    add("sound ", AudioManager::Instance().IsSoundOn(), ", music ", AudioManager::Instance().IsMusicOn());
    add("language ", Preferences::defaultLanguage.Get());
    add("rating ", player.eloScore, ", league ", player.userEloLevel, ", season ", player.eloSeason);
    for (const EloScene& hall : player.eloSceneList)
        add("hall ", hall.id, ": ", hall.score, hall.isUnlock ? ", open" : "");
    add("level ", player.currentLevel, ", matches ", player.matchCount, ", won in bets ",
        player.BigWinTotalReward);
    add("questions answered ", player.questStatus);

    const EquipDataKeeper& equipment = Equipment();
    for (const auto* owned : {&equipment.GetOwnedBallList(), &equipment.GetOwnedPinList()})
        for (const EquipItem& item : *owned) add(Describe(item));
    for (const EquipItem& ball : equipment.useEquipBallList) add("in use ", Describe(ball));
    if (const EquipItem* pins = equipment.currentPin()) add("pins in use ", pins->id);
    for (const MaterialItem& item : player.materialList)
        if (item.num > 0) add("material ", item.id, ": ", item.num);
    for (const auto& [id, item] : Module<FragmentManager>::Instance()->Fragments())
        if (item.exp > 0) add("shards ", id, ": ", item.exp);

    add("season pass ", Pass().Info.tokenSeasonId, ": ", Pass().Info.tokenVitality, " points, bought ",
        Pass().TokenBuy, ", can take a reward ", Pass().IsCanAward());
    for (const AchievementItem& item : Achievements().achievements) add("achievement ", WriteJson(item));
    if (const auto& bonus = Bonus().bonusInfo) add("day's gift ", WriteJson(bonus->sevenDayInfo));
    add("free gifts ", Bonus().GetFreeRewardDotCount());
    if (const auto& wheel = Module<WheelDataKeeper>::Instance()->freeWheelInfo)
        add("free spin ", int(wheel->spinType), ", for videos ", wheel->adRemainCnt);
    for (const ShopPackage& package : Shop().shopPackageList)
        add("package ", package.id, ": ", package.buyCount, " left");
    for (const ShopBox& chest : Shop().shopBoxList())
        add("chest ", chest.id, ": ", chest.remainCount, " left");

    for (FunPlayType type :
         {FunPlayType::drunkBowling, FunPlayType::dominoBowling, FunPlayType::strikeMaster})
        if (const FunPlayInfo* mode = FunPlays().GetFunPlayInfo(type))
            add("fun mode ", int(type), ": ", mode->freePlayCnt, " tries, best ", mode->bestScore);
    add("daily challenge: ", Challenge().GetRemainFreeCount(), " tries, ", Challenge().GetRemainPaidCount(),
        " paid");
    if (const auto& cup = Cups().tournamentInfo)
        add("cup ", cup->id, ": stage ", int(cup->stage), ", won ", cup->win, ", free ", cup->enterFree);

    if (!withOthers) {
        std::ranges::sort(all);
        return all;
    }
    for (const PlayerInfo& each : Friends().friendList) add("friend ", each.userId);
    for (const PlayerInfo& each : Friends().requestPlayerList) add("asks to be a friend: ", each.userId);
    const InviteManager& gifts = *Module<InviteManager>::Instance();
    add("gifts that wait ", gifts.WaitingGifts());
    for (const std::string& user : gifts.data.inviteUsers) add("gift sent to ", user);
    if (const auto& club = Clubs().CurClubInfo) {
        add("club ", club->clubName, ", chests ", club->freeBoxCount, " and ", club->inviteBoxCount);
        for (const ClubMember& member : club->membersList)
            add("club member ", member.userId, ": rank ", int(member.position), ", points ", member.integral,
                ", picture ", member.avatarId, ", flag ", member.nationId);
    }
    std::ranges::sort(all);
    return all;
}

std::string Difference(const std::vector<std::string>& before, const std::vector<std::string>& after) {
    if (before == after) return "";
    const auto only = [](const auto& facts, const auto& others) {
        std::vector<std::string> found;
        std::ranges::set_difference(facts, others, std::back_inserter(found));
        std::string all;
        for (const std::string& fact : found) all += Concat(all.empty() ? "" : "; ", fact);
        return all;
    };
    return Concat(only(before, after), " -> ", only(after, before));
}
