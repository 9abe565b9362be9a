/*
 * Runs batches of throws through the lane simulation on several threads and boils the outcomes
 * down to figures. MeasureAtRack makes all throws first and ThrowAtRack simulates them. The
 * results keep the order of the throws, so that Summarize can take the stretch of each kind and
 * SummarizeSimulation the whole. Between these steps the outcome of a throw travels as a number
 * with one bit for each pin, set when it fell. ThrowerOn offers the same simulation to callers who
 * want those bits only.
 */
#include "tools/src/throws/RackReport.h"

#include "tools/src/Parallel.h"
#include "tools/src/Splits.h"
#include "tools/src/ThreadTime.h"
#include "tools/src/throws/Rounded.h"

#include <atomic>
#include <bit>
#include <cstdio>
#include <map>
#include <mutex>
#include <span>

using game::kPinCount;
using game::SimulatedResult;
using game::SimulatedThrow;
using game::ThrowSimulation;
using Json = nlohmann::ordered_json;

namespace {

// ---- throwing

struct Thrown {
    SimulatedResult result;
    std::uint64_t hash = 0; // of the pins' final poses
};

// By FNV-1a, whose first hash is kEmptyHash.
constexpr std::uint64_t kEmptyHash = 14695981039346656037ull;
// Takes a whole value at once, not byte by byte. Order counts: the same values mixed in another
// order give another hash.
std::uint64_t Mix(std::uint64_t hash, std::uint64_t value) { return (hash ^ value) * 1099511628211ull; }

// The result at an index belongs to the throw at that index, whichever thread ran it.
struct Series {
    std::vector<Thrown> results;
    double milliseconds = 0; // of the processor
};

// Each thread takes the next unclaimed index until none is left, so a thread with short throws
// simply does more of them. The results have their full size beforehand, so no thread moves them
// while another writes.
Series ThrowAtRack(const std::vector<SimulatedThrow>& throws, unsigned threads) {
    Series series{std::vector<Thrown>(throws.size())};
    std::atomic<std::size_t> next = 0;
    std::mutex mutex; // of `milliseconds`; each result has one thread
    InParallel(threads, [&](std::size_t) {
        // Used again for throw after throw. A trace of the last one that Run left behind would
        // make results depend on which thread got which throw.
        ThrowSimulation simulation;
        const double start = ThreadMilliseconds();
        for (std::size_t i = next++; i < throws.size(); i = next++) {
            Thrown& thrown = series.results[i];
            thrown.result = simulation.Run(throws[i]);
            // Hashes the exact bits, not rounded numbers, so that even the smallest change in a
            // pose counts.
            for (const engine::PhysicsPose& pose : simulation.PinPoses())
                for (float number : pose.numbers)
                    thrown.hash = Mix(thrown.hash, std::bit_cast<std::uint32_t>(number));
        }
        // The sum is work done, not time passed: 4 threads busy for 100 ms each count as 400.
        const std::lock_guard lock(mutex);
        series.milliseconds += ThreadMilliseconds() - start;
    });
    return series;
}

// ---- what is left. All pins are bits of a number, the head pin first

std::string NameOfLeave(int fallen) {
    // For 447, where only bits 6 and 9 of the ten are clear, this gives "7-10". When all ten are
    // set, it stays empty.
    std::string leave;
    for (int pin = 0; pin < kPinCount; pin++) {
        if (fallen >> pin & 1) continue;
        if (!leave.empty()) leave += "-";
        leave += std::to_string(pin + 1);
    }
    return leave;
}

// Side by side, diagonal, or one right behind the other.
bool AreNeighbours(const engine::Vec3& way) {
    // A way of length 1.7 counts if its x is 0, but not if its x is 1.5.
    return way.Length() < 1.1f || (std::abs(way.x) < 0.1f && way.Length() < 1.8f);
}

// ---- the report

std::vector<std::pair<std::string, int>> MostUsual(const std::map<std::string, int>& leaves) {
    constexpr std::size_t kMost = 6;
    std::vector<std::pair<std::string, int>> usual(leaves.begin(), leaves.end());
    // Being stable, this keeps the map's order by name among leaves that are equally frequent, so
    // the list depends on the counts alone.
    std::ranges::stable_sort(usual, std::greater(), &std::pair<std::string, int>::second);
    // Without the minimum, fewer than six leaves would be filled up with empty ones.
    usual.resize(std::min(usual.size(), kMost));
    return usual;
}

// Needs at least one throw, since the shares and means are divided by their number.
RackReport::OfKind Summarize(const ThrowKind& kind, std::span<const Thrown> throws) {
    RackReport::OfKind report{.group = kind.group, .name = kind.name, .title = kind.title};
    int splits = 0, hits = 0;
    double pins = 0, roll = 0;
    std::map<std::string, int> leaves;
    for (const Thrown& thrown : throws) {
        const int status = thrown.result.pinStatus, fallen = std::popcount(unsigned(status));
        report.throwsByPins.at(std::size_t(fallen))++;
        pins += fallen;
        if (IsSplit(status, AreNeighbours)) splits++;
        // Throws that hit nothing have no roll time. They are left out of this mean, but still
        // count in all the others.
        if (thrown.result.hitTime >= 0) {
            roll += thrown.result.hitTime;
            hits++;
        }
        if (fallen < kPinCount) leaves[NameOfLeave(status)]++;
    }
    const double count = double(throws.size());
    report.throws = throws.size();
    report.strikes = Rounded(report.throwsByPins.back() / count);
    report.splits = Rounded(splits / count);
    report.pins = Rounded(pins / count);
    // With no hits at all this is 0 / 1, so 0 and not NaN.
    report.rollSeconds = Rounded(roll / std::max(hits, 1));
    report.usualLeaves = MostUsual(leaves);
    return report;
}

// Sorts its own copy. Of 4 values, a share of 0.5 picks index 2, the third. The limit to the last
// index is for a share of 1.
float Percentile(std::vector<float> values, double share) { // -1 when there are none
    if (values.empty()) return -1;
    std::ranges::sort(values);
    return values[std::min(values.size() - 1, std::size_t(double(values.size()) * share))];
}

void SummarizeSimulation(const Series& series, RackReport& report) {
    std::vector<float> settle;
    std::uint64_t hash = kEmptyHash;
    long steps = 0;
    for (const Thrown& thrown : series.results) {
        const SimulatedResult& result = thrown.result;
        // Goes by the order of the throws, not of their completion, so the number of threads
        // doesn't change it.
        hash = Mix(hash, thrown.hash);
        steps += result.steps;
        report.untouchedDrift = std::max(report.untouchedDrift, result.untouchedDrift);
        // A throw with neither a rest nor a hit counts in neither figure.
        if (result.sleepTime >= 0)
            settle.push_back(result.sleepTime - result.hitTime);
        else if (result.hitTime >= 0)
            report.restless++;
    }
    report.medianSettleSeconds = Rounded(Percentile(settle, 0.5));
    report.longSettleSeconds = Rounded(Percentile(settle, 0.9));
    report.microsecondsPerStep = Rounded(series.milliseconds * 1e3 / double(steps));
    // Room for 16 hexadecimal digits and the closing zero.
    char text[17];
    std::snprintf(text, sizeof text, "%016llx", static_cast<unsigned long long>(hash));
    report.hash = text;
}

}

