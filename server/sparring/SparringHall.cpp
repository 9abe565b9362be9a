#include "server/sparring/SparringHall.h"

#include "common/Find.h"
#include "common/records/LoginRecords.h"
#include "common/records/MatchRecords.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/rules/Belongings.h"
#include "server/rules/Bets.h"
#include "server/rules/ClubPoints.h"
#include "server/rules/Companions.h"
#include "server/rules/Deeds.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Farewells.h"
#include "server/rules/Identities.h"
#include "server/rules/MatchResults.h"
#include "server/rules/Matches.h"
#include "server/rules/Rows.h"
#include "server/sparring/PartnerPeople.h"
#include "server/sparring/SparringPartner.h"

namespace game::server {

SparringHall::SparringHall(Work work) : work(std::move(work)) {}
SparringHall::~SparringHall() = default;

Wire SparringHall::Among(Wire others) {
    Wire all;
    all.send = [this, send = std::move(others.send)](ConnectionId to, std::string frame) {
        if (to >= 0) return send(to, std::move(frame));
        frames.emplace_back(to, std::move(frame));
    };
    all.close = [close = std::move(others.close)](ConnectionId connection) {
        if (connection >= 0) close(connection);
    };
    all.silence = [silence = std::move(others.silence)](ConnectionId connection) {
        return connection >= 0 && silence ? silence(connection) : 0;
    };
    return all;
}

void SparringHall::Step(Servers& all) {
    servers = &all;
    if (!servers->store.world.closedNotice.empty()) return; // they can't sign in either
    if (!hasComeBack) {
        hasComeBack = true;
        engine::RunGuarded("sparring hall", [&] { ComeBack(); });
    }
    HandOverFrames();
    StepGuests();
    engine::RunGuarded("leagues of sparring partners", [&] { FillLeagues(); });
    engine::RunGuarded("friends of sparring partners", [&] { MeetFriends(); });
    engine::RunGuarded("sparring hall", [&] { ServeWaiting(); });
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

void SparringHall::StepGuests() {
    for (auto next = guests.begin(); next != guests.end();) {
        const auto guest = next++;
        if (StepGuest(guest->second)) continue;
        servers->match.OnClosed(guest->first);
        guests.erase(guest);
    }
}

// False: the partner has gone.
bool SparringHall::StepGuest(const Guest& guest) {
    SparringPartner& partner = *guest.partner;
    const bool isWell = engine::RunGuarded("sparring partner", [&] { partner.Step(); });
    const std::string& match = partner.MatchId();
    const bool isCalledOff =
        !partner.HasBegun() && !match.empty() && !servers->store.lobby.arranged.contains(match);
    if (isWell && !partner.HasGone() && !isCalledOff) return true;
    engine::RunGuarded("sparring partner", [&] { Leave(guest); });
    const bool hasWaitedInVain = isWell && partner.HasCome() && !partner.HasBegun() && !isCalledOff;
    if (hasWaitedInVain) NoteDesertion(servers->store, guest.opponent);
    return false;
}

// ---- players who search

// Whoever may have a partner now: first one from where fewest have any, then the next after the last one who
// was served, and so on. Those who let partners wait are only there if nobody else is.
std::vector<MatchServer::Waiting> SparringHall::NextToServe() {
    constexpr double kSecondsAlone = 4;    // of searching, before a partner comes
    constexpr double kSecondsIfNobody = 1; // where nobody else is about who could
    Store& store = servers->store;
    std::vector<MatchServer::Waiting> waiting = servers->match.WaitingFor(kSecondsIfNobody);
    if (!waiting.empty() && HasCompany()) waiting = servers->match.WaitingFor(kSecondsAlone);
    const std::map<std::string, int> partners = PartnersByAddress();
    std::erase_if(waiting, [&](const auto& each) { return !MayHaveOne(each.player, partners); });
    const auto isReliable = [&](const auto& each) { return !LetsPartnersWait(store, each.player); };
    if (std::ranges::any_of(waiting, isReliable)) std::erase_if(waiting, std::not_fn(isReliable));
    const auto next = std::ranges::upper_bound(waiting, lastServed, {}, &MatchServer::Waiting::player);
    std::ranges::rotate(waiting, next);
    const auto fewest = std::ranges::min_element(waiting, {}, [&](const auto& each) {
        const int* theirs = FindIn(partners, store.lobby.AddressOf(each.player));
        return theirs ? *theirs : 0;
    });
    if (fewest != waiting.end()) std::rotate(waiting.begin(), fewest, fewest + 1); // to the front
    return waiting;
}

// One player in each step gets a partner, and only a few are looked at, since everybody waits for a step.
void SparringHall::ServeWaiting() {
    constexpr std::size_t kLooks = 4;
    std::vector<MatchServer::Waiting> waiting = NextToServe();
    waiting.resize(std::min(waiting.size(), kLooks));
    for (const auto& [player, wish] : waiting) {
        lastServed = player;
        if (MayEnter(servers->store, player, wish) != EErrorCode::None) {
            servers->match.StopWaiting(player); // the fee is gone, as the game hears soon
            continue;
        }
        bool hasCome = false;
        if (!engine::RunGuarded("sparring hall", [&] { hasCome = Invite(player, wish); }))
            servers->match.GiveUpSearch(player);
        if (hasCome) return;
    }
}

std::map<std::string, int> SparringHall::PartnersByAddress() const {
    std::map<std::string, int> partners;
    for (auto& [id, guest] : guests) partners[servers->store.lobby.AddressOf(guest.opponent)]++;
    return partners;
}

// Players at one address get another as long as more are free, so that some always are, however many
// addresses somebody has.
bool SparringHall::MayHaveOne(PlayerId player, const std::map<std::string, int>& partners) const {
    const std::ptrdiff_t free = kPartners - std::ssize(guests);
    if (LetsPartnersWait(servers->store, player)) return free > kPartners / 2;
    const std::string address = servers->store.lobby.AddressOf(player);
    const int* theirs = FindIn(partners, address);
    return address.empty() || !theirs || *theirs < free;
}

// Whether several players, who aren't partners, were heard of lately.
bool SparringHall::HasCompany() const {
    constexpr double kLatelySeconds = 60;
    Visit visit(servers->store, {});
    const std::vector<PlayerId>& partners = visit.Mine<Partners>().players;
    const double now = visit.Moment();
    int players = 0;
    for (const auto& [player, seenAt] : visit.store.lobby.lastSeen) {
        const bool isPartner = std::ranges::find(partners, player) != partners.end();
        if (seenAt + kLatelySeconds > now && !isPartner) players++;
        if (players > 1) return true;
    }
    return false;
}

// The rating that a partner for this player should have. Where much can be won, the best one that the player
// has had counts, and what was won today.
static int WantedRating(Visit& visit, PlayerId player, EMatchType type) {
    constexpr double kBetter = 2000; // by what players can win in a day
    const int now = visit.Of<Profile>(player).eloScore;
    if (type == EMatchType::Solo) return std::max(now, 0);
    const double taken = type == EMatchType::BigWin ? TakenFromPartners(visit, player) : 0;
    return std::max(now, visit.Of<Deeds>(player).bestScore) + int(kBetter * std::clamp(taken, 0., 2.));
}

// One of the nearest in rating, but none of the last two again, and those met today count as further away.
std::optional<int> SparringHall::Choose(PlayerId player, const MatchWish& wish) {
    constexpr std::size_t kNearest = 3, kNew = 2;
    constexpr int kFurtherEachTime = 120; // points of rating
    Visit visit(servers->store, {});
    const int rating = WantedRating(visit, player, wish.type);
    const bool isLadder = wish.type == EMatchType::Solo;
    const int least = isLadder ? RowOf<SceneConfigData>(visit.tables, wish.hall).unlock : 0;
    const Partners& partners = visit.Mine<Partners>();
    const std::vector<PlayerId> met = MetToday(visit, player);
    const auto last = met.size() > kNew ? met.end() - kNew : met.begin();
    std::vector<std::pair<int, int>> nearest; // by distance
    for (int place = 0; place < kPartners; place++) {
        if (IsHere(place) || place == lastPlace) continue;
        const PlayerId known = partners.At(place);
        if (known && std::find(last, met.end(), known) != met.end()) continue;
        const int theirs = RatingToPlay(place, known ? visit.Of<Profile>(known).eloScore : 0);
        const int timesMet = known ? int(std::ranges::count(met, known)) : 0;
        if (theirs >= least)
            nearest.emplace_back(std::abs(theirs - rating) + timesMet * kFurtherEachTime, place);
    }
    if (nearest.empty()) return {};
    std::ranges::sort(nearest);
    return nearest[servers->store.random() % std::min(kNearest, nearest.size())].second;
}

// Whoever keeps losing on the ladder meets partners who bowl as if their rating was lower by so much.
static int EaseFor(Store& store, PlayerId player, EMatchType type, int hall) {
    constexpr int kUsual = 6;             // defeats that ease nothing
    constexpr int kMost = 8, kEach = 350; // further ones, and points for each
    if (type != EMatchType::Solo) return 0;
    Visit visit(store, {});
    return kEach * std::clamp(BehindPartners(visit, player, hall) - kUsual, 0, kMost);
}

// Gives the partner what such a match takes: coins for the bet or the fee, and its place in the cup.
static MatchSearchRequestData PrepareSearch(Visit& visit, PlayerId partner, PlayerId player,
                                            const MatchWish& wish) {
    const std::int64_t bet = wish.bet > 0 ? BetOfPartner(visit, player, wish.bet) : 0;
    const auto* hall = visit.tables.Find<SceneConfigData>(wish.hall);
    std::int64_t& coins = visit.Of<Wallet>(partner).coin;
    coins = std::max<std::int64_t>({coins, bet, hall ? hall->enterFee : 0});
    MatchSearchRequestData search{.matchType = wish.type, .betCoin = bet, .sceneId = wish.hall};
    if (wish.cup.cup) search.tournamentUuid = JoinCup(visit, partner, wish.cup);
    return search;
}

// Lets a partner come to this player. False: none can, or they don't suit each other.
bool SparringHall::Invite(PlayerId player, const MatchWish& wish) {
    const std::optional<int> place = Choose(player, wish);
    if (!place) return false; // all who may play there do
    lastPlace = *place;
    const int eased = EaseFor(servers->store, player, wish.type, wish.hall);
    SparringPartner& partner = Welcome(lastPlace, player, eased);
    OwnVisit visit(servers->store);
    const PlayerId id = visit.Mine<Partners>().At(lastPlace); // Welcome has signed in the partner
    MatchSearchRequestData search = PrepareSearch(visit, id, player, wish);
    visit.Commit();
    servers->match.CallPartnerFor(player);
    partner.Search(std::move(search));
    if (servers->match.Playing(id)) return true;
    servers->match.OnClosed(lastId); // they don't suit each other after all
    guests.erase(lastId);
    return false;
}

void SparringHall::ComeBack() {
    const std::vector<PlayerId> players = Visit(servers->store, {}).Mine<Partners>().players;
    for (int place = 0; place < int(players.size()); place++) {
        const PlayerId player = players[std::size_t(place)];
        const Match* match = player ? servers->match.Playing(player) : nullptr;
        if (match) engine::RunGuarded("sparring hall", [&] { ComeBackTo(*match, place, player); });
    }
}

void SparringHall::ComeBackTo(const Match& match, int place, PlayerId me) {
    Visit visit(servers->store, {});
    const MatchPlan& plan = match.plan;
    MatchSearchResponseData found;
    static_cast<MatchResponse&>(found) = MatchOf(visit, plan, me);
    found.firstThrow = plan.SeatOf(me) == 0;
    const PlayerId opponent = plan.Opponent(me);
    const int hall = RowOf<EloData>(visit.tables, plan.configId).sceneId;
    const int eased = EaseFor(visit.store, opponent, plan.type, hall);
    Welcome(place, opponent, eased).GoOn(plan.type, found, match.Progress(), match.OfferedBalls());
}

bool SparringHall::IsHere(int place) const {
    return std::ranges::any_of(guests, [&](auto& guest) { return guest.second.place == place; });
}

// ---- friends and leagues

// A few partners each time, and all of them every few seconds.
void SparringHall::MeetFriends() {
    constexpr double kSecondsBetweenTimes = 0.1, kSecondsForAll = 4;
    constexpr int kEachTime = int(kPartners * kSecondsBetweenTimes / kSecondsForAll) + 1;
    const double now = servers->store.world.now();
    if (now < friendsMetAt + kSecondsBetweenTimes) return;
    friendsMetAt = now;
    for (int i = 0; i < kEachTime; i++) {
        lastFriend = (lastFriend + 1) % kPartners;
        if (lastFriend == 0) {
            OpenNextClub();
            FillRankings();
        }
        VisitLobby(lastFriend);
    }
}

// One at a time, once somebody is about who could see them.
void SparringHall::FillLeagues() {
    Store& store = servers->store;
    if (companions == kPartners || store.lobby.lastSeen.empty()) return;
    const int place = companions;
    companions++; // before all that may fail, so that the others don't wait for this one
    if (!Visit(store, {}).Mine<Partners>().At(place)) SignIn(place);
    OwnVisit visit(store);
    const PlayerId partner = visit.Mine<Partners>().At(place);
    visit.Of<Profile>(partner).avatarId = AvatarOf(place); // an older server may have given another
    AddCompanion(visit, partner, FirstRating(place));
    visit.Commit();
}

// ---- partners who come and leave

bool SparringHall::IsSignedIn(int place, PlayerId player) {
    return servers->store.PlayerOf(tokens[place]) == player;
}

// Makes the partner's account, the first time, and gives it what equipment is new.
LoginResponse SparringHall::SignIn(int place) {
    Store& store = servers->store;
    if (secret.empty()) secret = store.NewId();
    const std::string device = engine::Concat(secret, place);
    {
        OwnVisit visit(store);
        std::vector<PlayerId>& players = visit.Mine<Partners>().players;
        players.resize(kPartners);
        if (const PlayerId known = players[std::size_t(place)]; known && !IsSignedIn(place, known))
            BindToDevice(visit, known, device); // after a restart, the secret is another one
        visit.Commit();
    }
    auto reply =
        Ask<LoginResponse>(servers->game, "UserLogin", "", NewRequestId(), LoginRequest{.deviceId = device});
    if (!reply.data) throw engine::Fault("a sparring partner can't sign in");
    LoginResponse account = *std::move(reply.data);
    tokens[place] = account.token;
    const PlayerId id = store.PlayerOf(account.token);
    OwnVisit visit(store, {id});
    if (PlayerId& known = visit.Of<Partners>(0).players[std::size_t(place)]; known != id) {
        known = id;
        Introduce(visit, place);
    }
    const bool hasNewEquipment = Dress(visit, place);
    int& rating = visit.Mine<Profile>().eloScore;
    rating = RatingToPlay(place, rating);
    account.eloScore = rating;
    visit.Commit();
    return hasNewEquipment ? SignIn(place) : account; // which lacks what is new; next time, nothing is
}

SparringPartner& SparringHall::Welcome(int place, PlayerId opponent, int eased) {
    Store& store = servers->store;
    const LoginResponse account = SignIn(place);
    lastId--;
    const ConnectionId connection = lastId;
    servers->match.OnOpened(connection, account.token);
    const auto send = [this, connection](const RequestWrapper& request) {
        servers->match.OnReceived(connection, engine::WriteJson(request));
    };
    Luck luck = store.random.Another();
    Visit visit(store, {store.PlayerOf(account.token)});
    Bowler bowler(store.tables, Bowler::ErrorOf(account.eloScore - eased), std::move(luck),
                  AttributeAddOf(visit, visit.me));
    auto partner = std::make_unique<SparringPartner>(store.tables, account, std::move(bowler),
                                                     SparringPartner::Outside{store.world.now, send, work});
    guests[connection] = {std::move(partner), place, opponent};
    return *guests[connection].partner;
}

// After a friend's challenge, partners stay for a while: there may be a rematch.
void SparringHall::Leave(const Guest& guest) {
    const std::string& match = guest.partner->MatchId();
    const Farewell* farewell = FindIn(servers->store.lobby.farewells, match);
    const bool mayPlayAgain = farewell && farewell->match.type == EMatchType::FriendChallenge;
    if (!match.empty() && !mayPlayAgain) Leave(guest.place, match);
}

void SparringHall::Leave(int place, const std::string& match) {
    Ask<MatchLeaveResponse>(servers->game, "BattleLeaveMatch", tokens[place], kAnyRequestId,
                            MatchLeaveRequest{.matchUuid = match});
}

}
