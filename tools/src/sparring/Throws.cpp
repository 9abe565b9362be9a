#include "tools/src/sparring/Throws.h"

#include "engine/assets/Assets.h"
#include "server/rules/Matches.h"
#include "server/sparring/Bowler.h"
#include "tools/src/Parallel.h"
#include "tools/src/Splits.h"

#include <cstdio>

using namespace game;
using namespace game::server;

namespace {

constexpr int kRack = (1 << kPinCount) - 1; // a bit for each pin

// What came of a number of frames: how often each of these.
struct Frames {
    int strikes = 0, spares = 0;
    int pins = 0;                              // that fell by first balls
    int gutters = 0, singles = 0, corners = 0; // first balls that hit nothing, one pin, one of the outermost
    int pastHead = 0, splits = 0; // first balls that hit some, but not the head pin; see Splits.h
    int missed = 0;               // second balls that hit nothing
};

// Side by side, with no room for a third pin between them.
bool AreNeighbours(const engine::Vec3& way) { return way.Length() < 1.1f; }

Frames Throw(const ServerTables& tables, const PinLayoutData& layout, int rating, int count) {
    const EquipItem ball{.id = tables.Global().guideBall, .level = 1};
    MatchLane lane = LaneOf(tables, tables.GetAllData<EloData>().at(0).id, layout.id); // of the lowest league
    lane.pins = {.id = tables.Global().initPinId.at(0)};
    Frames frames;
    for (int i = 0; i < count; i++) {
        Bowler bowler(tables, Bowler::ErrorOf(rating), Luck(i));
        const auto fallen = [&](int standing) {
            const Gesture gesture = bowler.Aim(ball, lane, standing);
            const auto thrown = bowler.Throw(gesture, ball, lane, standing, /* releaseTime */ 0);
            return ThrowRecorder(thrown).Run().pinStatus;
        };
        const int first = fallen(kRack);
        const int pins = GameUtil::GetScore(first);
        constexpr int kHeadPin = 1, kCorners = 1 << 6 | 1 << 9;
        frames.pins += pins;
        frames.gutters += pins == 0;
        frames.singles += pins == 1;
        frames.corners += pins == 1 && (first & kCorners);
        frames.pastHead += pins > 0 && (first & kHeadPin) == 0;
        frames.splits += IsSplit(first, AreNeighbours);
        if (first == kRack) {
            frames.strikes++;
            continue;
        }
        const int second = fallen(kRack & ~first);
        frames.missed += second == 0;
        frames.spares += (first | second) == kRack;
    }
    return frames;
}

constexpr int kRatings[] = {-1500, -1000, 0, 1000, 2000, 3000}; // below 0: of who is eased
using FramesByRating = std::array<Frames, std::size(kRatings)>;

// At each of the pin layouts, which share the processor's cores.
std::vector<FramesByRating> ThrowAtLayouts(const std::vector<PinLayoutData>& layouts,
                                           const ServerTables& tables, int count) {
    std::vector<FramesByRating> all(layouts.size());
    InParallel(layouts.size(), [&](std::size_t i) {
        for (std::size_t k = 0; k < std::size(kRatings); k++)
            all[i][k] = Throw(tables, layouts[i], kRatings[k], count);
    });
    return all;
}

void PrintMisses(const FramesByRating& all, int count) {
    std::printf("\n\nFirst balls at the usual rack that hit nothing, one pin (a corner), pass the head pin, "
                "leave a split,\nand second balls that hit nothing\n");
    const auto share = [&](int number) { return 100 * double(number) / count; };
    for (std::size_t k = 0; k < std::size(kRatings); k++) {
        const Frames& frames = all[k];
        std::printf("%6d  %4.1f%%  %4.1f%% (%.1f%%)  %4.1f%%  %4.1f%%  %4.1f%%\n", kRatings[k],
                    share(frames.gutters), share(frames.singles), share(frames.corners),
                    share(frames.pastHead), share(frames.splits),
                    100. * frames.missed / std::max(1, count - frames.strikes));
    }
}

}

void ThrowAtAll(int count) {
    const ServerTables tables(engine::Assets::PackageFolder());
    const auto& layouts = tables.GetAllData<PinLayoutData>();
    const std::vector<FramesByRating> all = ThrowAtLayouts(layouts, tables, count);
    std::printf("Strikes, spares of the rest, and pins of the first ball, by rating\nlayout");
    for (int rating : kRatings) std::printf("%18d", rating);
    for (std::size_t i = 0; i < layouts.size(); i++) {
        std::printf("\n%6d", layouts[i].id);
        for (const Frames& frames : all[i])
            std::printf("  %4d%% %4d%% %4.1f", 100 * frames.strikes / count,
                        100 * frames.spares / std::max(1, count - frames.strikes),
                        double(frames.pins) / count);
    }
    PrintMisses(all.at(0), count); // the usual rack is the first layout
}
