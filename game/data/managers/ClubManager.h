// The player's club with its members, bonus and chat, or else the clubs that they could join.
#pragma once
#include "common/records/ChatFrames.h"
#include "common/records/ClubRecords.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

namespace game {

// A level of the bonus that clubs have by their rank in the ranking. Rank 1 is the best. In the functions
// below, `rankLevel` is such a rank.
struct ClubBuffConfigData {
    int buffLevel = 0;
    int attributeAdd = 0;               // to each attribute of a member's balls
    int floorLevel = 0, upperLevel = 0; // the ranks that have it: one each, so that both are the same
};

class ClubManager : public engine::Entity {
public:
    // ---- the player's own club; empty without one
    std::optional<ClubDetail> CurClubInfo; // its members are sorted as they are shown
    Countdown BoxCD;                       // until the next free chest
    Countdown clubKept;                    // until the server should be asked what others have changed

    // ---- clubs that they could join
    std::vector<OtherClubDetail> ClubList;
    bool isListKnown = false; // the server has told of clubs, even if there are none
    bool areSearched = false; // the player has searched for them by name; else they are recommended
    int CreateClubCost = 0;   // cash, to found a new one
    Countdown RejoinCD;       // until a player who has left a club may join one

    // ---- members
    const ClubMember* GetCurMember() const; // the player; null without a club
    const ClubMember* GetClubLeader() const;
    std::vector<ClubMember> GetOtherMembers() const; // leaders first, then by rating
    bool CanManage() const;                          // whether the player is a leader
    int GetClubTotalScore() const;                   // -1 without a club

    // ---- the bonus, and the way to its next level
    std::vector<ClubBuffConfigData> BuffDataList() const; // all levels, that of the best clubs first
    int GetTotalBuffLevel() const { return int(BuffDataList().size()); }
    int GetBuffLevel(int rankLevel) const;     // of a club with this rank; 0 if it has none
    int GetTotalProgress(int rankLevel) const; // the points that the next level takes; 0 at the top
    int GetCurProgress(int rankLevel) const;   // the points that the player's club has of them
    int GetBuffLevelAttributeAdd(int buffLevel) const;

    // ---- the chat
    // So many old messages stay when new ones are added, which are at most as many.
    static constexpr std::size_t ChatMessageLimit = 256;
    std::vector<ChatMsg> ChatStack; // the newest last
    // No message up to this one is missing. Newer ones come by themselves, and some of them may be missing.
    int CompleteUpTo = 0;
    int NewestChatId() const { return ChatStack.empty() ? 0 : ChatStack.back().chatId; }
    void AddMessages(const std::vector<ChatMsg>& messages); // known ones are ignored

    // ---- what waits for the player
    bool IsShowRedDot() const { return DotNumber() > 0; }
    int DotNumber() const; // chests to open and, for leaders, players who want to join

    // ---- what the server tells
    void ClearClubInfo();
    void RefreshClubInfo(std::optional<ClubDetail> detail);
    void RefreshClubInfo(int freeBoxCount, int inviteBoxCount); // how many chests there are to open
    void RefreshClubInfo(int status); // whether the reward for the club's rank can be taken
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
