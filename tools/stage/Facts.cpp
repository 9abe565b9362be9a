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

struct FactList {
    std::vector<std::string> all;
    template <class... Words> void Add(const Words&... words) { all.push_back(Concat(words...)); }
};

void AddPlayer(FactList& facts) {
    const UserInfoKeeper& player = Player();
    facts.Add("coins ", player.coin);
    facts.Add("cash ", player.cash);
    facts.Add("name ", player.guestName, ", picture ", player.avatarId, ", flag ", player.nationId);
    facts.Add("sound ", AudioManager::Instance().IsSoundOn(), ", music ",
              AudioManager::Instance().IsMusicOn());
    facts.Add("language ", Preferences::defaultLanguage.Get());
    facts.Add("rating ", player.eloScore, ", league ", player.userEloLevel, ", season ", player.eloSeason);
    for (const EloScene& hall : player.eloSceneList)
        facts.Add("hall ", hall.id, ": ", hall.score, hall.isUnlock ? ", open" : "");
    facts.Add("level ", player.currentLevel, ", matches ", player.matchCount, ", won in bets ",
              player.BigWinTotalReward);
    facts.Add("questions answered ", player.questStatus);
}

std::string Describe(const EquipItem& item) {
    return Concat("ball ", item.id, ": level ", item.level, ", class ", item.quality, ", experience ",
                  item.exp, ", locked ", item.locked);
}

void AddBelongings(FactList& facts) {
    const EquipDataKeeper& equipment = Equipment();
    for (const auto* owned : {&equipment.GetOwnedBallList(), &equipment.GetOwnedPinList()})
        for (const EquipItem& item : *owned) facts.Add(Describe(item));
    for (const EquipItem& ball : equipment.useEquipBallList) facts.Add("in use ", Describe(ball));
    if (const EquipItem* pins = equipment.currentPin()) facts.Add("pins in use ", pins->id);
    for (const MaterialItem& item : Player().materialList)
        if (item.num > 0) facts.Add("material ", item.id, ": ", item.num);
    for (const auto& [id, item] : Module<FragmentManager>::Instance()->Fragments())
        if (item.exp > 0) facts.Add("shards ", id, ": ", item.exp);
}

// What the player can still get, for deeds, for nothing or in the shop.
void AddOffers(FactList& facts) {
    facts.Add("season pass ", Pass().Info.tokenSeasonId, ": ", Pass().Info.tokenVitality, " points, bought ",
              Pass().TokenBuy, ", can take a reward ", Pass().IsCanAward());
    for (const AchievementItem& item : Achievements().achievements)
        facts.Add("achievement ", WriteJson(item));
    if (const auto& bonus = Bonus().bonusInfo) facts.Add("day's gift ", WriteJson(bonus->sevenDayInfo));
    facts.Add("free gifts ", Bonus().GetFreeRewardDotCount());
    if (const auto& wheel = Module<WheelDataKeeper>::Instance()->freeWheelInfo)
        facts.Add("free spin ", int(wheel->spinType), ", for videos ", wheel->adRemainCnt);
    for (const ShopPackage& package : Shop().shopPackageList)
        facts.Add("package ", package.id, ": ", package.buyCount, " left");
    for (const ShopBox& chest : Shop().shopBoxList())
        facts.Add("chest ", chest.id, ": ", chest.remainCount, " left");
}

void AddModes(FactList& facts) {
    for (FunPlayType type :
         {FunPlayType::drunkBowling, FunPlayType::dominoBowling, FunPlayType::strikeMaster})
        if (const FunPlayInfo* mode = FunPlays().GetFunPlayInfo(type))
            facts.Add("fun mode ", int(type), ": ", mode->freePlayCnt, " tries, best ", mode->bestScore);
    facts.Add("daily challenge: ", Challenge().GetRemainFreeCount(), " tries, ",
              Challenge().GetRemainPaidCount(), " paid");
    if (const auto& cup = Cups().tournamentInfo)
        facts.Add("cup ", cup->id, ": stage ", int(cup->stage), ", won ", cup->win, ", free ",
                  cup->enterFree);
}

void AddFriendsAndClub(FactList& facts) {
    for (const PlayerInfo& each : Friends().friendList) facts.Add("friend ", each.userId);
    for (const PlayerInfo& each : Friends().requestPlayerList)
        facts.Add("asks to be a friend: ", each.userId);
    const InviteManager& gifts = *Module<InviteManager>::Instance();
    facts.Add("gifts that wait ", gifts.WaitingGifts());
    for (const std::string& user : gifts.data.inviteUsers) facts.Add("gift sent to ", user);
    const auto& club = Clubs().CurClubInfo;
    if (!club) return;
    facts.Add("club ", club->clubName, ", chests ", club->freeBoxCount, " and ", club->inviteBoxCount);
    for (const ClubMember& member : club->membersList)
        facts.Add("club member ", member.userId, ": rank ", int(member.position), ", points ",
                  member.integral, ", picture ", member.avatarId, ", flag ", member.nationId);
}

// "coins 5; cash 2" when the others don't have these two.
std::string OnlyIn(const std::vector<std::string>& facts, const std::vector<std::string>& others) {
    std::vector<std::string> found;
    std::ranges::set_difference(facts, others, std::back_inserter(found));
    std::string all;
    for (const std::string& fact : found) all += Concat(all.empty() ? "" : "; ", fact);
    return all;
}

}

std::vector<std::string> KnownFacts(bool withOthers) {
    FactList facts;
    AddPlayer(facts);
    AddBelongings(facts);
    AddOffers(facts);
    AddModes(facts);
    if (withOthers) AddFriendsAndClub(facts);
    std::ranges::sort(facts.all);
    return facts.all;
}

std::string Difference(const std::vector<std::string>& before, const std::vector<std::string>& after) {
    if (before == after) return "";
    return Concat(OnlyIn(before, after), " -> ", OnlyIn(after, before));
}
