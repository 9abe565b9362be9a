// Online matches in the whole game, against a match server that plays by a script.
#include "common/lane/ThrowRecorder.h"
#include "common/records/AccountRecords.h"
#include "common/records/SeasonResultRecords.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Digest.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/net/DirectTransport.h"
#include "engine/platform/Program.h"
#include "engine/render/Camera.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/GameRequestManager.h"
#include "game/play/match/BattleTimer.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/simulation/TuningAssets.h"
#include "tests/engine/platform/Hands.h"
#include "tests/game/play/PlayTest.h"

#include <random>
#include <thread>

using namespace engine;
using namespace game;
using namespace std::chrono_literals;

namespace {

constexpr int kPrize = 100;
constexpr int kOpponentsPins = 31;

// The server's view of a match: whose throws it has heard of, and what they were worth.
class ScriptedMatch {
public:
    using Key = std::tuple<int, int, int>;         // replays, round, throw
    std::map<Key, int> mine, theirs;               // pins, by mask
    std::map<std::pair<bool, Key>, float> entered; // when each turn began, the player's and the others
    std::set<Key> thrown;
    int throwsHeard = 0, results = 0, syncs = 0, leaves = 0;
    bool isShutDown = false;
    int replays = 0, connections = 0;
    bool sendsRecords = true, opponentIsLate = false, opponentAims = false, isSilent = false;
    bool isClosed = false; // for everybody
    bool isLastChance = false, isRecordLate = false;
    int liftedTo = 0;    // the player's rating, by a season that has ended
    float swing = 0.02f; // of the opponent's throws
    // Before each of them.
    std::vector<BallMoveData> operations = {{EBallMoveType::Choose, 1, 1},
                                            {EBallMoveType::Move, 1, 2},
                                            {EBallMoveType::Drag, 1, 2.5f, 0, 0.3f},
                                            {EBallMoveType::Drag, 1, 3, 0, 0.8f}};
    float releaseTime = 3.5f;
    std::optional<float> turnTime;                 // of the player's turn that still lasts
    float releasedAt = 0;                          // the player's last throw, on the turn's clock
    std::vector<int> offered = {2, 0, 1, 3, 4, 5}; // the opponent's balls
    std::vector<BallMoveData> told;                // by the player

    DirectTransport transport{{.answer = [this](auto& request) { return Sync(request); },
                               .opened =
                                   [this](auto id, auto&) {
                                       socket = id, connections++;
                                       if (isClosed) Cut();
                                   },
                               .received = [this](auto, auto text) { Receive(text); }}};

    template <class T> void Push(EMessageType type, const T& data, int requestId = 0, EErrorCode status = {},
                                 std::optional<std::string> record = {}) {
        transport.SendTo(socket, WriteJson(ResponseWrapper{GetString(type), status,
                                                           NetMsgHelper::SerializeAndEncrypt(data), requestId,
                                                           0, std::move(record)}));
    }

    void Cut() { transport.Close(socket); }

private:
    // A match that is left counts.
    HttpReply Sync(const HttpRequest& request) const {
        const auto answer = [](const auto& data) {
            return HttpReply{.status = 200,
                             .body = NetMsgHelper::SerializeAndEncrypt(
                                 ServerMsg<std::remove_cvref_t<decltype(data)>>{.data = data})};
        };
        if (isClosed && request.url.ends_with("Heartbeat")) return answer(HeartbeatResponse{"signed out"});
        if (liftedTo && request.url.ends_with("MatchGetSeasonInfo"))
            return answer(SeasonInfoResponse{1000, 99});
        if (liftedTo && request.url.ends_with("SeasonResult"))
            return answer(SeasonResultResponse{.eloSeason = 99, .belongings = {.eloScore = liftedTo}});
        if (request.url.ends_with("BattleGetOpponentEmojiList"))
            return answer(GetOpponentEmojiResponse{.leave = true});
        if (leaves == 0 || !request.url.ends_with("UserSyncData")) return {};
        return answer(SyncDataResponse{.matchCount = leaves});
    }
    template <class T> static T Read(const RequestWrapper& frame) {
        return NetMsgHelper::Deserialize<T>(NetMsgHelper::GetDecryptedData(frame.data)).value();
    }
    template <class T> static Key KeyOf(const T& data) {
        return {data.replayCount, data.roundIndex, data.throwIndex};
    }
    float Elapsed(bool isMine, Key turn) {
        replays = std::max(replays, std::get<0>(turn)); // after a tie
        const float now = float(Clock::RealTime());
        return now - entered.emplace(std::pair(isMine, turn), now).first->second;
    }

    void Receive(std::string_view text) {
        const auto frame = NetMsgHelper::Deserialize<RequestWrapper>(std::string(text)).value();
        if (isSilent) return;
        const auto is = [&](EMessageType type) { return frame.action == GetString(type); };
        const auto answer = [&](EMessageType type, const auto& data) { Push(type, data, frame.requestId); };
        if (is(EMessageType::RoundEnter)) {
            const auto data = Read<RoundEnterRequestData>(frame);
            answer(EMessageType::RoundEnter,
                   RoundEnterResponseData{Elapsed(true, KeyOf(data)), false, isLastChance});
        } else if (is(EMessageType::BallOperation)) {
            told.push_back(Read<BallOperationRequestData>(frame).ballOperation);
        } else if (is(EMessageType::ThrowBall)) {
            const auto data = Read<ThrowBallRequestData>(frame);
            throwsHeard++;
            thrown.insert(KeyOf(data));
            if (data.isTimeout) mine[KeyOf(data)] = 0;
            releasedAt = data.isTimeout ? 0 : data.releaseTime;
            answer(EMessageType::ThrowBall, TimeoutResponseData{data.isTimeout});
        } else if (is(EMessageType::UploadThrowData)) {
            const auto data = Read<UploadThrowDataRequestData>(frame);
            const auto record =
                GameUtil::UnpackThrowData<PlaybackData>(FromBase64(frame.extraData.value()).value());
            ASSERT_TRUE(record);
            EXPECT_EQ(record->pinStatus, data.pinStatus);
            EXPECT_TRUE(thrown.contains(KeyOf(data)));
            const int counted = isRecordLate ? 0 : data.pinStatus;
            EXPECT_EQ(mine.emplace(KeyOf(data), counted).first->second, counted);
            answer(EMessageType::UploadThrowData, TimeoutResponseData{isRecordLate});
        } else if (is(EMessageType::RemoteRoundEnter)) {
            const auto data = Read<RemoteRoundRequestData>(frame);
            const float elapsed = Elapsed(false, KeyOf(data));
            answer(EMessageType::RemoteRoundEnter, RemoteRoundEnterResponseData{elapsed, offered});
            if (!opponentIsLate && !opponentAims) Throw(KeyOf(data));
        } else if (is(EMessageType::RemoteRoundCheck)) {
            const auto data = Read<RemoteRoundRequestData>(frame);
            answer(EMessageType::RemoteRoundCheck, TimeoutResponseData{opponentIsLate});
            if (opponentIsLate) theirs[KeyOf(data)] = 0;
            if (!opponentIsLate && !opponentAims) Throw(KeyOf(data));
        } else if (is(EMessageType::SyncMatchData)) {
            syncs++;
            const auto turn = Read<SyncMatchDataRequestData>(frame);
            const Key key{replays, turn.roundIndex, turn.throwIndex};
            if (theirs.contains(key)) Throw(key); // whatever was lost comes again
            answer(EMessageType::SyncMatchData, SyncMatchDataResponseData{replays, false, turnTime});
        } else if (is(EMessageType::LeaveMatch)) {
            leaves++;
            isShutDown = Read<LeaveMatchRequestData>(frame).isShutDown;
            answer(EMessageType::LeaveMatch, LeaveMatchResponseData());
            MatchEndResponseData end;
            static_cast<MatchResultResponseData&>(end) = Result();
            end.win = false;
            end.reason = EMatchEndReason::PlayerLeave;
            Push(EMessageType::MatchEnd, end);
        } else if (is(EMessageType::MatchResult)) {
            results++;
            answer(EMessageType::MatchResult, Result());
        }
    }

