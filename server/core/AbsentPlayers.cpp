#include "server/core/AbsentPlayers.h"

#include "server/store/Replies.h"

namespace game::server {

void ForgetAbsent(Store& store, const Connections& connections) {
    constexpr double kSecondsBetween = 10;
    constexpr double kLately = 400;  // seconds; members of a club are noted every 300
    constexpr int kMostAtOnce = 100; // the others come next time
    Lobby& lobby = store.lobby;
    const double now = store.world.now();
    if (std::abs(now - lobby.tidiedAt) < kSecondsBetween) return;
    lobby.tidiedAt = now;
    const auto isOld = [now](double since) { return now > since + kLately; };
    const auto isHere = [&](PlayerId player) {
        return lobby.lastSeen.contains(player) || connections.Find(player);
    };
    {
        const NoDiskWait many(store.database);
        int forgotten = 0;
        std::erase_if(lobby.lastSeen, [&](auto& seen) {
            if (!isOld(seen.second) || forgotten >= kMostAtOnce) return false;
            forgotten++;
            ForgetReplies(store.database, seen.first);
            return true;
        });
    }
    std::erase_if(lobby.expected, [&](auto& each) { return isOld(each.second); });
    std::erase_if(lobby.addresses, [&](auto& player) {
        return !isHere(player.first) && !lobby.playing.contains(player.first);
    });
    lobby.absences.Tidy(now);
    lobby.desertions.Tidy(now);
    std::erase_if(lobby.challenges, [&](auto& challenge) { return isOld(challenge.second.runsFrom); });
    std::erase_if(lobby.arranged, [&](auto& match) { return isOld(match.second.since); });
    std::erase_if(lobby.stampsHeard, [&](auto& heard) { return !isHere(heard.first); });
    std::erase_if(lobby.stampsSent,
                  [&](auto& sent) { return sent.second.empty() || isOld(sent.second.back()); });
}

}
