#include "server/core/AbsentPlayers.h"

#include "server/store/Replies.h"

namespace game::server {

void ForgetAbsent(Store& store, const Connections& connections) {
    constexpr double kSecondsBetween = 10;
    constexpr double kLately = 400; // seconds; NoteMemberSeen saves each 300
    constexpr std::size_t kMostAtOnce = 100;
    Lobby& lobby = store.lobby;
    const double now = store.world.now();
    if (std::abs(now - lobby.tidiedAt) < kSecondsBetween) return;
    lobby.tidiedAt = now;
    const auto isOld = [now](double since) { return now > since + kLately; };
    {
        const NoDiskWait many(store.database);
        std::vector<PlayerId> gone;
        for (const auto& [player, since] : lobby.lastSeen)
            if (isOld(since) && gone.size() < kMostAtOnce) gone.push_back(player);
        for (const PlayerId player : gone) {
            ForgetReplies(store.database, player);
            lobby.lastSeen.erase(player);
        }
    }
    const auto isHere = [&](PlayerId player) { // once `lastSeen` is tidied
        return lobby.lastSeen.contains(player) || connections.Find(player);
    };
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
