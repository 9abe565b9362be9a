#include "server/core/Match.h"

#include "common/lane/ThrowTuning.h"
#include "common/lane/ThrowUtil.h"
#include "common/wire/DecodeRequest.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/base/Guard.h"
#include "server/store/KeptMatches.h"

namespace game::server {

namespace {

// Seconds. Clients ask for 30 before they complain.
constexpr double kOnTheWay = 4; // a throw may be at the end of its turn
constexpr double kToShow = 10;  // the last throw, before the next turn
constexpr double kToCount = 2;  // of that: its result
constexpr double kToWatch = 2;  // that a turn waits for who is going to watch it
constexpr double kToTell = 4;   // from the throw until all is known of it
// Whatever is held up longer than that: the line may be poor. At once, and in the whole match by each player.
constexpr double kForWatcher = 10, kForThrower = 15, kForThrow = 21, kForRecord = 36, kInAll = 60;
constexpr double kToMend = 5; // to resend a refused record, before the throw counts as a miss
constexpr double kShortestTurn = 4;
constexpr double kLongestAway = 45;
constexpr int kMostMissed = 4, kMostMissedThen = 2; // one after the other; once all delays are used up
constexpr int kEmojiAtOnce = 5, kEmoji = 20;
constexpr int kMostDoubts = 10; // records that are looked at; clients send one every third second
constexpr int kBalls = 6;
constexpr double kMovesASecond = 20, kEmojiASecond = 1; // more would only crowd the other one's line
constexpr std::size_t kTurnsWhole = 6;                  // more than anybody can be behind

const double kTurn = GameConfiguration().throwMaxTime;
const double kPlaybackSpeed = GameConfiguration().playbackSpeedMultiplier;

ResponseWrapper Frame(std::string action, std::string data, int requestId = 0) {
    return {.action = std::move(action), .data = std::move(data), .requestId = requestId};
}

// All that an answer needs: what else it brings can be long.
RequestWrapper HeadOf(const RequestWrapper& request) {
    return {.action = request.action, .requestId = request.requestId};
}

std::vector<int> DifferentBalls(const std::vector<int>& places) {
    std::vector<int> balls;
    for (int place : places)
        if (place >= 0 && place < kBalls && std::ranges::find(balls, place) == balls.end())
            balls.push_back(place);
    return balls;
}

}

Match::Match(MatchPlan given, Outside outside, const std::vector<std::string>& kept)
    : plan(std::move(given)), outside(std::move(outside)), progress(plan.rounds) {
    PrepareTurn();
    for (Seat& seat : seats) seat.hasCome = !kept.empty();
    for (const std::string& record : kept) GoOn(record);
}

// ---- what is told

template <class T> void Match::Answer(int seat, const RequestWrapper& request, const T& data) {
    outside.tell(seat, Frame(request.action, NetMsgHelper::SerializeAndEncrypt(data), request.requestId));
}

template <class T> void Match::Push(int seat, const T& data, EMessageType type, std::string record) {
    ResponseWrapper frame = Frame(GetString(type), NetMsgHelper::SerializeAndEncrypt(data));
    if (!record.empty()) frame.extraData = std::move(record);
    outside.tell(seat, frame);
}

void Match::PushResult(int seat, const Turn& turn) {
    seats[std::size_t(seat)].sent = &turn;
    seats[std::size_t(seat)].arrivesAt = Time() + double(turn.record.size()) / kSlowLine;
    Push(seat, *turn.result, EMessageType::TransmitThrowData, turn.record);
}

void Match::TellOfOpponent(int seat) {
    Push(seat,
         OpponentAwayResponseData{seats[std::size_t(1 - seat)].awaySince.has_value(),
                                  seats[std::size_t(seat)].mayLeave},
         EMessageType::OpponentAway);
}

// A game asks again and again while it waits. What is still on its way to it would only get longer.
void Match::Repeat(int watcher) {
    const Seat& seat = seats[std::size_t(watcher)];
    const Turn* turn = seat.watched;
    if (!turn || !turn->beganAt || (seat.sent == turn && Time() < seat.arrivesAt)) return;
    if (!turn->moves.empty())
        Push(watcher, BallOperationResponseData{turn->moves}, EMessageType::BallOperation);
    if (turn->thrown) Push(watcher, *turn->thrown, EMessageType::RemoteThrowBall);
    if (turn->result) PushResult(watcher, *turn);
}

// ---- turns

// It stands still while nobody is there: whoever misses anything then isn't to blame.
double Match::Time() const { return emptySince.value_or(outside.now()) - emptyFor; }

void Match::GoOn(const std::string& kept) {
    Turn& turn = Now();
    const MatchStep due = turn.step;
    if (const engine::JsonResult result = engine::ReadJson(kept, turn); !result || turn.step != due)
        throw engine::Fault("A turn can't be read: " + result.error);
    // It was told by another clock, and nobody could play meanwhile.
    turn.preparedAt = Time();
    turn.before = kTurn;
    for (std::optional<double>* time : {&turn.enteredAt, &turn.beganAt, &turn.thrownAt, &turn.doubtedAt})
        if (*time) *time = turn.preparedAt;
    seats[std::size_t(1 - turn.step.player)].watched = &turn;
    if (turn.enteredAt) seats[std::size_t(turn.step.player)].watched = nullptr;
    if (turn.IsOver()) Score(turn.result ? turn.result->pinStatus : 0);
}

template <class T> Match::Turn* Match::Find(const T& data, int thrower) {
    const MatchStep step{data.replayCount, data.roundIndex, data.throwIndex, thrower};
    const auto found = std::ranges::find(turns, step, [](auto& turn) { return turn->step; });
    return found == turns.end() ? nullptr : found->get();
}

void Match::PrepareTurn() {
    auto turn = std::make_unique<Turn>();
    turn->step = progress.Now();
    turn->preparedAt = Time();
    turns.push_back(std::move(turn));
}

void Match::ForgetOldRecords() {
    if (turns.size() <= kTurnsWhole) return;
    const std::size_t last = turns.size() - 1 - kTurnsWhole;
    Turn& old = *turns[last];
    std::string().swap(old.record); // with their memory
    std::vector<BallMoveData>().swap(old.moves);
    outside.keep(int(last), engine::WriteJson(old));
}

void Match::ForgetRecords(std::size_t matches) {
    KeptMatches::ForgetRecords(
        turns, [](std::unique_ptr<Turn>& turn) -> std::string& { return turn->record; }, matches);
}

Match::Hold Match::Held() const {
    const Turn& turn = *turns.back();
    const double now = Time();
    const int thrower = turn.step.player;
    if (turn.thrownAt) return {thrower, now - *turn.thrownAt - kToTell};
    if (turn.beganAt) return {thrower, now - *turn.beganAt - kTurn - kOnTheWay};
    if (turn.enteredAt) return {1 - thrower, now - std::max(*turn.enteredAt, ShownUntil()) - kToWatch};
    return {thrower, now - ThrowerDueAt()};
}

// Whoever throws can go on sooner than a game that shows the throw, or a missed turn's whole time.
double Match::ShownUntil() const {
    const double since = turns.back()->preparedAt;
    if (turns.size() == 1) return since;
    const Turn& last = *turns[turns.size() - 2];
    if (!last.result) return last.beganAt.value_or(since) + kTurn + kToCount;
    return since + (last.result->finishTime - last.thrown->releaseTime) / kPlaybackSpeed + kToCount;
}
double Match::ThrowerDueAt() const { return std::max(turns.back()->preparedAt + kToShow, ShownUntil()); }

bool Match::IsTooLong(double atOnce) const {
    const Hold hold = Held();
    return hold.seconds > std::clamp(kInAll - seats[std::size_t(hold.seat)].delay, 0., atOnce);
}

// Once both have come, only who has to throw: a turn soon begins without the one who watches.
bool Match::HasLetWait(int seat) const {
    const Turn& turn = *turns.back();
    if (!HasCome(1 - seat)) return false;
    if (!HasCome(seat) && Age() > kBearableSeconds) return true;
    if (turn.step.player != seat) return false;
    if (!turn.enteredAt && !turn.thrownAt) return Time() - ThrowerDueAt() > kBearableSeconds;
    return Held().seat == seat && Held().seconds > kBearableSeconds;
}

// Once both games have come to it, so that nobody loses time to a slow one. But not for ever.
void Match::TryToBegin() {
    Turn& turn = Now();
    if (turn.beganAt) return;
    const double now = Time();
    const Seat& watcher = seats[std::size_t(1 - turn.step.player)];
    const bool isWatcherReady = IsWatched(turn) || watcher.awaySince;
    if (turns.size() > 1 && now < turns[turns.size() - 2]->beganAt.value_or(0) + kShortestTurn) return;
    if (!(turn.enteredAt && isWatcherReady) && !IsTooLong(turn.enteredAt ? kForWatcher : kForThrower)) return;
    CountHold();
    turn.beganAt = now;
    const Seat& thrower = seats[std::size_t(turn.step.player)];
    MatchProgress after = progress;
    after.Score(0);
    turn.isLastChance = thrower.missed + 1 >= (thrower.delay < kInAll ? kMostMissed : kMostMissedThen) &&
                        !after.IsOver(); // else the score decides
    KeepTurn();
    for (int seat : {0, 1})
        if (auto waiting = std::exchange(seats[std::size_t(seat)].waiting, {}))
            AnswerBegun(seat, *waiting, turn);
}

void Match::AnswerBegun(int seat, const RequestWrapper& request, const Turn& turn) {
    const float elapsed = float(Time() - *turn.beganAt);
    if (turn.step.player == seat)
        return Answer(seat, request, RoundEnterResponseData{elapsed, turn.isTimeout, turn.isLastChance});
    seats[std::size_t(seat)].watched = &turn; // it may have asked for another one while it waited
    Answer(seat, request, RemoteRoundEnterResponseData{elapsed, turn.balls, turn.isTimeout});
    Repeat(seat);
}

// What can't be kept hasn't happened: games ask again.
template <class T> void Match::Change(T change) {
    const Turn before = Now();
    try {
        change(Now());
        KeepTurn();
    } catch (...) {
        Now() = before;
        throw;
    }
}

void Match::Score(int fallen) {
    progress.Score(fallen);
    if (progress.Now().replayCount >= kMostTies) return CallOff();
    if (!progress.IsOver()) return PrepareTurn();
    const bool isFirstAhead = progress.Scores(0).totalScore() > progress.Scores(1).totalScore();
    End(isFirstAhead ? 0 : 1);
}

// Nothing falls.
void Match::Miss(bool isSkipped) {
    const Turn& turn = Now();
    const MatchStep step = turn.step;
    const bool isNews = !turn.thrown;
    CountHold();
    Change([&](Turn& now) {
        now.isTimeout = true;
        now.isSkipped = isSkipped;
        if (isNews)
            now.thrown = RemoteThrowResponseData{
                .roundIndex = step.roundIndex, .throwIndex = step.throwIndex, .isTimeout = true};
    });
    Score(0);
    if (isNews && IsWatched(turn)) Push(1 - step.player, *turn.thrown, EMessageType::RemoteThrowBall);
    // Who waits for somebody without a connection may think that nothing goes on.
    Seat& thrower = seats[std::size_t(step.player)];
    const bool isAlone = seats[std::size_t(1 - step.player)].awaySince.has_value();
    thrower.missed++;
    if (turn.isLastChance && !isAlone) End(1 - step.player, EMatchEndReason::PlayerDisconnected);
    ForgetOldRecords();
}

MatchCourse Match::CourseIf(int winner, EMatchEndReason loserBecause) const {
    const auto isPlayed = [](auto& turn) { return turn->IsOver() && !turn->isSkipped; };
    const auto isThrown = [](auto& turn) { return turn->thrown && !turn->thrown->isTimeout; };
    MatchCourse course{.winner = winner,
                       .loserBecause = loserBecause,
                       .turns = int(std::ranges::count_if(turns, isPlayed)),
                       .hasThrows = std::ranges::any_of(turns, isThrown)};
    for (int seat : {0, 1}) {
        const Seat& player = seats[std::size_t(seat)];
        course.players[std::size_t(seat)] = {.hasBeenHere = player.hasBeenHere,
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

bool Match::MayLeave(int seat) const {
    const MatchCourse course = CourseIf(1 - seat, EMatchEndReason::PlayerLeave);
    return HasCome(seat) && !OutcomeOf(course, plan.type, outside.isOwnServer()).winner;
}

bool Match::IsTimeOver() const {
    const Turn& turn = *turns.back();
    if (!turn.beganAt) return false;
    const double now = Time(), last = *turn.beganAt + kTurn + kOnTheWay;
    const bool hasBeenHeard = now - outside.silence(turn.step.player) > last; // and so would be a throw
    return now > last && (hasBeenHeard || IsTooLong(kForThrow));
}

void Match::Step() {
    if (end) return;
    if (emptySince && outside.now() > *emptySince + kLongestAway) return CallOff();
    TryToBegin();
    for (int seat : {0, 1})
        if (const bool may = MayLeave(seat); std::exchange(seats[std::size_t(seat)].mayLeave, may) != may)
            TellOfOpponent(seat);
    const double now = Time();
    const Turn& turn = Now();
    const bool isDoubted = turn.doubtedAt && now > *turn.doubtedAt + kToMend;
    if (turn.thrownAt ? isDoubted || IsTooLong(kForRecord) : IsTimeOver()) Miss();
    int longest = progress.Now().player; // away
    for (int seat : {0, 1})
        if (seats[std::size_t(seat)].awaySince.value_or(now) <
            seats[std::size_t(longest)].awaySince.value_or(now))
            longest = seat;
    if (now > seats[std::size_t(longest)].awaySince.value_or(now) + kLongestAway)
        End(1 - longest, EMatchEndReason::PlayerDisconnected);
    if (Age() <= kLongestAway) return; // nobody waits longer for who never comes
    if (!HasCome(0) && !HasCome(1)) return CallOff();
    for (int seat : {0, 1})
        if (!HasCome(seat)) End(1 - seat, EMatchEndReason::PlayerDisconnected);
}

void Match::SetHere(int seat, bool isHere) {
    Seat& player = seats[std::size_t(seat)];
    player.sent = nullptr; // what was under way is lost with its connection
    const bool isNews = isHere == player.awaySince.has_value();
    if (isHere)
        player.awaySince.reset();
    else if (!player.awaySince)
        player.awaySince = Time();
    if (isNews) TellOfOpponent(1 - seat);
    player.hasBeenHere |= isHere;
    const bool isEmpty = seats[0].awaySince && seats[1].awaySince;
    if (isEmpty && !emptySince) emptySince = outside.now();
    if (!isEmpty && emptySince) emptyFor += outside.now() - *std::exchange(emptySince, {});
}

// ---- what is heard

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
    seats[std::size_t(seat)].hasCome = true;
    if (auto action = kActions.find(request.action); action != kActions.end())
        (this->*action->second)(seat, request);
}

void Match::OnRoundEnter(int seat, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<RoundEnterRequestData>(request);
    Turn* turn = data ? Find(*data, seat) : nullptr;
    if (!turn) return;
    const Turn*& watched = seats[std::size_t(seat)].watched;
    if (watched && watched->preparedAt <= turn->preparedAt)
        watched = nullptr; // told again now, it would be taken for a throw after a tie
    if (turn->beganAt) return AnswerBegun(seat, request, *turn);
    if (!turn->enteredAt) {
        if (!turn->beganAt) CountHold();
        turn->enteredAt = Time();
    }
    turn->balls = DifferentBalls(data->ballIndexList);
    seats[std::size_t(seat)].waiting = HeadOf(request);
    TryToBegin();
}

void Match::OnBallOperation(int seat, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<BallOperationRequestData>(request);
    if (!data) return;
    const BallMoveData& move = data->ballOperation;
    Turn& turn = Now();
    const bool isOfNow = turn.step.player == seat && turn.step.roundIndex == move.roundIndex &&
                         turn.step.throwIndex == move.throwIndex && turn.beganAt && !turn.thrown;
    if (!isOfNow || double(turn.moves.size()) >= kMovesASecond * (1 + Time() - *turn.beganAt) ||
        move.ballIndex < 0 || move.ballIndex >= kBalls || move.type < EBallMoveType::Choose ||
        move.type > EBallMoveType::Drag)
        return;
    turn.moves.push_back(move);
    if (IsWatched(turn)) Push(1 - seat, BallOperationResponseData{{move}}, EMessageType::BallOperation);
}

void Match::OnThrowBall(int seat, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<ThrowBallRequestData>(request);
    Turn* turn = data ? Find(*data, seat) : nullptr;
    if (!turn || !turn->beganAt) return;
    if (!turn->thrown) {
        const double elapsed = Time() - *turn->beganAt;
        if (data->isTimeout || data->releaseTime > kTurn + kOnTheWay || IsTimeOver()) {
            Miss(elapsed < kTurn - kOnTheWay);
        } else {
            CountHold();
            Change([&](Turn& now) {
                now.thrownAt = Time();
                now.thrown = RemoteThrowResponseData{
                    .roundIndex = data->roundIndex,
                    .throwIndex = data->throwIndex,
                    .releaseTime =
                        std::clamp(data->releaseTime, 0.f, float(elapsed + turn->before + kOnTheWay)),
                    .throwPos = data->throwPos,
                    .throwParam = data->throwParam};
            });
            if (IsWatched(*turn)) Push(1 - seat, *turn->thrown, EMessageType::RemoteThrowBall);
        }
    }
    Answer(seat, request, ThrowBallResponseData{turn->isTimeout});
}

void Match::OnUploadThrowData(int seat, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<UploadThrowDataRequestData>(request);
    Turn* turn = data ? Find(*data, seat) : nullptr;
    if (!turn || !turn->thrown) return;
    if (!turn->IsOver()) {
        if (turn->doubts >= kMostDoubts) return;
        const int standing = progress.StandingPins();
        const std::string record = request.extraData.value_or("");
        const ToldThrow told{.thrown = turn->thrown->throwParam,
                             .from = turn->thrown->throwPos,
                             .releaseTime = turn->thrown->releaseTime,
                             .finishTime = data->finishTime,
                             .standing = standing,
                             .pinStatus = data->pinStatus,
                             .record = record};
        if ((data->pinStatus & ~standing) != 0 || data->score != GameUtil::GetScore(data->pinStatus) ||
            !outside.believes(seat, told)) {
            turn->doubts++;
            if (!turn->doubtedAt) turn->doubtedAt = Time(); // it may have been damaged on its way
            return;
        }
        CountHold();
        Change([&](Turn& now) {
            now.result = TransmitThrowDataResponseData{data->roundIndex, data->throwIndex, data->pinStatus,
                                                       data->score, data->finishTime};
            now.record = record;
        });
        seats[std::size_t(seat)].missed = 0;
        Score(data->pinStatus);
        if (IsWatched(*turn)) PushResult(1 - seat, *turn);
        ForgetOldRecords();
    }
    Answer(seat, request, UploadThrowDataResponseData{turn->isTimeout});
}

void Match::OnRemoteRoundEnter(int seat, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<RemoteRoundEnterRequestData>(request);
    const Turn* turn = data ? Find(*data, 1 - seat) : nullptr;
    if (!turn) return;
    seats[std::size_t(seat)].watched = turn;
    if (turn->beganAt) return AnswerBegun(seat, request, *turn);
    seats[std::size_t(seat)].waiting = HeadOf(request);
    TryToBegin();
}

void Match::OnRemoteRoundCheck(int seat, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<RemoteRoundCheckRequestData>(request);
    const Turn* turn = data ? Find(*data, 1 - seat) : nullptr;
    if (!turn) return;
    Answer(seat, request, RemoteRoundCheckResponseData{turn->isTimeout});
    seats[std::size_t(seat)].watched = turn;
    if (turn->result) Repeat(seat);
}

void Match::OnSyncMatchData(int seat, const RequestWrapper& request) {
    SyncMatchDataResponseData now{progress.Now().replayCount,
                                  seats[std::size_t(1 - seat)].awaySince.has_value()};
    const Turn& turn = Now();
    if (turn.step.player == seat && turn.beganAt && !turn.thrown)
        now.turnTime = float(Time() - *turn.beganAt);
    now.mayLeave = seats[std::size_t(seat)].mayLeave;
    Answer(seat, request, now);
    Repeat(seat);
}

void Match::OnSendEmoji(int seat, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<EmojiRequestData>(request);
    const double most = kEmojiASecond * (kEmojiAtOnce + Time() - turns.front()->preparedAt);
    if (!data || data->emojiId < 0 || data->emojiId >= kEmoji || seats[std::size_t(seat)].emoji >= most)
        return;
    seats[std::size_t(seat)].emoji++;
    Push(1 - seat, EmojiResponseData{data->emojiId, data->roundIndex, data->throwIndex, data->time},
         EMessageType::SendEmoji);
}

}
