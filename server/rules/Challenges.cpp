// Players who ask each other to play, and what they say to each other after a match.
#include "server/rules/Challenges.h"

#include "common/records/ChallengeAnswers.h"
#include "common/rules/Limits.h"
#include "engine/base/Text.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/ClubChat.h"
#include "server/rules/Friends.h"
#include "server/rules/HttpMatches.h"
#include "server/rules/Matches.h"
#include "server/rules/SignInState.h"

namespace game::server {

namespace {

// Seconds.
constexpr double kToHear = 15;  // until the other game asks for news
constexpr double kOnTheWay = 3; // an answer in the last moment; so who is challenged has less
constexpr double kKept = 5;     // longer, for whoever asks late
constexpr double kAbout = 12;   // since a challenger was heard of: games ask every third

struct Refusals { // of challenges
    static constexpr const char* kTopic = "refusals";
    std::map<std::string, std::int64_t> at; // the last one, by challenger
    FIELDS(at)
};

// Members of a club hear other codes.
struct Codes {
    EErrorCode stranger, challengedFirst, offline, waiting, busy;
};
Codes CodesOf(ChallengeType type) {
    using enum EErrorCode;
    if (type == ChallengeType::Club)
        return {ClubPlayerExit, ChallengetartsChallenge, ChallengeOffline, ChallengeWaitResponse,
                ChallengeBusy};
    return {Unfriended, FriendStartsChallenge, FriendOffline, WaitChallengeResponse, FriendBusy};
}

bool MayChallenge(Visit& visit, PlayerId from, PlayerId to, ChallengeType type) {
    if (type == ChallengeType::Friend) return AreFriends(visit, from, to);
    const ClubId club = visit.Of<Membership>(from).club;
    return type == ChallengeType::Club && from != to && club && club == visit.Of<Membership>(to).club;
}

// Null once it is too old, or they aren't friends any more.
Challenge* Find(Visit& visit, PlayerId from, PlayerId to) {
    auto& challenges = visit.store.lobby.challenges;
    const auto found = challenges.find(from);
    const bool isAlive = found != challenges.end() && found->second.to == to &&
                         visit.Moment() < found->second.since + kAnswerSeconds + kKept &&
                         MayChallenge(visit, from, to, found->second.type);
    return isAlive ? &found->second : nullptr;
}

float TimeLeft(const Visit& visit, const Challenge& challenge) {
    return float(challenge.since + kAnswerSeconds - visit.Moment());
}
// The caller reads of it now, which begins its time.
float TimeToAnswer(const Visit& visit, Challenge& challenge) {
    challenge.since = std::min(challenge.since, visit.Moment());
    return TimeLeft(visit, challenge) - float(kOnTheWay);
}

// Seconds until the same player can ask again, after a no.
std::int64_t RefusesFor(Visit& visit, PlayerId player, PlayerId challenger) {
    constexpr std::int64_t kPause = 60;
    auto& refusals = visit.Of<Refusals>(player).at;
    std::erase_if(refusals, [&](auto& each) { return std::abs(visit.now - each.second) >= kPause; });
    const auto last = refusals.find(std::to_string(challenger));
    return last == refusals.end() ? 0 : std::min(kPause, last->second + kPause - visit.now);
}
ServerMsg<ChallengeResponse> Refused(Visit& visit, PlayerId by) {
    return {EErrorCode::FriendRefuseChallenge,
            ChallengeResponse{.timeLeft = float(RefusesFor(visit, by, visit.me))}};
}

// Whether the challenger could still begin the match.
bool IsWaiting(const Lobby& lobby, const Challenge& challenge, double now) {
    return lobby.PresenceOf(challenge.from, now, kAbout) == Presence::Free;
}

ServerMsg<ChallengeResponse> Accepted(Visit& visit, const MatchPlan& plan, EErrorCode status = {}) {
    MatchResponse match = MatchOf(visit, plan, visit.me);
    return {status, ChallengeResponse{plan.id, plan.configId, std::move(match.opponentInfo),
                                      std::move(match.ballItem), std::move(match.pinItem), plan.pinShape}};
}

MatchPlan Arrange(Visit& visit, PlayerId opponent, ClubId club) {
    MatchPlan plan = PlanChallenge(visit, visit.me, opponent);
    plan.club = club;
    if (club) TellChallenge(visit, club, opponent, visit.me);
    auto& arranged = visit.store.lobby.arranged;
    std::erase_if(arranged, [&](auto& old) { // which the two never began
        return old.second.match.Has(visit.me) && old.second.match.Has(opponent);
    });
    arranged[plan.id] = {plan, visit.Moment()};
    return plan;
}

ServerMsg<ChallengeResponse> Begin(Visit& visit, PlayerId opponent, ChallengeType type) {
    Lobby& lobby = visit.store.lobby;
    const Codes codes = CodesOf(type);
    if (!MayChallenge(visit, visit.me, opponent, type)) return {codes.stranger};
    const Presence presence = lobby.PresenceOf(opponent, visit.Moment());
    if (presence == Presence::Away) return {codes.offline};
    if (presence == Presence::Playing) return {codes.busy};
    if (Challenge* theirs = Find(visit, opponent, visit.me); theirs && theirs->state == ChallengeState::Open)
        return {codes.challengedFirst, ChallengeResponse{.playerInfo = InfoOf(visit, opponent),
                                                         .timeLeft = TimeToAnswer(visit, *theirs)}};
    if (RefusesFor(visit, opponent, visit.me)) return Refused(visit, opponent);
    visit.Mine<Refusals>().at.erase(std::to_string(opponent)); // a change of mind
    Challenge& mine = lobby.challenges[visit.me] = {visit.me, opponent, type, visit.Moment() + kToHear};
    return {.data = ChallengeResponse{.timeLeft = TimeLeft(visit, mine)}};
}

ServerMsg<ChallengeResponse> Wait(Visit& visit, PlayerId opponent, ChallengeType type) {
    Challenge* mine = Find(visit, visit.me, opponent);
    if (!mine) return {EErrorCode::ChallengeExpired};
    if (mine->state == ChallengeState::Open) { // who has begun to play, or is gone, hears of no challenge
        const Presence presence = visit.store.lobby.PresenceOf(opponent, visit.Moment());
        if (presence == Presence::Playing) mine->state = ChallengeState::Busy;
        if (presence == Presence::Away) {
            mine->state = ChallengeState::Cancelled; // else they could still accept it, and wait for nobody
            return {CodesOf(type).offline};
        }
    }
    switch (mine->state) {
    case ChallengeState::Accepted:
        return Accepted(visit, mine->match);
    case ChallengeState::Refused:
        return Refused(visit, opponent);
    case ChallengeState::Busy:
        return {CodesOf(type).busy};
    case ChallengeState::Cancelled:
        return {EErrorCode::ChallengeCancel};
    default:
        return {CodesOf(type).waiting, ChallengeResponse{.timeLeft = TimeLeft(visit, *mine)}};
    }
}

ServerMsg<ChallengeResponse> Cancel(Visit& visit, PlayerId opponent) {
    Challenge* mine = Find(visit, visit.me, opponent);
    if (mine && mine->state == ChallengeState::Accepted)
        return Accepted(visit, mine->match, EErrorCode::FriendAcceptCancelFailed);
    if (mine) mine->state = ChallengeState::Cancelled;
    return {.data = ChallengeResponse{}};
}

// Either of the two doesn't come after all. It may have begun in this moment.
void CallOff(Visit& visit, const std::string& match) {
    Lobby& lobby = visit.store.lobby;
    const auto isIt = [&](const auto& each) {
        return each.second.match.id == match && each.second.match.Has(visit.me);
    };
    for (auto& challenge : lobby.challenges)
        if (isIt(challenge)) challenge.second.state = ChallengeState::Cancelled;
    if (!std::erase_if(lobby.arranged, isIt)) visit.EndMatch(&match);
}

void Refuse(Visit& visit, PlayerId opponent, bool isAway) {
    Challenge *theirs = Find(visit, opponent, visit.me), *mine = Find(visit, visit.me, opponent);
    const auto isToCome = [&](const Challenge& each) { // or has begun
        return each.state == ChallengeState::Accepted && !visit.store.lobby.farewells.contains(each.match.id);
    };
    for (Challenge* each : {theirs, mine}) // it was agreed: this calls it off
        if (!isAway && each && isToCome(*each)) return CallOff(visit, each->match.id);
    const auto wasAgreed = [](const Challenge* each) { return each && !each->match.id.empty(); };
    if (theirs && theirs->state == ChallengeState::Open)
        theirs->state = isAway ? ChallengeState::Busy : ChallengeState::Refused;
    else if (wasAgreed(theirs) || wasAgreed(mine))
        return; // the other one has called it off before
    // Also when the challenger has just given up.
    const bool isTheirs = MayChallenge(visit, opponent, visit.me, ChallengeType::Friend) ||
                          MayChallenge(visit, opponent, visit.me, ChallengeType::Club);
    if (!isAway && isTheirs) visit.Mine<Refusals>().at[std::to_string(opponent)] = visit.now;
}

// Who plays with somebody else now waits no more for an answer, or for who has just given it.
void GiveUpOwn(Visit& visit) {
    Lobby& lobby = visit.store.lobby;
    const auto own = lobby.challenges.find(visit.me);
    if (own == lobby.challenges.end()) return;
    const bool isToCome = lobby.arranged.erase(own->second.match.id);
    if (isToCome || own->second.state == ChallengeState::Open) own->second.state = ChallengeState::Cancelled;
}

ServerMsg<ChallengeResponse> Accept(Visit& visit, PlayerId opponent) {
    Challenge* theirs = Find(visit, opponent, visit.me);
    if (!theirs || theirs->state == ChallengeState::Refused || theirs->state == ChallengeState::Busy)
        return {EErrorCode::ChallengeExpired};
    if (theirs->state == ChallengeState::Cancelled) return {EErrorCode::ChallengeCancel};
    if (theirs->state == ChallengeState::Open) {
        if (!IsWaiting(visit.store.lobby, *theirs, visit.Moment())) return {EErrorCode::ChallengeExpired};
        GiveUpOwn(visit);
        const bool isOfClub = theirs->type == ChallengeType::Club;
        theirs->match = Arrange(visit, opponent, isOfClub ? visit.Mine<Membership>().club : 0);
        theirs->state = ChallengeState::Accepted;
        theirs->since = visit.Moment(); // the challenger has yet to hear of it
    }
    return Accepted(visit, theirs->match);
}

// ---- after a match

// Only of those who have had no other match since.
void Keep(Visit& visit, const Farewell& farewell) {
    for (int seat : {0, 1}) {
        KeptFarewell& talk = visit.Of<KeptFarewell>(farewell.match.players[std::size_t(seat)]);
        const Farewell::Side& side = farewell.sides[std::size_t(seat)];
        if (talk.match.id == farewell.match.id)
            talk = {farewell.match, side.hasLeft, side.wantsAgain, farewell.again};
    }
}

// Of this match, or of the one before it if it never began.
Farewell* FarewellOf(Visit& visit, const std::string& match) {
    Lobby& lobby = visit.store.lobby;
    const KeptFarewell& mine = visit.Mine<KeptFarewell>();
    const std::string& id = mine.again && mine.again->id == match ? mine.match.id : match;
    if (const auto found = lobby.farewells.find(id); found != lobby.farewells.end()) return &found->second;
    if (mine.match.id != id) return nullptr;
    Farewell& farewell =
        lobby.farewells[id] = {.match = mine.match, .since = visit.Moment(), .again = mine.again};
    bool areFree = true;
    for (PlayerId player : mine.match.players) {
        const KeptFarewell& talk = visit.Of<KeptFarewell>(player);
        if (talk.match.id == id)
            farewell.sides[std::size_t(mine.match.SeatOf(player))] = {{}, talk.hasLeft, talk.wantsAgain};
        areFree &= !talk.hasLeft && !lobby.playing.contains(player);
        lobby.expected.try_emplace(player, visit.Moment()); // may be about to ask as well
    }
    if (mine.again && areFree) lobby.arranged[mine.again->id] = {*mine.again, visit.Moment()};
    return &farewell;
}

struct LeaverSide {
    Farewell& farewell;
    Farewell::Side &mine, &theirs;
};
std::optional<LeaverSide> SideOf(Visit& visit, const std::string& match) {
    Farewell* farewell = FarewellOf(visit, match);
    if (!farewell || !farewell->match.Has(visit.me)) return {};
    const auto seat = std::size_t(farewell->match.SeatOf(visit.me));
    return LeaverSide{*farewell, farewell->sides[seat], farewell->sides[1 - seat]};
}

// The next match, until both have come to it or one of them plays something else.
const MatchPlan* NextOf(const Visit& visit, const Farewell& farewell) {
    const auto& next = farewell.again;
    return next && visit.store.lobby.arranged.contains(next->id) ? &*next : nullptr;
}

// Why there can't be another match; None: the opponent is still there. They may go without a word, and do
// something else since: games at the result ask for news all the time.
EErrorCode WhyGone(const Visit& visit, const LeaverSide& side) {
    const Lobby& lobby = visit.store.lobby;
    const PlayerId opponent = side.farewell.match.Opponent(visit.me);
    const double heardAt = side.theirs.heardAt;
    if (side.theirs.hasLeft) return EErrorCode::FriendRefuseChallenge;
    if (NextOf(visit, side.farewell) || side.farewell.match.isOverHttp) return EErrorCode::None;
    switch (lobby.PresenceOf(opponent, visit.Moment())) {
    case Presence::Free:
        return heardAt && visit.Moment() > heardAt + kOnline ? EErrorCode::FriendRefuseChallenge
                                                             : EErrorCode::None;
    case Presence::Playing:
        return EErrorCode::FriendBusy;
    case Presence::Away:
        break;
    }
    return EErrorCode::FriendOffline;
}

// In either order; the second one arranges it.
ServerMsg<ChallengeResponse> Again(Visit& visit, const std::string& match) {
    const auto side = SideOf(visit, match);
    if (!side) return {EErrorCode::ChallengeExpired};
    if (const EErrorCode why = WhyGone(visit, *side); why != EErrorCode::None) return {why};
    side->mine.wantsAgain = !side->mine.hasLeft;
    if (side->mine.wantsAgain && side->theirs.wantsAgain && !NextOf(visit, side->farewell))
        side->farewell.again =
            Arrange(visit, side->farewell.match.Opponent(visit.me), side->farewell.match.club);
    Keep(visit, side->farewell);
    return {.data = ChallengeResponse{}};
}

ServerMsg<MatchLeaveResponse> Leave(Visit& visit, const MatchLeaveRequest& request) {
    LeaveHttpMatch(visit.store, request.matchUuid, visit.me);
    CallOff(visit, request.matchUuid);
    if (auto side = SideOf(visit, request.matchUuid)) {
        if (const MatchPlan* next = NextOf(visit, side->farewell)) {
            if (next->id != request.matchUuid) return {EErrorCode::LeaveMatchFailed}; // it begins already
            visit.store.lobby.arranged.erase(next->id);
        }
        side->mine.hasLeft = true;
        side->mine.wantsAgain = false;
        Keep(visit, side->farewell);
    }
    return {.data = MatchLeaveResponse{.eloScoreAfter = visit.Mine<Profile>().eloScore}};
}

ServerMsg<EmptyResponse> SendEmoji(Visit& visit, const SendEmojiRequest& request) {
    constexpr int kEmoji = 20;
    constexpr std::size_t kMostWaiting = 20;
    const auto side = SideOf(visit, request.matchUuid);
    if (!side || side->theirs.hasLeft) return {EErrorCode::MatchOver};
    if (request.emojiId < 0 || request.emojiId >= kEmoji) return {EErrorCode::Unknow};
    if (side->mine.emoji.size() < kMostWaiting) side->mine.emoji.push_back(request.emojiId);
    return {.data = EmptyResponse{}};
}

ServerMsg<GetOpponentEmojiResponse> Hear(Visit& visit, const GetOpponentEmojiRequest& request) {
    const auto side = SideOf(visit, request.matchUuid);
    if (!side) return {.data = GetOpponentEmojiResponse{.leave = true}}; // long ago
    side->farewell.since = side->mine.heardAt = visit.Moment();
    if (!side->theirs.heardAt) side->theirs.heardAt = visit.Moment(); // may have yet to come
    GetOpponentEmojiResponse heard{.emojiIdList = std::exchange(side->theirs.emoji, {}),
                                   .leave = WhyGone(visit, *side) != EErrorCode::None,
                                   .challengeAgain = side->theirs.wantsAgain};
    if (const MatchPlan* again = NextOf(visit, side->farewell)) {
        heard.matchUuid = again->id;
        heard.matchConfigId = again->configId;
        heard.pinShape = again->pinShape;
    }
    return {.data = std::move(heard)};
}

ServerMsg<ChallengeResponse> OperateChallenge(Visit& visit, const ChallengeAnswer& request) {
    using enum ChallengeOperation;
    if (request.operation == ChallengeAgain) return Again(visit, request.matchUuid);
    const auto opponent = engine::ParseNumber<PlayerId>(request.opponentId);
    if (!opponent) return {EErrorCode::FriendInfoQueryError};
    switch (request.operation) {
    case Challenge:
        return Begin(visit, *opponent, request.challengeType);
    case ChallengeAccept:
        return Accept(visit, *opponent);
    case ChallengeRefuse:
        Refuse(visit, *opponent, request.isAway);
        return {.data = ChallengeResponse{}};
    case ChallengeWaiting:
        return Wait(visit, *opponent, request.challengeType);
    case ChallengeCancel:
        return Cancel(visit, *opponent);
    default:
        return {EErrorCode::Unknow};
    }
}

}

void BeginFarewell(Store& store, const MatchPlan& match, PlayerId gone) {
    Farewell& farewell = store.lobby.farewells[match.id] = {.match = match, .since = store.world.now()};
    if (gone) farewell.sides[std::size_t(match.SeatOf(gone))].hasLeft = true;
    const NoDiskWait note(store.database);
    Visit visit(store, {});
    for (PlayerId player : match.players) {
        visit.Of<KeptFarewell>(player).match = match;
        store.lobby.expected.try_emplace(player, farewell.since); // may be on the way back
    }
    Keep(visit, farewell);
    visit.Save();
}

void RecallRematch(Store& store, PlayerId player, const std::string& match) {
    Visit visit(store, {player});
    FarewellOf(visit, match);
}

std::vector<ChallengerInfo> ChallengersOf(Visit& visit, ChallengeType type) {
    constexpr float kShortest = 2; // seconds to read it
    std::vector<ChallengerInfo> challengers;
    for (auto& [from, challenge] : visit.store.lobby.challenges) {
        if (challenge.to != visit.me || challenge.type != type || challenge.state != ChallengeState::Open ||
            !Find(visit, from, visit.me))
            continue;
        const float left = TimeToAnswer(visit, challenge);
        if (left > kShortest) challengers.push_back({InfoOf(visit, from), left});
    }
    return challengers;
}

Routes ChallengeRoutes() {
    static constexpr Route routes[] = {
        {"Challenge", Kind::Asks, Follow<OperateChallenge>},
        {"BattleLeaveMatch", Kind::Asks, Follow<Leave>},
        {"BattleSendEmoji", Kind::Changes, Follow<SendEmoji>},
        {"BattleGetOpponentEmojiList", Kind::Asks, Follow<Hear>},
    };
    return routes;
}

}
