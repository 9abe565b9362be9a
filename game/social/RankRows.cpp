#include "game/social/RankRows.h"

#include "common/tables/RewardTables.h"
#include "engine/base/Log.h"
#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ClubManager.h"
#include "game/social/LadderCoinItem.h"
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

// The player's own name and picture are newer here than on the server's list.
PlayerInfo InfoOf(const PlayerRankData& data, bool isSelf) {
    const bool isMe = isSelf || (data.playerInfo && data.playerInfo->userId == Player().userId);
    return isMe ? Player().GetPlayerInfo() : data.playerInfo.value_or(PlayerInfo());
}

void ShowNation(Image& flag, int nation) {
    flag.Owner().SetActive(nation > 0);
    if (nation > 0) flag.SetSprite(GameResManager::GetNationSprite(nation));
}

const char* StyleOf(ERankType type) {
    return type == ERankType::Club     ? "counts-clubs"
           : type == ERankType::Ladder ? "counts-points"
           : type == ERankType::HitPin ? "counts-pins"
                                       : "counts-cups";
}

void ShowScore(ERankType type, int value, Object& row, Image& icon, Text& score) {
    ApplyStyle(row, StyleOf(type));
    if (type == ERankType::Ladder) icon.SetSprite(GameResManager::GetEloIcon(value));
    score.SetText(type == ERankType::Ladder ? GameUtil::GetEloScoreString(value)
                                            : GameUtil::FormatCurrency(value));
}

}

void ShowPlace(int place, bool isOwn, Image& medal, Text& number) {
    constexpr int kMedals = 3, kLast = 1000;
    const bool hasMedal = place >= 1 && place <= kMedals;
    medal.Owner().SetActive(hasMedal);
    number.Owner().SetActive(!hasMedal);
    if (hasMedal) return medal.SetSprite(Concat("medal_", place));
    number.SetText(place < 1 ? "-" : isOwn && place >= kLast ? Concat(kLast, '+') : std::to_string(place));
}

// ---- players and clubs

void RankItemView::SetData(ERankType type, const PlayerRankData& data, bool isSelf) {
    playerRankData = data;
    const bool isClub = type == ERankType::Club, isNation = type == ERankType::HitPin;
    if (!isClub && !data.playerInfo) return LogError("null player rank data");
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
    emblem->SetSprite(GameResManager::GetClubSprite(shown.clubIcon));
    ShowNation(*clubNation, shown.presideCountry);
    clubName->SetText(shown.clubName);
    members->SetText(Concat(shown.membersCount, '/', shown.maxMembers));
    const auto& mine = Module<ClubManager>::Instance()->CurClubInfo;
    bonus->SetText(isSelf && mine ? GameUtil::GetLevelString(mine->buffLevel) : "");
}

// ---- the league

void RankNewItemView::SetData(const PlayerRankData& data, bool isSelf) {
    if (!data.playerInfo) return LogError("null player rank data");
    playerRankData = data;
    const bool isRanked = data.rankPos >= 1;
    const auto way = EPromotionType(data.promotionType);
    ApplyStyle(Owner(), isSelf                           ? "league-own"
                        : way == EPromotionType::Promote ? "league-up"
                        : way == EPromotionType::Demote  ? "league-down"
                                                         : "league-stay");
    ShowPlace(data.rankPos, isSelf, *medal, *place);
    player->SetPlayer(InfoOf(data, isSelf));
    player->SetRank("");
    const auto rewards = isRanked ? SeasonRewardsOf(data.level - 1, data.rankPos) : SeasonRewards();
    ShowRewardPictures(*gifts, rewards, "Cell/RankGift");
    prize->SetActive(isRanked);
    reward->SetText(GameUtil::FormatCurrency(data.eloCoin));
}

void RankNewItemView::ShowWay() {
    static constexpr const char* kWays[] = {"leaderboard_promotion", "leaderboard_relegation",
                                            "leaderboard_demotion"};
    const bool isRanked = playerRankData.rankPos >= 1;
    const int way = std::clamp(playerRankData.promotionType, 0, 2);
    player->SetRank(LocalizeKey::Get(isRanked ? kWays[way] : "rank_play_first"));
}

// ---- last season

void LastTopPlayerItemView::SetData(ERankType type, const PlayerRankData& data) {
    playerRankData = data;
    const bool isClub = type == ERankType::Club;
    player->Owner().SetActive(!isClub);
    club->SetActive(isClub);
    ShowScore(type, data.value, Owner(), *icon, *score);
    if (!isClub) return player->SetPlayer(InfoOf(data, false));
    const OtherClubDetail shown = data.clubInfo.value_or(OtherClubDetail());
    emblem->SetSprite(GameResManager::GetClubSprite(shown.clubIcon));
    ShowNation(*clubNation, shown.presideCountry);
    clubName->SetText(shown.clubName);
}

void LastTopNationItemView::SetData(const PlayerRankData& data) {
    ShowNation(*nationImg, data.playerInfo ? data.playerInfo->nationId : 0);
}

// ---- a tap

void RankPlayerBubble::SetData(const PlayerInfo& shown) {
    userId = shown.userId;
    add->Owner().SetActive(userId != Player().userId);
}

void RankPlayerBubble::OnView() { ShowProfile(userId); }

void RankPlayerBubble::OnAdd() {
    if (Module<FriendDataKeeper>::Instance()->IsFriend(userId))
        return UIManager::Instance().ShowTip(LocalizeKey::alreadyFriend(), true);
    OperateFriend(FriendOperation::AddFriend, userId);
}

}
