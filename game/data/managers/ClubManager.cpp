#include "game/data/managers/ClubManager.h"

#include "game/core/signal/SignalMgr.h"

#include <tuple>

namespace game {

void ClubManager::AddMessages(const std::vector<ChatMsg>& messages) {
    if (messages.empty()) return;
    if (ChatStack.size() > ChatMessageLimit)
        ChatStack.erase(ChatStack.begin(), ChatStack.end() - ChatMessageLimit);
    ChatStack.insert(ChatStack.end(), messages.begin(), messages.end());
    SignalMgr::Raise<EGameEvent::SyncChatList>();
}

void ClubManager::RefreshClubInfo(std::optional<ClubDetail> detail) {
    CurClubInfo = std::move(detail);
    if (!CurClubInfo) return;
    // Leaders, those who are or were just here, the best.
    std::ranges::stable_sort(CurClubInfo->membersList, {}, [](const ClubMember& member) {
        return std::tuple(-int(member.position), member.outLineTime, -member.eloScore, member.name);
    });
    RefreshBoxTime(CurClubInfo->coolDown);
}

int ClubManager::DotNumber() const {
    return CurClubInfo
               ? int(CurClubInfo->applyList.size()) + CurClubInfo->freeBoxCount + CurClubInfo->inviteBoxCount
               : 0;
}

void ClubManager::RefreshClubInfo(int freeBoxCount, int inviteBoxCount) {
    if (!CurClubInfo) return;
    CurClubInfo->freeBoxCount = freeBoxCount;
    CurClubInfo->inviteBoxCount = inviteBoxCount;
}

}
