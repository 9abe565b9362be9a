/*
 * Plays simulated throws with every ball in the tables and lets the server's own judge decide on
 * each. JudgeAll divides the balls among threads; CountRefused gives each ball random levels and
 * lanes, PlayRound has a Bowler throw it, and IsRefused packs the recorded throw as a game would
 * and hands it to the judge. The threads share the tables, which they only read, and one atomic
 * total.
 */
#include "tools/src/sparring/Judged.h"

#include "common/lane/ThrowUtil.h"
#include "common/wire/ThrowCodec.h"
#include "engine/assets/Assets.h"
#include "engine/base/Digest.h"
#include "server/rules/Belongings.h"
#include "server/rules/Judge.h"
#include "server/rules/Rows.h"
#include "server/sparring/Bowler.h"
#include "tools/src/Parallel.h"

#include <atomic>
#include <cstdio>

using namespace game;
using namespace game::server;

namespace {

// At any of its levels, with some attributes gained.
EquipItem DrawBall(const EquipmentData& row, std::mt19937& random) {
    EquipItem ball = NewItem(row);
    // The + 1 lets the highest level be drawn too: from 3 to 7 the remainder by 5 adds 0 to 4. The
    // highest level must not be below the base level.
    ball.level += int(random() % unsigned(row.maxLevel - row.baseLevel + 1));
    for (int* gained : {&ball.speed, &ball.volume, &ball.weight}) *gained += int(random() % 8);
    return ball;
}

// The league decides the scene, and the scene which pin shapes can come up. There must be at least
// one league, and a shape for its scene, since both are drawn by a remainder of the list's size.
MatchLane DrawLane(const ServerTables& tables, std::mt19937& random) {
    const auto& leagues = tables.GetAllData<EloData>();
    const EloData& league = leagues[random() % leagues.size()];
    const auto& shapes = RowOf<SceneConfigData>(tables, league.sceneId).pinShape;
    MatchLane lane = LaneOf(tables, league.id, shapes[random() % shapes.size()]);
    lane.pins = {.id = tables.Global().initPinId.at(0)};
    return lane;
}

// Whether the server refuses what a game would tell it of the throw.
bool IsRefused(const ThrowToRecord& begun, const PlaybackData& record, int standing, const EquipItem& ball,
               const MatchLane& lane, const ServerTables& tables) {
    const std::string text = engine::ToBase64(GameUtil::PackThrowData(record));
    const ToldThrow told{.thrown = begun.thrown,
                         .from = begun.ballPosition,
                         .releaseTime = begun.releaseTime,
                         .finishTime = record.finishTime,
                         .standing = standing,
                         .pinStatus = record.pinStatus,
                         .record = text};
    // Null means that the judge has no objection. The ball thrown is the only one it is given to
    // choose from.
    const char* fault = FindFault(told, tables, std::span(&ball, 1), lane);
    if (fault) std::fprintf(stderr, "Refused a throw of ball %d: %s\n", ball.id, fault);
    return fault != nullptr;
}

// Throws at a full rack, first anywhere unless that is aimed, and at what is left. Returns how many are
// refused.
int PlayRound(Bowler& bowler, const EquipItem& ball, const MatchLane& lane, const ServerTables& tables,
              bool isFirstAimed) {
    // One bit for each pin, all set: ten pins would give 1023.
    constexpr int kFullRack = (1 << kPinCount) - 1, kThrows = 3;
    int refused = 0;
    Gesture gesture{bowler.RandomBetween(-0.5f, 0.5f),
                    {bowler.RandomBetween(-1, 1), bowler.RandomBetween(0, 1)}};
    for (int standing = kFullRack, thrown = 0; thrown < kThrows && standing; thrown++) {
        if (isFirstAimed || thrown > 0) gesture = bowler.Aim(ball, lane, standing);
        const ThrowToRecord begun = bowler.Throw(gesture, ball, lane, standing, bowler.RandomBetween(0, 15));
        const PlaybackData record = ThrowRecorder(begun).Run();
        // Judged with the pins that stood before the throw, so this must come before they are
        // cleared below.
        refused += IsRefused(begun, record, standing, ball, lane, tables);
        // Takes away the pins that fell: 1011 in bits with 0011 fallen leaves 1000 for the next
        // throw. At 0 the round ends early.
        standing &= ~record.pinStatus;
    }
    return refused;
}

// How many throws are refused of every `step`th ball from `first` on: each thread has its own share of the
// balls.
int CountRefused(const ServerTables& tables, std::size_t first, std::size_t step, int count) {
    // Seeded by the share, so threads draw differently, and a run with the same number of threads
    // draws the same again.
    std::mt19937 random{unsigned(first)};
    Bowler bowler(tables, 0.1f, Luck(first));
    int refused = 0;
    const auto& balls = tables.GetAllData<EquipmentData>();
    // With 4 threads, the second takes rows 1, 5, 9 and so on, so each row belongs to exactly one
    // thread.
    for (std::size_t i = first; i < balls.size(); i += step) {
        if (balls[i].equipType != EquipType::Ball) continue;
        for (int k = 0; k < count; k++) {
            const EquipItem ball = DrawBall(balls[i], random);
            // Odd rounds aim from the first throw; even ones begin with a random gesture.
            refused += PlayRound(bowler, ball, DrawLane(tables, random), tables, k % 2 == 1);
        }
    }
    return refused;
}

}

bool JudgeAll(int count) {
    const ServerTables tables(engine::Assets::PackageFolder());
    // hardware_concurrency may return 0, which would leave no thread and a step of 0.
    const std::size_t threads = std::max(1u, std::thread::hardware_concurrency());
    std::atomic<int> refused = 0;
    InParallel(threads, [&](std::size_t i) { refused += CountRefused(tables, i, threads, count); });
    std::printf("Refused: %d\n", refused.load());
    return refused == 0;
}
