// Two players who play each other in one thread. Sparring partners throw for them, since those are games too.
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
        std::unique_ptr<SparringPartner> game = {}; // from Connect on
    };

    PairTest() { Open(); }

    Player MakePlayer(const std::string& device, int rating) {
        Player player{{device}};
        SignIn(player.client);
        Set(player.client, &Profile::eloScore, rating);
        player.account = SignIn(player.client).data.value();
        return player;
    }

    enum class Then { Search, Wait };
    // Begins a game for the player, over this connection. It may cheat: `change` gets all that it sends.
    void Connect(
        ConnectionId id, Player& player, std::uint64_t seed, Then then = Then::Search,
        std::function<void(RequestWrapper&)> change = [](RequestWrapper&) {}) {
        servers->match.OnOpened(id, player.client.token);
        player.game = std::make_unique<SparringPartner>(
            tables, player.account, Bowler(tables, Bowler::ErrorOf(player.account.eloScore), Luck(seed)),
            SparringPartner::Outside{[this] { return now; },
                                     [this, id, change = std::move(change)](RequestWrapper request) {
                                         change(request);
                                         servers->match.OnReceived(id, engine::WriteJson(request));
                                     },
                                     WorkAtOnce});
        if (then == Then::Search) player.game->Search(0);
    }

    // Both hear what the match server has sent, and go on. The first one has connection 1, and there is no
    // third.
    void StepBoth(Player& one, Player& other) {
        servers->match.Step();
        for (const Frame& frame : std::exchange(sent, {}))
            (frame.connection == 1 ? one : other).game->OnFrame(frame.content);
        one.game->Step();
        other.game->Step();
    }
    // Until the match is over for both. The second game may cheat, and needn't notice. False: it doesn't end.
    bool Play(Player& one, Player& other) {
        for (int i = 0; i < 20'000; i++) {
            now += 0.1;
            StepBoth(one, other);
            const PlayerId second = IdOf(other.client);
            if (one.game->HasGone() && (other.game->HasGone() || !servers->match.Playing(second)))
                return true;
        }
        return false;
    }
    void StepServers(SparringHall& hall) { // a tenth of a second passes for them
        now += 0.1;
        servers->match.Step();
        hall.Step(*servers);
    }
    // The same, and for the only player who isn't a guest of the hall.
    void StepWithHall(SparringHall& hall, Player& player) {
        StepServers(hall);
        for (const Frame& frame : std::exchange(sent, {})) player.game->OnFrame(frame.content);
        player.game->Step();
    }

    const ServerTables tables{engine::Assets::PackageFolder()};
};

}
