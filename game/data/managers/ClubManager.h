// The player's club, and those that they could join.
#pragma once
#include "common/records/ChatFrames.h"
#include "common/records/ClubRecords.h"
#include "common/records/ErrorCode.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

namespace game {

// A step of the bonus, for clubs of the ranks between its levels.
struct ClubBuffConfigData {
    int buffLevel = 0;
    int attributeAdd = 0; // to each attribute of a ball
    int floorLevel = 0, upperLevel = 0;
};

class ClubManager : public engine::Entity {
public:
    std::optional<ClubDetail> CurClubInfo; // members in their order
    std::vector<OtherClubDetail> ClubList;
    bool isListKnown = false;  // the server has told of them, even if there are none
    bool areSearched = false;  // they are those of a name, and not recommended
    int CreateClubCost = 0;    // cash
    Countdown RejoinCD, BoxCD; // until they may join again; until the next free chest
    Countdown clubKept;        // until it should be asked what others have changed

    // ---- members
    const ClubMember* GetCurMember() const; // the player; null without a club
    const ClubMember* GetClubLeader() const;
    std::vector<ClubMember> GetOtherMembers() const; // leaders first, then the best
    bool CanManage() const;
    int GetClubTotalScore() const; // -1 without a club

    // ---- the bonus that its rank gives a club; rank 1 is the best
    std::vector<ClubBuffConfigData> BuffDataList() const;
    int GetTotalBuffLevel() const { return int(BuffDataList().size()); }
    int GetBuffLevel(int rankLevel) const;
    int GetTotalProgress(int rankLevel) const; // the points for the next level; 0 at the top
    int GetCurProgress(int rankLevel) const;   // those that the club has of them
    int GetBuffLevelAttributeAdd(int buffLevel) const;

    // ---- the chat
    static constexpr std::size_t ChatMessageLimit = 256; // kept before new ones come
    std::vector<ChatMsg> ChatStack;                      // the newest last
    int CompleteUpTo = 0; // nothing is missing up to this message; newer ones may have come by themselves
    int NewestChatId() const { return ChatStack.empty() ? 0 : ChatStack.back().chatId; }
    void AddMessages(const std::vector<ChatMsg>& messages); // those that are here already don't count

    bool IsShowRedDot() const;
    int DotNumber() const; // chests to open, and who wants to join

    void ClearClubInfo();
    void RefreshClubInfo(std::optional<ClubDetail> detail);
    void RefreshClubInfo(int freeBoxCount, int inviteBoxCount);
    void RefreshClubInfo(int status); // of the reward for the club's rank
    void RefreshClubList(std::vector<OtherClubDetail> clubs, bool isSearch = false) {
        ClubList = std::move(clubs);
        isListKnown = true;
        areSearched = isSearch;
    }
    void RefreshCreateClubCost(int cash) { CreateClubCost = cash; }
    void RefreshRejoinTime(int seconds) { RejoinCD = Countdown(seconds); }
    void RefreshBoxTime(int seconds) { BoxCD = Countdown(seconds); }
};

inline ClubManager& Clubs() { return *Module<ClubManager>::Instance(); }

}
