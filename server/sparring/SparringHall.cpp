#include "server/sparring/SparringHall.h"

#include "common/records/LoginRecords.h"
#include "common/records/MatchRecords.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/rules/Accounts.h"
#include "server/rules/Belongings.h"
#include "server/rules/Companions.h"
#include "server/rules/Deeds.h"
#include "server/rules/Farewells.h"
#include "server/rules/Leagues.h"
#include "server/rules/Matches.h"
#include "server/rules/Rows.h"
#include "server/sparring/SparringPartner.h"

namespace game::server {

namespace {

constexpr int kRatingGap = 110; // between partners, when they begin

struct Person {
    const char* name;
    const char* country;
    int avatar; // suits the name, and is not the one that new players have
};
constexpr Person kPeople[] = {
    {"Mia", "DE", 3},    {"Lucas", "BR", 11}, {"Aino", "FI", 14},  {"Tom", "GB", 17},    {"Yuki", "JP", 2},
    {"Carla", "ES", 10}, {"Noah", "US", 16},  {"Priya", "IN", 4},  {"Emil", "DK", 24},   {"Sofia", "PT", 22},
    {"Jonas", "AT", 15}, {"Wei", "CN", 2},    {"Chloe", "FR", 3},  {"Oskar", "SE", 6},   {"Minjun", "KR", 16},
    {"Elena", "RO", 24}, {"Liam", "IE", 17},  {"Ayla", "TR", 22},  {"Mateo", "AR", 13},  {"Hana", "CZ", 3},
    {"Piotr", "PL", 19}, {"Grace", "AU", 21}, {"Omar", "EG", 16},  {"Ines", "BE", 18},   {"Dmytro", "UA", 15},
    {"Nora", "NO", 9},   {"Marco", "IT", 23}, {"Linh", "VN", 14},  {"Ethan", "CA", 19},  {"Zoe", "GR", 10},
    {"Thabo", "ZA", 21}, {"Rosa", "MX", 18},  {"Jan", "NL", 17},   {"Amira", "MA", 7},   {"Felix", "CH", 5},
    {"Putri", "ID", 2},  {"Hugo", "FR", 20},  {"Alma", "SE", 8},   {"Kofi", "GH", 11},   {"Marta", "PT", 12},
    {"Diego", "CL", 13}, {"Sana", "PK", 18},  {"Niko", "FI", 7},   {"Lea", "CH", 6},     {"Tariq", "JO", 13},
    {"Vera", "RU", 9},   {"Andre", "BR", 14}, {"Kaito", "JP", 23}, {"Ruth", "KE", 21},   {"Stefan", "AT", 20},
    {"Olivia", "NZ", 8}, {"Bao", "VN", 7},    {"Maja", "PL", 5},   {"Ivan", "BG", 19},   {"Clara", "DE", 4},
    {"Rami", "LB", 10},  {"Signe", "DK", 12}, {"Pablo", "ES", 15}, {"Jisoo", "KR", 9},   {"Ewan", "GB", 20},
    {"Lucia", "IT", 8},  {"Arjun", "IN", 5},  {"Freya", "NO", 6},  {"Milan", "RS", 2},   {"Camila", "CO", 22},
    {"Theo", "NL", 4},   {"Aylin", "TR", 20}, {"Mason", "US", 11}, {"Eszter", "HU", 24}, {"Juan", "PH", 23},
    {"Tova", "SE", 12},  {"Bruno", "PT", 10},
};
// Of the last ones, so that nine begin in each league: most near its lower edge, so that steady players may
// end a season in any place.
constexpr int kRatings[] = {60,   280,  500,  605,  610,  620,  640,  690,  1005, 1010, 1020, 1035,
                            1060, 1130, 1405, 1410, 1420, 1440, 1500, 1805, 1815, 1830, 1855, 1920,
                            2305, 2320, 2350, 2905, 2920, 2960, 3620, 3680, 3720, 3780, 3900, 3980};

int RatingOf(int place) {
    const int later = place - int(std::size(kPeople) - std::size(kRatings));
    return later < 0 ? place * kRatingGap : kRatings[later];
}
// When they come, after what their last matches have left. They go on playing elsewhere, so that nobody who
// always wins empties a hall for good.
int RatingOf(int place, int now) {
    constexpr int kMostGained = 60;
    return std::clamp(now, RatingOf(place), RatingOf(place) + kMostGained);
}

// They come as they are: with a name, and a rating that is earned elsewhere.
void Introduce(Visit& visit, int place) {
    const Person& person = kPeople[place];
    Profile& profile = visit.Mine<Profile>();
    profile.name = person.name;
    for (const NationConfigData& nation : visit.tables.GetAllData<NationConfigData>())
        if (nation.code == person.country) profile.nationId = nation.id;
    profile.hasChosenNation = true;
    profile.avatarId = person.avatar;
    profile.eloScore = visit.Mine<Deeds>().bestScore = RatingOf(place);
}

// Of the best rows, the last one as good as none, `count` are taken, others for each partner.
void TakeSomeOfBest(std::vector<const EquipmentData*>& rows, std::size_t count, int place) {
    constexpr std::size_t kMore = 2; // that are nearly as good
    std::ranges::stable_sort(rows, std::greater(), &EquipmentData::equipQuality);
    rows.resize(std::min(rows.size(), count + kMore));
    std::ranges::rotate(rows, rows.begin() + std::ptrdiff_t(std::size_t(place) % rows.size()));
    rows.resize(std::min(rows.size(), count));
}

// They play with what their league has brought them, and so show what there is to win. True if anything is
// new.
bool Dress(Visit& visit, int place) {
    const int league = LeagueByRating(visit, RatingOf(place)) - 1; // from 0, as rows name it
    std::vector<const EquipmentData*> balls, pins;
    for (const EquipmentData& row : visit.tables.GetAllData<EquipmentData>()) {
        const bool isBall = row.equipType == EquipType::Ball && !row.expBall && !row.isPackageBall;
        if (isBall && row.unlockEloId <= league) balls.push_back(&row);
        if (row.equipType == EquipType::Pin && int(row.equipQuality) <= league / 2) pins.push_back(&row);
    }
    Equipment& equipment = MyEquipment(visit);
    const std::size_t ballsInUse = equipment.ballsInUse.size();
    if (balls.size() < ballsInUse || pins.empty()) return false;
    TakeSomeOfBest(balls, ballsInUse, place);
    TakeSomeOfBest(pins, 1, place);
    bool isNew = false;
    const auto own = [&](const EquipmentData& row) {
        const EquipItem item = NewItem(row);
        if (!std::ranges::count(equipment.owned, item.uuid, &EquipItem::uuid)) {
            equipment.owned.push_back(item);
            isNew = true;
        }
        return item.uuid;
    };
    equipment.ballsInUse.clear();
    for (const EquipmentData* ball : balls) equipment.ballsInUse.push_back(own(*ball));
    equipment.pinInUse = own(*pins.front());
    return isNew;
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
                },
            .silence =
                [silence = std::move(others.silence)](ConnectionId connection) {
                    return connection >= 0 && silence ? silence(connection) : 0;
                }};
}