    void Throw(Key turn) {
        const auto [replay, round, throwIndex] = turn;
        for (BallMoveData& move : operations) move.roundIndex = round, move.throwIndex = throwIndex;
        Push(EMessageType::BallOperation, BallOperationResponseData{operations});
        ThrowToRecord begin{.thrown = {.velocityX = swing, .velocityZ = 6.5f},
                            .ballPosition = {0, 0.11f, -5.3f},
                            .releaseTime = releaseTime};
        begin.throwTime = begin.releaseTime + GameUtil::GetThrowDuration(6.5f, Tuning());
        Push(EMessageType::RemoteThrowBall, RemoteThrowResponseData{round, throwIndex, begin.releaseTime,
                                                                    begin.ballPosition, false, begin.thrown});
        if (!sendsRecords) return;
        const int down = throwIndex > 1 ? theirs[{replay, round, throwIndex - 1}] : 0;
        for (int i = 0; i < kPinCount; i++)
            if (down == 0x3ff || !GameUtil::IsBitMasked(down, i))
                begin.pins.push_back({i, GameUtil::GetPinPosition(begin.rackCentre, {}, i, kPinGap)});
        ThrowRecorder recorder(begin);
        const PlaybackData& record = recorder.Run();
        theirs[turn] = record.pinStatus;
        Push(EMessageType::TransmitThrowData,
             TransmitThrowDataResponseData{round, throwIndex, record.pinStatus, record.GetThrowScore(),
                                           record.finishTime},
             0, {}, ToBase64(GameUtil::PackThrowData(record)));
    }

public:
    static MatchResultResponseData Result() {
        return {.win = true, .soloRewardInfo = MatchRewardInfo{.winScore = 10, .winNum = kPrize}};
    }

private:
    SocketId socket = 0;
};

class MatchPlayTest : public PlayTest {
protected:
    static NewMatchPlay& Play() { return *Module<NewMatchPlay>::Instance(); }
    static UserInfoKeeper& Player() { return *Module<UserInfoKeeper>::Instance(); }

    void PrepareMatch(bool firstThrow, int rounds = 1) {
        auto& keeper = *Module<MatchInfoKeeper>::Instance();
        const auto& equipment = *Module<EquipDataKeeper>::Instance();
        keeper.InitializeMatch(EMatchType::Solo, {}, 0, equipment.useEquipBallList);
        MatchSearchResponseData found;
        found.uuid = "match" + std::to_string(++matches);
        found.matchConfigId = 1;
        found.opponentInfo = PlayerInfo{.userId = "other"};
        found.ballItem = equipment.useEquipBallList;
        found.pinItem = EquipItem{.id = kOpponentsPins};
        found.firstThrow = firstThrow;
        if (spoil) spoil(found);
        ASSERT_TRUE(keeper.SetMatchInfo(found));
        keeper.totalRound = rounds;
        Module<GameRequestManager>::Instance()->EstablishConnection();
        GameFramework::StartChallenge();
    }
    void StartMatch(bool firstThrow, int rounds = 1) {
        PrepareMatch(firstThrow, rounds);
        Until([] { return Play().currentThrow == 1; });
    }

    // A first throw, so many seconds before its turn ends.
    void BeginToAimIn(float left) {
        StartMatch(true);
        Until([] {
            SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
            return Find("changeBall").IsActive();
        });
        Until([left] { return Play().TurnTime() > Tuning().throwMaxTime - left; });
    }

    // A frame in which the player does what the match asks for.
    void Play(int frames) {
        while (frames-- > 0 && Module<NewMatchPlay>::Instance()) {
            TouchInMatch();
            Frames(1);
            // A record is packed on a thread, which knows nothing of the stepped clock.
            if (server.mine.size() < server.thrown.size()) std::this_thread::sleep_for(1ms);
        }
    }
    void PlayUntil(const std::function<bool()>& reached, int seconds = 200) {
        for (int i = 0; i < seconds * 50 && !reached(); i++) Play(1);
        ASSERT_TRUE(reached());
    }
    bool IsOver() { return Player().coin == coins + kPrize; }

    // Once a result is told, no pin falls any more.
    void WatchPins() {
        const auto isTold = [](const char* banner) {
            const Object* object = UIManager::Instance().Owner().FindDeep(banner);
            return object && object->IsActive();
        };
        const auto uprightness = [](const BowlingPin& pin) {
            return (pin.Owner().Rotation() * Vec3::Up()).y;
        };
        const auto turn = std::pair(Play().IsLocalTurn(), Play().Turn());
        if (!isTold("strike") && !isTold("spare") && !isTold("score")) {
            told.reset();
        } else if (told != turn) {
            told = turn;
            standing.clear();
            for (auto& pin : Lane().Pins().bowlingPins())
                if (pin->Owner().IsActive() && uprightness(*pin) > 0.8f) standing.push_back(pin);
        } else {
            fellLate +=
                int(std::erase_if(standing, [&](auto& pin) { return pin && uprightness(*pin) < 0.5f; }));
        }
    }
    std::optional<std::pair<bool, MatchTurn>> told; // whose result
    std::vector<Handle<BowlingPin>> standing;       // then
    int fellLate = 0;

