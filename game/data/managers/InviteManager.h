// Invitations to the game, and gifts between friends.
#pragma once
#include "common/records/InviteRecords.h"

namespace game {

class InviteManager : public engine::Entity {
public:
    static constexpr int kWaits = 1, kCollected = 2; // a gift's state; 0: there is none

    InviteData data;
    int changes = 0; // of the gifts, by the player: answers from before them are too old

    // A word for others. Empty unless it is letters and digits: it is pasted into who knows what.
    static std::string IfPlain(const std::string& word);
    std::string Code() const { return IfPlain(data.inviteCode); } // the player's, for others

    bool HasPresented(const std::string& userId) const;
    bool HasReceiveAward(const std::string& userId, int state) const;
    bool IsAllPresented(const std::vector<PlayerInfo>& friends) const; // and nothing waits
    int WaitingGifts() const; // that can be collected today, also from those who are no friends any more
    int InviteCount() const;  // gifts that were collected
};

}