void SparringHall::Step(Servers& servers) {
    if (!servers.store.world.closedNotice.empty()) return; // they can't sign in either
    if (!hasComeBack) {
        hasComeBack = true;
        engine::RunGuarded("sparring hall", [&] { ComeBack(servers); });
    }
    HandOverFrames();
    StepGuests(servers);
    engine::RunGuarded("leagues of sparring partners", [&] { FillLeagues(servers); });
    engine::RunGuarded("friends of sparring partners", [&] { MeetFriends(servers); });
    engine::RunGuarded("sparring hall", [&] { ServeWaiting(servers); });
}

void SparringHall::HandOverFrames() {
    while (!frames.empty()) {
        const auto [to, text] = std::move(frames.front());
        frames.pop_front();
        const auto guest = guests.find(to);
        const auto frame = NetMsgHelper::Deserialize<ResponseWrapper>(text);
        if (guest != guests.end() && frame)
            engine::RunGuarded("sparring partner", [&] { guest->second.partner->OnFrame(*frame); });
    }
}

void SparringHall::StepGuests(Servers& servers) {
    std::erase_if(guests, [&](const auto& entry) {
        const auto& [id, guest] = entry;
        if (StepGuest(servers, guest)) return false;
        servers.match.OnClosed(id);
        return true;
    });
}

