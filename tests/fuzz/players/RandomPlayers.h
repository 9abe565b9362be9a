// Some players who do whatever a client can, in any order, to both servers at once.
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
    std::map<std::string, std::array<int, 2>> answered;          // by route or frame: all, and with success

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
        ConnectionId connection = 0;
        std::unique_ptr<SparringPartner> game; // plays matches as they should be
    };

    void Open();
    void SignIn(Player& player);
    void Connect(Player& player);
    void Pass(double seconds, double each);
    void Jump(double seconds);

    std::string Answer(const Player& player, const Asked& asked);
    void Ask(Player& player, Asked asked);
    void Insist(Player& player, Asked asked);
    void AskAnything(Player& player);
    void AskAgain(Player& player);
    void SendAnything(Player& player);
    void SendAgain(Player& player);
    void Send(Player& player, const RequestWrapper& frame);
    void Play(Player& player, const std::function<void(SparringPartner&)>& begin);
    void PlayEachOther(Player& player);
    void PlayOverHttp(Player& player);
    void Trouble(Player& player);
    void Receive();

    Filler::Usual UsualOf(const Player& player);
    std::string BallsOf(const Player& player); // in another order
    void FindProducts();
    PlayerId IdOf(const Player& player) const { return std::stoll(player.client->account.userId); }
    Wallet WalletOf(const Player& player) { return Visit(servers->store, {IdOf(player)}).Mine<Wallet>(); }
    std::string Check();
    void CheckPlayer(Visit& visit, PlayerId player);
    void Expect(bool isRight, const std::string& otherwise) {
        if (!isRight && fault.empty()) fault = otherwise;
    }

    const std::uint64_t seed;
    const engine::TempFolder folder;
    const Tuning tuning;
    const ServerTables tables;
    Luck luck;
    double now = 1'800'000'000;
    std::optional<SparringHall> hall;
    std::optional<Servers> servers;
    std::deque<std::pair<ConnectionId, std::string>> frames;
    std::vector<Player> players;
    std::vector<Product> products; // for real money
    int numbers = 100'000;
    ConnectionId lastConnection = 0;
    std::string fault;
};

}
