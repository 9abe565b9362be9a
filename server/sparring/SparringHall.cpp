#include "server/sparring/SparringHall.h"

#include "common/records/AccountRecords.h"
#include "common/records/FriendRecords.h"
#include "common/records/InviteRecords.h"
#include "common/records/MatchRecords.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "server/core/Ask.h"
#include "server/rules/Accounts.h"
#include "server/rules/Belongings.h"
#include "server/rules/Clubs.h"
#include "server/rules/Companions.h"
#include "server/rules/Deeds.h"
#include "server/rules/Farewells.h"
#include "server/rules/Friends.h"
#include "server/rules/Invitations.h"
#include "server/rules/Leagues.h"
#include "server/rules/Matches.h"
#include "server/rules/Times.h"
#include "server/rules/Turns.h"
#include "server/sparring/SparringPartner.h"

namespace game::server {

namespace {

constexpr double kAlone = 4;    // seconds of searching before a partner comes
constexpr double kNobody = 1;   // where nobody else is about who could
constexpr int kRatingGap = 110; // between partners, when they begin

struct Person {
    const char* name;
    const char* country;
};
constexpr Person kPeople[] = {
    {"Mia", "DE"},    {"Lucas", "BR"},  {"Aino", "FI"},   {"Tom", "GB"},   {"Yuki", "JP"},   {"Carla", "ES"},
    {"Noah", "US"},   {"Priya", "IN"},  {"Emil", "DK"},   {"Sofia", "PT"}, {"Jonas", "AT"},  {"Wei", "CN"},
    {"Chloe", "FR"},  {"Oskar", "SE"},  {"Minjun", "KR"}, {"Elena", "RO"}, {"Liam", "IE"},   {"Ayla", "TR"},
    {"Mateo", "AR"},  {"Hana", "CZ"},   {"Piotr", "PL"},  {"Grace", "AU"}, {"Omar", "EG"},   {"Ines", "BE"},
    {"Dmytro", "UA"}, {"Nora", "NO"},   {"Marco", "IT"},  {"Linh", "VN"},  {"Ethan", "CA"},  {"Zoe", "GR"},
    {"Thabo", "ZA"},  {"Rosa", "MX"},   {"Jan", "NL"},    {"Amira", "MA"}, {"Felix", "CH"},  {"Putri", "ID"},
    {"Hugo", "FR"},   {"Alma", "SE"},   {"Kofi", "GH"},   {"Marta", "PT"}, {"Diego", "CL"},  {"Sana", "PK"},
    {"Niko", "FI"},   {"Lea", "CH"},    {"Tariq", "JO"},  {"Vera", "RU"},  {"Andre", "BR"},  {"Kaito", "JP"},
    {"Ruth", "KE"},   {"Stefan", "AT"}, {"Olivia", "NZ"}, {"Bao", "VN"},   {"Maja", "PL"},   {"Ivan", "BG"},
    {"Clara", "DE"},  {"Rami", "LB"},   {"Signe", "DK"},  {"Pablo", "ES"}, {"Jisoo", "KR"},  {"Ewan", "GB"},
    {"Lucia", "IT"},  {"Arjun", "IN"},  {"Freya", "NO"},  {"Milan", "RS"}, {"Camila", "CO"}, {"Theo", "NL"},
    {"Aylin", "TR"},  {"Mason", "US"},  {"Eszter", "HU"}, {"Juan", "PH"},  {"Tova", "SE"},   {"Bruno", "PT"},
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
    profile.avatarId = 2 + (place * 18 + 7) % 23; // not the one that new players have
    profile.eloScore = visit.Mine<Deeds>().bestScore = RatingOf(place);
}

// They play with what their league has brought them, and so show what there is to win. True if anything is
// new.
bool Dress(Visit& visit, int place) {
    const int league = LeagueByRating(visit, RatingOf(place)) - 1;
    std::vector<const EquipmentData*> balls, pins;
    for (const EquipmentData& row : visit.tables.GetAllData<EquipmentData>()) {
        if (row.equipType == EquipType::Ball && !row.expBall && !row.isPackageBall &&
            row.unlockEloId <= league)
            balls.push_back(&row);
        if (row.equipType == EquipType::Pin && int(row.equipQuality) <= league / 2) pins.push_back(&row);
    }
    // The best ones, which differ a little.
    const auto take = [&](auto& rows, std::size_t most) {
        std::ranges::stable_sort(rows, std::greater(), &EquipmentData::equipQuality);
        rows.resize(std::min(rows.size(), most + 2));
        std::ranges::rotate(rows, rows.begin() + std::ptrdiff_t(std::size_t(place) % rows.size()));
        rows.resize(std::min(rows.size(), most));
    };
    Equipment& equipment = MyEquipment(visit);
    const std::size_t used = equipment.ballsInUse.size();
    if (balls.size() < used || pins.empty()) return false;
    take(balls, used);
    take(pins, 1);
    balls.push_back(pins[0]);
    bool isNew = false;
    std::vector<std::string> inUse;
    for (const EquipmentData* row : balls) {
        const EquipItem item = NewItem(*row);
        inUse.push_back(item.uuid);
        if (std::ranges::count(equipment.owned, item.uuid, &EquipItem::uuid)) continue;
        equipment.owned.push_back(item);
        isNew = true;
    }
    equipment.pinInUse = inUse.back();
    inUse.pop_back();
    equipment.ballsInUse = std::move(inUse);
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
    if (!std::exchange(hasComeBack, true)) engine::RunGuarded("sparring hall", [&] { ComeBack(servers); });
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
        const std::string& match = guest.partner->MatchId();
        const bool isCalledOff =
            !guest.partner->HasBegun() && !match.empty() && !servers.store.lobby.arranged.contains(match);
        if (isWell && !guest.partner->HasGone() && !isCalledOff) return false;
        engine::RunGuarded("sparring partner", [&] { Leave(servers, guest); });
        if (isWell && !guest.partner->HasBegun() && !isCalledOff)
            NoteDesertion(servers.store, guest.opponent);
        servers.match.OnClosed(id);
        return true;
    });
    engine::RunGuarded("leagues of sparring partners", [&] { FillLeagues(servers); });
    engine::RunGuarded("friends of sparring partners", [&] { MeetFriends(servers); });
    engine::RunGuarded("sparring hall", [&] { ServeWaiting(servers); });
}