// False: the partner has gone.
bool SparringHall::StepGuest(Servers& servers, const Guest& guest) {
    SparringPartner& partner = *guest.partner;
    const bool isWell = engine::RunGuarded("sparring partner", [&] { partner.Step(); });
    const std::string& match = partner.MatchId();
    const bool isCalledOff =
        !partner.HasBegun() && !match.empty() && !servers.store.lobby.arranged.contains(match);
    if (isWell && !partner.HasGone() && !isCalledOff) return true;
    engine::RunGuarded("sparring partner", [&] { Leave(servers, guest); });
    const bool hasWaitedInVain = isWell && !partner.HasBegun() && !isCalledOff;
    if (hasWaitedInVain) NoteDesertion(servers.store, guest.opponent);
    return false;
}

// ---- players who search

// Whoever may have a partner now, in the order in which they get one: the next after the last one who was
// served, but before them all one from where fewest have a partner.
std::vector<MatchServer::Waiting> SparringHall::NextToServe(Servers& servers) {
    constexpr double kSecondsAlone = 4;    // of searching, before a partner comes
    constexpr double kSecondsIfNobody = 1; // where nobody else is about who could
    Store& store = servers.store;
    std::vector<MatchServer::Waiting> waiting = servers.match.WaitingFor(kSecondsIfNobody);
    if (!waiting.empty() && HasCompany(store)) waiting = servers.match.WaitingFor(kSecondsAlone);
    const std::map<std::string, int> partners = PartnersByAddress(store);
    std::erase_if(waiting, [&](const auto& each) { return !MayHaveOne(store, each.player, partners); });
    const auto isReliable = [&](const auto& each) { return !LetsPartnersWait(store, each.player); };
    if (std::ranges::any_of(waiting, isReliable)) std::erase_if(waiting, std::not_fn(isReliable));
    const auto next = std::ranges::upper_bound(waiting, lastServed, {}, &MatchServer::Waiting::player);
    std::ranges::rotate(waiting, next);
    const auto fewest = std::ranges::min_element(waiting, {}, [&](const auto& each) {
        const auto theirs = partners.find(store.lobby.AddressOf(each.player));
        return theirs == partners.end() ? 0 : theirs->second;
    });
    if (fewest != waiting.end()) std::rotate(waiting.begin(), fewest, fewest + 1); // to the front
    return waiting;
}

// One player in each step gets a partner, and only a few are looked at, since everybody waits for a step.
void SparringHall::ServeWaiting(Servers& servers) {
    constexpr std::size_t kLooks = 4;
    std::vector<MatchServer::Waiting> waiting = NextToServe(servers);
    waiting.resize(std::min(waiting.size(), kLooks));
    for (const auto& [player, wish] : waiting) {
        lastServed = player;
        if (MayEnter(servers.store, player, wish) != EErrorCode::None) {
            servers.match.StopWaiting(player); // the fee is gone, as the game hears soon
            continue;
        }
        bool hasCome = false;
        if (!engine::RunGuarded("sparring hall", [&] { hasCome = Invite(servers, player, wish); }))
            servers.match.GiveUpSearch(player);
        if (hasCome) return;
    }
}