    int Total(const std::map<ScriptedMatch::Key, int>& throws) {
        BowlingScoreKeeper scores(Module<MatchInfoKeeper>::Instance()->totalRound);
        for (auto& [key, mask] : throws) {
            const auto [replay, round, throwIndex] = key;
            if (replay == (round == scores.totalRound() ? server.replays : 0))
                scores.SetScoreMask(round, throwIndex, mask);
        }
        return scores.totalScore();
    }
    void ExpectSameScores() {
        EXPECT_EQ(Play().GetTotalScore(EPlayer::LocalPlayer), Total(server.mine));
        EXPECT_EQ(Play().GetTotalScore(EPlayer::RemotePlayer), Total(server.theirs));
    }

    void BeginAnew() {
        server.mine.clear(), server.theirs.clear(), server.entered.clear(), server.thrown.clear();
        server.replays = server.throwsHeard = finger = 0;
        coins = Player().coin;
    }
    void Leave() {
        GameFramework::gameStateManager()->PopToState(GetString(EGameState::Running));
        Frames(5);
        EXPECT_FALSE(Module<NewMatchPlay>::Instance());
    }
    void Match(bool firstThrow) {
        BeginAnew();
        StartMatch(firstThrow, 2);
        EXPECT_EQ(Play().IsLocalTurn(), firstThrow);
        PlayUntil([&] {
            if (!IsOver()) WatchPins();
            return IsOver();
        });
        ExpectSameScores();
        EXPECT_EQ(Play().matchEndType, NewMatchPlay::EMatchEndType::NormalEnd);
        Leave();
        EXPECT_TRUE(IsOver()) << "and paid once";
    }