// One at a time, and a few are looked at, from the last one on; before them one from where fewest have a
// partner.
void SparringHall::ServeWaiting(Servers& servers) {
    constexpr std::size_t kLooks = 4;
    auto waiting = servers.match.WaitingFor(kNobody);
    if (!waiting.empty() && HasCompany(servers.store)) waiting = servers.match.WaitingFor(kAlone);
    const std::map<std::string, int> partners = PartnersOf(servers.store);
    std::erase_if(waiting,
                  [&](const auto& each) { return !MayHaveOne(servers.store, each.player, partners); });
    const auto isReliable = [&](const auto& each) { return !LetsPartnersWait(servers.store, each.player); };
    if (std::ranges::any_of(waiting, isReliable)) std::erase_if(waiting, std::not_fn(isReliable));
    const auto next = std::ranges::upper_bound(waiting, lastServed, {}, &MatchServer::Waiting::player);
    std::ranges::rotate(waiting, next);
    const auto fewest = std::ranges::min_element(waiting, {}, [&](const auto& each) {
        const auto theirs = partners.find(servers.store.lobby.AddressOf(each.player));
        return theirs == partners.end() ? 0 : theirs->second;
    });
    if (fewest != waiting.end()) std::rotate(waiting.begin(), fewest, fewest + 1);
    waiting.resize(std::min(waiting.size(), kLooks));
    for (const auto& [player, wish] : waiting) {
        lastServed = player;
        if (MayEnter(servers.store, player, wish) != EErrorCode::None) {
            servers.match.StopWaiting(player); // its fee is gone, as its game hears soon
            continue;
        }
        bool hasCome = false;
        if (!engine::RunGuarded("sparring hall", [&] { hasCome = Invite(servers, player, wish); }))
            servers.match.GiveUpSearch(player);
        if (hasCome) return;
    }
}

