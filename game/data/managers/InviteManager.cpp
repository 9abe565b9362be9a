#include "game/data/managers/InviteManager.h"

#include "common/rules/Limits.h"

namespace game {

bool InviteManager::HasReceiveAward(const std::string& userId, int state) const {
    if (data.receiveUsers.empty()) return state == 0;
    return std::ranges::any_of(data.receiveUsers, [&](const FriendAwardInfo& gift) {
        return gift.userId == userId && gift.state == state;
    });
}

bool InviteManager::IsAllPresented(const std::vector<PlayerInfo>& friends) const {
    return WaitingGifts() == 0 && std::ranges::all_of(friends, [this](const PlayerInfo& player) {
               return HasPresented(player.userId);
           });
}

std::string InviteManager::IfPlain(const std::string& word) {
    constexpr std::size_t kLongest = 20;
    const auto isPlain = [](unsigned char c) { return c < 0x80 && std::isalnum(c); };
    return word.size() <= kLongest && std::ranges::all_of(word, isPlain) ? word : "";
}

int InviteManager::WaitingGifts() const {
    const int waiting = int(std::ranges::count(data.receiveUsers, kWaits, &FriendAwardInfo::state));
    return std::min(waiting, std::max(kGiftsADay - InviteCount(), 0));
}

}