    ScriptedMatch server = (servers.reset(), ScriptedMatch());
    std::function<void(MatchSearchResponseData&)> spoil; // what the server tells of the opponent
    int matches = 0;
    std::int64_t coins = Player().coin;
};

TEST_F(MatchPlayTest, BothSidesSeeTheSameMatch) {
    for (bool firstThrow : {true, false}) Match(firstThrow);
    EXPECT_EQ(fellLate, 0);
}

TEST_F(MatchPlayTest, EachPlayersOwnPinsStandAndFall) {
    const auto marked = [] { // as fallen, in their picture
        int pins = 0;
        for (const Image* marker : Find("pins").AllInChildren<Image>())
            pins += marker->SpriteName() == "pin-down";
        return pins;
    };
    const int own = Module<EquipDataKeeper>::Instance()->currentPin()->id;
    ASSERT_NE(own, kOpponentsPins);
    StartMatch(false);
    EXPECT_TRUE(PinsLookLike(kOpponentsPins));
    EXPECT_EQ(marked(), 0);
    PlayUntil([&] { return marked() > 0; });
    EXPECT_EQ(marked(), Play().GetTotalScore(EPlayer::RemotePlayer));
    PlayUntil([] { return Play().IsLocalTurn(); });
    EXPECT_TRUE(PinsLookLike(own));
    EXPECT_EQ(marked(), 0);
}

TEST_F(MatchPlayTest, TheViewGlidesToAnOpponentWhoBegins) {
    PrepareMatch(false);
    const auto eye = [] { return Lane().cameraController->Owner().Position().z; };
    Until([&] { return RegularBowlingScene::Instance() && eye() > 0; }); // close to the pins
    Until([&] { return eye() < -12; });                                  // and behind the bowler
    EXPECT_LT(WatchView(100), kGlide);
    EXPECT_EQ(Play().currentThrow, 1);
}

TEST_F(MatchPlayTest, PinsStandApartInAHallWithoutADistanceOfItsOwn) {
    const auto& league = *FindRow<EloData>(1);
    const_cast<SceneConfigData&>(*FindRow<SceneConfigData>(league.sceneId)).pinGap = 0;
    StartMatch(true);
    const auto& pins = Lane().Pins().bowlingPins();
    EXPECT_GT((pins[0]->Owner().Position() - pins[1]->Owner().Position()).Length(), 0.2f);
}

TEST_F(MatchPlayTest, ABallPickedBeforeTheServerHasBegunTheTurnCounts) {
    server.transport.SpoilNext("RoundEnter", Spoil::Delay, 3);
    StartMatch(true);
    Until([] { return RegularBowlingScene::Instance() && Shown() == EWindow::Battle; });
    Frames(100); // the balls lie there
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
    EXPECT_FALSE(Find("changeBall").IsActive());
    Until([] { return Find("changeBall").IsActive(); });
    EXPECT_EQ(Module<MatchInfoKeeper>::Instance()->curChooseBallIndex, 1) << "and it has rolled in by itself";
}

TEST_F(MatchPlayTest, WhatTheOpponentDoesBeforeTheThrowIsSeen) {
    using enum EBallMoveType;
    server.operations = {{Choose, 2, 1}, {Move, 2, 3},          {Move, 2, 4, 0.3f},    {Switch, 2, 5},
                         {Choose, 0, 7}, {Drag, 0, 9, 0.5f, 0}, {Drag, 0, 10, 0.5f, 1}};
    server.releaseTime = 10.5f;
    StartMatch(false);
    auto& balls = Module<MatchInfoKeeper>::Instance()->opponent->BallList;
    constexpr int kIronheart = 70; // good enough for a ribbon
    balls.at(0).id = kIronheart;
    const auto seen = [] {
        int onLane = 0;
        for (auto& root : Scene::Active().Roots()) onLane += root->IsActive() && root->Get<BowlingBall>();
        return onLane;
    };
    const auto hand = []() -> const Object* {
        for (auto& root : Scene::Active().Roots())
            if (root->name == "DragHand" && root->IsActive()) return root.get();
        return nullptr;
    };
    const auto until = [](float time) { Until([time] { return Play().TurnTime() >= time; }); };
    until(0.8f);
    EXPECT_EQ(seen(), 3);
    WatchBallsLeave(80);
    until(2.8f);
    EXPECT_EQ(seen(), 1);
    EXPECT_EQ(Lane().bowlingBall().configId, balls.at(2).id);
    EXPECT_NEAR(Lane().GetBallHorizonNormalizePos(), 0, 0.01f);
    until(3.5f);
    EXPECT_NEAR(Lane().GetBallHorizonNormalizePos(), 0.15f, 0.02f) << "on its way";
    until(4.9f);
    EXPECT_NEAR(Lane().GetBallHorizonNormalizePos(), 0.3f, 0.01f);
    until(6.8f);
    EXPECT_EQ(seen(), 3) << "another choice";
    until(8.8f);
    EXPECT_EQ(seen(), 1);
    EXPECT_EQ(Lane().bowlingBall().configId, balls.at(0).id);
    EXPECT_FALSE(hand());
    until(9.5f);
    ASSERT_TRUE(hand());
    const Vec3 pulled = hand()->Position() - Lane().bowlingBall().Owner().Position();
    EXPECT_GT(pulled.x, 0);
    EXPECT_NEAR(pulled.z, -0.5f * Tuning().remoteHandDragRange.y, 0.1f * Tuning().remoteHandDragRange.y);
    const Object& countdown = *Find("remotePlayer").FindDeep("countdown");
    EXPECT_TRUE(countdown.IsActive());
    until(10.7f);
    EXPECT_FALSE(hand());
    EXPECT_FALSE(countdown.IsActive()) << "once the ball is let go";
    const auto& ribbon = Lane().bowlingBall().ballTrail;
    EXPECT_TRUE(ribbon && ribbon->Owner().IsActive());
}

TEST_F(MatchPlayTest, TheBallThatIsThrownIsSeenWhateverWasOffered) {
    server.offered.clear(); // the server had begun the turn before it heard
    server.operations = {{EBallMoveType::Choose, 4, 1}};
    StartMatch(false);
    Until([] { return Play().TurnTime() > 2.8f; });
    EXPECT_EQ(Lane().bowlingBall().configId,
              Module<MatchInfoKeeper>::Instance()->opponent->BallList.at(4).id);
}

TEST_F(MatchPlayTest, TheOpponentSeesWhereTheBallIsAndThatAThrowIsGivenUp) {
    constexpr float kAcross = 0.4f, kMostASecond = 7;
    const auto seenAt = [&](float time) { // as the opponent's game draws it
        float place = 0, since = 0;
        for (const BallMoveData& move : server.told) {
            if (move.type != EBallMoveType::Move) continue;
            if (move.time > time) return Lerp(place, move.posX, (time - since) / (move.time - since));
            place = move.posX, since = move.time;
        }
        return place;
    };
    for (const auto& [rate, seconds] :
         {std::pair(30, 0.3f), {30, 3}, {60, 0.3f}, {60, 3}, {144, 0.3f}, {144, 3}}) {
        SCOPED_TRACE(Concat(rate, " frames a second, a slide of ", seconds, " s"));
        BeginAnew();
        StartMatch(true);
        Until([] {
            SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
            return Find("changeBall").IsActive();
        });
        server.told.clear();
        std::vector<std::pair<float, float>> places; // of the ball, by time
        const auto run = [&](float time, const std::function<void(float)>& act) {
            const int frames = int(time * float(rate));
            for (int i = 1; i <= frames; i++) {
                if (act) act(float(i) / float(frames));
                Input::NextFrame();
                World::RunFrame(1 / float(rate), false);
                places.emplace_back(Play().TurnTime(), Lane().GetBallHorizonNormalizePos());
            }
        };
        const float way = kAcross / RegularBowlingScene::SlideOfScreen() * kWidth;
        run(0.5f, {});
        Input::Press(0, {270, 600});
        run(seconds, [&](float part) { Input::Move(0, {270 + way * part, 600}); });
        run(0.5f, {});
        Input::Release(0, {270 + way, 600});
        run(0.5f, {});
        EXPECT_NEAR(places.back().second, kAcross, 0.01f);
        Input::Press(0, {270, 300});
        run(0.5f, [](float part) { Input::Move(0, {270, 300 - 240 * part}); });
        EXPECT_EQ(server.told.back().type, EBallMoveType::Drag);
        run(0.1f, [](float part) { Input::Move(0, {270, 60 + 540 * part}); });
        run(0.3f, {});
        EXPECT_EQ(server.told.back().type, EBallMoveType::Move);
        for (const auto& [time, place] : places) EXPECT_NEAR(seenAt(time), place, 0.1f) << time;
        EXPECT_LT(float(server.told.size()), kMostASecond * (places.back().first - places.front().first));
        Input::Release(0, {270, 600});
        Leave();
    }
}

TEST_F(MatchPlayTest, TheWholeRackIsSeenWhilePinsFall) {
    for (const auto& [width, height] : {std::pair(1080, 2340), {1080, 1440}, {1600, 900}}) {
        SCOPED_TRACE(width);
        Screen::SetSize(width, height);
        server.swing = 0.12f;
        BeginAnew();
        StartMatch(false);
        bool isHit = false;
        while (!Play().IsLocalTurn() && !HasFailure()) {
            Frames(1);
            const PinList& pins = Lane().Pins().bowlingPins();
            const bool isFalling = std::ranges::any_of(pins, [](auto& pin) { return pin->isTouched; });
            isHit |= isFalling;
            const auto& camera = Lane().cameraController->Owner().Need<Camera>();
            for (int i = 0; isFalling && i < kPinCount; i++) {
                const Vec3 seen = camera.WorldToScreen(*Lane().Pins().SpotOf(i));
                EXPECT_TRUE(seen.x > 0 && seen.x < float(width) && seen.y > 0 && seen.y < float(height)) << i;
            }
        }
        EXPECT_TRUE(isHit);
        Leave();
    }
}

TEST_F(MatchPlayTest, AThrowIsSeenWholeHoweverLate) {
    constexpr float kLate = 12, kStart = -5.3f, kMost = 0.5f; // in a frame
    constexpr int kSeen = 15;                                 // frames, at least
    // `late`: a frame that the server sends; none: the connection breaks while the ball rolls.
    const auto see = [&](bool isMine, std::optional<EMessageType> late) {
        SCOPED_TRACE(Concat(isMine ? "mine, " : "theirs, ", late ? GetString(*late) : "cut"));
        BeginAnew();
        StartMatch(isMine);
        if (late) server.transport.SpoilNext(GetString(*late), Spoil::Delay, kLate);
        float last = kStart, furthest = 0, upright = 0;
        int falling = 0, falls = 0;
        bool isCut = late.has_value();
        const MatchTurn turn = Play().Turn();
        const auto isOn = [&] { return Play().Turn() == turn && Play().IsLocalTurn() == isMine; };
        for (int frame = 0; frame < 50 * 60 && isOn(); frame++) {
            if (Question()) Frames(int(kLate * 50)); // which is read first
            Play(1);
            float place = kStart, now = 0;
            for (auto& root : Scene::Active().Roots())
                if (root->IsActive() && root->Get<BowlingBall>()) place = std::max(place, root->Position().z);
            for (auto& pin : Lane().Pins().bowlingPins()) now += (pin->Owner().Rotation() * Vec3::Up()).y;
            if (place > kStart + 1 && falls == 0 && falling == 0) furthest = std::max(furthest, place - last);
            if (now > kPinCount - 0.01f) falling = 0; // they stand
            const bool moves = now != std::exchange(upright, now);
            falling += moves;
            falls += moves && falling == kSeen;
            last = place;
            if (place > kStart + 5 && !std::exchange(isCut, true)) server.Cut();
        }
        EXPECT_LT(furthest, kMost);
        const bool comesAgain = isMine && server.mine.begin()->second == 0x3ff;
        EXPECT_GE(falls, comesAgain ? 2 : 1);
        Leave();
        return comesAgain;
    };
    see(false, EMessageType::RemoteThrowBall);
    see(false, EMessageType::TransmitThrowData);
    for (const bool isMine : {false, true}) see(isMine, {});
    constexpr float kHardest = 450;
    pull = 250; // until one strikes, which depends on the physics library
    while (pull < kHardest && !see(true, EMessageType::UploadThrowData)) pull += 2;
    EXPECT_LT(pull, kHardest);
}

// Frames get lost with their connection, arrive late or twice; answers get lost alone as well.
TEST_F(MatchPlayTest, NothingIsLostOrCountedTwice) {
    const char* const seedWanted = std::getenv("LANECREST_SEED");
    for (unsigned seed = 1; seed <= 6; seed++) {
        std::mt19937 random(seedWanted ? unsigned(std::atoi(seedWanted)) : seed);
        SCOPED_TRACE(seed);
        const EMessageType answers[] = {EMessageType::RoundEnter,       EMessageType::ThrowBall,
                                        EMessageType::UploadThrowData,  EMessageType::MatchResult,
                                        EMessageType::RemoteRoundEnter, EMessageType::SyncMatchData};
        const EMessageType pushes[] = {EMessageType::RemoteThrowBall, EMessageType::TransmitThrowData,
                                       EMessageType::BallOperation};
        for (int i = 0; i < 6; i++) {
            const bool isPush = random() % 3 == 0;
            const EMessageType type = isPush ? pushes[random() % 3] : answers[random() % 6];
            const Spoil ways[] = {Spoil::Cut, Spoil::Delay, Spoil::Double, Spoil::Lose};
            server.transport.SpoilNext(GetString(type), ways[random() % (isPush ? 3 : 4)],
                                       double(random() % 40) / 10);
        }
        Match(seed % 2 == 0);
    }
}

TEST_F(MatchPlayTest, ALostConnectionIsAskedAboutUntilItIsBack) {
    StartMatch(true);
    Frames(10);
    server.Cut();
    for (int i = 0; i < 150; i++) {
        Frames(1);
        ASSERT_FALSE(Question()) << "a new one is there at once";
    }
    server.transport.isDown = true;
    server.Cut();
    Frames(120);
    for (int i = 0; i < 3; i++) {
        ASSERT_TRUE(Question());
        CanvasInput::backPressed.Raise();
        Frames(40);
    }
    Play(50); // "Retry"
    Frames(120);
    ASSERT_TRUE(Question());
    server.transport.isDown = false;
    Frames(150);
    EXPECT_FALSE(Question());
    PlayUntil([&] { return IsOver(); });
    ExpectSameScores();
    EXPECT_GT(server.syncs, 0);
}

TEST_F(MatchPlayTest, NobodyIsAskedToRetryWhatAClosedServerRefuses) {
    StartMatch(true);
    Frames(10);
    server.isClosed = true;
    server.Cut();
    Until([] { return !Module<NewMatchPlay>::Instance(); });
    UntilShown(EWindow::Login);
    EXPECT_FALSE(Question());
}

TEST_F(MatchPlayTest, AnotherTryGoesOnWithWhatASlowLineCarries) {
    StartMatch(true);
    Frames(10);
    server.transport.SpoilNext(GetString(EMessageType::SyncMatchData), Spoil::Delay, 5);
    server.transport.SpoilNext(GetString(EMessageType::SyncMatchData), Spoil::Delay,
                               5); // asked again meanwhile
    server.Cut();
    Until(&Question);
    const int connections = server.connections;
    Press(*Question()->Owner().FindDeep("ok"));
    Frames(10);
    for (int i = 0; i < 100; i++) {
        Frames(1);
        ASSERT_FALSE(Question());
    }
    EXPECT_EQ(server.connections, connections);
    EXPECT_FALSE(Play().link.paused) << "the answer has come";

    server.isSilent = true; // from now on
    server.Cut();
    Until(&Question);
    Frames(200);
    Press(*Question()->Owner().FindDeep("ok"));
    EXPECT_GT(server.connections, connections + 1) << "nothing moves";
}

TEST_F(MatchPlayTest, LeavingDuringAnOutageIsToldOnceTheLineIsBack) {
    StartMatch(true);
    Frames(100);
    server.transport.isDown = true;
    server.Cut();
    Frames(10);
    EXPECT_FALSE(Play().Leave());
    Leave();
    Frames(250);
    EXPECT_EQ(server.leaves, 0);
    server.transport.isDown = false;
    Frames(250);
    EXPECT_EQ(server.leaves, 1);
    EXPECT_EQ(Player().matchCount, 1) << "nobody was there to hear the result";
}

TEST_F(MatchPlayTest, WhatWasNeverAnsweredIsAskedAgain) {
    for (const bool firstThrow : {true, false}) {
        BeginAnew();
        server.isSilent = true;
        StartMatch(firstThrow);
        for (int i = 0; i < 2000 && !Question(); i++) Frames(1);
        server.isSilent = false;
        PlayUntil([&] { return IsOver(); });
        ExpectSameScores();
        Leave();
    }
}

TEST_F(MatchPlayTest, AThrowInTheLastMomentCounts) {
    StartMatch(true);
    PlayUntil([&] { return finger == 12; });
    Clock::Advance(Tuning().throwMaxTime - Play().TurnTime());
    PlayUntil([&] { return !server.mine.empty(); }, 5);
    EXPECT_EQ(server.mine.begin()->first, ScriptedMatch::Key(0, 1, 1));
}

TEST_F(MatchPlayTest, NoSecondPullReplacesAThrowWhileTheLineFails) {
    constexpr float kToPins = 270, kToGutter = 520;
    BeginToAimIn(20);
    server.transport.isDown = true;
    server.Cut();
    Frames(2);
    for (const float to : {kToPins, kToGutter}) {
        Input::Press(0, {270, 300});
        Frames(1);
        Input::Move(0, {to, 60});
        Frames(10);
        Input::Release(0, {to, 60});
        Frames(2);
    }
    server.transport.isDown = plays = false;
    PlayUntil([&] { return !server.mine.empty(); }, 10);
    EXPECT_NE(server.mine.begin()->second, 0);
}

TEST_F(MatchPlayTest, ABallRollsEvenlyWhateverTheHandsDo) {
    constexpr float kFrame = 1 / 30.f, kFoulLine = -4.5f;
    StartMatch(false);
    const auto place = [] {
        const BowlingBall* ball = Lane().Balls().bowlingBall();
        return ball && ball->IsActive() ? ball->Owner().Position().z : -100;
    };
    Until([&] { return place() > kFoulLine && place() < 0; });
    float last = place(), way = 0;
    for (int frame = 0; frame < 12; frame++) {
        const double begun = Clock::RealTime() - double(kFrame) * 0.8; // of the frame that is seen next
        if (frame % 6 == 2) Input::Press(0, {270, 500}, begun);
        if (frame % 6 == 5) Input::Release(0, {270, 500}, begun);
        engine::RunFrames(kFrame, false);
        const float rolled = place() - std::exchange(last, place());
        if (frame > 0) {
            EXPECT_NEAR(rolled, way, way / 5) << "in frame " << frame;
        }
        way = rolled;
    }
    Leave();
}

TEST_F(MatchPlayTest, AThrowCountsByWhenItWasLetGo) {
    const struct {
        float letGo; // after the end of the turn
        float frame; // seconds
    } cases[] = {{-0.3f, 0.02f}, {-0.05f, 0.02f}, {0.05f, 0.02f}, {0.3f, 0.02f},
                 {-0.5f, 1},     {-0.05f, 1.5f},  {0.05f, 1.5f},  {0.5f, 1.9f}};
    for (const auto& [letGo, frame] : cases) {
        SCOPED_TRACE(Concat("let go ", letGo, " s after the end, in frames of ", frame, " s"));
        BeginAnew();
        BeginToAimIn(1);
        const double letGoAt = Tuning().throwMaxTime - Play().TurnTime() + letGo;
        Hands hands;
        hands.Press(0.05, {270, 300});
        hands.Draw(0.05, 0.2, {270, 300}, {270, 60});
        hands.Release(letGoAt, {270, 60});
        Clock::Advance(frame); // which has passed when it is told
        hands.Play(frame, letGoAt);
        PlayUntil([&] { return !server.mine.empty(); }, 10);
        EXPECT_EQ(server.mine.begin()->second != 0, letGo < 0);
        EXPECT_LE(server.releasedAt, Tuning().throwMaxTime);
        Leave();
    }
}

TEST_F(MatchPlayTest, ATurnGoesOnWhereTheServerHasSleptToo) {
    for (const bool sleptToo : {true, false}) {
        BeginAnew();
        BeginToAimIn(10);
        if (sleptToo) server.turnTime = Play().TurnTime();
        Clock::Advance(3600);
        RunFrames(3600, false);
        PlayUntil([&] { return !server.mine.empty(); }, 10);
        EXPECT_EQ(server.mine.begin()->second != 0, sleptToo);
        server.turnTime.reset();
        Leave();
    }
}

TEST_F(MatchPlayTest, WhoeverHasToThrowSeesAndHearsThatTimeRunsOut) {
    const float longest = Tuning().throwMaxTime;
    server.releaseTime = longest - 1; // the opponent's hurry is none of the player's
    StartMatch(true, 2);
    const Object& alert = Find("alert");
    SoundHandle ticking;
    const auto untilItTicks = [&] {
        plays = false;
        PlayUntil([&] { return alert.IsActive(); });
        EXPECT_NEAR(Play().TurnTime(), longest - 5, 0.1);
        ticking = AudioManager::Instance().Sounds().back().get();
        Play(100);
        EXPECT_TRUE(alert.IsActive() && ticking);
        plays = true;
    };
    untilItTicks();
    PlayUntil([&] { return finger == 14; });
    EXPECT_FALSE(alert.IsActive() || ticking) << "the ball is thrown";
    PlayUntil([&] { return !Play().IsLocalTurn() && Play().TurnTime() > longest - 2; });
    EXPECT_FALSE(alert.IsActive());
    PlayUntil([&] { return Play().IsLocalTurn(); });
    untilItTicks();
    Until([&] { return Play().TurnTime() > longest; });
    EXPECT_FALSE(alert.IsActive() || ticking) << "it is too late";
    PlayUntil([&] { return Play().currentThrow == 2; });
    untilItTicks();
    MatchEndResponseData end;
    end.reason = EMatchEndReason::OpponentLeave;
    server.Push(EMessageType::MatchEnd, end);
    Frames(2);
    EXPECT_FALSE(alert.IsActive() || ticking) << "nobody has to throw any more";
}

TEST_F(MatchPlayTest, WhoeverDoesNotThrowScoresNothing) {
    plays = false;
    server.opponentIsLate = true;
    StartMatch(true);
    PlayUntil([&] { return server.mine.size() == 2 && server.theirs.size() == 2; });
    EXPECT_EQ(server.throwsHeard, 2);
    PlayUntil([&] { return Play().Turn().replayCount == 1; }); // a tie
    const Object& tips = UIManager::Instance().Owner();
    EXPECT_TRUE(tips.FindDeep("rematch")->IsActive());
    PlayUntil([&] { return tips.FindDeep("turn")->IsActive(); });
    EXPECT_EQ(tips.FindDeep("round")->Need<engine::Text>().Shown(), "Tie-break");
    EXPECT_TRUE(Play().IsLocalTurn()) << "in the order that the server keeps";
    server.opponentIsLate = false;
    plays = true;
    PlayUntil([&] { return IsOver(); });
    ExpectSameScores();
}

TEST_F(MatchPlayTest, AThrowWhoseRecordComesTooLateScoresNothing) {
    server.isRecordLate = true;
    StartMatch(true);
    PlayUntil([] { return Play().currentThrow == 2; });
    ExpectSameScores();
    server.isRecordLate = false;
    PlayUntil([&] { return IsOver(); });
    ExpectSameScores();
}

TEST_F(MatchPlayTest, AnEndMayComeAtAnyMomentAndTwice) {
    for (int moment : {0, 60, 130, 200, 400, 600, 900}) {
        SCOPED_TRACE(moment);
        BeginAnew();
        StartMatch(moment % 100 == 0, 2);
        Play(moment);
        MatchEndResponseData end;
        static_cast<MatchResultResponseData&>(end) = ScriptedMatch::Result();
        end.reason = EMatchEndReason::OpponentLeave;
        end.isShort = moment == 0;
        end.scores = {33, 4};
        server.transport.SpoilNext("MatchEnd", Spoil::Double);
        server.Push(EMessageType::MatchEnd, end);
        PlayUntil([&] { return IsOver(); });
        const Object& tip = *UIManager::Instance().Owner().Find("tip");
        EXPECT_EQ(tip.IsActive() ? tip.GetInChildren<engine::Text>()->Shown() : "",
                  end.isShort ? "" : "Your opponent has left the match.");
        EXPECT_EQ(Find("matchScore").Need<engine::Text>().Shown(), "33 : -") << "as the server has counted";
        EXPECT_EQ(Play().matchEndType, NewMatchPlay::EMatchEndType::RemoteLeave);
        Play(100);
        EXPECT_TRUE(IsOver());
        EXPECT_FALSE(Module<GameRequestManager>::Instance()->connectionAlive());
        Leave();
    }
}

TEST_F(MatchPlayTest, NobodyReadsOfADefeatThatDoesNotCount) {
    StartMatch(true, 2);
    Play(60);
    MatchEndResponseData end;
    end.reason = EMatchEndReason::PlayerDisconnected;
    end.counts = false;
    server.Push(EMessageType::MatchEnd, end);
    Until([] { return Shown() == EWindow::MatchResult; });
    EXPECT_FALSE(UIManager::Instance().Owner().Find("tip")->IsActive());
}

TEST_F(MatchPlayTest, WhoTakesTooLongIsWarnedAndReadsWhyTheMatchIsLost) {
    server.isLastChance = true;
    StartMatch(true, 2);
    const Object& tip = *UIManager::Instance().Owner().Find("tip");
    Until([&] { return tip.IsActive(); });
    EXPECT_EQ(tip.GetInChildren<engine::Text>()->Shown(), "Throw now, or you lose this match!");
    MatchEndResponseData end;
    end.soloRewardInfo = MatchRewardInfo{.winScore = -10};
    end.reason = EMatchEndReason::PlayerDisconnected;
    server.Push(EMessageType::MatchEnd, end);
    Until([] { return Shown() == EWindow::MatchResult && Find("friendTip").IsActive(); });
    EXPECT_EQ(Find("friendTipText").Need<engine::Text>().Shown(),
              "You were away or took too long, and lost the match.");
    EXPECT_FALSE(Find("losePanel").IsActive()) << "better balls wouldn't have helped";
}

TEST_F(MatchPlayTest, AnEndMayComeBeforeTheFirstTurn) {
    int frames = 0; // until then
    PrepareMatch(true);
    for (; Play().currentThrow == 0; frames++) Frames(1);
    Leave();
    for (int before = 1; before < frames; before += before < 40 ? 4 : 20) {
        SCOPED_TRACE(before);
        BeginAnew();
        PrepareMatch(true);
        Frames(frames - before);
        MatchEndResponseData end;
        static_cast<MatchResultResponseData&>(end) = ScriptedMatch::Result();
        end.reason = EMatchEndReason::OpponentLeave;
        server.Push(EMessageType::MatchEnd, end);
        Frames(300);
        EXPECT_TRUE(IsOver());
        EXPECT_EQ(Shown(), EWindow::MatchResult);
        EXPECT_TRUE(IsGameState(EGameState::Running));
        Leave();
        UIManager::Instance().BackToMainPage();
        Frames(50);
    }
}

TEST_F(MatchPlayTest, WhoLeavesLoses) {
    StartMatch(true);
    Frames(30);
    EXPECT_FALSE(GameFramework::MayQuit()) << "who closes the window is asked";
    Frames(30);
    EXPECT_GT(Question()->Owner().FindDeep("no")->Position().x,
              Question()->Owner().FindDeep("ok")->Position().x)
        << "staying lies on the right";
    Press(*Question()->Owner().FindDeep("no"));
    Frames(30);
    SignalMgr::Raise<EGameEvent::ShowPausePanel>();
    Frames(30);
    EXPECT_EQ(Question()->Owner().FindDeep("content")->Need<engine::Text>().Shown(),
              "If you leave now, you lose the match and your 300 coins. Leave?")
        << "there are no rating points to lose";
    Press(*Question()->Owner().FindDeep("ok"));
    Until([] { return Shown() == EWindow::MatchResult; });
    EXPECT_EQ(Find("matchScore").Need<engine::Text>().Shown(), "- : 0");
    EXPECT_TRUE(GameFramework::MayQuit()) << "nothing is left to lose";
    Until([] { return !Module<NewMatchPlay>::Instance(); });
    Frames(150);
    EXPECT_FALSE(Find("remoteEmoji").IsActive()) << "the other one hasn't left the match";
}

TEST_F(MatchPlayTest, AComputerThatIsShutDownSaysSo) {
    StartMatch(true);
    Frames(30);
    EXPECT_FALSE(GameFramework::MayQuit(false)) << "the server hears of it first";
    Until(&engine::IsProgramQuitting);
    EXPECT_TRUE(server.isShutDown) << "a letter explains it";
    engine::QuitProgram(false);
}

TEST_F(MatchPlayTest, OpponentsWithUnknownOrMissingThingsPlayOn) {
    const std::function<void(MatchSearchResponseData&)> faults[] = {[](auto& found) {
                                                                        for (EquipItem& ball : found.ballItem)
                                                                            ball.id = 9999;
                                                                        found.pinItem->id = 9999;
                                                                    },
                                                                    [](auto& found) {
                                                                        found.ballItem.clear();
                                                                        found.pinItem.reset();
                                                                    }};
    for (const auto& fault : faults) {
        BeginAnew();
        spoil = fault;
        StartMatch(false);
        PlayUntil([] { return Play().IsLocalTurn(); });
        ExpectSameScores();
        Leave();
    }
}

TEST_F(MatchPlayTest, TheResultBringsTheRatingOfANewSeason) {
    Player().seasonUpdateRemain = Countdown(5);
    server.liftedTo = 1944;
    StartMatch(true);
    Frames(300);
    EXPECT_NE(Player().eloScore, 1944);
    Play().Leave();
    Until([] { return Shown() == EWindow::MatchResult && Player().eloScore == 1944; });
}

TEST_F(MatchPlayTest, LeavingCostsNothingOnceAllIsThrown) {
    StartMatch(true, 2);
    PlayUntil([] { return Play().IsDecided(); });
    ASSERT_FALSE(IsOver());
    SignalMgr::Raise<EGameEvent::ShowPausePanel>();
    Frames(1);
    EXPECT_EQ(server.leaves, 1) << "without a question";
    EXPECT_TRUE(GameFramework::MayQuit());
}

TEST_F(MatchPlayTest, SigningInAnewNamesThePriceFirst) {
    const auto answer = [](const char* button) {
        Until([] { return Question() && Question()->IsInteractable(); });
        const std::string asked = Question()->Owner().FindDeep("content")->Need<engine::Text>().Shown();
        Press(*Question()->Owner().FindDeep(button));
        return asked;
    };
    StartMatch(true);
    server.isSilent = true;
    server.Cut();
    answer("no"); // to whether to try again
    EXPECT_EQ(answer("no"), "If you leave now, you lose the match and your 300 coins. Leave?");
    server.isSilent = false;
    PlayUntil([] { return Play().IsDecided(); });
}

TEST_F(MatchPlayTest, TheOtherOneHearsAtOnceWhenTheGameIsClosed) {
    StartMatch(true);
    Frames(30);
    EXPECT_FALSE(GameFramework::MayQuit());
    Frames(60);
    Press(*Question()->Owner().FindDeep("ok"));
    Until(&engine::IsProgramQuitting);
    EXPECT_EQ(server.leaves, 1);
    engine::QuitProgram(false);
}

TEST_F(MatchPlayTest, TheOtherOneAlsoHearsWhenTheGameIsClosedTwice) {
    StartMatch(true);
    Frames(30);
    EXPECT_FALSE(GameFramework::MayQuit());
    Frames(60); // more than a double click takes
    EXPECT_FALSE(GameFramework::MayQuit()) << "the server hears of it first";
    Until(&engine::IsProgramQuitting);
    EXPECT_EQ(server.leaves, 1);
    engine::QuitProgram(false);
}

TEST_F(MatchPlayTest, ThrowsIntoTheGutterAreSeenFromTheHandToTheirEnd) {
    constexpr float kInGutter = 0.65f, kStep = 0.02f; // of its middle; a frame's seconds
    constexpr float kSwung = 0.04f;                   // until it leaves the hand
    pull = 520;
    server.swing = 1.2f;
    for (const EPlayer player : {EPlayer::LocalPlayer, EPlayer::RemotePlayer}) {
        SCOPED_TRACE(int(player));
        BeginAnew();
        StartMatch(player == EPlayer::LocalPlayer);
        int frames = 0;
        std::optional<Vec3> before, speedBefore;
        float slowest = 100, fastest = 0, aside = 0, hardest = 0; // on its way to the pins
        PlayUntil([&] {
            if (Play().currentThrow == 2) return true;
            if (std::abs(Lane().GetBallHorizonNormalizePos()) > kInGutter) frames++;
            const Vec3 place = Lane().bowlingBall().Owner().Position();
            const float thrown = Play().Thrown().throwTime;
            const bool rolls =
                thrown > 0 && Play().TurnTime() > thrown - kSwung && Lane().Geometry().Progress(place) < 1;
            if (rolls && before) {
                const Vec3 speed = (place - *before) * (1 / kStep);
                slowest = std::min(slowest, speed.z);
                fastest = std::max(fastest, speed.z);
                aside = std::max({aside, std::abs(speed.x), std::abs(speed.y)});
                hardest = std::max(hardest, std::abs(speed.x - speedBefore.value_or(speed).x));
                speedBefore = speed;
            }
            before = rolls ? std::optional(place) : std::nullopt;
            return false;
        });
        EXPECT_GT(frames, 50);
        EXPECT_GT(slowest, 0.97f * fastest) << "it rolls on as it came";
        EXPECT_LT(aside, 2) << "and falls without a hop";
        EXPECT_LT(hardest, 0.8f) << "nor does it stop sideways at once";
        EXPECT_EQ(Play().GetTotalScore(player), 0);
        Leave();
    }
}

TEST_F(MatchPlayTest, ARecordThatNeverComesIsAskedFor) {
    server.sendsRecords = false;
    StartMatch(false);
    Play(700);
    EXPECT_TRUE(Play().Thrown().throwReceived);
    EXPECT_FALSE(Play().IsLocalTurn());
    server.opponentIsLate = true; // the server has given up waiting
    PlayUntil([] { return Play().currentThrow == 2; });
    server.opponentIsLate = false;
    server.sendsRecords = true;
    PlayUntil([&] { return IsOver(); });
    ExpectSameScores();
}

TEST_F(MatchPlayTest, WhoeverWaitsForALostOpponentReadsIt) {
    server.opponentAims = true;
    StartMatch(false);
    const auto isTold = [] {
        const Object& wait = *UIManager::Instance().Owner().FindDeep("whatFor");
        return wait.IsActive() && wait.Need<engine::Text>().Shown() == "Waiting for your opponent…";
    };
    Frames(100);
    EXPECT_FALSE(isTold()) << "the opponent aims";
    server.Push(EMessageType::OpponentAway, OpponentAwayResponseData{true});
    Frames(130);
    EXPECT_TRUE(isTold());
    server.Push(EMessageType::OpponentAway, OpponentAwayResponseData{false});
    Frames(5);
    EXPECT_FALSE(isTold());
}

TEST_F(MatchPlayTest, TheQuestionNamesWhatLeavingCostsAtThisMoment) {
    const auto asks = [](std::string_view price) {
        return [price] {
            return Question() && Question()->IsInteractable() &&
                   Question()->Owner().FindDeep("content")->Need<engine::Text>().Shown().find(price) !=
                       std::string::npos;
        };
    };
    server.opponentAims = true;
    StartMatch(false);
    server.Push(EMessageType::OpponentAway, OpponentAwayResponseData{true, true});
    Frames(5);
    SignalMgr::Raise<EGameEvent::ShowPausePanel>();
    Until(asks("you lose nothing"));
    server.Push(EMessageType::OpponentAway, OpponentAwayResponseData{false, false});
    Until(asks("you lose the match and your 300 coins"));
    server.Push(EMessageType::OpponentAway, OpponentAwayResponseData{false, true});
    Until(asks("you lose nothing"));
    server.transport.isDown = true;
    server.Cut();
    Until(asks("you lose the match and your 300 coins")); // as somebody who is away
    server.transport.isDown = false;
    Until([] { return !Play().link.paused; });
    server.Push(EMessageType::OpponentAway, OpponentAwayResponseData{false, true});
    Until(asks("you lose nothing"));
    Frames(60);
    Press(*Question()->Owner().FindDeep("ok"));
    Until([] { return Shown() == EWindow::MatchResult; });
    EXPECT_EQ(server.leaves, 1);
}

TEST_F(MatchPlayTest, EmojiAreSeenWhenTheyWereSent) {
    StartMatch(true);
    std::vector<int> seen;
    auto shown = SignalMgr::Subscribe<EGameEvent::EmojiCallBack>([&](int id, EmojiPlayerType player) {
        if (player == EmojiPlayerType::Remote) seen.push_back(id);
    });
    for (auto [id, throwIndex, time] : {std::tuple{1, 1, 2.f}, {2, 1, 2.f}, {3, 2, 0.f}, {4, 1, 4.f}})
        server.Push(EMessageType::SendEmoji, EmojiResponseData{id, 1, throwIndex, time});
    Frames(90);
    EXPECT_EQ(seen, std::vector<int>());
    Frames(20);
    EXPECT_EQ(seen, std::vector{2}) << "one at a time, and none for another throw";
    Frames(100);
    EXPECT_EQ(seen, (std::vector{2, 4}));
}

TEST_F(MatchPlayTest, WhoeverLeavesTakesTheirQuestionsAlong) {
    server.isSilent = true;
    StartMatch(true);
    Frames(10);
    Leave();
    server.isSilent = false;
    Module<GameRequestManager>::Instance()->EstablishConnection(); // for the next match
    Frames(200);
    EXPECT_TRUE(server.entered.empty());
}

}
