#include "server/core/Match.h"

#include "common/lane/ThrowUtil.h"
#include "common/rules/Limits.h"
#include "engine/base/Guard.h"
#include "server/core/PushedFrame.h"
#include "server/store/KeptMatches.h"

namespace game::server {

namespace {

// ---- in seconds. Games complain when they have waited for 30.

constexpr double kShortestTurn = 4;
constexpr double kToMend = 5; // for another record after a refused one, before the throw counts as a miss
constexpr double kLongestAway = 45; // without a connection, before the match is lost

// ---- counts

// So many turns without a throw, one after the other, lose a match; fewer after all delays are used up.
constexpr int kMostMissed = 4, kMostMissedThen = 2;
constexpr int kMostDoubts = 10; // records of a throw that are looked at; games send one every third second
constexpr int kEmoji = 20;      // rows of the table Emoji
// More than hands can do would only crowd the other player's line.
constexpr double kMovesASecond = 20, kEmojiASecond = 1;
constexpr int kEmojiAtOnce = 5;
constexpr std::size_t kTurnsWhole = 6; // that keep their records: no game can be further behind

// A request without its data, which can be long. An answer needs no more.
RequestWrapper HeadOf(const RequestWrapper& request) {
    return {.action = request.action, .requestId = request.requestId};
}

std::vector<int> DifferentBalls(const std::vector<int>& places) {
    std::vector<int> balls;
    for (int place : places)
        if (place >= 0 && place < kBallsInUse && std::ranges::find(balls, place) == balls.end())
            balls.push_back(place);
    return balls;
}

bool CanBe(const BallMoveData& move) {
    const bool isKnown = move.type >= EBallMoveType::Choose && move.type <= EBallMoveType::Drag;
    return isKnown && move.ballIndex >= 0 && move.ballIndex < kBallsInUse;
}

}

Match::Match(MatchPlan given, Outside outside, const std::vector<std::string>& keptTurns)
    : plan(std::move(given)), outside(std::move(outside)), progress(plan.rounds),
      watchers{Watcher(clock, [this](const ResponseWrapper& frame) { this->outside.tell(0, frame); }),
               Watcher(clock, [this](const ResponseWrapper& frame) { this->outside.tell(1, frame); })} {
    PrepareTurn();
    for (Player& player : players) player.hasCome = !keptTurns.empty(); // before the restart
    for (const std::string& kept : keptTurns) GoOn(kept);
}

// ---- what the games are told

template <class T> void Match::Answer(int seat, const RequestWrapper& request, const T& data) {
    outside.tell(seat, {.action = request.action,
                        .data = NetMsgHelper::SerializeAndEncrypt(data),
                        .requestId = request.requestId});
}

void Match::TellOfOpponent(int seat) {
    const bool isAway = players[1 - seat].awaySince.has_value();
    const OpponentAwayResponseData data{isAway, players[seat].mayLeave};
    outside.tell(seat, PushedFrame(EMessageType::OpponentAway, data));
}

void Match::TellMayLeave() {
    for (int seat : {0, 1}) {
        const bool mayLeave = MayLeave(seat);
        if (mayLeave == players[seat].mayLeave) continue;
        players[seat].mayLeave = mayLeave;
        TellOfOpponent(seat);
    }
}

void Match::AnswerBegun(int seat, const RequestWrapper& request, const Turn& turn) {
    const float elapsed = float(clock.Time() - *turn.beganAt);
    if (turn.step.player == seat)
        return Answer(seat, request, RoundEnterResponseData{elapsed, turn.isTimeout, turn.isLastChance});
    watchers[seat].Watch(&turn); // the game may have asked for another one while it waited
    Answer(seat, request, RemoteRoundEnterResponseData{elapsed, turn.balls, turn.isTimeout});
    watchers[seat].Repeat();
}

// ---- turns

void Match::PrepareTurn() {
    auto turn = std::make_unique<Turn>();
    turn->step = progress.Now();
    turn->preparedAt = clock.Time();
    turns.push_back(std::move(turn));
}

// A turn begins once both games have come to it, so that nobody loses time to a slow one. But it doesn't wait
// for ever.
void Match::TryToBegin() {
    Turn& turn = Now();
    if (turn.beganAt) return;
    const double now = clock.Time();
    if (turns.size() > 1 && now < turns[turns.size() - 2]->beganAt.value_or(0) + kShortestTurn) return;
    const bool isWatcherReady = WatcherOf(turn).Watched() == &turn || players[1 - turn.step.player].awaySince;
    const bool areBothReady = turn.enteredAt && isWatcherReady;
    if (!areBothReady && !clock.IsTooLong()) return;

    clock.CountHold();
    turn.beganAt = now;
    turn.isLastChance = IsLastChance(turn);
    KeepTurn(); // if that fails, the next change of this turn saves it, and games ask again
    for (int seat : {0, 1}) {
        const auto waiting = std::exchange(players[seat].waiting, {});
        if (waiting) AnswerBegun(seat, *waiting, turn);
    }
}

bool Match::IsLastChance(const Turn& turn) const {
    const int thrower = turn.step.player;
    const int most = clock.HasDelaysLeft(thrower) ? kMostMissed : kMostMissedThen;
    MatchProgress after = progress;
    after.Score(0);
    const bool isLastThrow = after.IsOver(); // then the score decides who wins
    return players[thrower].missed + 1 >= most && !isLastThrow;
}

// What can't be saved hasn't happened: games ask again.
template <class T> void Match::Change(T change) {
    clock.CountHold();
    const Turn before = Now();
    try {
        change(Now());
        KeepTurn();
    } catch (...) {
        Now() = before;
        throw;
    }
}

void Match::Throw(const ThrowBallRequestData& told) {
    const Turn& turn = Now();
    const double elapsed = clock.Time() - *turn.beganAt;
    if (told.isTimeout || told.releaseTime > kTurnSeconds + kOnTheWaySeconds || IsTimeOver())
        return Miss(elapsed < kTurnSeconds - kOnTheWaySeconds);
    Change([&](Turn& now) {
        const float latest = float(elapsed + now.before + kOnTheWaySeconds);
        now.thrownAt = clock.Time();
        now.thrown = RemoteThrowResponseData{.roundIndex = told.roundIndex,
                                             .throwIndex = told.throwIndex,
                                             .releaseTime = std::clamp(told.releaseTime, 0.f, latest),
                                             .throwPos = told.throwPos,
                                             .throwParam = told.throwParam};
    });
    WatcherOf(turn).ShowThrow(turn);
}

void Match::TakeResult(int seat, const UploadThrowDataRequestData& told, std::string record) {
    const Turn& turn = Now(); // until Score prepares the next one
    Change([&](Turn& now) {
        now.result = TransmitThrowDataResponseData{.roundIndex = told.roundIndex,
                                                   .throwIndex = told.throwIndex,
                                                   .pinStatus = told.pinStatus,
                                                   .score = told.score,
                                                   .finishTime = told.finishTime};
        now.record = record;
    });
    players[seat].missed = 0;
    Score(told.pinStatus);
    WatcherOf(turn).ShowResult(turn);
    ForgetOldRecords();
}

void Match::Miss(bool isSkipped) {
    const Turn& turn = Now(); // until Score prepares the next one
    const int thrower = turn.step.player, watcher = 1 - thrower;
    const bool isNews = !turn.thrown; // else only the record is missing
    Change([&](Turn& now) {
        now.isTimeout = true;
        now.isSkipped = isSkipped;
        if (isNews)
            now.thrown = RemoteThrowResponseData{
                .roundIndex = now.step.roundIndex, .throwIndex = now.step.throwIndex, .isTimeout = true};
    });
    Score(0);
    if (isNews) WatcherOf(turn).ShowThrow(turn);
    players[thrower].missed++; // after Score: a match that it ends doesn't go by this
    // Somebody whose opponent has no connection may think that nothing goes on, and needn't throw.
    const bool isAlone = players[watcher].awaySince.has_value();
    if (turn.isLastChance && !isAlone) End(watcher, EMatchEndReason::PlayerDisconnected);
    ForgetOldRecords();
}

void Match::Score(int fallen) {
    progress.Score(fallen);
    if (progress.Now().replayCount >= kMostTies) return CallOff();
    if (!progress.IsOver()) return PrepareTurn();
    const bool isFirstAhead = progress.Scores(0).totalScore() > progress.Scores(1).totalScore();
    End(isFirstAhead ? 0 : 1);
}

void Match::GoOn(const std::string& keptTurn) {
    Turn& turn = Now();
    const MatchStep due = turn.step;
    const engine::JsonResult result = engine::ReadJson(keptTurn, turn);
    if (!result || turn.step != due) throw engine::Fault("A turn can't be read: " + result.error);
    // Its times are those of another clock, and nobody could play meanwhile. `missed` begins anew, too.
    turn.preparedAt = clock.Time();
    turn.before = kTurnSeconds;
    for (std::optional<double>* time : {&turn.enteredAt, &turn.beganAt, &turn.thrownAt, &turn.doubtedAt})
        if (*time) *time = turn.preparedAt;
    // The games still show what they did: the opponent's latest turn, or their own.
    WatcherOf(turn).Watch(&turn);
    if (turn.enteredAt) watchers[turn.step.player].Watch(nullptr);
    if (turn.IsOver()) Score(turn.result ? turn.result->pinStatus : 0);
}

void Match::ForgetOldRecords() {
    if (turns.size() <= kTurnsWhole) return;
    const std::size_t place = turns.size() - 1 - kTurnsWhole; // each new turn makes one too old
    Turn& old = *turns[place];
    std::string().swap(old.record); // unlike clear, this gives the memory back
    std::vector<BallMoveData>().swap(old.moves);
    outside.keep(int(place), engine::WriteJson(old));
}

void Match::ForgetRecords(std::size_t matches) {
    const auto recordOf = [](std::unique_ptr<Turn>& turn) -> std::string& { return turn->record; };
    KeptMatches::ForgetRecords(turns, recordOf, matches);
}

// ---- what comes with time, and the end

bool Match::IsTimeOver() const {
    const Turn& turn = Now();
    if (!turn.beganAt) return false;
    const double now = clock.Time(), last = *turn.beganAt + kTurnSeconds + kOnTheWaySeconds;
    // A throw would have arrived, too, if anything has since then.
    const bool hasBeenHeard = now - outside.silence(turn.step.player) > last;
    return now > last && (hasBeenHeard || clock.IsTooLong());
}

void Match::Step() {
    if (end) return;
    if (clock.HasStoodStillFor(kLongestAway)) return CallOff();
    TryToBegin();
    TellMayLeave();
    const Turn& turn = Now();
    const bool isDoubted = turn.doubtedAt && clock.Time() > *turn.doubtedAt + kToMend;
    const bool isMissed = turn.thrownAt ? isDoubted || clock.IsTooLong() : IsTimeOver();
    if (isMissed) Miss();
    EndIfAway();
}

void Match::EndIfAway() {
    const double now = clock.Time();
    const auto awaySince = [&](int seat) { return players[seat].awaySince.value_or(now); };
    const int thrower = progress.Now().player, watcher = 1 - thrower;
    const int away = awaySince(watcher) < awaySince(thrower) ? watcher : thrower; // for longer than the other
    if (now > awaySince(away) + kLongestAway) End(1 - away, EMatchEndReason::PlayerDisconnected);

    if (clock.Age() <= kLongestAway) return; // nobody waits longer for somebody who never comes
    if (!HasCome(0) && !HasCome(1)) return CallOff();
    for (int seat : {0, 1})
        if (!HasCome(seat)) End(1 - seat, EMatchEndReason::PlayerDisconnected);
}

bool Match::HasLetWait(int seat) const {
    const Turn& turn = Now();
    if (!HasCome(1 - seat)) return false;
    if (!HasCome(seat) && clock.Age() > kBearableSeconds) return true;
    // Only the thrower: a turn soon begins without the watcher.
    if (turn.step.player != seat) return false;
    if (!turn.enteredAt && !turn.thrownAt) return clock.Time() - clock.ThrowerDueAt() > kBearableSeconds;
    return clock.Held().seat == seat && clock.Held().seconds > kBearableSeconds;
}

bool Match::MayLeave(int seat) const {
    const MatchCourse course = CourseIf(1 - seat, EMatchEndReason::PlayerLeave);
    return HasCome(seat) && !OutcomeOf(course, plan.type, outside.isOwnServer()).winner;
}

MatchCourse Match::CourseIf(int winner, EMatchEndReason loserBecause) const {
    const auto isPlayed = [](auto& turn) { return turn->IsOver() && !turn->isSkipped; };
    const auto isThrown = [](auto& turn) { return turn->thrown && !turn->thrown->isTimeout; };
    MatchCourse course{.winner = winner,
                       .loserBecause = loserBecause,
                       .turns = int(std::ranges::count_if(turns, isPlayed)),
                       .hasThrows = std::ranges::any_of(turns, isThrown)};
    for (int seat : {0, 1}) {
        const Player& player = players[seat];
        course.players[seat] = {.hasBeenHere = player.hasBeenHere,
                                .hasCome = player.hasCome,
                                .isAway = player.awaySince.has_value(),
                                .hasMissed = player.missed > 0,
                                .hasLetWait = HasLetWait(seat)};
    }
    return course;
}

void Match::End(int winner, EMatchEndReason loserBecause) {
    if (!end) end = CourseIf(winner, loserBecause);
}

// ---- what is heard

void Match::SetHere(int seat, bool isHere) {
    Player& player = players[seat];
    watchers[seat].OnLineLost(); // also when a new one takes its place
    const bool isNews = isHere == player.awaySince.has_value();
    if (isHere)
        player.awaySince.reset();
    else if (!player.awaySince)
        player.awaySince = clock.Time();
    if (isNews) TellOfOpponent(1 - seat);
    if (isHere) player.hasBeenHere = true;
    clock.SetRunning(!players[0].awaySince || !players[1].awaySince);
}

void Match::OnRequest(int seat, const RequestWrapper& request) {
    static const std::map<std::string, void (Match::*)(int, const RequestWrapper&)> kActions = {
        {"RoundEnter", &Match::OnRoundEnter},
        {"BallOperation", &Match::OnBallOperation},
        {"ThrowBall", &Match::OnThrowBall},
        {"UploadThrowData", &Match::OnUploadThrowData},
        {"RemoteRoundEnter", &Match::OnRemoteRoundEnter},
        {"RemoteRoundCheck", &Match::OnRemoteRoundCheck},
        {"SyncMatchData", &Match::OnSyncMatchData},
        {"SendEmoji", &Match::OnSendEmoji},
        {"LeaveMatch", &Match::OnLeaveMatch},
    };
    players[seat].hasCome = true;
    const auto action = kActions.find(request.action);
    if (action != kActions.end()) (this->*action->second)(seat, request);
}

template <class T> Turn* Match::Find(const T& data, int thrower) {
    const MatchStep step{data.replayCount, data.roundIndex, data.throwIndex, thrower};
    const auto found = std::ranges::find(turns, step, [](auto& turn) { return turn->step; });
    return found == turns.end() ? nullptr : found->get();
}

void Match::OnRoundEnter(int seat, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<RoundEnterRequestData>(request);
    Turn* turn = data ? Find(*data, seat) : nullptr;
    if (!turn) return;
    // It no longer watches an earlier turn. Told of that again, it would take it for one after a tie.
    const Turn* watched = watchers[seat].Watched();
    if (watched && watched->preparedAt <= turn->preparedAt) watchers[seat].Watch(nullptr);
    if (turn->beganAt) return AnswerBegun(seat, request, *turn);
    if (!turn->enteredAt) {
        clock.CountHold();
        turn->enteredAt = clock.Time();
    }
    turn->balls = DifferentBalls(data->ballIndexList);
    players[seat].waiting = HeadOf(request);
    TryToBegin();
}

void Match::OnBallOperation(int seat, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<BallOperationRequestData>(request);
    if (!data || !CanBe(data->ballOperation)) return;
    const BallMoveData& move = data->ballOperation;
    Turn& turn = Now();
    const bool isOfNow = turn.step.player == seat && turn.step.roundIndex == move.roundIndex &&
                         turn.step.throwIndex == move.throwIndex && turn.beganAt && !turn.thrown;
    if (!isOfNow) return;
    const double most = kMovesASecond * (1 + clock.Time() - *turn.beganAt);
    if (double(turn.moves.size()) >= most) return;
    turn.moves.push_back(move);
    WatcherOf(turn).ShowMove(turn, move);
}

void Match::OnThrowBall(int seat, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<ThrowBallRequestData>(request);
    const Turn* turn = data ? Find(*data, seat) : nullptr;
    if (!turn || !turn->beganAt) return;
    const bool isOfNow = !turn->thrown; // all earlier turns have one, if only to say that there was none
    if (isOfNow) Throw(*data);
    Answer(seat, request, ThrowBallResponseData{turn->isTimeout});
}

void Match::OnUploadThrowData(int seat, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<UploadThrowDataRequestData>(request);
    Turn* turn = data ? Find(*data, seat) : nullptr;
    if (!turn || !turn->thrown) return;
    if (!turn->IsOver()) {
        if (turn->doubts >= kMostDoubts) return;
        const std::string record = request.extraData.value_or("");
        if (!Believes(seat, *data, record)) {
            turn->doubts++;
            if (!turn->doubtedAt) turn->doubtedAt = clock.Time(); // it may have been damaged on its way
            return;
        }
        TakeResult(seat, *data, record);
    }
    Answer(seat, request, UploadThrowDataResponseData{turn->isTimeout});
}

bool Match::Believes(int seat, const UploadThrowDataRequestData& told, const std::string& record) const {
    const int standing = progress.StandingPins();
    const bool isPossible =
        (told.pinStatus & ~standing) == 0 && told.score == GameUtil::GetScore(told.pinStatus);
    if (!isPossible) return false;
    const RemoteThrowResponseData& thrown = *Now().thrown;
    return outside.believes(seat, ToldThrow{.thrown = thrown.throwParam,
                                            .from = thrown.throwPos,
                                            .releaseTime = thrown.releaseTime,
                                            .finishTime = told.finishTime,
                                            .standing = standing,
                                            .pinStatus = told.pinStatus,
                                            .record = record});
}

void Match::OnRemoteRoundEnter(int seat, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<RemoteRoundEnterRequestData>(request);
    const Turn* turn = data ? Find(*data, 1 - seat) : nullptr;
    if (!turn) return;
    watchers[seat].Watch(turn);
    if (turn->beganAt) return AnswerBegun(seat, request, *turn);
    players[seat].waiting = HeadOf(request);
    TryToBegin();
}

// The player's game waits for the opponent's throw, or for its result.
void Match::OnRemoteRoundCheck(int seat, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<RemoteRoundCheckRequestData>(request);
    const Turn* turn = data ? Find(*data, 1 - seat) : nullptr;
    if (!turn) return;
    Answer(seat, request, RemoteRoundCheckResponseData{turn->isTimeout});
    watchers[seat].Watch(turn);
    if (turn->result) watchers[seat].Repeat();
}

// The player's game has a new connection, and asks what it has missed.
void Match::OnSyncMatchData(int seat, const RequestWrapper& request) {
    SyncMatchDataResponseData now{.relayCount = progress.Now().replayCount,
                                  .isOpponentAway = players[1 - seat].awaySince.has_value(),
                                  .mayLeave = players[seat].mayLeave};
    const Turn& turn = Now();
    if (turn.step.player == seat && turn.beganAt && !turn.thrown)
        now.turnTime = float(clock.Time() - *turn.beganAt);
    Answer(seat, request, now);
    watchers[seat].Repeat();
}

void Match::OnSendEmoji(int seat, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<EmojiRequestData>(request);
    if (!data || data->emojiId < 0 || data->emojiId >= kEmoji) return;
    const double most = kEmojiASecond * (kEmojiAtOnce + clock.Time() - turns.front()->preparedAt);
    if (players[seat].emoji >= most) return;
    players[seat].emoji++;
    const EmojiResponseData shown{data->emojiId, data->roundIndex, data->throwIndex, data->time};
    outside.tell(1 - seat, PushedFrame(EMessageType::SendEmoji, shown));
}

}