std::map<std::string, int> SparringHall::PartnersOf(const Store& store) const {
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

// Whether several players were heard of lately.
bool SparringHall::HasCompany(Store& store) {
    constexpr double kLately = 60;
    Visit visit(store, {});
    const std::vector<PlayerId>& partners = visit.Mine<Partners>().players;
    const double now = store.world.now();
    int others = 0;
    return std::ranges::any_of(store.lobby.lastSeen, [&](auto& seen) {
        others += seen.second + kLately > now && std::ranges::find(partners, seen.first) == partners.end();
        return others > 1;
    });
}

// One of the nearest in rating, but none of the last ones again. Where much can be won, the best rating that
// a player has had counts, and what was won today.
std::optional<int> SparringHall::Choose(Store& store, PlayerId player, const MatchWish& wish) {
    constexpr std::size_t kNearest = 3, kNew = 4;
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
        if (theirs >= least) nearest.emplace_back(std::abs(theirs - rating), place);
    }
    if (nearest.empty()) return {};
    std::ranges::sort(nearest);
    return nearest[store.random() % std::min(kNearest, nearest.size())].second;
}

// Whoever keeps losing on the ladder meets partners who bowl as if their rating was lower by so much.
static int EaseFor(Store& store, PlayerId player, int hall) {
    constexpr int kUsual = 6, kMost = 8, kEach = 350; // defeats that ease nothing, and points for others
    Visit visit(store, {});
    return kEach * std::clamp(BehindPartners(visit, player, hall) - kUsual, 0, kMost);
}

bool SparringHall::Invite(Servers& servers, PlayerId player, const MatchWish& wish) {
    const std::optional<int> place = Choose(servers.store, player, wish);
    if (!place) return false; // all who may play there do
    lastPlace = *place;
    const int eased = wish.type == EMatchType::Solo ? EaseFor(servers.store, player, wish.hall) : 0;
    SparringPartner& partner = Welcome(servers, lastPlace, player, eased);
    Transaction change(servers.store.database);
    Visit visit(servers.store, {});
    // Nobody comes without the fee.
    const PlayerId id = visit.Mine<Partners>().players[std::size_t(lastPlace)];
    const auto* hall = servers.store.tables.Find<SceneConfigData>(wish.hall);
    const std::int64_t bet = wish.bet > 0 ? BetOfPartner(visit, player, wish.bet) : 0;
    std::int64_t& coins = visit.Of<Wallet>(id).coin;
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
        MatchSearchResponseData found;
        static_cast<MatchResponse&>(found) = MatchOf(visit, match->plan, player);
        found.firstThrow = match->plan.SeatOf(player) == 0;
        const PlayerId opponent = match->plan.Opponent(player);
        const bool isLadder = match->plan.type == EMatchType::Solo;
        const int hall = servers.store.tables.Find<EloData>(match->plan.configId)->sceneId;
        Welcome(servers, place, opponent, isLadder ? EaseFor(servers.store, opponent, hall) : 0)
            .GoOn(match->plan.type, found, match->Progress(), match->OfferedBalls());
    }
}

bool SparringHall::IsHere(int place) const {
    return std::ranges::any_of(guests, [&](auto& guest) { return guest.second.place == place; });
}

// A few each time, and all of them every few seconds.
void SparringHall::MeetFriends(Servers& servers) {
    constexpr double kOften = 0.1, kRound = 4; // seconds
    constexpr int kEachTime = int(std::size(kPeople) * kOften / kRound) + 1;
    const double now = servers.store.world.now();
    if (now < friendsMet + kOften) return;
    friendsMet = now;
    for (int i = 0; i < kEachTime; i++) {
        nextFriend = (nextFriend + 1) % int(std::size(kPeople));
        if (nextFriend == 0) {
            OpenNextClub(servers);
            FillRankings(servers);
        }
        MeetFriends(servers, nextFriend);
    }
}

