// What players of an online match see of each other's throws.
#include "tests/game/play/MatchPlayTest.h"

#include "engine/platform/Program.h"
#include "game/simulation/TuningAssets.h"

using namespace engine;

namespace game {

namespace {

// Where the opponent's game draws the ball at this time, by what it is told.
float SeenByOpponent(const std::vector<BallMoveData>& told, float time) {
    float place = 0, since = 0;
    for (const BallMoveData& move : told) {
        if (move.type != EBallMoveType::Move) continue;
        if (move.time > time) return Lerp(place, move.posX, (time - since) / (move.time - since));
        place = move.posX;
        since = move.time;
    }
    return place;
}

// What is seen of a throw: Look, once a frame.
struct SeenThrow {
    static constexpr float kStart = -5.3f;

    void Look(const std::vector<const BowlingBall*>& balls, const PinList& pins) {
        constexpr int kSeen = 15; // frames, at least
        const float before = place, uprightBefore = upright;
        place = kStart;
        upright = 0;
        for (const BowlingBall* ball : balls) place = std::max(place, ball->Owner().Position().z);
        for (const auto& pin : pins) upright += (pin->Owner().Rotation() * Vec3::Up()).y;
        if (place > kStart + 1 && falls == 0 && framesFalling == 0) jump = std::max(jump, place - before);
        if (upright > kPinCount - 0.01f) framesFalling = 0; // they stand
        if (upright != uprightBefore) framesFalling++;      // pins move
        if (upright != uprightBefore && framesFalling == kSeen) falls++;
    }

    float place = kStart; // of the ball that is furthest down the lane
    float jump = 0;       // the furthest that it went in a frame, before it hit the pins
    int falls = 0;        // how often pins were seen to fall

private:
    float upright = 0; // the sum of all pins
    int framesFalling = 0;
};

}

// ---- before the throw

TEST_F(MatchPlayTest, TheViewGlidesToAnOpponentWhoBegins) {
    PrepareMatch(false);
    Until([] { return RegularBowlingScene::Instance() && Eye().z > 0; }); // close to the pins
    Until([] { return Eye().z < -12; });                                  // and behind the bowler
    EXPECT_LT(WatchView(100), kGlide);
    EXPECT_EQ(Play().currentThrow, 1);
}

TEST_F(MatchPlayTest, WhatTheOpponentDoesBeforeTheThrowIsSeen) {
    constexpr int kIronheart = 70; // good enough for a ribbon
    using enum EBallMoveType;
    server.operations = {{Choose, 2, 1}, {Move, 2, 3},          {Move, 2, 4, 0.3f},    {Switch, 2, 5},
                         {Choose, 0, 7}, {Drag, 0, 9, 0.5f, 0}, {Drag, 0, 10, 0.5f, 1}};
    server.releaseTime = 10.5f;
    StartMatch(false);
    auto& balls = Match().opponent.value().BallList;
    balls.at(0).id = kIronheart;
    const auto until = [](float time) { Until([time] { return Play().TurnTime() >= time; }); };
    const auto expectOnly = [&](std::size_t ball) {
        EXPECT_EQ(SeenBalls().size(), 1u);
        EXPECT_EQ(Lane().bowlingBall().configId, balls.at(ball).id);
    };
    until(0.8f);
    EXPECT_EQ(SeenBalls().size(), 3u);
    WatchBalls(80);
    until(2.8f);
    expectOnly(2);
    EXPECT_NEAR(Lane().GetBallHorizonNormalizePos(), 0, 0.01f);
    until(3.5f);
    EXPECT_NEAR(Lane().GetBallHorizonNormalizePos(), 0.15f, 0.02f) << "on its way";
    until(4.9f);
    EXPECT_NEAR(Lane().GetBallHorizonNormalizePos(), 0.3f, 0.01f);
    WatchBalls(70);
    until(6.8f);
    EXPECT_EQ(SeenBalls().size(), 3u) << "another choice";
    until(8.8f);
    expectOnly(0);
    EXPECT_FALSE(FindSeen("DragHand"));
    until(9.5f);
    ASSERT_TRUE(FindSeen("DragHand"));
    const Vec3 pulled = FindSeen("DragHand")->Position() - BallPlace();
    EXPECT_GT(pulled.x, 0);
    EXPECT_NEAR(pulled.z, -0.5f * Tuning().remoteHandDragRange.y, 0.1f * Tuning().remoteHandDragRange.y);
    const Object& countdown = PartOf(Find("remotePlayer"), "countdown");
    EXPECT_TRUE(countdown.IsActive());
    until(10.7f);
    EXPECT_FALSE(FindSeen("DragHand"));
    EXPECT_FALSE(countdown.IsActive()) << "once the ball is let go";
    const auto& ribbon = Lane().bowlingBall().ballTrail;
    EXPECT_TRUE(ribbon && ribbon->Owner().IsActive());
}

TEST_F(MatchPlayTest, TheBallThatIsThrownIsSeenWhateverWasOffered) {
    server.offered.clear(); // the server had begun the turn before it heard
    server.operations = {{EBallMoveType::Choose, 4, 1}};
    StartMatch(false);
    Until([] { return Play().TurnTime() > 2.8f; });
    EXPECT_EQ(Lane().bowlingBall().configId, Match().opponent.value().BallList.at(4).id);
}

TEST_F(MatchPlayTest, TheOpponentSeesWhereTheBallIsAndThatAThrowIsGivenUp) {
    constexpr float kAcross = 0.4f, kMostASecond = 7;
    for (const auto& [rate, seconds] :
         {std::pair(30, 0.3f), {30, 3}, {60, 0.3f}, {60, 3}, {144, 0.3f}, {144, 3}}) {
        SCOPED_TRACE(Concat(rate, " frames a second, a slide of ", seconds, " s"));
        BeginAnew();
        StartMatch(true);
        PickBallOnceOffered();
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
        for (const auto& [time, place] : places)
            EXPECT_NEAR(SeenByOpponent(server.told, time), place, 0.1f) << time;
        EXPECT_LT(float(server.told.size()), kMostASecond * (places.back().first - places.front().first));
        Input::Release(0, {270, 600});
        Leave();
    }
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

// ---- the throw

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
            for (int i = 0; isFalling && i < kPinCount; i++) {
                const Vec2 seen = OnScreen(SpotOf(i));
                EXPECT_TRUE(seen.x > 0 && seen.x < float(width) && seen.y > 0 && seen.y < float(height)) << i;
            }
        }
        EXPECT_TRUE(isHit);
        Leave();
    }
}

