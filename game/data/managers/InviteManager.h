// Invitations to the game, and the gifts that friends give each other once a day.
#pragma once
#include "common/records/InviteRecords.h"

namespace game {

class InviteManager : public engine::Entity {
public:
    static constexpr int kWaits = 1, kCollected = 2; // states of a gift

    InviteData data; // as the server last told it
    int changes = 0; // gifts given or taken; InviteRoutes.cpp drops answers that are older than the last

    // The word itself if it is a few letters and digits, else nothing. For words of a server that players
    // paste elsewhere.
    static std::string IfPlain(const std::string& word);
    std::string Code() const { return IfPlain(data.inviteCode); } // by which guests name the player

    // ---- gifts
    // Whether the player has given this one a gift.
    bool HasPresented(const std::string& userId) const {
        return std::ranges::count(data.inviteUsers, userId) > 0;
    }
    // Whether this one has sent a gift that is in this state. 0 asks whether nobody has sent any.
    bool HasReceiveAward(const std::string& userId, int state) const;
    // Whether nothing is left to do: all these friends have a gift, and none waits for the player.
    bool IsAllPresented(const std::vector<PlayerInfo>& friends) const;
    int WaitingGifts() const; // how many can be collected today, also from former friends
    // How many were collected today.
    int InviteCount() const {
        return int(std::ranges::count(data.receiveUsers, kCollected, &FriendAwardInfo::state));
    }
};

}