// They are about as long as they have friends.
void SparringHall::MeetFriends(Servers& servers, int place) {
    Visit visit(servers.store, {});
    const PlayerId me = visit.Mine<Partners>().At(place);
    if (!me) return;
    const FriendCircle& circle = visit.Of<FriendCircle>(me);
    const bool isInCompany = IsInCompany(visit, me);
    const Club* club = ClubOf(visit, me);
    const bool isAsked = club && !club->questions.empty();
    if (circle.friends.empty() && circle.requests.empty() && !isInCompany && !isAsked) return;
    if (!IsSignedIn(servers.store, place, me)) SignIn(servers, place);
    PlayAgain(servers, place, me);
    const auto ask = [&]<class Reply>(Reply, const char* route, const auto& request) {
        return Ask<Reply>(servers.game, route, tokens[place], int(servers.store.random() >> 34), request);
    };
    const auto operate = [&](PlayerId player, FriendOperation operation) {
        return ask(FriendOperationResponse{}, "FriendOperation",
                   FriendOperationRequest{.friendUserId = std::to_string(player), .operation = operation})
            .status;
    };
    if (!circle.requests.empty()) {       // one each time; the others go on waiting
        constexpr std::size_t kFirst = 3; // the very first may always be another one's
        const std::vector<PlayerId> asking = InTurns(
            visit, circle.requests, [&](PlayerId player) { return HaveMetLately(visit, me, player); });
        const PlayerId player = asking[servers.store.random() % std::min(asking.size(), kFirst)];
        const bool isFull = circle.friends.size() >= kMostFriends,
                   canAccept = visit.Of<FriendCircle>(player).friends.size() < kMostFriends;
        const PlayerId gone = isFull && canAccept ? WhoMakesRoom(visit, circle.friends, kDay) : 0;
        if (gone) operate(gone, FriendOperation::Delete);
        if (operate(player, FriendOperation::AcceptFriendRequest) != EErrorCode::None)
            operate(player, FriendOperation::RefuseFriendRequest);
    }
    Visit own(servers.store, {.player = me});
    if (const std::vector<std::string> givers = GiversTo(own); !givers.empty()) { // one each time, too
        const auto exchange = [&](EFrendAwardType type) {
            const SendInviteInfoRequest request{.type = type, .userId = givers.front()};
            return ask(SendInviteInfoResponse{}, "InviteGift", request).status;
        };
        if (exchange(EFrendAwardType::Receive) == EErrorCode::None) exchange(EFrendAwardType::Present);
    }
    if (isInCompany || isAsked) LookAfterClub(servers, place, me);
    const auto heard = ask(HeartbeatResponse{}, "Heartbeat", HeartbeatRequest{}).data;
    if (!heard || IsHere(place)) return;
    const bool isFriend = heard->challengeFriend && !heard->challengeFriend->empty();
    const auto challengers =
        (isFriend ? heard->challengeFriend : heard->challengeClub).value_or(std::vector<ChallengerInfo>());
    if (challengers.empty()) return;
    const PlayerId challenger = engine::ParseNumber<PlayerId>(challengers.front().userId).value_or(0);
    if (!MayHaveOne(servers.store, challenger, PartnersOf(servers.store))) return;
    const auto match =
        ask(ChallengeResponse{}, "Challenge",
            ChallengeRequest{.operation = ChallengeOperation::ChallengeAccept,
                             .opponentId = challengers.front().userId,
                             .challengeType = isFriend ? ChallengeType::Friend : ChallengeType::Club})
            .data;
    if (match && match->playerInfo) Welcome(servers, place, challenger).Accept(*match);
}

// One at a time, once somebody is about who could see them.
void SparringHall::FillLeagues(Servers& servers) {
    Store& store = servers.store;
    if (companions == int(std::size(kPeople)) || store.lobby.lastSeen.empty()) return;
    const int place = companions++;
    const auto known = [&] { return Visit(store, {}).Mine<Partners>().At(place); };
    if (!known()) SignIn(servers, place);
    Transaction change(store.database);
    Visit visit(store, {});
    AddCompanion(visit, known(), RatingOf(place));
    visit.Save();
    change.Commit();
}