std::map<std::string, int> SparringHall::PartnersByAddress(const Store& store) const {
    std::map<std::string, int> partners;
    for (auto& [id, guest] : guests) partners[store.lobby.AddressOf(guest.opponent)]++;
    return partners;
}

// Players at one address get another as long as more are free, so that some always are, however many
// addresses somebody has.
bool SparringHall::MayHaveOne(Store& store, PlayerId player,
                              const std::map<std::string, int>& partners) const {
    const std::ptrdiff_t free = std::ssize(kPeople) - std::ssize(guests);
    if (LetsPartnersWait(store, player)) return free > std::ssize(kPeople) / 2;
    const std::string address = store.lobby.AddressOf(player);
    const auto theirs = partners.find(address);
    return address.empty() || theirs == partners.end() || theirs->second < free;
}

// Whether several players, who aren't partners, were heard of lately.
bool SparringHall::HasCompany(Store& store) {
    constexpr double kLatelySeconds = 60;
    Visit visit(store, {});
    const std::vector<PlayerId>& partners = visit.Mine<Partners>().players;
    const double now = store.world.now();
    int players = 0;
    for (const auto& [player, seenAt] : store.lobby.lastSeen) {
        const bool isPartner = std::ranges::find(partners, player) != partners.end();
        if (seenAt + kLatelySeconds > now && !isPartner) players++;
        if (players > 1) return true;
    }
    return false;
}

// One of the nearest in rating, but none of the last two again, and those met today count as further away.
// Where much can be won, the best rating that a player has had counts, and what was won today.
std::optional<int> SparringHall::Choose(Store& store, PlayerId player, const MatchWish& wish) {
    constexpr std::size_t kNearest = 3, kNew = 2;
    constexpr int kFurtherEachTime = 120; // points of rating
    Visit visit(store, {});
    const bool isLadder = wish.type == EMatchType::Solo;
    constexpr double kBetter = 2000; // by what players can win in a day
    const double taken = wish.type == EMatchType::BigWin ? TakenFromPartners(visit, player) : 0;
    const int rating =
        std::max(visit.Of<Profile>(player).eloScore, isLadder ? 0 : visit.Of<Deeds>(player).bestScore) +
        int(kBetter * std::clamp(taken, 0., 2.));
    const int least = isLadder ? store.tables.Find<SceneConfigData>(wish.hall)->unlock : 0;
    const Partners& partners = visit.Mine<Partners>();
    const std::vector<PlayerId> met = MetToday(visit, player);
    const auto last = met.size() > kNew ? met.end() - kNew : met.begin();
    std::vector<std::pair<int, int>> nearest; // by distance
    for (int place = 0; place < int(std::size(kPeople)); place++) {
        if (IsHere(place) || place == lastPlace) continue;
        const PlayerId known = partners.At(place);
        if (known && std::find(last, met.end(), known) != met.end()) continue;
        const int theirs = RatingOf(place, known ? visit.Of<Profile>(known).eloScore : 0);
        const int timesMet = known ? int(std::ranges::count(met, known)) : 0;
        if (theirs >= least)
            nearest.emplace_back(std::abs(theirs - rating) + timesMet * kFurtherEachTime, place);
    }
    if (nearest.empty()) return {};
    std::ranges::sort(nearest);
    return nearest[store.random() % std::min(kNearest, nearest.size())].second;
}

// Whoever keeps losing on the ladder meets partners who bowl as if their rating was lower by so much.
static int EaseFor(Store& store, PlayerId player, int hall) {
    constexpr int kUsual = 6;             // defeats that ease nothing
    constexpr int kMost = 8, kEach = 350; // further ones, and points for each
    Visit visit(store, {});
    return kEach * std::clamp(BehindPartners(visit, player, hall) - kUsual, 0, kMost);
}

