#include "server/core/MatchServer.h"

#include "common/wire/DecodeRequest.h"
#include "common/wire/NetMsgHelper.h"
#include "common/wire/PlainFrames.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/rules/Belongings.h"
#include "server/rules/Farewells.h"
#include "server/rules/HttpMatches.h"
#include "server/store/KeptMatches.h"
#include "server/store/Replies.h"

namespace game::server {

namespace {

constexpr double kSearchPatience = 12; // seconds; clients ask every third
constexpr double kMemory = 300;        // for games that are behind, and friends who play again

// What only the moment needs.
void Tidy(Store& store, double now, const auto& isConnected) {
    constexpr double kOften = 10, kLately = 400; // seconds; members of a club are noted every 300
    constexpr int kGoneAtOnce = 100;             // the others next time
    Lobby& lobby = store.lobby;
    if (std::abs(now - lobby.tidiedAt) < kOften) return;
    lobby.tidiedAt = now;
    const auto isOld = [now](double since) { return now > since + kLately; };
    {
        const NoDiskWait many(store.database);
        int gone = 0;
        std::erase_if(lobby.lastSeen, [&](auto& seen) {
            if (!isOld(seen.second) || gone >= kGoneAtOnce) return false;
            gone++;
            ForgetReplies(store.database, seen.first); // it may come back, and still wait for the latest
            return true;
        });
    }
    std::erase_if(lobby.expected, [&](auto& each) { return isOld(each.second); });
    std::erase_if(lobby.addresses, [&](auto& player) {
        return !lobby.lastSeen.contains(player.first) && !isConnected(player.first) &&
               !lobby.playing.contains(player.first);
    });
    lobby.absences.Tidy(now);
    lobby.desertions.Tidy(now);
    std::erase_if(lobby.challenges, [&](auto& challenge) { return isOld(challenge.second.since); });
    std::erase_if(lobby.arranged, [&](auto& match) { return isOld(match.second.since); });
    std::erase_if(lobby.stampsHeard, [&](auto& heard) {
        return !lobby.lastSeen.contains(heard.first) && !isConnected(heard.first);
    });
    std::erase_if(lobby.stampsSent,
                  [&](auto& sent) { return sent.second.empty() || isOld(sent.second.back()); });
}

}

MatchServer::MatchServer(Store& store, Wire wire) : store(store), wire(std::move(wire)) {
    const std::vector<MatchPlan> kept = KeptMatches::All(store.database);
    for (const MatchPlan& plan : kept) {
        if (plan.isOverHttp) continue;
        const bool isWell =
            store.world.closedNotice.empty() && engine::RunGuarded("kept match", [&] {
                Open(plan, KeptMatches::TurnsOf(store.database, plan.id)).match->ForgetRecords(kept.size());
            });
        if (isWell) continue;
        matches.erase(plan.id);
        engine::RunGuarded("kept match", [&] { CallOff(store, plan); });
    }
    RestoreHttpMatches(store);
    store.lobby.endMatch = [this](PlayerId player, const std::string* match) { EndMatch(player, match); };
}

// ---- connections

void MatchServer::OnOpened(ConnectionId connection, std::string_view token, const std::string& from) {
    PlayerId player = 0;
    engine::RunGuarded("match server", [&] { player = store.PlayerOf(token); });
    if (!player) return wire.close(connection);
    if (auto seat = seats.find(player); seat != seats.end()) {
        players.erase(seat->second);
        wire.close(seat->second);
        StopWaiting(player); // the game may have begun anew
    }
    seats[player] = connection;
    players[connection] = player;
    if (!from.empty()) store.lobby.addresses[player] = from;
    tokens[player] = token;
    if (Running* running = FindMatch(player))
        running->match->SetHere(running->match->plan.SeatOf(player), true);
}

void MatchServer::OnReceived(ConnectionId connection, std::string_view frame) {
    const auto player = players.find(connection);
    if (player == players.end()) return;
    store.lobby.lastSeen[player->second] = store.world.now(); // a game in a match sends no heartbeats
    if (NetMsgHelper::IsPlainFrame(frame))
        readable.insert(player->second);
    else
        readable.erase(player->second);
    const auto request =
        NetMsgHelper::ReadRequest<RequestWrapper>(NetMsgHelper::FromPlainFrame(std::string(frame)));
    if (!request) return;
    engine::RunGuarded("match server", [&] { Answer(player->second, *request); });
}

void MatchServer::OnClosed(ConnectionId connection) {
    const auto found = players.find(connection);
    if (found == players.end()) return;
    const PlayerId player = found->second;
    seats.erase(player);
    readable.erase(player);
    tokens.erase(player);
    players.erase(found);
    StopWaiting(player);
    if (Running* running = FindMatch(player))
        running->match->SetHere(running->match->plan.SeatOf(player), false);
}

// Who has signed in elsewhere since.
void MatchServer::CloseOldSeats() {
    for (PlayerId player : std::exchange(store.lobby.signedIn, {})) {
        const auto seat = seats.find(player);
        if (seat == seats.end() || IsPartner(player) || store.PlayerOf(tokens[player]) == player) continue;
        const ConnectionId connection = seat->second;
        OnClosed(connection);
        wire.close(connection);
    }
}

double MatchServer::SilenceOf(PlayerId player) const {
    const auto seat = seats.find(player);
    if (seat == seats.end()) return HUGE_VAL;
    return wire.silence ? wire.silence(seat->second) : 0;
}

void MatchServer::StopWaiting(PlayerId player) {
    searches.Remove(player);
    cancelled.erase(player);
    ready.erase(player);
}

void MatchServer::EndMatch(PlayerId player, const std::string* match) {
    if (!match) StopWaiting(player);
    Running* running = FindMatch(player);
    if (!running || running->results || running->match->plan.partner == player ||
        (match && running->match->plan.id != *match))
        return;
    const int seat = running->match->plan.SeatOf(player);
    if (match && running->match->plan.type == EMatchType::FriendChallenge && !running->match->HasCome(seat))
        running->match->CallOff(); // before the lane was there
    else
        running->match->Vanish(seat);
    Settle(*running, player);
    endedByRequests.push_back(running->match->plan.id);
}

// A request that fails later undoes what the match has brought.
void MatchServer::SettleAnewAfterFailures() {
    for (const std::string& id : std::exchange(endedByRequests, {}))
        if (const auto match = matches.find(id);
            match != matches.end() && KeptMatches::IsKept(store.database, id))
            match->second.results.reset();
}

void MatchServer::Send(PlayerId player, const ResponseWrapper& frame) {
    const auto seat = seats.find(player);
    if (seat == seats.end()) return;
    std::string text = engine::WriteJson(frame);
    wire.send(seat->second,
              readable.contains(player) ? NetMsgHelper::ToPlainFrame(std::move(text)) : std::move(text));
}

void MatchServer::Reply(PlayerId player, const RequestWrapper& request, EErrorCode status, std::string data) {
    ResponseWrapper reply{.action = request.action, .status = status, .requestId = request.requestId};
    if (!data.empty()) reply.data = std::move(data);
    Send(player, reply);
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
    const auto action = kActions.find(request.action);
    (this->*(action == kActions.end() ? &MatchServer::OnOfMatch : action->second))(player, request);
}

// ---- before a match

void MatchServer::OnSearch(PlayerId player, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<MatchSearchRequestData>(request);
    if (!data) return Reply(player, request, EErrorCode::DeserializeFailed);
    if (HasOtherTables(store.tables, data->requestPlayer))
        return Reply(player, request, EErrorCode::ConfigChanged);
    if (const auto old = cancelled.find(player); old != cancelled.end() && old->second == request.requestId)
        return Reply(player, request, EErrorCode::MatchSearching); // it was on its way
    ready.erase(player);
    if (Running* running = FindMatch(player); running && !running->results) {
        const int seat = running->match->plan.SeatOf(player);
        int& requestId = running->requestIds[std::size_t(seat)];
        const bool isLost = !running->match->HasCome(seat) || requestId == request.requestId;
        if (isLost && data->matchType == running->match->plan.type) { // the answer
            requestId = request.requestId;
            return TellFound(*running, player);
        }
        running->match->Leave(seat); // the game has begun anew, or the player wants something else
        Settle(*running);
    }
    if (PlaysOverHttp(store, player)) { // one match at a time
        StopHttpPlay(store, player);
        return Reply(player, request, EErrorCode::MatchSearching);
    }
    MatchWish wish = WishOf(store, player, *data);
    wish.isPartner = IsPartner(player);
    if (const EErrorCode missing = MayEnter(store, player, wish); missing != EErrorCode::None) {
        searches.Remove(player);
        return Reply(player, request, missing);
    }
    const double now = store.world.now();
    const Company company = CompanyOf(store, player, wish.type);
    const auto found = FindOpponent(player, wish, company);
    if (!found) {
        if (wish.isPartner) return;
        const Search* former = searches.Find(player);
        searches.Put(player, {wish, company, request.requestId, former ? former->since : now, now});
        store.lobby.playing.insert(player);
        return Reply(player, request, EErrorCode::MatchSearching);
    }
    const PlayerId opponent = *found;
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
    requestIds[std::size_t(plan.SeatOf(player))] = request.requestId;
    Begin(plan, requestIds);
    for (PlayerId each : plan.players) TellFound(matches.at(plan.id), each);
}

std::optional<PlayerId> MatchServer::FindOpponent(PlayerId player, const MatchWish& wish,
                                                  const Company& company) {
    std::vector<PlayerId> suiting;
    if (!wish.isPartner)
        suiting = searches.Suiting(player, wish, company);
    else if (const Search* caller = searches.Find(calledFor); caller && caller->wish.Suits(wish))
        suiting = {calledFor};
    for (const PlayerId other : suiting) {
        if (!wish.isPartner && HaveMetEnough(store, player, other)) continue;
        if (MayEnter(store, other, searches.Find(other)->wish) == EErrorCode::None) return other;
        searches.Remove(other); // who can't any more hears it soon
    }
    return {};
}

void MatchServer::TellFound(const Running& running, PlayerId player) {
    const MatchPlan& plan = running.match->plan;
    Visit visit(store, {player});
    MatchSearchResponseData found;
    static_cast<MatchResponse&>(found) = MatchOf(visit, plan, player);
    found.firstThrow = plan.SeatOf(player) == 0;
    found.betCoin = plan.type == EMatchType::BigWin ? plan.fee : 0;
    found.currentCoin = visit.Mine<Wallet>().coin;
    Send(player, {.action = GetString(EMessageType::MatchSearch),
                  .data = NetMsgHelper::SerializeAndEncrypt(found),
                  .requestId = running.requestIds[std::size_t(plan.SeatOf(player))]});
}

void MatchServer::GiveUpSearch(PlayerId player) {
    const Search* search = searches.Find(player);
    // Of a full disk, their own server's game tells by itself: the search goes on once there is room.
    if (!search || (store.IsOwnServer() && Database::LacksRoom())) return;
    Reply(player, {.action = GetString(EMessageType::MatchSearch), .requestId = search->requestId},
          EErrorCode::ServerInnerError);
    searches.Remove(player);
}

// An opponent may have been found in this moment. As long as the game hasn't come to the match, nobody pays
// for it.
void MatchServer::OnCancel(PlayerId player, const RequestWrapper& request) {
    Running* running = FindMatch(player);
    const bool isFound = running && !running->results;
    const int seat = isFound ? running->match->plan.SeatOf(player) : 0;
    const bool isTooLate = isFound && running->match->HasCome(seat);
    if (isFound && !isTooLate) {
        cancelled[player] = running->requestIds[std::size_t(seat)];
        running->match->Leave(seat);
        Settle(*running);
    } else if (const Search* search = searches.Find(player); !isFound && search) {
        cancelled[player] = search->requestId;
        searches.Remove(player);
    }
    Reply(player, request, EErrorCode::None,
          NetMsgHelper::SerializeAndEncrypt(MatchSearchCancelResponseData{!isTooLate}));
}

// Friends begin together.
void MatchServer::OnChallengeReady(PlayerId player, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<FriendChallengeReadyRequestData>(request);
    if (!data) return;
    const auto tell = [&](PlayerId each, const RequestWrapper& asked, const MatchPlan& plan) {
        Reply(each, asked, EErrorCode::None,
              NetMsgHelper::SerializeAndEncrypt(FriendChallengeReadyResponseData{plan.SeatOf(each) == 0}));
    };
    if (const auto begun = matches.find(data->matchUuid); begun != matches.end()) {
        if (const MatchPlan& plan = begun->second.match->plan; plan.Has(player)) tell(player, request, plan);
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
    const auto opponent = ready.find(plan.Opponent(player));
    if (opponent == ready.end() || opponent->second.match != plan.id) return;
    for (PlayerId each : plan.players)
        if (IsPartner(each)) plan.partner = each;
    KeptMatches::Keep(store.database, plan);
    const RequestWrapper theirs = opponent->second.request;
    for (PlayerId each : plan.players) ready.erase(each);
    store.lobby.arranged.erase(arranged);
    Begin(plan, {});
    tell(player, request, plan);
    tell(plan.Opponent(player), theirs, plan);
}

// ---- matches

void MatchServer::Begin(const MatchPlan& plan, std::array<int, 2> requestIds) {
    for (PlayerId player : plan.players) {
        std::erase_if(store.lobby.arranged, [&](auto& other) { return other.second.match.Has(player); });
        if (Running* last = FindMatch(player); last && !last->results) {
            last->match->Leave(last->match->plan.SeatOf(player));
            Settle(*last);
        }
    }
    Open(plan).requestIds = requestIds;
}

MatchServer::Running& MatchServer::Open(const MatchPlan& plan, const std::vector<std::string>& turns) {
    const auto tell = [this, players = plan.players](int seat, const ResponseWrapper& frame) {
        Send(players[std::size_t(seat)], frame);
    };
    const auto keep = [this, id = plan.id](int turn, const std::string& record) {
        KeptMatches::KeepTurn(store.database, id, turn, record);
    };
    const auto believes = [this, players = plan.players,
                           lane = LaneOf(store.tables, plan.configId, plan.pinShape)](int seat,
                                                                                      const ToldThrow& told) {
        const PlayerId player = players[std::size_t(seat)];
        Visit visit(store, {player});
        const char* fault = FindFault(told, store.tables, visit.Mine<Equipment>().owned, lane);
        if (fault)
            engine::LogWarning(engine::Concat("Player ", player, " sent an impossible throw: ", fault));
        return !fault;
    };
    const auto silence = [this, players = plan.players](int seat) {
        return SilenceOf(players[std::size_t(seat)]);
    };
    Running& running = matches[plan.id];
    running.match = std::make_unique<Match>(plan,
                                            Match::Outside{store.world.now, tell, keep, silence, believes,
                                                           [this] { return store.IsOwnServer(); }},
                                            turns);
    for (int seat : {0, 1}) {
        const PlayerId player = plan.players[std::size_t(seat)];
        matchOf[player] = plan.id;
        store.lobby.playing.insert(player);
        running.match->SetHere(seat, seats.contains(player));
    }
    return running;
}

MatchServer::Running* MatchServer::FindMatch(PlayerId player) {
    const auto id = matchOf.find(player);
    const auto match = id == matchOf.end() ? matches.end() : matches.find(id->second);
    return match == matches.end() ? nullptr : &match->second;
}

const Match* MatchServer::Playing(PlayerId player) const {
    const Running* running = const_cast<MatchServer*>(this)->FindMatch(player);
    return running && !running->match->Ended() ? running->match.get() : nullptr;
}

void MatchServer::OnOfMatch(PlayerId player, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<MatchUuidRequestData>(request);
    if (!data) return;
    Running* running = FindMatch(player);
    if (!running || running->match->plan.id != data->matchUuid)
        return Reply(player, request, EErrorCode::MatchOver);
    const int seat = running->match->plan.SeatOf(player);
    if (running->results && running->match->Ended()->IsEarly()) return TellEnd(*running, seat);
    {
        const NoDiskWait turn(store.database);
        running->match->OnRequest(seat, request);
    }
    if (running->match->Ended() && !running->results) Settle(*running);
}

void MatchServer::OnLeave(PlayerId player, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<LeaveMatchRequestData>(request);
    Running* running = data ? FindMatch(player) : nullptr;
    Reply(player, request, EErrorCode::None);
    if (!running || running->match->plan.id != data->matchUuid) return;
    const int seat = running->match->plan.SeatOf(player);
    running->match->OnRequest(seat, request);
    if (!running->results)
        Settle(*running, data->isShutDown ? player : PlayerId{});
    else
        TellEnd(*running, seat);
}

void MatchServer::OnMatchResult(PlayerId player, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<MatchResultRequestData>(request);
    if (!data) return;
    const Running* running = FindMatch(player);
    if (running && running->match->plan.id == data->matchUuid && !running->results) return; // soon
    Visit visit(store, {player});
    const auto result = ResultOf(visit, data->matchUuid);
    if (!result) return Reply(player, request, EErrorCode::ServerInnerError);
    Reply(player, request, EErrorCode::None, NetMsgHelper::SerializeAndEncrypt(*result));
}

void MatchServer::Settle(Running& running, PlayerId gone) {
    Match& match = *running.match;
    MatchOutcome outcome = OutcomeOf(*match.Ended(), match.plan.type, store.IsOwnServer());
    for (std::size_t seat : {0, 1}) {
        const PlayerId player = match.plan.players[seat];
        outcome.isAway[seat] = player == gone || !seats.contains(player);
    }
    BeginFarewell(store, match.plan, gone); // first, or a restart could part them
    running.results = SettleMatch(store, match.plan, outcome, match.Progress());
    running.endedAt = store.world.now();
    for (PlayerId player : match.plan.players) store.lobby.playing.erase(player);
    if (match.Ended()->IsEarly())
        for (int seat : {0, 1}) TellEnd(running, seat);
}

void MatchServer::TellEnd(const Running& running, int seat) {
    Send(running.match->plan.players[std::size_t(seat)],
         {.action = GetString(EMessageType::MatchEnd),
          .data = NetMsgHelper::SerializeAndEncrypt((*running.results)[std::size_t(seat)])});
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
        for (PlayerId member : news.members) Send(member, frame);
    }
}

// ---- time

void MatchServer::Step() {
    const double now = store.world.now();
    const auto isOld = [now](double since) { return now > since + kMemory; };
    searches.RemoveOlderThan(now - kSearchPatience);
    {
        const NoDiskWait many(store.database);
        for (auto& [id, running] : matches)
            engine::RunGuarded("match", [&running = running] { running.match->Step(); });
    }
    engine::RunGuarded("ended matches", [&] { SettleAnewAfterFailures(); });
    int settled = 0; // the others next time
    for (auto& [id, running] : matches)
        if (running.match->Ended() && !running.results && settled < kSettledAtOnce)
            settled += engine::RunGuarded("match", [&running = running, this] { Settle(running); });
    engine::RunGuarded("connections", [&] { CloseOldSeats(); });
    StepHttpMatches(store);
    engine::RunGuarded("tidying",
                       [&] { Tidy(store, now, [this](PlayerId player) { return seats.contains(player); }); });
    engine::RunGuarded("clubs", [&] { TellClubs(); });
    std::erase_if(matches, [&](auto& match) {
        const auto& [id, running] = match;
        const auto isLatest = [&](PlayerId player) {
            const auto latest = matchOf.find(player);
            return latest != matchOf.end() && latest->second == id;
        };
        return running.results &&
               (isOld(running.endedAt) || std::ranges::none_of(running.match->plan.players, isLatest));
    });
    std::erase_if(matchOf, [&](auto& match) { return !matches.contains(match.second); });
    std::erase_if(store.lobby.farewells, [&](auto& farewell) { return isOld(farewell.second.since); });
    for (auto& [id, running] : matches) running.match->ForgetRecords(matches.size());
    const std::set<PlayerId> overHttp = PlayersOverHttp(store);
    std::erase_if(store.lobby.playing, [&](PlayerId player) {
        const Running* running = FindMatch(player);
        return !searches.Find(player) && (!running || running->results) && !overHttp.contains(player);
    });
}

std::vector<MatchServer::Waiting> MatchServer::WaitingFor(double seconds) const {
    std::vector<Waiting> waiting;
    for (const auto& [player, search] : searches.All())
        if (store.world.now() >= search.since + seconds) waiting.push_back({player, search.wish});
    return waiting;
}

}