bool SparringHall::IsSignedIn(Store& store, int place, PlayerId player) {
    return store.PlayerOf(tokens[place]) == player;
}

// Makes the account, the first time.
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
            BindToDevice(visit, known, device);
        visit.Save();
        change.Commit();
    }
    const auto signIn = [&] {
        auto account = Ask<LoginResponse>(servers.game, "UserLogin", "", int(store.random() >> 34),
                                          LoginRequest{.deviceId = device})
                           .data;
        if (!account) throw engine::Fault("a sparring partner can't sign in");
        return *account;
    };
    LoginResponse account = signIn();
    tokens[place] = account.token;
    const PlayerId id = store.PlayerOf(account.token);
    Transaction change(store.database);
    Visit visit(store, {id});
    if (PlayerId& known = visit.Of<Partners>(0).players[std::size_t(place)]; known != id) {
        known = id;
        Introduce(visit, place);
    }
    const bool isDressed = Dress(visit, place);
    int& rating = visit.Mine<Profile>().eloScore;
    account.eloScore = rating = RatingOf(place, rating);
    visit.Save();
    change.Commit();
    return isDressed ? SignIn(servers, place) : account;
}

SparringPartner& SparringHall::Welcome(Servers& servers, int place, PlayerId opponent, int eased) {
    Store& store = servers.store;
    const LoginResponse account = SignIn(servers, place);
    const ConnectionId connection = --lastId;
    servers.match.OnOpened(connection, account.token);
    const auto send = [&servers, connection](const RequestWrapper& request) {
        servers.match.OnReceived(connection, engine::WriteJson(request));
    };
    Bowler bowler(store.tables, *tuning, Bowler::ErrorOf(account.eloScore - eased), store.random.Another());
    Visit visit(store, {store.PlayerOf(account.token)});
    bowler.clubBonus = AttributeAddOf(visit, visit.me);
    const auto& guest = guests[connection] = {
        std::make_unique<SparringPartner>(store.tables, account, std::move(bowler),
                                          SparringPartner::Outside{store.world.now, send, work}),
        place, opponent};
    return *guest.partner;
}

void SparringHall::Leave(Servers& servers, const Guest& guest) {
    const std::string& match = guest.partner->MatchId();
    const auto& ended = servers.store.lobby.farewells;
    const auto farewell = ended.find(match);
    const bool mayPlayAgain =
        farewell != ended.end() && farewell->second.match.type == EMatchType::FriendChallenge;
    if (!match.empty() && !mayPlayAgain) Leave(servers, guest.place, match);
}

void SparringHall::Leave(Servers& servers, int place, const std::string& match) {
    Ask<MatchLeaveResponse>(servers.game, "BattleLeaveMatch", tokens[place], 1,
                            MatchLeaveRequest{.matchUuid = match});
}

// With a friend who asks for it soon.
void SparringHall::PlayAgain(Servers& servers, int place, PlayerId me) {
    const KeptFarewell last = Visit(servers.store, {me}).Mine<KeptFarewell>();
    if (last.match.type != EMatchType::FriendChallenge || last.hasLeft || IsHere(place)) return;
    const std::string& id = last.match.id;
    const auto heard =
        Ask<GetOpponentEmojiResponse>(servers.game, "BattleGetOpponentEmojiList", tokens[place], 1,
                                      GetOpponentEmojiRequest{.matchUuid = id})
            .data;
    if (!heard || heard->leave) return Leave(servers, place, id);
    if (!heard->challengeAgain) return;
    Ask<ChallengeResponse>(
        servers.game, "Challenge", tokens[place], int(servers.store.random() >> 34),
        ChallengeRequest{.operation = ChallengeOperation::ChallengeAgain, .matchUuid = id});
    const std::optional<MatchPlan> again = servers.store.lobby.farewells[id].again;
    if (!again) return;
    Visit visit(servers.store, {});
    MatchResponse match = MatchOf(visit, *again, me);
    Welcome(servers, place, again->Opponent(me))
        .Accept({again->id, again->configId, std::move(match.opponentInfo), std::move(match.ballItem),
                 std::move(match.pinItem), again->pinShape});
}

}