// Lets a partner come to this player. False: none can, or they don't suit each other.
bool SparringHall::Invite(Servers& servers, PlayerId player, const MatchWish& wish) {
    const std::optional<int> place = Choose(servers.store, player, wish);
    if (!place) return false; // all who may play there do
    lastPlace = *place;
    const int eased = wish.type == EMatchType::Solo ? EaseFor(servers.store, player, wish.hall) : 0;
    SparringPartner& partner = Welcome(servers, lastPlace, player, eased);
    Transaction change(servers.store.database);
    Visit visit(servers.store, {});
    const PlayerId id = visit.Mine<Partners>().At(lastPlace); // Welcome has signed in the partner
    const std::int64_t bet = wish.bet > 0 ? BetOfPartner(visit, player, wish.bet) : 0;
    const auto* hall = servers.store.tables.Find<SceneConfigData>(wish.hall);
    std::int64_t& coins = visit.Of<Wallet>(id).coin; // enough for the bet or the fee
    coins = std::max<std::int64_t>({coins, bet, hall ? hall->enterFee : 0});
    MatchSearchRequestData search{.matchType = wish.type, .betCoin = bet, .sceneId = wish.hall};
    if (wish.cup.cup) search.tournamentUuid = JoinCup(visit, id, wish.cup);
    visit.Save();
    change.Commit();
    servers.match.CallPartnerFor(player);
    partner.Search(std::move(search));
    if (servers.match.Playing(id)) return true;
    servers.match.OnClosed(lastId); // they don't suit each other after all
    guests.erase(lastId);
    return false;
}

void SparringHall::ComeBack(Servers& servers) {
    Visit visit(servers.store, {});
    const std::vector<PlayerId> players = visit.Mine<Partners>().players;
    for (int place = 0; place < int(players.size()); place++) {
        const PlayerId player = players[std::size_t(place)];
        const Match* match = player ? servers.match.Playing(player) : nullptr;
        if (!match) continue;
        const MatchPlan& plan = match->plan;
        MatchSearchResponseData found;
        static_cast<MatchResponse&>(found) = MatchOf(visit, plan, player);
        found.firstThrow = plan.SeatOf(player) == 0;
        const PlayerId opponent = plan.Opponent(player);
        const int hall = RowOf<EloData>(servers.store.tables, plan.configId).sceneId;
        const int eased = plan.type == EMatchType::Solo ? EaseFor(servers.store, opponent, hall) : 0;
        Welcome(servers, place, opponent, eased)
            .GoOn(plan.type, found, match->Progress(), match->OfferedBalls());
    }
}

bool SparringHall::IsHere(int place) const {
    return std::ranges::any_of(guests, [&](auto& guest) { return guest.second.place == place; });
}

// ---- friends and leagues

// A few partners each time, and all of them every few seconds.
void SparringHall::MeetFriends(Servers& servers) {
    constexpr double kSecondsBetweenTimes = 0.1, kSecondsForAll = 4;
    constexpr int kEachTime = int(std::size(kPeople) * kSecondsBetweenTimes / kSecondsForAll) + 1;
    const double now = servers.store.world.now();
    if (now < friendsMetAt + kSecondsBetweenTimes) return;
    friendsMetAt = now;
    for (int i = 0; i < kEachTime; i++) {
        lastFriend = (lastFriend + 1) % int(std::size(kPeople));
        if (lastFriend == 0) {
            OpenNextClub(servers);
            FillRankings(servers);
        }
        MeetFriends(servers, lastFriend);
    }
}

// One at a time, once somebody is about who could see them.
void SparringHall::FillLeagues(Servers& servers) {
    Store& store = servers.store;
    if (companions == int(std::size(kPeople)) || store.lobby.lastSeen.empty()) return;
    const int place = companions;
    companions++;
    const bool isKnown = Visit(store, {}).Mine<Partners>().At(place) != 0;
    if (!isKnown) SignIn(servers, place);
    Transaction change(store.database);
    Visit visit(store, {});
    const PlayerId partner = visit.Mine<Partners>().At(place);
    visit.Of<Profile>(partner).avatarId = kPeople[place].avatar; // an older server may have given another
    AddCompanion(visit, partner, RatingOf(place));
    visit.Save();
    change.Commit();
}

