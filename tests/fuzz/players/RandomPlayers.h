// Some players who do whatever a client can, in any order, to both servers at once. All that they do follows
// from a seed, so that it can be repeated. PlayersFuzz (main.cpp) runs one world of them after the other.
#pragma once
#include "common/records/PurchaseRecords.h"
#include "engine/base/TempFolder.h"
#include "server/rules/Belongings.h"
#include "server/sparring/SparringHall.h"
#include "server/sparring/SparringPartner.h"
#include "tests/fuzz/players/Knowledge.h"
#include "tests/server/HttpPlayer.h"

namespace game::server {

class RandomPlayers {
public:
    explicit RandomPlayers(std::uint64_t seed);
    ~RandomPlayers();

    // What a step does follows from the seed, its number, and what has come of those before it. Returns what
    // has gone wrong, if anything.
    std::string Step(int number);
    std::string End(); // all go away: nothing of them is left in memory

    std::function<void(const std::string&)> tell = [](auto&) {}; // each thing that somebody does
    struct Count {
        int all = 0, well = 0; // asked, and answered with success
    };
    std::map<std::string, Count> answered; // by route or frame

private:
    struct Asked {
        std::string route, request;
        int number = 0;
    };
    struct Product {
        PurchaseType type{};
        std::string id;
        int paid = 0; // an IdentifierData id
    };
    struct Player {
        std::string device, name, from;     // the address
        std::unique_ptr<HttpPlayer> client; // with its token, and a match over HTTP
        Knowledge known;
        std::deque<Asked> asked;
        std::deque<RequestWrapper> sent;
        ConnectionId connection = 0;           // 0: none
        std::unique_ptr<SparringPartner> game; // plays matches as they should be
    };

    // ---- the world, and its time
    void OpenServers();
    void Welcome(Player& player, int number);
    void MakeRich(const Player& player);
    void SignIn(Player& player);
    void Pass(double seconds, double each);
    void Jump(double seconds);
    void MakeTrouble(Player& player);

    // ---- requests over HTTP: PlayerRequests.cpp
    void AskAnything(Player& player);
    void AskAgain(Player& player);
    void Ask(Player& player, Asked asked);
    void Insist(const Player& player, Asked asked);
    void ExpectNoMoneyForRepeating(const Player& player, const Asked& asked);
    std::string Answer(const Player& player, const Asked& asked);
    std::string BallsOf(const Player& player); // in another order
    void FindProducts();

    // What most requests would say now.
    Filler::Usual UsualOf(const Player& player);
    void AddMatches(Filler::Usual& usual, PlayerId player);
    void AddOffers(Filler::Usual& usual) const;
    void AddPurchase(Filler::Usual& usual);

    // ---- the match server's frames, and matches: PlayerMatches.cpp
    void Connect(Player& player);
    void Receive();
    void Send(Player& player, const RequestWrapper& frame);
    void SendAnything(Player& player);
    void SendAgain(Player& player);
    void Play(Player& player, const std::function<void(SparringPartner&)>& begin);
    void PlayEachOther(Player& player);
    void PlayOverHttp(Player& player);

    // ---- what must always hold: PlayerChecks.cpp
    std::string Check(); // the first fault
    void CheckBelongings(Visit& visit, PlayerId player);
    void CheckFriends(Visit& visit, PlayerId player);
    void CheckClub(Visit& visit, PlayerId player);
    void Expect(bool isRight, const std::string& otherwise) {
        if (!isRight && fault.empty()) fault = otherwise;
    }

    PlayerId IdOf(const Player& player) const { return std::stoll(player.client->account.userId); }
    Wallet WalletOf(const Player& player) { return Visit(servers->store, {IdOf(player)}).Mine<Wallet>(); }

    const std::uint64_t seed;
    const engine::TempFolder folder;
    const ServerTables tables;
    Luck luck;
    double now = 1'800'000'000;
    std::optional<SparringHall> hall;
    std::optional<Servers> servers;                          // always there once the first have opened
    std::deque<std::pair<ConnectionId, std::string>> frames; // from the match server, not yet received
    std::vector<Player> players;
    std::vector<Product> products; // for real money
    int numbers = 100'000;         // of requests
    ConnectionId lastConnection = 0;
    std::string fault;
};

// In place of another thread, which would make each run another one.
inline void DoAtOnce(const std::function<void()>& job, const std::function<void()>& done) {
    job();
    done();
}
bool HasOne(const auto& list, const auto& item) { return std::ranges::find(list, item) != std::end(list); }
// Without the head that all requests have, for those who read what happened.
std::string WithoutHead(std::string request);

}
