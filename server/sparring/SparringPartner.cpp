#include "server/sparring/SparringPartner.h"

#include "common/wire/NetMsgHelper.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Digest.h"
#include "engine/base/Guard.h"
#include "server/rules/Rows.h"

namespace game::server {

SparringPartner::SparringPartner(const ServerTables& tables, const LoginResponse& account, Bowler bowler,
                                 Outside outside)
    : tables(tables), account(account), outside(std::move(outside)), bowler(std::move(bowler)) {
    const auto find = [&](const std::string& uuid) {
        const auto item = std::ranges::find(account.ownedEquipList, uuid, &EquipItem::uuid);
        if (item == account.ownedEquipList.end())
            throw engine::Fault("a sparring partner lacks its equipment");
        return *item;
    };
    for (const std::string& uuid : account.equipBallUuids) {
        order.push_back(int(balls.size()));
        balls.push_back(find(uuid));
    }
    lane.pins = find(account.equipPinUuid);
}

// ---- requests

template <class T> void SparringPartner::Send(EMessageType type, T data, std::optional<std::string> record) {
    data.requestPlayer.userId = account.userId;
    outside.send({.action = GetString(type),
                  .requestId = ++lastRequest,
                  .data = NetMsgHelper::SerializeAndEncrypt(data),
                  .extraData = std::move(record)});
}

template <class T>
void SparringPartner::SendTurn(EMessageType type, T data, std::optional<std::string> record) {
    data.matchUuid = match.uuid;
    data.roundIndex = progress->Now().roundIndex;
    data.throwIndex = progress->Now().throwIndex;
    data.replayCount = progress->Now().replayCount;
    Send(type, data, std::move(record));
}

// ---- before the match

void SparringPartner::Search(MatchSearchRequestData search) {
    constexpr double kPatienceSeconds = 10;
    patienceEnds = outside.now() + kPatienceSeconds;
    type = search.matchType;
    Send(EMessageType::MatchSearch, std::move(search));
}

void SparringPartner::Accept(const ChallengeResponse& challenge) {
    constexpr double kPatienceSeconds = 20;
    patienceEnds = outside.now() + kPatienceSeconds;
    type = EMatchType::FriendChallenge;
    match.uuid = challenge.matchUuid;
    match.matchConfigId = challenge.matchConfigId;
    match.opponentInfo = challenge.playerInfo;
    match.pinShape = challenge.pinShape;
    Send(EMessageType::FriendChallengeReady, FriendChallengeReadyRequestData{.matchUuid = match.uuid});
}

void SparringPartner::GoOn(EMatchType played, const MatchSearchResponseData& found,
                           const MatchProgress& begun, const std::vector<int>& offered) {
    type = played;
    OnFound(found);
    progress = begun;
    if (IsMyTurn() && offered.size() == order.size()) order = offered;
}

// ---- time and frames

void SparringPartner::After(double seconds, std::function<void()> action) {
    plan.emplace(outside.now() + seconds, std::move(action));
}

void SparringPartner::Step() {
    while (!plan.empty() && plan.begin()->first <= outside.now()) {
        const std::function<void()> action = std::move(plan.begin()->second);
        plan.erase(plan.begin()); // before the call, which may change the plan
        action();
    }
    if (!progress && outside.now() > patienceEnds) hasGone = true;
}

void SparringPartner::OnFrame(const ResponseWrapper& frame) {
    if (progress)
        OnFrameOfMatch(frame);
    else if (frame.status == EErrorCode::None)
        OnFrameBeforeMatch(frame);
}

void SparringPartner::OnFrameBeforeMatch(const ResponseWrapper& frame) {
    if (frame.action == GetString(EMessageType::MatchSearch)) {
        if (const auto found = NetMsgHelper::GetResponseData<MatchSearchResponseData>(frame)) OnFound(*found);
    } else if (frame.action == GetString(EMessageType::FriendChallengeReady)) {
        const auto ready = NetMsgHelper::GetResponseData<FriendChallengeReadyResponseData>(frame);
        match.firstThrow = ready && ready->firstThrow;
        if (ready) OnFound(match);
    }
}

void SparringPartner::OnFrameOfMatch(const ResponseWrapper& frame) {
    using enum EMessageType;
    const auto is = [&](EMessageType action) { return frame.action == GetString(action); };
    const MatchStep& now = progress->Now();
    if (is(MatchEnd) || frame.status != EErrorCode::None) {
        plan.clear();
        hasGone = true;
    } else if (is(RoundEnter)) {
        const auto begun = NetMsgHelper::GetResponseData<RoundEnterResponseData>(frame);
        if (begun) PlanThrow(begun->roundElapsedTime);
    } else if (is(UploadThrowData)) {
        const auto counted = NetMsgHelper::GetResponseData<UploadThrowDataResponseData>(frame);
        if (counted && IsMyTurn()) Score(counted->isTimeout ? 0 : fallen);
    } else if (is(RemoteRoundEnter)) {
        Watch(now);
    } else if (is(RemoteRoundCheck)) {
        const auto checked = NetMsgHelper::GetResponseData<RemoteRoundCheckResponseData>(frame);
        if (checked && checked->isTimeout && !IsMyTurn()) Score(0);
    } else if (is(TransmitThrowData)) {
        const auto thrown = NetMsgHelper::GetResponseData<TransmitThrowDataResponseData>(frame);
        if (thrown && !IsMyTurn() && thrown->roundIndex == now.roundIndex &&
            thrown->throwIndex == now.throwIndex)
            Score(thrown->pinStatus);
    }
}

// ---- the match

void SparringPartner::OnFound(MatchSearchResponseData found) {
    constexpr double kSecondsOfIntroduction = 3;
    const EquipItem pins = lane.pins; // its own
    const auto* cup =
        type == EMatchType::Tournament ? tables.Find<TournamentConfigData>(found.matchConfigId) : nullptr;
    const int league = cup ? cup->eloId : found.matchConfigId;
    lane = LaneOf(tables, league, found.pinShape);
    lane.pins = pins;
    match = std::move(found);
    progress.emplace(cup ? cup->round : RowOf<EloData>(tables, league).round);
    seat = match.firstThrow ? 0 : 1;
    After(kSecondsOfIntroduction, [this] { BeginTurn(); });
}

void SparringPartner::BeginTurn() {
    if (!IsMyTurn()) return SendTurn(EMessageType::RemoteRoundEnter, RemoteRoundEnterRequestData{});
    SendTurn(EMessageType::RoundEnter, RoundEnterRequestData{.ballIndexList = order});
}

// Asks now and then whether the opponent's turn is over without a throw.
void SparringPartner::Watch(const MatchStep& step) {
    constexpr double kSecondsBetweenQuestions = 3;
    After(kSecondsBetweenQuestions, [this, step] {
        if (progress->Now() != step) return;
        SendTurn(EMessageType::RemoteRoundCheck, RemoteRoundCheckRequestData{});
        Watch(step);
    });
}

void SparringPartner::Score(int pins) {
    constexpr double kSecondsToSee = 1; // what has fallen
    progress->Score(pins);
    current = std::make_shared<Throw>(); // a record that comes now is too late
    if (!progress->IsOver()) return After(kSecondsToSee, [this] { BeginTurn(); });
    After(bowler.RandomBetween(8, 20), [this] { hasGone = true; });
}

// ---- its own turn

// Plans what the opponent sees, and the throw. That is simulated meanwhile, or on a busy machine, the ball
// would be seen to wait before the pins.
void SparringPartner::PlanThrow(float elapsed) {
    turnBegan = outside.now() - elapsed;
    const int ball = TakeBall();
    const EquipItem& item = balls.at(std::size_t(ball));
    const Gesture gesture = bowler.Aim(item, lane, progress->StandingPins());
    const float time = ShowAiming(ball, gesture, elapsed);
    const ThrowToRecord thrown = bowler.Throw(gesture, item, lane, progress->StandingPins(), time);
    Record(thrown);
    AtTurnTime(time, [this, thrown, ball] {
        ThrowBallRequestData data{.releaseTime = thrown.releaseTime, .ballIndex = ball};
        data.throwPos = thrown.ballPosition;
        data.throwParam = thrown.thrown;
        SendTurn(EMessageType::ThrowBall, data);
        current->hasLeftHand = true;
        UploadIfReady();
    });
}

// One of the first three. It goes to the end of the order.
int SparringPartner::TakeBall() {
    const int place = int(bowler.RandomBetween(0, 2.99f));
    const int ball = order.at(std::size_t(place));
    std::rotate(order.begin() + place, order.begin() + place + 1, order.end());
    return ball;
}

// The ball is chosen and moved, and the stick is drawn. Some throws are quick, some take their time, but
// nobody thinks long about the pins that are left. Returns when it is over.
float SparringPartner::ShowAiming(int ball, const Gesture& gesture, float time) {
    constexpr float kRollsIn = 0.4f;
    const bool isFirst = progress->StandingPins() == (1 << kPinCount) - 1;
    const float pace = isFirst ? bowler.RandomBetween(0.5f, 1) : bowler.RandomBetween(0.4f, 0.7f);
    const auto seconds = [&](float low, float high) { return pace * bowler.RandomBetween(low, high); };
    time += seconds(0, 0.3f); // the opponent sees it half a second later
    Show(time, {.type = EBallMoveType::Choose, .ballIndex = ball});
    time += kRollsIn;

    const BallMoveData move{.type = EBallMoveType::Move, .ballIndex = ball};
    const engine::Vec2 place{gesture.across, 0};
    const engine::Vec2 beyond{gesture.across * bowler.RandomBetween(1, 1.3f), 0}; // too far, and back
    time = ShowMove(move, time, seconds(0.25f, 0.5f), {}, beyond);
    time = ShowMove(move, time, seconds(0.1f, 0.2f), beyond, place);
    if (isFirst && IsClose()) time += seconds(0.3f, 1.4f);

    const BallMoveData drag{.type = EBallMoveType::Drag, .ballIndex = ball};
    const engine::Vec2 nearly{gesture.stick.x * bowler.RandomBetween(0.4f, 1.4f), gesture.stick.y * 0.8f};
    time = ShowMove(drag, time, seconds(0.25f, 0.5f), {}, nearly);
    time = ShowMove(drag, time, seconds(0.15f, 0.3f), nearly, gesture.stick);
    return time + seconds(0.05f, 0.2f);
}

// The last throws, and either can still win.
bool SparringPartner::IsClose() const {
    constexpr int kLead = 10;
    const int lead = progress->Scores(0).totalScore() - progress->Scores(1).totalScore();
    return progress->Now().roundIndex == progress->Scores(seat).totalRound() && std::abs(lead) <= kLead;
}

// In several steps, which begin and end softly. Returns when it is over.
float SparringPartner::ShowMove(BallMoveData move, float time, float duration, engine::Vec2 from,
                                engine::Vec2 to) {
    constexpr float kSecondsOfStep = 0.2f;
    const int steps = int(std::ceil(duration / kSecondsOfStep));
    for (int step = 0; step <= steps; step++) {
        const float part = float(step) / float(steps);
        const engine::Vec2 at = from + (to - from) * (part * part * (3 - 2 * part));
        move.posX = at.x;
        move.posY = at.y;
        Show(time + part * duration, move);
    }
    return time + duration;
}

void SparringPartner::Show(float time, BallMoveData move) {
    AtTurnTime(time, [this, time, move]() mutable {
        move.time = time;
        move.roundIndex = progress->Now().roundIndex;
        move.throwIndex = progress->Now().throwIndex;
        Send(EMessageType::BallOperation,
             BallOperationRequestData{.matchUuid = match.uuid, .ballOperation = move});
    });
}

void SparringPartner::Record(const ThrowToRecord& thrown) {
    current = std::make_shared<Throw>();
    auto result = std::make_shared<Recorded>();
    outside.work(
        [thrown, result] {
            const PlaybackData record = ThrowRecorder(thrown).Run();
            result->data.pinStatus = record.pinStatus;
            result->data.score = record.GetThrowScore();
            result->data.finishTime = record.finishTime;
            result->record = engine::ToBase64(GameUtil::PackThrowData(record));
        },
        [this, mine = std::weak_ptr(current), result] {
            if (mine.expired() || hasGone) return;
            current->recorded = result;
            UploadIfReady();
        });
}

// Once the ball is thrown, and its record is there.
void SparringPartner::UploadIfReady() {
    if (!current->hasLeftHand || !current->recorded) return;
    const std::shared_ptr<Recorded> result = std::move(current->recorded);
    fallen = result->data.pinStatus;
    SendTurn(EMessageType::UploadThrowData, result->data, std::move(result->record));
}

}