// ---- partners who come and leave

bool SparringHall::IsSignedIn(Store& store, int place, PlayerId player) {
    return store.PlayerOf(tokens[place]) == player;
}

// Makes the partner's account, the first time.
LoginResponse SparringHall::SignIn(Servers& servers, int place) {
    Store& store = servers.store;
    if (secret.empty()) secret = store.NewId();
    const std::string device = engine::Concat(secret, place);
    {
        Transaction change(store.database);
        Visit visit(store, {});
        std::vector<PlayerId>& players = visit.Mine<Partners>().players;
        players.resize(std::size(kPeople));
        if (const PlayerId known = players[std::size_t(place)]; known && !IsSignedIn(store, place, known))
            BindToDevice(visit, known, device); // after a restart, the secret is another one
        visit.Save();
        change.Commit();
    }
    auto reply = Ask<LoginResponse>(servers.game, "UserLogin", "", NewRequestId(store),
                                    LoginRequest{.deviceId = device});
    if (!reply.data) throw engine::Fault("a sparring partner can't sign in");
    LoginResponse account = *std::move(reply.data);
    tokens[place] = account.token;
    const PlayerId id = store.PlayerOf(account.token);
    Transaction change(store.database);
    Visit visit(store, {id});
    if (PlayerId& known = visit.Of<Partners>(0).players[std::size_t(place)]; known != id) {
        known = id;
        Introduce(visit, place);
    }
    const bool hasNewEquipment = Dress(visit, place);
    int& rating = visit.Mine<Profile>().eloScore;
    rating = RatingOf(place, rating);
    account.eloScore = rating;
    visit.Save();
    change.Commit();
    return hasNewEquipment ? SignIn(servers, place) : account; // once more: the account lacks what is new
}

SparringPartner& SparringHall::Welcome(Servers& servers, int place, PlayerId opponent, int eased) {
    Store& store = servers.store;
    const LoginResponse account = SignIn(servers, place);
    lastId--;
    const ConnectionId connection = lastId;
    servers.match.OnOpened(connection, account.token);
    const auto send = [&servers, connection](const RequestWrapper& request) { // a hall ends with its servers
        servers.match.OnReceived(connection, engine::WriteJson(request));
    };
    Luck luck = store.random.Another();
    Visit visit(store, {store.PlayerOf(account.token)});
    Bowler bowler(store.tables, *tuning, Bowler::ErrorOf(account.eloScore - eased), std::move(luck),
                  AttributeAddOf(visit, visit.me));
    auto partner = std::make_unique<SparringPartner>(store.tables, account, std::move(bowler),
                                                     SparringPartner::Outside{store.world.now, send, work});
    SparringPartner& welcomed = *partner;
    guests[connection] = {std::move(partner), place, opponent};
    return welcomed;
}

// After a friend's challenge, partners stay for a while: there may be a rematch.
void SparringHall::Leave(Servers& servers, const Guest& guest) {
    const std::string& match = guest.partner->MatchId();
    const auto& farewells = servers.store.lobby.farewells;
    const auto farewell = farewells.find(match);
    const bool mayPlayAgain =
        farewell != farewells.end() && farewell->second.match.type == EMatchType::FriendChallenge;
    if (!match.empty() && !mayPlayAgain) Leave(servers, guest.place, match);
}

void SparringHall::Leave(Servers& servers, int place, const std::string& match) {
    Ask<MatchLeaveResponse>(servers.game, "BattleLeaveMatch", tokens[place], kAnyRequestId,
                            MatchLeaveRequest{.matchUuid = match});
}

}