// The random numbers are drawn here, on the calling thread, before any simulation starts. Both
// count and the number of kinds must be above 0, or the means have nothing to divide by.
RackReport MeasureAtRack(const std::vector<ThrowKind>& kinds, int count, unsigned seed, unsigned threads) {
    std::vector<SimulatedThrow> throws;
    for (const ThrowKind& kind : kinds) {
        std::mt19937 random(seed); // the same for each, so that they differ by their kind only
        for (int i = 0; i < count; i++) throws.push_back(kind.make(random));
    }
    const Series series = ThrowAtRack(throws, threads);
    RackReport report;
    for (std::size_t i = 0; i < kinds.size(); i++) {
        // With a count of 100, the kind at index 2 owns results 200 to 299. This holds only while
        // the loop above adds exactly count throws for each kind, in the same order.
        const std::size_t each = std::size_t(count);
        report.kinds.push_back(Summarize(kinds[i], std::span(series.results).subspan(i * each, each)));
    }
    SummarizeSimulation(series, report);
    return report;
}

void RackReport::Print() const {
    std::printf("%-26s %7s %5s %6s %5s   %s\n", "", "strikes", "mean", "splits", "roll",
                "throws with 0 to 10 pins; usual leaves");
    for (const OfKind& kind : kinds) {
        std::printf("%-26s %6.0f%% %5.2f %5.0f%% %4.2fs  ", kind.title.c_str(), 100 * kind.strikes, kind.pins,
                    100 * kind.splits, kind.rollSeconds);
        for (int count : kind.throwsByPins) std::printf(" %d", count);
        std::printf(";");
        for (const auto& [leave, times] : kind.usualLeaves) std::printf(" %s: %d", leave.c_str(), times);
        std::printf("\n");
    }
    // Both times read -1 if no throw came to rest.
    std::printf("\nAll pins at rest after the hit: median %.2f s, 90 %% by %.2f s, %ld not within %.0f s\n",
                medianSettleSeconds, longSettleSeconds, restless, double(game::kLongestFall));
    std::printf("Untouched pins moved at most %.5f\n", double(untouchedDrift));
    std::printf("%.0f microseconds per step\n", microsecondsPerStep);
    std::printf("Final poses %s\n", hash.c_str());
}

// Kinds are filed by group, then name, so two that share both would overwrite each other.
Json RackReport::ToJson() const {
    Json report;
    for (const OfKind& kind : kinds) {
        // Made an object at once, so that a kind without leaves gives {} and not null.
        Json leaves = Json::object();
        for (const auto& [leave, times] : kind.usualLeaves) leaves[leave] = times;
        report[kind.group][kind.name] = {{"throws", kind.throws},      {"strikes", kind.strikes},
                                         {"mean", kind.pins},          {"splits", kind.splits},
                                         {"roll", kind.rollSeconds},   {"pins", kind.throwsByPins},
                                         {"leaves", std::move(leaves)}};
    }
    report["settle"] = {
        {"median", medianSettleSeconds}, {"ninetyPercent", longSettleSeconds}, {"restless", restless}};
    report["untouchedDrift"] = untouchedDrift;
    report["microsecondsPerStep"] = microsecondsPerStep;
    report["hash"] = hash;
    return report;
}

// The numbers returned are pin bits, not counts: 447 stands for 8 fallen pins. They come in the
// order of the throws.
Thrower ThrowerOn(unsigned threads) {
    return [threads](const std::vector<SimulatedThrow>& throws) {
        const Series series = ThrowAtRack(throws, threads);
        std::vector<int> fallen;
        for (const Thrown& thrown : series.results) fallen.push_back(thrown.result.pinStatus);
        return fallen;
    };
}
