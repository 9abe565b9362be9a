#include "server/sparring/SparringHall.h"

#include "common/records/AccountRecords.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/rules/Belongings.h"
#include "server/sparring/SparringPartner.h"
#include "server/store/Route.h"

namespace game::server {

namespace {

constexpr double kAlone = 4;    // seconds of searching before a partner comes
constexpr int kRatingGap = 110; // between partners, when they begin

struct Person {
    const char* name;
    const char* country;
};
constexpr Person kPeople[] = {
    {"Mia", "DE"},    {"Lucas", "BR"}, {"Aino", "FI"},   {"Tom", "GB"},   {"Yuki", "JP"},  {"Carla", "ES"},
    {"Noah", "US"},   {"Priya", "IN"}, {"Emil", "DK"},   {"Sofia", "PT"}, {"Jonas", "AT"}, {"Wei", "CN"},
    {"Chloe", "FR"},  {"Oskar", "SE"}, {"Minjun", "KR"}, {"Elena", "RO"}, {"Liam", "IE"},  {"Ayla", "TR"},
    {"Mateo", "AR"},  {"Hana", "CZ"},  {"Piotr", "PL"},  {"Grace", "AU"}, {"Omar", "EG"},  {"Ines", "BE"},
    {"Dmytro", "UA"}, {"Nora", "NO"},  {"Marco", "IT"},  {"Linh", "VN"},  {"Ethan", "CA"}, {"Zoe", "GR"},
    {"Thabo", "ZA"},  {"Rosa", "MX"},  {"Jan", "NL"},    {"Amira", "MA"}, {"Felix", "CH"}, {"Putri", "ID"},
};

struct Partners { // kept with nobody's state
    static constexpr const char* kTopic = "sparring";
    std::string secret; // by which they sign in
    std::vector<PlayerId> players;
    FIELDS(secret, players)
};

template <class Reply, class Request> std::optional<Reply>
Ask(GameServer& server, const char* route, const std::string& token, int requestId, const Request& request) {
    const std::string path = engine::Concat(kRouteFolder, route);
    const std::string body = engine::WriteJson(
        RequestParameter{.data = NetMsgHelper::SerializeAndEncrypt(request), .requestId = requestId});
    const std::string answer = server.Answer({.path = path, .token = token, .body = body, .address = ""});
    return NetMsgHelper::Deserialize<ServerMsg<Reply>>(NetMsgHelper::GetDecryptedData(answer))
        .value_or(ServerMsg<Reply>{})
        .data;
}

// They come as they are: with a name, and a rating that is earned elsewhere.
void Introduce(Visit& visit, int place) {
    const Person& person = kPeople[place];
    Profile& profile = visit.Mine<Profile>();
    profile.name = person.name;
    for (const NationConfigData& nation : visit.tables.GetAllData<NationConfigData>())
        if (nation.code == person.country) profile.nationId = nation.id;
    profile.hasChosenNation = true;
    profile.avatarId = 1 + place * 7 % 24;
    profile.eloScore = place * kRatingGap;
}

}

SparringHall::SparringHall(const std::filesystem::path& package, Work work)
    : tuning(std::make_unique<Tuning>(package)), work(std::move(work)) {}
SparringHall::~SparringHall() = default;

Wire SparringHall::Among(Wire others) {
    return {.send =
                [this, send = std::move(others.send)](ConnectionId to, std::string frame) {
                    if (to < 0)
                        frames.emplace_back(to, std::move(frame));
                    else
                        send(to, std::move(frame));
                },
            .close =
                [close = std::move(others.close)](ConnectionId connection) {
                    if (connection >= 0) close(connection);
                }};
}

void SparringHall::Step(Servers& servers) {
    while (!frames.empty()) {
        const auto [to, text] = std::move(frames.front());
        frames.pop_front();
        const auto guest = guests.find(to);
        const auto frame = NetMsgHelper::Deserialize<ResponseWrapper>(text);
        if (guest != guests.end() && frame)
            engine::RunGuarded("sparring partner", [&] { guest->second.partner->OnFrame(*frame); });
    }
    std::erase_if(guests, [&](auto& entry) {
        auto& [id, guest] = entry;
        const bool isWell = engine::RunGuarded("sparring partner", [&] { guest.partner->Step(); });
        if (isWell && !guest.partner->HasGone()) return false;
        engine::RunGuarded("sparring partner", [&] { Leave(servers, guest); });
        servers.match.OnClosed(id);
        return true;
    });
    const bool isComing =
        std::ranges::any_of(guests, [](auto& guest) { return guest.second.partner->MatchId().empty(); });
    if (isComing) return;
    if (const auto waiting = servers.match.WaitingFor(kAlone); !waiting.empty())
        engine::RunGuarded("sparring hall", [&] { Invite(servers, waiting.front()); });
}

// One of the nearest in rating, but not the last one again.
int SparringHall::Choose(Store& store, PlayerId player) {
    constexpr std::size_t kNearest = 3;
    Visit visit(store, {});
    const int rating = visit.Of<Profile>(player).eloScore;
    const std::vector<PlayerId>& players = visit.Mine<Partners>().players;
    std::vector<std::pair<int, int>> nearest; // by distance
    for (int place = 0; place < int(std::size(kPeople)); place++) {
        const bool isHere =
            std::ranges::any_of(guests, [&](auto& guest) { return guest.second.place == place; });
        if (isHere || place == lastPlace) continue;
        const PlayerId known = place < int(players.size()) ? players[std::size_t(place)] : 0;
        const int theirs = known ? visit.Of<Profile>(known).eloScore : place * kRatingGap;
        nearest.emplace_back(std::abs(theirs - rating), place);
    }
    if (nearest.empty()) throw engine::Fault("all sparring partners are playing");
    std::ranges::sort(nearest);
    return nearest[store.random() % std::min(kNearest, nearest.size())].second;
}

void SparringHall::Invite(Servers& servers, PlayerId player) {
    Store& store = servers.store;
    const int place = lastPlace = Choose(store, player);
    std::string secret;
    {
        Transaction change(store.database);
        Visit visit(store, {});
        Partners& partners = visit.Mine<Partners>();
        if (partners.secret.empty())
            partners.secret = Secret(engine::Concat(store.random(), ' ', store.random()));
        partners.players.resize(std::size(kPeople));
        secret = partners.secret;
        visit.Save();
        change.Commit();
    }
    const auto signIn = [&] {
        auto account = Ask<LoginResponse>(servers.game, "UserLogin", "", int(store.random() >> 34),
                                          LoginRequest{.deviceId = engine::Concat(secret, place)});
        if (!account) throw engine::Fault("a sparring partner can't sign in");
        return *account;
    };
    LoginResponse account = signIn();
    const PlayerId id = store.PlayerOf(account.token);
    Transaction change(store.database);
    Visit visit(store, {id});
    if (PlayerId& known = visit.Of<Partners>(0).players[std::size_t(place)]; known != id) {
        known = id;
        Introduce(visit, place);
    }
    account.eloScore = visit.Mine<Profile>().eloScore;
    visit.Save();
    change.Commit();

    const ConnectionId connection = --lastId;
    servers.match.OnOpened(connection, account.token);
    const auto send = [&servers, connection](const RequestWrapper& request) {
        servers.match.OnReceived(connection, engine::WriteJson(request));
    };
    guests[connection] = {
        std::make_unique<SparringPartner>(store.tables, *tuning, account, store.random(),
                                          SparringPartner::Outside{store.world.now, send, work}),
        place, account.token};
}

void SparringHall::Leave(Servers& servers, const Guest& guest) {
    if (guest.partner->MatchId().empty()) return;
    Ask<MatchLeaveResponse>(servers.game, "BattleLeaveMatch", guest.token, 1,
                            MatchLeaveRequest{.matchUuid = guest.partner->MatchId()});
}

}
