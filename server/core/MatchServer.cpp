#include "server/core/MatchServer.h"

#include "common/Find.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/rules/Belongings.h"
#include "server/rules/Farewells.h"
#include "server/rules/HttpMatches.h"
#include "server/rules/MatchResults.h"
#include "server/store/KeptMatches.h"
#include "server/store/Replies.h"

namespace game::server {

namespace {

constexpr double kSearchPatience = 12; // seconds; games repeat their search every third
constexpr double kMemory = 300;        // seconds for which ended matches are kept: some games are behind

}

MatchServer::MatchServer(Store& store, Wire wire) : store(store), connections(std::move(wire)) {
    RestoreMatches();
    RestoreHttpMatches(store);
    // Only rules call this, and both servers end together.
    store.lobby.endMatch = [this](PlayerId player, const std::string* match) { EndMatch(player, match); };
}

// ---- connections

void MatchServer::OnOpened(ConnectionId connection, std::string_view token, const std::string& from) {
    PlayerId player = 0;
    engine::RunGuarded("match server", [&] { player = store.PlayerOf(token); });
    if (!player) return connections.Close(connection);
    const bool hadAnother = connections.Put(player, connection, token);
    if (hadAnother) StopWaiting(player); // the game may have begun anew
    if (!from.empty()) store.lobby.addresses[player] = from;
    if (Running* running = FindMatch(player)) running->match->SetHere(running->SeatOf(player), true);
}

void MatchServer::OnReceived(ConnectionId connection, std::string_view frame) {
    const PlayerId player = connections.PlayerOn(connection);
    if (!player) return;
    store.lobby.lastSeen[player] = store.world.now(); // a game in a match sends no heartbeats
    const auto request = connections.Read(player, frame);
    if (request) engine::RunGuarded("match server", [&] { Answer(player, *request); });
}

void MatchServer::OnClosed(ConnectionId connection) {
    const PlayerId player = connections.PlayerOn(connection);
    if (!player) return;
    connections.Remove(player);
    StopWaiting(player);
    if (Running* running = FindMatch(player)) running->match->SetHere(running->SeatOf(player), false);
}

// Closes the connections of players who have signed in with another game since.
void MatchServer::CloseReplaced() {
    const std::vector<PlayerId> signedIn = std::exchange(store.lobby.signedIn, {});
    for (PlayerId player : signedIn) {
        const Connections::Line* line = connections.Find(player);
        if (!line || connections.IsPartner(player) || store.PlayerOf(line->token) == player) continue;
        const ConnectionId connection = line->id;
        OnClosed(connection);
        connections.Close(connection);
    }
}

void MatchServer::Reply(PlayerId player, const RequestWrapper& request, EErrorCode status, std::string data) {
    ResponseWrapper reply{.action = request.action, .status = status, .requestId = request.requestId};
    if (!data.empty()) reply.data = std::move(data);
    connections.Send(player, reply);
}

void MatchServer::Answer(PlayerId player, const RequestWrapper& request) {
    static const std::map<std::string, Action> kActions = {
        {"MatchSearch", &MatchServer::OnSearch},
        {"MatchSearchCancel", &MatchServer::OnCancel},
        {"FriendChallengeReady", &MatchServer::OnChallengeReady},
        {"LeaveMatch", &MatchServer::OnLeave},
        {"MatchResult", &MatchServer::OnMatchResult},
        {GetString(EMessageType::SyncChatList), &MatchServer::OnReadChat},
        {GetString(EMessageType::SendMessage), &MatchServer::OnSendStamp},
    };
    const Action* found = FindIn(kActions, request.action);
    const Action action = found ? *found : &MatchServer::OnTurn;
    (this->*action)(player, request);
}

// ---- before a match

void MatchServer::OnSearch(PlayerId player, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<MatchSearchRequestData>(request);
    if (!data) return Reply(player, request, EErrorCode::DeserializeFailed);
    if (HasOtherTables(store.tables, data->requestPlayer))
        return Reply(player, request, EErrorCode::ConfigChanged);
    const int* latest = FindIn(cancelled, player);
    const bool wasCancelled = latest && *latest == request.requestId;
    if (wasCancelled) return Reply(player, request, EErrorCode::MatchSearching); // it was still on its way
    ready.erase(player);

    if (TellFoundAgainOrLeave(player, data->matchType, request.requestId)) return;
    if (PlaysOverHttp(store, player)) { // one match at a time
        StopHttpPlay(store, player);
        return Reply(player, request, EErrorCode::MatchSearching);
    }

    MatchWish wish = WishOf(store, player, *data);
    wish.isPartner = connections.IsPartner(player);
    if (const EErrorCode missing = MayEnter(store, player, wish); missing != EErrorCode::None) {
        searches.Remove(player);
        return Reply(player, request, missing);
    }
    const double now = store.world.now();
    const Company company = CompanyOf(store, player, wish.type);
    if (const auto opponent = FindOpponent(player, wish, company))
        return Pair(player, wish, request, *opponent);
    if (wish.isPartner) return;
    const Search* former = searches.Find(player);
    const double since = former ? former->since : now;
    searches.Put(player, {wish, company, request.requestId, since, now});
    store.lobby.playing.insert(player);
    Reply(player, request, EErrorCode::MatchSearching);
}

bool MatchServer::TellFoundAgainOrLeave(PlayerId player, EMatchType wanted, int requestId) {
    Running* running = FindMatch(player);
    if (!running || running->IsSettled()) return false;
    const int seat = running->SeatOf(player);
    const bool isAnswerLost = !running->match->HasCome(seat) || running->requestIds[seat] == requestId;
    if (!isAnswerLost || wanted != running->Plan().type) {
        Leave(*running, player); // the game has begun anew, or the player wants something else
        return false;
    }
    running->requestIds[seat] = requestId;
    TellFound(*running, player);
    return true;
}

std::optional<PlayerId> MatchServer::FindOpponent(PlayerId player, const MatchWish& wish,
                                                  const Company& company) {
    std::vector<PlayerId> suiting;
    if (!wish.isPartner)
        suiting = searches.Suiting(player, wish, company);
    else if (const Search* caller = searches.Find(calledFor); caller && caller->wish.Suits(wish))
        suiting = {calledFor};
    for (const PlayerId other : suiting) { // all of them search
        if (!wish.isPartner && HaveMetEnough(store, player, other)) continue;
        if (MayEnter(store, other, searches.Find(other)->wish) == EErrorCode::None) return other;
        searches.Remove(other); // the other player hears why with the next request
    }
    return {};
}

// `opponent`: another player who searches.
void MatchServer::Pair(PlayerId player, const MatchWish& wish, const RequestWrapper& request,
                       PlayerId opponent) {
    const Search search = *searches.Find(opponent);
    MatchPlan plan;
    try {
        plan = EnterMatch(store, player, wish, opponent, search.wish);
    } catch (const DatabaseError&) {
        GiveUpSearch(opponent);
        Reply(player, request, EErrorCode::ServerInnerError);
        throw;
    }
    searches.Remove(opponent);
    searches.Remove(player);
    std::array<int, 2> requestIds{search.requestId, search.requestId};
    requestIds[plan.SeatOf(player)] = request.requestId;
    Begin(plan, requestIds);
    for (PlayerId each : plan.players) TellFound(matches.at(plan.id), each);
}

void MatchServer::TellFound(const Running& running, PlayerId player) {
    const MatchPlan& plan = running.Plan();
    Visit visit(store, {player});
    MatchSearchResponseData found;
    static_cast<MatchResponse&>(found) = MatchOf(visit, plan, player);
    found.firstThrow = plan.SeatOf(player) == 0;
    found.betCoin = plan.type == EMatchType::BigWin ? plan.fee : 0;
    found.currentCoin = visit.Mine<Wallet>().coin;
    connections.Send(player, {.action = GetString(EMessageType::MatchSearch),
                              .data = NetMsgHelper::SerializeAndEncrypt(found),
                              .requestId = running.requestIds[plan.SeatOf(player)]});
}

// An opponent may be found at the same moment. As long as the player's game hasn't come to the match, nobody
// pays for it.
void MatchServer::OnCancel(PlayerId player, const RequestWrapper& request) {
    Running* running = FindMatch(player);
    const bool isFound = running && !running->IsSettled();
    const bool isTooLate = isFound && running->match->HasCome(running->SeatOf(player));
    if (isFound && !isTooLate) {
        cancelled[player] = running->requestIds[running->SeatOf(player)];
        Leave(*running, player);
    } else if (const Search* search = searches.Find(player); !isFound && search) {
        cancelled[player] = search->requestId;
        searches.Remove(player);
    }
    Reply(player, request, EErrorCode::None,
          NetMsgHelper::SerializeAndEncrypt(MatchSearchCancelResponseData{.cancelSuccess = !isTooLate}));
}

void MatchServer::GiveUpSearch(PlayerId player) {
    const Search* search = searches.Find(player);
    if (!search) return;
    // Players with a server of their own hear of a full disk from their game. The search goes on once there
    // is room.
    if (store.IsOwnServer() && Database::LacksRoom()) return;
    Reply(player, {.action = GetString(EMessageType::MatchSearch), .requestId = search->requestId},
          EErrorCode::ServerInnerError);
    searches.Remove(player);
}

void MatchServer::StopWaiting(PlayerId player) {
    searches.Remove(player);
    cancelled.erase(player);
    ready.erase(player);
}

std::vector<MatchServer::Waiting> MatchServer::WaitingFor(double seconds) const {
    std::vector<Waiting> waiting;
    for (const auto& [player, search] : searches.All())
        if (store.world.now() >= search.since + seconds) waiting.push_back({player, search.wish});
    return waiting;
}

// Friends have arranged a match. It begins once both games are ready, which this tells of one of them.
void MatchServer::OnChallengeReady(PlayerId player, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<FriendChallengeReadyRequestData>(request);
    if (!data) return;
    if (const Running* begun = FindIn(matches, data->matchUuid)) {
        const MatchPlan& plan = begun->Plan();
        if (plan.Has(player)) TellReady(player, request, plan);
        return;
    }
    RecallRematch(store, player, data->matchUuid);
    const auto arranged = store.lobby.arranged.find(data->matchUuid);
    if (arranged == store.lobby.arranged.end() || !arranged->second.match.Has(player))
        return Reply(player, request, EErrorCode::ChallengeExpired);
    MatchPlan plan = arranged->second.match;
    searches.Remove(player);
    StopHttpPlay(store, player);
    ready[player] = {plan.id, {.action = request.action, .requestId = request.requestId}};
    const PlayerId friendId = plan.Opponent(player);
    const Ready* other = FindIn(ready, friendId);
    if (!other || other->match != plan.id) return;

    for (PlayerId each : plan.players)
        if (connections.IsPartner(each)) plan.partner = each;
    KeptMatches::Keep(store.database, plan);
    const RequestWrapper theirs = other->request;
    for (PlayerId each : plan.players) ready.erase(each);
    store.lobby.arranged.erase(arranged);
    Begin(plan, {});
    TellReady(player, request, plan);
    TellReady(friendId, theirs, plan);
}

void MatchServer::TellReady(PlayerId player, const RequestWrapper& request, const MatchPlan& plan) {
    const FriendChallengeReadyResponseData data{.firstThrow = plan.SeatOf(player) == 0};
    Reply(player, request, EErrorCode::None, NetMsgHelper::SerializeAndEncrypt(data));
}

// ---- matches

void MatchServer::RestoreMatches() {
    const std::vector<MatchPlan> kept = KeptMatches::All(store.database);
    for (const MatchPlan& plan : kept) {
        if (plan.isOverHttp) continue;
        const auto open = [&] {
            Running& running = Open(plan, KeptMatches::TurnsOf(store.database, plan.id));
            running.match->ForgetRecords(kept.size());
        };
        const bool isOpen = store.world.closedNotice.empty() && engine::RunGuarded("kept match", open);
        if (isOpen) continue;
        matches.erase(plan.id);
        engine::RunGuarded("kept match", [&] { CallOff(store, plan); });
    }
}

void MatchServer::Begin(const MatchPlan& plan, std::array<int, 2> requestIds) {
    for (PlayerId player : plan.players) {
        std::erase_if(store.lobby.arranged, [&](auto& other) { return other.second.match.Has(player); });
        Running* last = FindMatch(player);
        if (last && !last->IsSettled()) Leave(*last, player);
    }
    Open(plan).requestIds = requestIds;
}

// What the match calls refers to this server, which owns the match.
MatchServer::Running& MatchServer::Open(const MatchPlan& plan, const std::vector<std::string>& keptTurns) {
    const std::array<PlayerId, 2> players = plan.players;
    Match::Outside outside{.now = store.world.now, .isOwnServer = [this] { return store.IsOwnServer(); }};
    outside.tell = [this, players](int seat, const ResponseWrapper& frame) {
        connections.Send(players[seat], frame);
    };
    outside.keep = [this, id = plan.id](int turn, const std::string& record) {
        KeptMatches::KeepTurn(store.database, id, turn, record);
    };
    outside.silence = [this, players](int seat) { return connections.SilenceOf(players[seat]); };
    const MatchLane lane = LaneOf(store.tables, plan.configId, plan.pinShape);
    outside.believes = [this, players, lane](int seat, const ToldThrow& told) {
        return Believes(players[seat], told, lane);
    };

    auto match = std::make_unique<Match>(plan, std::move(outside), keptTurns);
    Running& running = matches[plan.id];
    running.match = std::move(match);
    for (int seat : {0, 1}) {
        const PlayerId player = players[seat];
        matchOf[player] = plan.id;
        store.lobby.playing.insert(player);
        running.match->SetHere(seat, connections.Find(player));
    }
    return running;
}

bool MatchServer::Believes(PlayerId player, const ToldThrow& told, const MatchLane& lane) {
    Visit visit(store, {player});
    const char* fault = FindFault(told, store.tables, visit.Mine<Equipment>().owned, lane);
    if (fault) engine::LogWarning(engine::Concat("Player ", player, " sent an impossible throw: ", fault));
    return !fault;
}

MatchServer::Running* MatchServer::FindMatch(PlayerId player) {
    const std::string* id = FindIn(matchOf, player);
    return id ? FindIn(matches, *id) : nullptr;
}

const Match* MatchServer::Playing(PlayerId player) const {
    const Running* running = const_cast<MatchServer*>(this)->FindMatch(player); // changes nothing
    return running && !running->match->Ended() ? running->match.get() : nullptr;
}

// All that is said during a match, which is the match's own business.
void MatchServer::OnTurn(PlayerId player, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<MatchUuidRequestData>(request);
    if (!data) return;
    Running* running = FindMatch(player);
    if (!running || running->Plan().id != data->matchUuid)
        return Reply(player, request, EErrorCode::MatchOver);
    const int seat = running->SeatOf(player);
    if (running->IsSettled() && running->match->Ended()->IsEarly()) return TellEnd(*running, seat);
    {
        const NoDiskWait turn(store.database);
        running->match->OnRequest(seat, request);
    }
    if (running->match->Ended() && !running->IsSettled()) Settle(*running);
}

void MatchServer::OnLeave(PlayerId player, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<LeaveMatchRequestData>(request);
    Running* running = data ? FindMatch(player) : nullptr;
    Reply(player, request, EErrorCode::None);
    if (!running || running->Plan().id != data->matchUuid) return;
    const int seat = running->SeatOf(player);
    running->match->OnRequest(seat, request);
    if (!running->IsSettled())
        Settle(*running, data->isShutDown ? player : PlayerId{});
    else
        TellEnd(*running, seat);
}

void MatchServer::OnMatchResult(PlayerId player, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<MatchResultRequestData>(request);
    if (!data) return;
    const Running* running = FindMatch(player);
    const bool isOfThis = running && running->Plan().id == data->matchUuid;
    if (isOfThis && !running->IsSettled()) return; // there is no result yet, and the game asks again
    Visit visit(store, {player});
    const auto result = ResultOf(visit, data->matchUuid);
    if (!result) return Reply(player, request, EErrorCode::ServerInnerError);
    Reply(player, request, EErrorCode::None, NetMsgHelper::SerializeAndEncrypt(*result));
}

// ---- how matches end

void MatchServer::Leave(Running& running, PlayerId player) {
    running.match->Leave(running.SeatOf(player));
    Settle(running);
}

void MatchServer::EndMatch(PlayerId player, const std::string* match) {
    if (!match) StopWaiting(player);
    Running* running = FindMatch(player);
    if (!running || running->IsSettled()) return;
    const MatchPlan& plan = running->Plan();
    if (plan.partner == player || (match && plan.id != *match)) return;
    endedByRequests.push_back(plan.id); // first, since the request may fail in any of the next steps
    const int seat = plan.SeatOf(player);
    // The player's game hasn't even shown the lane yet.
    const bool isBefore = match && plan.type == EMatchType::FriendChallenge && !running->match->HasCome(seat);
    if (isBefore)
        running->match->CallOff();
    else
        running->match->Vanish(seat);
    Settle(*running, player);
}

void MatchServer::Settle(Running& running, PlayerId gone) {
    const Match& match = *running.match;
    MatchOutcome outcome = OutcomeOf(*match.Ended(), match.plan.type, store.IsOwnServer());
    for (std::size_t seat : {0, 1}) {
        const PlayerId player = match.plan.players[seat];
        outcome.isAway[seat] = player == gone || !connections.Find(player);
    }
    // This is first, so that no restart in between can part the two players.
    BeginFarewell(store, match.plan, gone);
    running.results = SettleMatch(store, match.plan, outcome, match.Progress());
    running.endedAt = store.world.now();
    for (PlayerId player : match.plan.players) store.lobby.playing.erase(player);
    if (match.Ended()->IsEarly())
        for (int seat : {0, 1}) TellEnd(running, seat);
}

void MatchServer::TellEnd(const Running& running, int seat) {
    const MatchEndResponseData& result = (*running.results)[seat];
    const PlayerId player = running.Plan().players[seat];
    connections.Send(player, {.action = GetString(EMessageType::MatchEnd),
                              .data = NetMsgHelper::SerializeAndEncrypt(result)});
}

// ---- the chat of clubs

void MatchServer::ReplyChat(PlayerId player, const RequestWrapper& request, ChatReply reply) {
    Reply(player, request, reply.status,
          NetMsgHelper::SerializeAndEncrypt(SyncChatListResponse{std::move(reply.messages)}));
}

void MatchServer::OnReadChat(PlayerId player, const RequestWrapper& request) {
    if (const auto data = NetMsgHelper::DecodeBody<SyncChatListRequest>(request))
        ReplyChat(player, request, ReadChat(store, player, data->chatId));
}

void MatchServer::OnSendStamp(PlayerId player, const RequestWrapper& request) {
    if (const auto data = NetMsgHelper::DecodeBody<SendMessageRequest>(request))
        ReplyChat(player, request, SendStamp(store, player, *data, request.requestId));
}

void MatchServer::TellClubs() {
    for (const ClubNews& news : TakeClubNews(store)) {
        const ResponseWrapper frame{
            .action = GetString(EMessageType::SendMessage),
            .data = NetMsgHelper::SerializeAndEncrypt(SyncChatListResponse{news.messages})};
        for (PlayerId member : news.members) connections.Send(member, frame);
    }
}

// ---- what is done several times a second. An error in one of these doesn't keep the others from being done.

void MatchServer::Step() {
    searches.RemoveOlderThan(store.world.now() - kSearchPatience);
    StepMatches();
    engine::RunGuarded("ended matches", [&] { SettleAnewAfterFailures(); });
    SettleEnded();
    engine::RunGuarded("connections", [&] { CloseReplaced(); });
    StepHttpMatches(store);
    engine::RunGuarded("tidying", [&] { ForgetAbsent(); });
    engine::RunGuarded("clubs", [&] { TellClubs(); });
    ForgetOldMatches();
}

void MatchServer::StepMatches() {
    const NoDiskWait many(store.database);
    for (auto& [id, running] : matches)
        engine::RunGuarded("match", [&running = running] { running.match->Step(); });
}

// Requests to the game server can end matches. If such a request fails later, all that it has changed is
// undone, and so are the prizes: the match is still in the database.
void MatchServer::SettleAnewAfterFailures() {
    const std::vector<std::string> ended = std::exchange(endedByRequests, {});
    for (const std::string& id : ended) {
        Running* running = FindIn(matches, id);
        const bool isUndone = running && KeptMatches::IsKept(store.database, id);
        if (isUndone) running->results.reset();
    }
}

// Only a few at once, since everybody waits for it. The others come next time.
void MatchServer::SettleEnded() {
    int settled = 0;
    for (auto& [id, running] : matches) {
        if (settled >= kSettledAtOnce) return;
        if (!running.match->Ended() || running.IsSettled()) continue;
        const bool isDone = engine::RunGuarded("match", [&running = running, this] { Settle(running); });
        if (isDone) settled++;
    }
}

void MatchServer::ForgetOldMatches() {
    const auto isOld = [now = store.world.now()](double since) { return now > since + kMemory; };
    std::erase_if(matches, [&](auto& match) {
        const auto& [id, running] = match;
        const auto isLatestOf = [&](PlayerId player) {
            const std::string* latest = FindIn(matchOf, player);
            return latest && *latest == id;
        };
        const bool isOfNobody = std::ranges::none_of(running.Plan().players, isLatestOf);
        return running.IsSettled() && (isOld(running.endedAt) || isOfNobody);
    });
    std::erase_if(matchOf, [&](auto& match) { return !matches.contains(match.second); });
    std::erase_if(store.lobby.farewells, [&](auto& farewell) { return isOld(farewell.second.since); });
    for (auto& [id, running] : matches) running.match->ForgetRecords(matches.size());

    const std::set<PlayerId> overHttp = PlayersOverHttp(store);
    std::erase_if(store.lobby.playing, [&](PlayerId player) {
        const Running* running = FindMatch(player);
        const bool isInMatch = running && !running->IsSettled();
        return !isInMatch && !searches.Find(player) && !overHttp.contains(player);
    });
}

// Now and then: forgets what the lobby knows of players who aren't here any more.
void MatchServer::ForgetAbsent() {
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
