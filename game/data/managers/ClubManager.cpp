/*
 * Answers questions about the player's club from one copy of its data, CurClubInfo, and from the
 * bonus table, and takes in what the server and the chat send. RefreshClubInfo with a whole club
 * replaces that copy and sorts its members, while the other two overloads change single values in
 * place. GetCurMember and GetClubLeader point into the copy, so their results must not be kept
 * across a replacement. The chat belongs to one club and is dropped when the club changes or goes.
 */
#include "game/data/managers/ClubManager.h"

#include "common/Find.h"
#include "common/tables/RewardTables.h"
#include "engine/base/Culture.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"

#include <numeric>

namespace game {

namespace {

// By a key, and where that is the same, by name.
template <class F> void SortMembers(std::vector<ClubMember>& members, F keyOf) {
    // The smaller key comes first, so callers negate whatever should have its highest value first:
    // ratings 1500 and 1400 become -1500 and -1400, and 1500 leads.
    std::ranges::stable_sort(members, [&](const ClubMember& a, const ClubMember& b) {
        const auto left = keyOf(a), right = keyOf(b);
        return left == right ? engine::Culture::Current().Compare(a.name, b.name) < 0 : left < right;
    });
}

}

// ---- members

const ClubMember* ClubManager::GetCurMember() const {
    if (!CurClubInfo) return nullptr;
    return FindBy(CurClubInfo->membersList, Player().userId, &ClubMember::userId);
}

const ClubMember* ClubManager::GetClubLeader() const {
    if (!CurClubInfo) return nullptr;
    return FindBy(CurClubInfo->membersList, EClubPosition::Preside, &ClubMember::position);
}

std::vector<ClubMember> ClubManager::GetOtherMembers() const {
    if (!CurClubInfo) return {};
    std::vector<ClubMember> others = CurClubInfo->membersList;
    std::erase_if(others, [&](const ClubMember& member) { return member.userId == Player().userId; });
    SortMembers(others, [](const auto& each) { return std::pair(-int(each.position), -each.eloScore); });
    return others;
}

bool ClubManager::CanManage() const {
    const ClubMember* me = GetCurMember();
    // A player who isn't in the member list counts as one without a position.
    return me && me->position != EClubPosition::None;
}

int ClubManager::GetClubTotalScore() const {
    if (!CurClubInfo) return -1;
    const auto& members = CurClubInfo->membersList;
    return std::accumulate(members.begin(), members.end(), 0,
                           [](int sum, const ClubMember& member) { return sum + member.integral; });
}

// ---- the bonus

// Each level has one rank, one after another: CheckClubs sees to it, also for a server's tables.
std::vector<ClubBuffConfigData> ClubManager::BuffDataList() const {
    std::vector<ClubBuffConfigData> levels;
    for (const ClubBuffData& row : Tables().GetAllData<ClubBuffData>())
        levels.push_back({row.buffLevel, row.attributeAdd, row.clubRank, row.clubRank});
    return levels;
}

int ClubManager::GetBuffLevel(int rankLevel) const {
    const auto levels = BuffDataList();
    if (!CurClubInfo || levels.empty()) return 0;
    // Ranks past the end of the table get its last row: if it ends at rank 5, rank 9 is treated as
    // 5. This needs the rows in ascending order of rank. A rank that no row has, such as 0, gives
    // level 0.
    const int rank = std::min(rankLevel, levels.back().upperLevel);
    const auto* level = FindBy(levels, rank, &ClubBuffConfigData::upperLevel);
    return level ? level->buffLevel : 0;
}

int ClubManager::GetTotalProgress(int rankLevel) const {
    const auto& rows = Tables().GetAllData<ClubBuffData>();
    // Looks for the level one above the current one. From level 3 it returns the points of level
    // 4; without a level, those of level 1. At the top no row matches.
    const auto* next = FindBy(rows, GetBuffLevel(rankLevel) + 1, &ClubBuffData::buffLevel);
    return next ? next->points : 0;
}

int ClubManager::GetCurProgress(int rankLevel) const {
    // Capped at the goal: 120 points towards 100 give 100. At the top the goal is 0, which caps
    // this as well.
    return CurClubInfo ? std::min(CurClubInfo->clubIntegral, GetTotalProgress(rankLevel)) : 0;
}

int ClubManager::GetBuffLevelAttributeAdd(int buffLevel) const {
    const auto levels = BuffDataList();
    const auto* level = FindBy(levels, buffLevel, &ClubBuffConfigData::buffLevel);
    return CurClubInfo && level ? level->attributeAdd : 0;
}

// ---- the chat

void ClubManager::AddMessages(const std::vector<ChatMsg>& messages) {
    std::vector<ChatMsg> unknown;
    for (const ChatMsg& message : messages) {
        const bool isKnown = FindBy(ChatStack, message.chatId, &ChatMsg::chatId);
        // At most ChatMessageLimit messages are taken from one call, the earliest in the given
        // order; the rest are dropped.
        const bool isRoom = unknown.size() < ChatMessageLimit;
        if (!isKnown && isRoom) unknown.push_back(message);
    }
    // With nothing new, the stack stays as it is and no signal is raised.
    if (unknown.empty()) return;
    // Trimming comes before the insertion, so the stack can hold up to 512 messages afterwards,
    // 256 old and 256 new. Without the check of the size, the end of the range would lie before
    // the beginning of a short stack.
    if (ChatStack.size() > ChatMessageLimit)
        ChatStack.erase(ChatStack.begin(), ChatStack.end() - ChatMessageLimit);
    // Messages that were missed while the connection was lost come after newer ones.
    ChatStack.insert(ChatStack.end(), unknown.begin(), unknown.end());
    // NewestChatId reads the last element, and the trimming above drops from the front; both rely
    // on ascending ids.
    std::ranges::stable_sort(ChatStack, {}, &ChatMsg::chatId);
    SignalMgr::Raise<EGameEvent::SyncChatList>();
}

// ---- what waits for the player

int ClubManager::DotNumber() const {
    if (!CurClubInfo) return 0;
    const int chests = CurClubInfo->freeBoxCount + CurClubInfo->inviteBoxCount;
    // Applications count only if the club checks them and the player may decide. With 2 chests and
    // 3 applications, a leader gets 5 and other members get 2.
    const bool canLetIn = CurClubInfo->conditionVerify && CanManage();
    return canLetIn ? chests + int(CurClubInfo->applyList.size()) : chests;
}

// ---- what the server tells

void ClubManager::ClearClubInfo() {
    ChatStack.clear();
    // Goes together with the messages: a value kept from another club would claim that messages
    // are complete which aren't in the stack.
    CompleteUpTo = 0;
    CurClubInfo.reset();
}

void ClubManager::RefreshClubInfo(std::optional<ClubDetail> detail) {
    // Has to be found out before the old data is replaced. If there was no club or there is none
    // now, this is false, and the chat is cleared too.
    const bool isSameClub = CurClubInfo && detail && detail->clubId == CurClubInfo->clubId;
    if (isSameClub)
        KeepOrder(detail->applyList, CurClubInfo->applyList, &ClubApply::userId);
    else
        ClearClubInfo();
    CurClubInfo = std::move(detail);
    if (!CurClubInfo) return;
    // First leaders, then those who are here or have been lately, then the best.
    SortMembers(CurClubInfo->membersList, [](const ClubMember& each) {
        return std::tuple(-int(each.position), each.outLineTime, -each.eloScore);
    });
    RefreshBoxTime(CurClubInfo->coolDown);
}

void ClubManager::RefreshClubInfo(int freeBoxCount, int inviteBoxCount) {
    // Without a club there is nothing to update, so counts that come after the player has left are
    // ignored.
    if (!CurClubInfo) return;
    CurClubInfo->freeBoxCount = freeBoxCount;
    CurClubInfo->inviteBoxCount = inviteBoxCount;
}

void ClubManager::RefreshClubInfo(int status) {
    if (CurClubInfo) CurClubInfo->awardStatus = status;
}

}
