#include "game/data/managers/ClubManager.h"

#include "common/tables/RewardTables.h"
#include "engine/base/Culture.h"
#include "engine/base/Text.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/Find.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"

#include <numeric>

namespace game {

namespace {

bool IsBefore(const std::string& name, const std::string& other) {
    return engine::Culture::Current().Compare(name, other) < 0;
}

}

// ---- members

const ClubMember* ClubManager::GetCurMember() const {
    if (!CurClubInfo) return nullptr;
    const auto& members = CurClubInfo->membersList;
    const auto me =
        std::ranges::find(members, Module<UserInfoKeeper>::Instance()->userId, &ClubMember::userId);
    return me == members.end() ? nullptr : &*me;
}

const ClubMember* ClubManager::GetClubLeader() const {
    if (!CurClubInfo) return nullptr;
    const auto& members = CurClubInfo->membersList;
    const auto leader = std::ranges::find(members, EClubPosition::Preside, &ClubMember::position);
    return leader == members.end() ? nullptr : &*leader;
}

std::vector<ClubMember> ClubManager::GetOtherMembers() const {
    if (!CurClubInfo) return {};
    std::vector<ClubMember> others = CurClubInfo->membersList;
    std::erase_if(others, [&](const ClubMember& member) {
        return member.userId == Module<UserInfoKeeper>::Instance()->userId;
    });
    std::ranges::stable_sort(others, [](const ClubMember& a, const ClubMember& b) {
        const std::pair left(a.position, a.eloScore), right(b.position, b.eloScore);
        return left == right ? IsBefore(a.name, b.name) : left > right;
    });
    return others;
}

bool ClubManager::CanManage() const {
    const ClubMember* me = GetCurMember();
    return me && me->position != EClubPosition::None;
}

int ClubManager::GetClubTotalScore() const {
    if (!CurClubInfo) return -1;
    const auto& members = CurClubInfo->membersList;
    return std::accumulate(members.begin(), members.end(), 0,
                           [](int sum, const ClubMember& member) { return sum + member.integral; });
}

// ---- the bonus

std::vector<ClubBuffConfigData> ClubManager::BuffDataList() const {
    std::vector<ClubBuffConfigData> steps;
    for (const ClubBuffData& row : Module<GameDataHub>::Instance()->GetAllData<ClubBuffData>())
        steps.push_back({row.buffLevel, row.attributeAdd, row.clubRank,
                         steps.empty() ? row.clubRank : steps.back().floorLevel + 1});
    return steps;
}

int ClubManager::GetBuffLevel(int rankLevel) const {
    const auto steps = BuffDataList();
    if (!CurClubInfo || steps.empty()) return 0;
    const int rank = std::max(0, std::min(rankLevel, steps.back().upperLevel));
    for (const ClubBuffConfigData& step : steps)
        if (step.floorLevel <= rank && rank <= step.upperLevel) return step.buffLevel;
    return 0;
}

int ClubManager::GetTotalProgress(int rankLevel) const {
    const auto& rows = Module<GameDataHub>::Instance()->GetAllData<ClubBuffData>();
    const auto next = std::ranges::find(rows, GetBuffLevel(rankLevel) + 1, &ClubBuffData::buffLevel);
    return next == rows.end() ? 0 : next->points;
}

int ClubManager::GetCurProgress(int rankLevel) const {
    return CurClubInfo ? std::min(CurClubInfo->clubIntegral, GetTotalProgress(rankLevel)) : 0;
}

int ClubManager::GetBuffLevelAttributeAdd(int buffLevel) const {
    const auto steps = BuffDataList();
    const auto step = std::ranges::find(steps, buffLevel, &ClubBuffConfigData::buffLevel);
    return !CurClubInfo || step == steps.end() ? 0 : step->attributeAdd;
}

// ---- the chat

void ClubManager::AddMessages(const std::vector<ChatMsg>& messages) {
    std::vector<ChatMsg> unknown;
    for (const ChatMsg& message : messages)
        if (unknown.size() < ChatMessageLimit && // servers send fewer
            std::ranges::find(ChatStack, message.chatId, &ChatMsg::chatId) == ChatStack.end())
            unknown.push_back(message);
    if (unknown.empty()) return;
    if (ChatStack.size() > ChatMessageLimit)
        ChatStack.erase(ChatStack.begin(), ChatStack.end() - ChatMessageLimit);
    // What was missed while the connection was lost may come after newer ones.
    ChatStack.insert(ChatStack.end(), unknown.begin(), unknown.end());
    std::ranges::stable_sort(ChatStack, {}, &ChatMsg::chatId);
    SignalMgr::Raise<EGameEvent::SyncChatList>();
}

// ---- what calls for the player

bool ClubManager::IsShowRedDot() const { return DotNumber() > 0; }

int ClubManager::DotNumber() const {
    if (!CurClubInfo) return 0;
    const bool areWaiting = CurClubInfo->conditionVerify && CanManage();
    return (areWaiting ? int(CurClubInfo->applyList.size()) : 0) + CurClubInfo->freeBoxCount +
           CurClubInfo->inviteBoxCount;
}

// ---- what replies bring

void ClubManager::ClearClubInfo() {
    ChatStack.clear();
    CompleteUpTo = 0;
    CurClubInfo.reset();
}

void ClubManager::RefreshClubInfo(std::optional<ClubDetail> detail) {
    if (!CurClubInfo || !detail || detail->clubId != CurClubInfo->clubId) ClearClubInfo();
    if (CurClubInfo) KeepOrder(detail->applyList, CurClubInfo->applyList, &ClubApply::userId);
    CurClubInfo = std::move(detail);
    if (!CurClubInfo) return;
    // Leaders, those who are or were just here, the best.
    std::ranges::stable_sort(CurClubInfo->membersList, [](const ClubMember& a, const ClubMember& b) {
        const std::tuple left(-int(a.position), a.outLineTime, -a.eloScore);
        const std::tuple right(-int(b.position), b.outLineTime, -b.eloScore);
        return left == right ? IsBefore(a.name, b.name) : left < right;
    });
    RefreshBoxTime(CurClubInfo->coolDown);
}

void ClubManager::RefreshClubInfo(int freeBoxCount, int inviteBoxCount) {
    if (!CurClubInfo) return;
    CurClubInfo->freeBoxCount = freeBoxCount;
    CurClubInfo->inviteBoxCount = inviteBoxCount;
}

void ClubManager::RefreshClubInfo(int status) {
    if (CurClubInfo) CurClubInfo->awardStatus = status;
}

}