TEST_F(MatchPlayTest, AThrowIsSeenWholeHoweverLate) {
    constexpr float kLate = 12; // seconds
    // `late`: a frame that the server sends; none: the connection breaks while the ball rolls.
    const auto see = [&](bool isMine, std::optional<EMessageType> late) {
        SCOPED_TRACE(Concat(isMine ? "mine, " : "theirs, ", late ? GetString(*late) : "cut"));
        BeginAnew();
        StartMatch(isMine);
        if (late) server.transport.SpoilNext(GetString(*late), Spoil::Delay, kLate);
        SeenThrow seen;
        bool isCut = late.has_value();
        const MatchTurn turn = Play().Turn();
        const auto isOn = [&] { return Play().Turn() == turn && Play().IsLocalTurn() == isMine; };
        for (int frame = 0; frame < 50 * 60 && isOn(); frame++) {
            if (Question()) Frames(int(kLate * 50)); // which is read first
            PlayFor(1);
            seen.Look(SeenBalls(), Lane().Pins().bowlingPins());
            if (seen.place > SeenThrow::kStart + 5 && !isCut) {
                isCut = true;
                server.Cut();
            }
        }
        EXPECT_LT(seen.jump, 0.5f);
        const bool comesAgain = isMine && server.mine.begin()->second == 0x3ff;
        EXPECT_GE(seen.falls, comesAgain ? 2 : 1);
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
        const float rolled = place() - last;
        last = place();
        if (frame > 0) {
            EXPECT_NEAR(rolled, way, way / 5) << "in frame " << frame;
        }
        way = rolled;
    }
    Leave();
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
            const Vec3 place = BallPlace();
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

}
