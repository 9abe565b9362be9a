#include "server/sparring/SparringPartner.h"

#include "common/wire/NetMsgHelper.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Digest.h"
#include "engine/base/Guard.h"

namespace game::server {

namespace {
constexpr double kPatience = 10, kFriendsPatience = 20; // seconds, until the match begins
}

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

SparringPartner::~SparringPartner() { *isAlive = false; }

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

void SparringPartner::Search(MatchSearchRequestData search) {
    patienceEnds = outside.now() + kPatience;
    type = search.matchType;
    Send(EMessageType::MatchSearch, std::move(search));
}

void SparringPartner::Accept(const ChallengeResponse& challenge) {
    patienceEnds = outside.now() + kFriendsPatience;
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
    if (IsMyTurn() && offered.size() == order.size()) order = offered; // as the opponent has seen them
}

void SparringPartner::After(double seconds, std::function<void()> action) {
    plan.emplace(outside.now() + seconds, std::move(action));
}

void SparringPartner::Step() {
    while (!plan.empty() && plan.begin()->first <= outside.now()) plan.extract(plan.begin()).mapped()();
    if (!progress && outside.now() > patienceEnds) hasGone = true;
}

void SparringPartner::OnFrame(const ResponseWrapper& frame) {
    const auto is = [&](EMessageType type) { return frame.action == GetString(type); };
    if (!progress) {
        if (frame.status != EErrorCode::None) return;
        if (is(EMessageType::MatchSearch)) {
            if (auto found = NetMsgHelper::GetResponseData<MatchSearchResponseData>(frame)) OnFound(*found);
        } else if (is(EMessageType::FriendChallengeReady)) {
            const auto ready = NetMsgHelper::GetResponseData<FriendChallengeReadyResponseData>(frame);
            match.firstThrow = ready && ready->firstThrow;
            if (ready) OnFound(match);
        }
    } else if (is(EMessageType::MatchEnd) || frame.status != EErrorCode::None) {
        plan.clear();
        hasGone = true;
    } else if (is(EMessageType::RoundEnter)) {
        if (auto begun = NetMsgHelper::GetResponseData<RoundEnterResponseData>(frame))
            Prepare(begun->roundElapsedTime);
    } else if (is(EMessageType::UploadThrowData)) {
        if (auto late = NetMsgHelper::GetResponseData<UploadThrowDataResponseData>(frame); late && IsMyTurn())
            Score(late->isTimeout ? 0 : fallen);
    } else if (is(EMessageType::RemoteRoundEnter)) {
        Watch(progress->Now());
    } else if (is(EMessageType::RemoteRoundCheck)) {
        auto late = NetMsgHelper::GetResponseData<RemoteRoundCheckResponseData>(frame);
        if (late && late->isTimeout && !IsMyTurn()) Score(0);
    } else if (is(EMessageType::TransmitThrowData)) {
        auto result = NetMsgHelper::GetResponseData<TransmitThrowDataResponseData>(frame);
        const MatchStep& now = progress->Now();
        if (result && !IsMyTurn() && result->roundIndex == now.roundIndex &&
            result->throwIndex == now.throwIndex)
            Score(result->pinStatus);
    }
}

// Asks now and then whether the opponent's turn is over without a throw.
void SparringPartner::Watch(const MatchStep& step) {
    constexpr double kOften = 3;
    After(kOften, [this, step] {
        if (progress->Now() != step) return;
        SendTurn(EMessageType::RemoteRoundCheck, RemoteRoundCheckRequestData{});
        Watch(step);
    });
}

void SparringPartner::OnFound(const MatchSearchResponseData& found) {
    constexpr double kIntroduction = 3;
    const EquipItem pins = lane.pins;
    const auto* cup =
        type == EMatchType::Tournament ? tables.Find<TournamentConfigData>(found.matchConfigId) : nullptr;
    const int league = cup ? cup->eloId : found.matchConfigId;
    lane = LaneOf(tables, league, found.pinShape);
    lane.pins = pins;
    match = found;
    progress.emplace(cup ? cup->round : tables.Find<EloData>(league)->round);
    seat = match.firstThrow ? 0 : 1;
    After(kIntroduction, [this] { BeginTurn(); });
}

void SparringPartner::BeginTurn() {
    if (!IsMyTurn()) return SendTurn(EMessageType::RemoteRoundEnter, RemoteRoundEnterRequestData{});
    SendTurn(EMessageType::RoundEnter, RoundEnterRequestData{.ballIndexList = order});
}

// ---- its own turn

void SparringPartner::Tell(float time, BallMoveData move) {
    After(turnBegan + time - outside.now(), [this, time, move]() mutable {
        move.time = time;
        move.roundIndex = progress->Now().roundIndex;
        move.throwIndex = progress->Now().throwIndex;
        BallOperationRequestData data{.matchUuid = match.uuid, .ballOperation = move};
        Send(EMessageType::BallOperation, data);
    });
}

// The last throws, and either can still win.
bool SparringPartner::IsClose() const {
    constexpr int kLead = 10;
    const int lead = progress->Scores(0).totalScore() - progress->Scores(1).totalScore();
    return progress->Now().roundIndex == progress->Scores(seat).totalRound() && std::abs(lead) <= kLead;
}

void SparringPartner::Prepare(float elapsed) {
    constexpr float kStep = 0.2f, kRollsIn = 0.4f;
    turnBegan = outside.now() - elapsed;
    const int place = int(bowler.RandomBetween(0, 2.99f)), ball = order.at(std::size_t(place));
    const Gesture gesture = bowler.Aim(balls.at(std::size_t(ball)), lane, progress->StandingPins());
    std::rotate(order.begin() + place, order.begin() + place + 1, order.end());

    // Of this throw: some are quick, some take their time, but nobody thinks long about what is left.
    const bool isFirst = progress->StandingPins() == (1 << kPinCount) - 1;
    const float pace = isFirst ? bowler.RandomBetween(0.5f, 1) : bowler.RandomBetween(0.4f, 0.7f);
    const auto seconds = [&](float low, float high) { return pace * bowler.RandomBetween(low, high); };
    float time = elapsed + seconds(0, 0.3f); // the watcher sees it half a second later
    Tell(time, {.type = EBallMoveType::Choose, .ballIndex = ball});
    time += kRollsIn;
    const auto go = [&](EBallMoveType type, float duration, engine::Vec2 from, engine::Vec2 to) {
        const int steps = int(std::ceil(duration / kStep));
        for (int step = 0; step <= steps; step++) {
            const float part = float(step) / float(steps);
            const engine::Vec2 at = from + (to - from) * (part * part * (3 - 2 * part));
            Tell(time + part * duration, {.type = type, .ballIndex = ball, .posX = at.x, .posY = at.y});
        }
        time += duration;
    };
    // A little too far, and back.
    const float beyond = gesture.across * bowler.RandomBetween(1, 1.3f);
    go(EBallMoveType::Move, seconds(0.25f, 0.5f), {}, {beyond, 0});
    go(EBallMoveType::Move, seconds(0.1f, 0.2f), {beyond, 0}, {gesture.across, 0});
    if (isFirst && IsClose()) time += seconds(0.3f, 1.4f);
    const engine::Vec2 nearly{gesture.stick.x * bowler.RandomBetween(0.4f, 1.4f), gesture.stick.y * 0.8f};
    go(EBallMoveType::Drag, seconds(0.25f, 0.5f), {}, nearly);
    go(EBallMoveType::Drag, seconds(0.15f, 0.3f), nearly, gesture.stick);
    time += seconds(0.05f, 0.2f);
    const ThrowToRecord thrown =
        bowler.Throw(gesture, balls[std::size_t(ball)], lane, progress->StandingPins(), time);
    Record(thrown);
    After(turnBegan + time - outside.now(), [this, thrown, ball] {
        ThrowBallRequestData data{.releaseTime = thrown.releaseTime, .ballIndex = ball};
        data.throwPos = thrown.ballPosition;
        data.throwParam = thrown.thrown;
        SendTurn(EMessageType::ThrowBall, data);
        hasThrown = true;
        Upload();
    });
}

// While it still aims: on a busy machine, who watches would see the ball wait before the pins.
void SparringPartner::Record(const ThrowToRecord& thrown) {
    hasThrown = false;
    recorded.reset();
    auto result = std::make_shared<Recorded>();
    outside.work(
        [thrown, result] {
            result->record = ThrowRecorder(thrown).Run();
            result->text = engine::ToBase64(GameUtil::PackThrowData(result->record));
        },
        [this, isAlive = isAlive, result] {
            if (!*isAlive || hasGone) return;
            recorded = result;
            Upload();
        });
}

// Once both are there.
void SparringPartner::Upload() {
    if (!hasThrown || !recorded) return;
    const auto result = std::exchange(recorded, nullptr);
    const PlaybackData& record = result->record;
    fallen = record.pinStatus;
    SendTurn(EMessageType::UploadThrowData,
             UploadThrowDataRequestData{.pinStatus = record.pinStatus,
                                        .score = record.GetThrowScore(),
                                        .finishTime = record.finishTime},
             std::move(result->text));
}

void SparringPartner::Score(int pins) {
    progress->Score(pins);
    constexpr double kSeen = 1;
    if (!progress->IsOver()) return After(kSeen, [this] { BeginTurn(); });
    After(bowler.RandomBetween(8, 20), [this] { hasGone = true; });
}

}
