// The player's club, and those that they could join.
#pragma once
#include "common/records/ChatFrames.h"
#include "common/records/ClubRecords.h"
#include "game/core/util/Countdown.h"

namespace game {

class ClubManager : public engine::Entity {
public:
    std::optional<ClubDetail> CurClubInfo; // members in their order
    std::vector<OtherClubDetail> ClubList;
    int CreateClubCost = 0;    // cash
    Countdown RejoinCD, BoxCD; // until they may join again; until the next free chest

    static constexpr std::size_t ChatMessageLimit = 256; // kept before new ones come
    std::vector<ChatMsg> ChatStack;                      // the newest last
    int NewestChatId() const { return ChatStack.empty() ? 0 : ChatStack.back().chatId; }
    void AddMessages(const std::vector<ChatMsg>& messages);

    int DotNumber() const; // chests to open, and who wants to join
    void ClearClubInfo() { CurClubInfo.reset(); }
    void RefreshClubInfo(std::optional<ClubDetail> detail);
    void RefreshClubInfo(int freeBoxCount, int inviteBoxCount);
    void RefreshClubList(std::vector<OtherClubDetail> clubs) { ClubList = std::move(clubs); }
    void RefreshCreateClubCost(int cash) { CreateClubCost = cash; }
    void RefreshRejoinTime(int seconds) { RejoinCD = Countdown(seconds); }
    void RefreshBoxTime(int seconds) { BoxCD = Countdown(seconds); }
};

}
