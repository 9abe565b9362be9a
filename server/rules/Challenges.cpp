#include "server/rules/Challenges.h"

#include "common/Find.h"
#include "common/records/ChallengeAnswers.h"
#include "common/rules/Limits.h"
#include "engine/base/Text.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/ClubChat.h"
#include "server/rules/Farewells.h"
#include "server/rules/Friends.h"
#include "server/rules/Matches.h"

namespace game::server {

namespace {

constexpr double kSecondsToHear = 15;  // the heartbeat's time: by then, the other game knows of the challenge
constexpr double kSecondsOnTheWay = 3; // of an answer; whoever is challenged has so much less time
// A challenge is kept so much longer than it can be answered, for answers that come late.
constexpr double kSecondsToAnswerLate = 5;
constexpr double kSecondsOfSilence = 12; // after which a challenger is gone: games ask every third second

// The codes that games expect differ between friends and members of a club.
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

// Null when there is none, when it is too old, or when they aren't friends any more.
Challenge* FindAlive(Visit& visit, PlayerId from, PlayerId to) {
    Challenge* found = FindIn(visit.store.lobby.challenges, from);
    const bool isAlive = found && found->to == to &&
                         visit.Moment() < found->runsFrom + kAnswerSeconds + kSecondsToAnswerLate &&
                         MayChallenge(visit, from, to, found->type);
    return isAlive ? found : nullptr;
}

// ---- how long it waits

float SecondsLeft(const Visit& visit, const Challenge& challenge) {
    return float(challenge.runsFrom + kAnswerSeconds - visit.Moment());
}

// The caller's game hears of the challenge now, which begins its time. Returns the seconds to answer.
float BeginTimeToAnswer(const Visit& visit, Challenge& challenge) {
    challenge.runsFrom = std::min(challenge.runsFrom, visit.Moment());
    return SecondsLeft(visit, challenge) - float(kSecondsOnTheWay);
}

// ---- refusals: after a no, the same player can't ask again for a while

constexpr std::int64_t kSecondsRefused = 60;

struct Refusals {
    static constexpr const char* kTopic = "refusals";
    std::map<std::string, std::int64_t> at; // when the player last refused, by challenger
    FIELDS(at)
};

// Without those that don't count any more.
std::map<std::string, std::int64_t>& RefusalsOf(Visit& visit, PlayerId player) {
    auto& refusals = visit.Of<Refusals>(player).at;
    std::erase_if(refusals, [&](auto& each) { return std::abs(visit.now - each.second) >= kSecondsRefused; });
    return refusals;
}

std::int64_t SecondsUntilAllowed(Visit& visit, PlayerId challenger, PlayerId player) {
    const std::int64_t* last = FindIn(RefusalsOf(visit, player), std::to_string(challenger));
    return last ? std::min(kSecondsRefused, *last + kSecondsRefused - visit.now) : 0;
}

ServerMsg<ChallengeResponse> TellRefusal(Visit& visit, PlayerId by) {
    return {EErrorCode::FriendRefuseChallenge,
            ChallengeResponse{.timeLeft = float(SecondsUntilAllowed(visit, visit.me, by))}};
}

// ---- what the challenger does

ServerMsg<ChallengeResponse> TellMatch(Visit& visit, const MatchPlan& plan, EErrorCode status = {}) {
    MatchResponse match = MatchOf(visit, plan, visit.me);
    return {status, ChallengeResponse{plan.id, plan.configId, std::move(match.opponentInfo),
                                      std::move(match.ballItem), std::move(match.pinItem), plan.pinShape}};
}

ServerMsg<ChallengeResponse> BeginChallenge(Visit& visit, PlayerId opponent, ChallengeType type) {
    Lobby& lobby = visit.store.lobby;
    const Codes codes = CodesOf(type);
    if (!MayChallenge(visit, visit.me, opponent, type)) return {codes.stranger};
    const Presence presence = lobby.PresenceOf(opponent, visit.Moment());
    if (presence == Presence::Away) return {codes.offline};
    if (presence == Presence::Playing) return {codes.busy};
    if (Challenge* theirs = FindAlive(visit, opponent, visit.me);
        theirs && theirs->state == ChallengeState::Open)
        return {codes.challengedFirst, ChallengeResponse{.playerInfo = InfoOf(visit, opponent),
                                                         .timeLeft = BeginTimeToAnswer(visit, *theirs)}};
    if (SecondsUntilAllowed(visit, visit.me, opponent) > 0) return TellRefusal(visit, opponent);
    visit.Mine<Refusals>().at.erase(std::to_string(opponent)); // a change of mind
    const Challenge mine{visit.me, opponent, type, visit.Moment() + kSecondsToHear};
    lobby.challenges[visit.me] = mine;
    return {.data = ChallengeResponse{.timeLeft = SecondsLeft(visit, mine)}};
}

ServerMsg<ChallengeResponse> AwaitAnswer(Visit& visit, PlayerId opponent, ChallengeType type) {
    Challenge* mine = FindAlive(visit, visit.me, opponent);
    if (!mine) return {EErrorCode::ChallengeExpired};
    const bool isOpen = mine->state == ChallengeState::Open;
    const Presence presence = visit.store.lobby.PresenceOf(opponent, visit.Moment());
    if (isOpen && presence == Presence::Away) {
        mine->state = ChallengeState::Cancelled; // else they could still accept it, and wait for nobody
        return {CodesOf(type).offline};
    }
    if (isOpen && presence == Presence::Playing) mine->state = ChallengeState::Busy; // hears of no challenge
    switch (mine->state) {
    case ChallengeState::Accepted:
        return TellMatch(visit, mine->match);
    case ChallengeState::Refused:
        return TellRefusal(visit, opponent);
    case ChallengeState::Busy:
        return {CodesOf(type).busy};
    case ChallengeState::Cancelled:
        return {EErrorCode::ChallengeCancel};
    case ChallengeState::Open:
        break;
    }
    return {CodesOf(type).waiting, ChallengeResponse{.timeLeft = SecondsLeft(visit, *mine)}};
}

ServerMsg<ChallengeResponse> CancelChallenge(Visit& visit, PlayerId opponent) {
    Challenge* mine = FindAlive(visit, visit.me, opponent);
    if (mine && mine->state == ChallengeState::Accepted)
        return TellMatch(visit, mine->match, EErrorCode::FriendAcceptCancelFailed);
    if (mine) mine->state = ChallengeState::Cancelled;
    return {.data = ChallengeResponse{}};
}

// ---- what the other player does

// Who is about to play with somebody else waits no more for the answer to a challenge, nor for the match.
void GiveUpOwnChallenge(Visit& visit) {
    Lobby& lobby = visit.store.lobby;
    Challenge* own = FindIn(lobby.challenges, visit.me);
    if (!own) return;
    const bool wasToCome = lobby.arranged.erase(own->match.id) > 0; // no id: it was never accepted
    if (wasToCome || own->state == ChallengeState::Open) own->state = ChallengeState::Cancelled;
}

ServerMsg<ChallengeResponse> AcceptChallenge(Visit& visit, PlayerId opponent) {
    Challenge* theirs = FindAlive(visit, opponent, visit.me);
    if (!theirs || theirs->state == ChallengeState::Refused || theirs->state == ChallengeState::Busy)
        return {EErrorCode::ChallengeExpired};
    if (theirs->state == ChallengeState::Cancelled) return {EErrorCode::ChallengeCancel};
    if (theirs->state == ChallengeState::Open) { // else it was accepted before, and the reply was lost
        const Presence presence = visit.store.lobby.PresenceOf(opponent, visit.Moment(), kSecondsOfSilence);
        if (presence != Presence::Free) return {EErrorCode::ChallengeExpired};
        GiveUpOwnChallenge(visit);
        const bool isOfClub = theirs->type == ChallengeType::Club;
        theirs->match = Arrange(visit, opponent, isOfClub ? visit.Mine<Membership>().club : 0);
        theirs->state = ChallengeState::Accepted;
        theirs->runsFrom = visit.Moment(); // the challenger has yet to hear of it
    }
    return TellMatch(visit, theirs->match);
}

// Whether the two have agreed on this challenge's match, and not played it to its end yet.
bool IsToCome(const Visit& visit, const Challenge* challenge) {
    return challenge && challenge->state == ChallengeState::Accepted &&
           !visit.store.lobby.farewells.contains(challenge->match.id);
}

void NoteRefusal(Visit& visit, PlayerId opponent) {
    const bool isChallenger = MayChallenge(visit, opponent, visit.me, ChallengeType::Friend) ||
                              MayChallenge(visit, opponent, visit.me, ChallengeType::Club);
    if (isChallenger) visit.Mine<Refusals>().at[std::to_string(opponent)] = visit.now;
}

// A no to a challenge, or to the match that the two have agreed on.
void RefuseChallenge(Visit& visit, PlayerId opponent) {
    Challenge* theirs = FindAlive(visit, opponent, visit.me);
    bool wasAgreed = false; // also if the match was called off since
    for (const Challenge* each : {theirs, FindAlive(visit, visit.me, opponent)}) {
        if (IsToCome(visit, each)) return CallOffArranged(visit, each->match.id);
        if (each && !each->match.id.empty()) wasAgreed = true;
    }
    if (theirs && theirs->state == ChallengeState::Open)
        theirs->state = ChallengeState::Refused;
    else if (wasAgreed)
        return;
    NoteRefusal(visit, opponent); // also when the challenger has just given up
}

// The game refuses by itself, since its player is busy. That isn't a no.
void TellBusy(Visit& visit, PlayerId opponent) {
    Challenge* theirs = FindAlive(visit, opponent, visit.me);
    if (theirs && theirs->state == ChallengeState::Open) theirs->state = ChallengeState::Busy;
}

ServerMsg<ChallengeResponse> OperateChallenge(Visit& visit, const ChallengeAnswer& request) {
    using enum ChallengeOperation;
    if (request.operation == ChallengeAgain) return AskForRematch(visit, request.matchUuid);
    const auto opponent = engine::ParseNumber<PlayerId>(request.opponentId);
    if (!opponent) return {EErrorCode::FriendInfoQueryError};
    switch (request.operation) {
    case Challenge:
        return BeginChallenge(visit, *opponent, request.challengeType);
    case ChallengeAccept:
        return AcceptChallenge(visit, *opponent);
    case ChallengeRefuse:
        if (request.isAway)
            TellBusy(visit, *opponent);
        else
            RefuseChallenge(visit, *opponent);
        return {.data = ChallengeResponse{}};
    case ChallengeWaiting:
        return AwaitAnswer(visit, *opponent, request.challengeType);
    case ChallengeCancel:
        return CancelChallenge(visit, *opponent);
    default:
        return {EErrorCode::Unknow};
    }
}

}

std::vector<ChallengerInfo> ChallengersOf(Visit& visit, ChallengeType type) {
    constexpr float kSecondsToRead = 2; // it isn't shown for less
    std::vector<ChallengerInfo> challengers;
    for (auto& [from, challenge] : visit.store.lobby.challenges) {
        if (challenge.to != visit.me || challenge.type != type || challenge.state != ChallengeState::Open ||
            !FindAlive(visit, from, visit.me))
            continue;
        const float left = BeginTimeToAnswer(visit, challenge);
        if (left > kSecondsToRead) challengers.push_back({InfoOf(visit, from), left});
    }
    return challengers;
}

// ---- matches that were agreed on

MatchPlan Arrange(Visit& visit, PlayerId opponent, ClubId club) {
    MatchPlan plan = PlanChallenge(visit, visit.me, opponent);
    plan.club = club;
    if (club) TellChallenge(visit, club, opponent, visit.me);
    auto& arranged = visit.store.lobby.arranged;
    std::erase_if(arranged, [&](const auto& old) { // which the two never began
        return old.second.match.Has(visit.me) && old.second.match.Has(opponent);
    });
    arranged[plan.id] = {plan, visit.Moment()};
    return plan;
}

void CallOffArranged(Visit& visit, const std::string& match) {
    Lobby& lobby = visit.store.lobby;
    const auto isIt = [&](const MatchPlan& plan) { return plan.id == match && plan.Has(visit.me); };
    for (auto& [from, challenge] : lobby.challenges)
        if (isIt(challenge.match)) challenge.state = ChallengeState::Cancelled;
    const Arranged* known = FindIn(lobby.arranged, match);
    if (known && isIt(known->match))
        lobby.arranged.erase(match);
    else
        visit.EndMatch(&match); // it has begun; nothing happens if it is over
}

// Games repeat it until there is an answer, so it Asks.
static constexpr Route kChallengeRoutes[] = {{"Challenge", Kind::Asks, Follow<OperateChallenge>}};
Routes ChallengeRoutes() { return kChallengeRoutes; }

}
