// Two players who play each other in one thread, as sparring partners do: those are games too.
#pragma once
#include "server/rules/Belongings.h"
#include "server/sparring/SparringPartner.h"
#include "tests/server/ServerTest.h"

namespace game::server {

class PairTest : public ServerTest {
protected:
    struct Player {
        Client client;
        LoginResponse account;
        std::unique_ptr<SparringPartner> game = {};
    };

    PairTest() { Open(); }

    Player MakePlayer(const char* device, int rating) {
        Player player{{device}};
        SignIn(player.client);
        Change(player, [&](Profile& profile) { profile.eloScore = rating; });
        player.account = SignIn(player.client).data.value();
        return player;
    }
    void Change(const Player& player, const std::function<void(Profile&)>& change) {
        Visit visit(servers->store, {servers->store.PlayerOf(player.client.token)});
        change(visit.Mine<Profile>());
        visit.Save();
    }
    // `change` may do so with all that it sends.
    void Connect(
        ConnectionId id, Player& player, std::uint64_t seed, bool searches = true,
        std::function<void(RequestWrapper&)> change = [](RequestWrapper&) {}) {
        servers->match.OnOpened(id, player.client.token);
        player.game = std::make_unique<SparringPartner>(
            tables, player.account,
            Bowler(tables, tuning, Bowler::ErrorOf(player.account.eloScore), Luck(seed)),
            SparringPartner::Outside{[this] { return now; },
                                     [this, id, change = std::move(change)](RequestWrapper request) {
                                         change(request);
                                         servers->match.OnReceived(id, engine::WriteJson(request));
                                     },
                                     [](auto job, auto done) {
                                         job();
                                         done();
                                     }});
        if (searches) player.game->Search(0);
    }
    // Until both have gone, or the second hasn't noticed that it is over.
    bool Play(Player& one, Player& other) {
        for (int i = 0; i < 20'000; i++) {
            now += 0.1;
            servers->match.Step();
            for (const Frame& frame : std::exchange(sent, {}))
                (frame.connection == 1 ? one : other).game->OnFrame(frame.content);
            one.game->Step();
            other.game->Step();
            const PlayerId second = servers->store.PlayerOf(other.client.token);
            if (one.game->HasGone() && (other.game->HasGone() || !servers->match.Playing(second)))
                return true;
        }
        return false;
    }

    const Tuning tuning{engine::Assets::PackageFolder()};
    const ServerTables tables{engine::Assets::PackageFolder()};
};

}
