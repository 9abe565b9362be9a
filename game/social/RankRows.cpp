#include "game/social/RankRows.h"

#include "common/tables/RewardTables.h"
#include "engine/base/Log.h"
#include "engine/scene/Layout.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ClubManager.h"
#include "game/social/SeasonRewards.h"
#include "game/ui/actions/FriendActions.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/ProfileWindowData.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(RankItemView)
REGISTER_COMPONENT(RankNewItemView)
REGISTER_COMPONENT(LastTopPlayerItemView)
REGISTER_COMPONENT(LastTopNationItemView)
REGISTER_COMPONENT(RankPlayerBubble)

namespace {

// The player's own name and picture are newer here than in the server's ranking.
PlayerInfo InfoOf(const PlayerRankData& data, bool isSelf) {
    const bool isMe = isSelf || (data.playerInfo && data.playerInfo->userId == Player().userId);
    return isMe ? Player().GetPlayerInfo() : data.playerInfo.value_or(PlayerInfo());
}

void ShowNation(Image& flag, int nation) {
    const bool isKnown = nation > 0;
    flag.Owner().SetActive(isKnown);
    if (isKnown) flag.SetSprite(GameResManager::GetNationSprite(nation));
}

void ShowClubName(const OtherClubDetail& club, Image& emblem, Image& flag, Text& name) {
    emblem.SetSprite(GameResManager::GetClubSprite(club.clubIcon));
    ShowNation(flag, club.presideCountry);
    name.SetText(club.clubName);
}

// A row's style shows what its ranking counts.
const char* StyleOf(ERankType type) {
    switch (type) {
    case ERankType::Club:
        return "counts-clubs";
    case ERankType::Ladder:
        return "counts-points";
    case ERankType::HitPin:
        return "counts-pins";
    case ERankType::NormalTournament:
        break;
    }
    return "counts-cups";
}

void ShowScore(ERankType type, int value, Object& row, Image& icon, Text& score) {
    ApplyStyle(row, StyleOf(type));
    if (type == ERankType::Ladder) {
        icon.SetSprite(GameResManager::GetEloIcon(value));
        score.SetText(GameUtil::GetEloScoreString(value));
    } else {
        score.SetText(GameUtil::FormatCurrency(value));
    }
}

std::string NameOfPlace(int place, bool isOwn) {
    constexpr int kLast = 1000; // the player's own place is "1000+" from there on
    if (place < 1) return "-";
    if (isOwn && place >= kLast) return Concat(kLast, '+');
    return std::to_string(place);
}

}

void ShowPlace(int place, bool isOwn, Image& medal, Text& number) {
    constexpr int kMedals = 3;
    const bool hasMedal = place >= 1 && place <= kMedals;
    medal.Owner().SetActive(hasMedal);
    number.Owner().SetActive(!hasMedal);
    if (hasMedal)
        medal.SetSprite(Concat("medal_", place));
    else
        number.SetText(NameOfPlace(place, isOwn));
}

// ---- players, clubs and nations

void RankItemView::SetData(ERankType type, const PlayerRankData& data, bool isSelf) {
    playerRankData = data;
    const bool isClub = type == ERankType::Club;
    const bool isNation = type == ERankType::HitPin; // this ranking adds up the pins of each nation
    if (!isClub && !data.playerInfo) return LogError("null player rank data"); // a tap does nothing then
    player->Owner().SetActive(!isClub && !isNation);
    club->SetActive(isClub);
    nationPanel->SetActive(isNation);
    ApplyStyle(Owner(), isSelf ? "league-own" : "league-stay");
    ApplyStyle(Owner(), isClub || isNation ? "row-still" : "row-opens");
    ShowPlace(data.rankPos, isSelf, *medal, *place);
    ShowScore(type, data.value, Owner(), *icon, *score);
    if (isClub)
        ShowClub(data.clubInfo.value_or(OtherClubDetail()), isSelf);
    else if (isNation)
        ShowNation(*nationImg, InfoOf(data, isSelf).nationId);
    else
        player->SetPlayer(InfoOf(data, isSelf));
}

void RankItemView::ShowClub(const OtherClubDetail& shown, bool isSelf) {
    ShowClubName(shown, *emblem, *clubNation, *clubName);
    members->SetText(Concat(shown.membersCount, '/', shown.maxMembers));
    // The ranking doesn't tell a club's bonus.
    const auto& mine = Clubs().CurClubInfo;
    bonus->SetText(isSelf && mine ? GameUtil::GetLevelString(mine->buffLevel) : "");
}

// ---- the league

struct LeagueWay {
    const char *style, *term;
};
static LeagueWay LookOfWay(EPromotionType way) {
    switch (way) {
    case EPromotionType::Promote:
        return {"league-up", "leaderboard_promotion"};
    case EPromotionType::Demote:
        return {"league-down", "leaderboard_demotion"};
    case EPromotionType::None:
        break;
    }
    return {"league-stay", "leaderboard_relegation"}; // "Staying"
}

void RankNewItemView::SetData(const PlayerRankData& data, bool isSelf) {
    playerRankData = data;
    if (!data.playerInfo) return LogError("null player rank data"); // a tap does nothing then
    ApplyStyle(Owner(), isSelf ? "league-own" : LookOfWay(EPromotionType(data.promotionType)).style);
    ShowPlace(data.rankPos, isSelf, *medal, *place);
    player->SetPlayer(InfoOf(data, isSelf));
    player->SetRank("");
    const bool isRanked = data.rankPos >= 1;
    const auto rewards = isRanked ? SeasonRewardsOf(data.level - 1, data.rankPos) : SeasonRewards();
    ShowRewardPictures(*gifts, rewards, "Cell/RankGift");
    prize->SetActive(isRanked);
    reward->SetText(GameUtil::FormatCurrency(data.eloCoin));
}

void RankNewItemView::ShowBelowList(const PlayerRankData& own) {
    SetData(own, true);
    const char* term = LookOfWay(EPromotionType(own.promotionType)).term;
    player->SetRank(LocalizeKey::Get(own.rankPos >= 1 ? term : "rank_play_first"));
}

// ---- last season

void LastTopPlayerItemView::SetData(ERankType type, const PlayerRankData& data) {
    playerRankData = data;
    const bool isClub = type == ERankType::Club;
    player->Owner().SetActive(!isClub);
    club->SetActive(isClub);
    ShowScore(type, data.value, Owner(), *icon, *score);
    if (isClub)
        ShowClubName(data.clubInfo.value_or(OtherClubDetail()), *emblem, *clubNation, *clubName);
    else
        player->SetPlayer(InfoOf(data, false));
}

void LastTopNationItemView::SetData(const PlayerRankData& data) {
    ShowNation(*nationImg, data.playerInfo ? data.playerInfo->nationId : 0);
}

// ---- a tap on a player

void RankPlayerBubble::SetData(const PlayerInfo& shown) {
    userId = shown.userId;
    add->Owner().SetActive(userId != Player().userId);
}

void RankPlayerBubble::OnView() { ShowProfile(userId); }

void RankPlayerBubble::OnAdd() {
    if (Friends().IsFriend(userId)) return UIManager::Instance().ShowTip(LocalizeKey::alreadyFriend(), true);
    OperateFriend(FriendOperation::AddFriend, userId);
}

}
