// Throws many balls at the rack and counts what falls. See --help.
#include "common/lane/ThrowUtil.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "tools/src/throws/Fields.h"
#include "tools/src/throws/Shop.h"

#include <nlohmann/json.hpp>

#include <atomic>
#include <bit>
#include <cstdio>
#include <ctime>
#include <random>

using game::SimulatedResult;
using game::SimulatedThrow;
using game::ThrowSimulation;
using Json = nlohmann::ordered_json;

namespace {

// The ball starts at minus this in z, and FullLane works out the rolling time from the same
// number, so both must change together.
constexpr float kStartDistance = 16; // before the rack centre

struct Options {
    int count = 300;
    unsigned seed = 1;
    // hardware_concurrency may return 0 where the count isn't known, so at least one thread is
    // asked for.
    unsigned threads = std::max(1u, std::thread::hardware_concurrency());
    int ball = 0; // the starter ball
    bool json = false, shop = false, fields = false, check = false;
};

// ---- what is thrown

struct Ball {
    float mass = 3.2f, radius = 0.11f, topSpeed = 6.5f;
};

using Random = std::mt19937;
// A float holds 24 bits exactly, so the lowest 8 of the 32 random ones are dropped. The fraction
// thus stays below 1: at most 1 - 2^-24. Deviation relies on this.
float Between(Random& random, float low, float high) {
    return low + (high - low) * float(random() >> 8) / float(1 << 24);
}
float Deviation(Random& random) { // normal, by the polar form
    // The fraction is below 1, so the logarithm never gets 0. The smallest argument, 2^-24, gives
    // a distance of about 5.77, which bounds how far a deviation can be. The two random numbers
    // are drawn in separate statements to keep their order fixed.
    const float distance = std::sqrt(-2 * std::log(1 - Between(random, 0, 1)));
    return distance * std::cos(Between(random, 0, 2 * engine::kPi));
}

// From the start spot as players throw: some hook, aimed at the pocket on its side, missed by `error`.
SimulatedThrow FullLane(Random& random, const Ball& ball, float error) {
    // The first two as in assets/tuning/BowlingPlayDataConfig.json.
    constexpr float kSidewaysSpeed = 1.6f, kHook = 1.35f, kRoom = 0.5f;
    // The path is calculated backwards: speed and hook are drawn first, then the start is placed
    // so that the ball arrives at the aim. A draw that leaves the lane is dropped whole and all
    // values are drawn anew, so the number of random values used differs from throw to throw.
    while (true) {
        const float stick = Between(random, -0.5f, 0.5f), side = stick > 0 ? 1.f : -1.f;
        SimulatedThrow thrown;
        thrown.ballMass = ball.mass;
        thrown.ballRadius = ball.radius;
        // Speed to the side and hook have opposite signs, so the ball first runs outwards and then
        // curves back. With a stick of 0.5 it starts at -0.8 m/s and is pulled by +0.675 m/s²,
        // towards a pocket at x = -0.065.
        thrown.velocityX = -kSidewaysSpeed * stick;
        thrown.velocityZ = ball.topSpeed * Between(random, 0.8f, 1);
        thrown.acceleration = kHook * stick;
        // The time until the ball's centre is 0.16 m before that of the head pin, about where they
        // touch. Speed along the lane is taken as constant.
        const float time = (kStartDistance + game::kHeadPinZ - 0.16f) / thrown.velocityZ;
        const float aim = -side * 0.065f + error * Deviation(random);
        thrown.position.z = -kStartDistance;
        // Solves aim = x + v·t + a·t²/2 for x.
        thrown.position.x = aim - thrown.velocityX * time - 0.5f * thrown.acceleration * time * time;
        // The stick cancels out: speed to the side is used up after 1.6 / 1.35, about 1.19 s, for
        // any throw. With a stick of 0.5 the ball is then 0.47 m beside its start. A ball that
        // arrives sooner is furthest out at the pins, hence the minimum.
        const float turn = std::min(kSidewaysSpeed / kHook, time); // where it is furthest out
        const float widest =
            thrown.position.x + thrown.velocityX * turn + 0.5f * thrown.acceleration * turn * turn;
        // The start needs its own test, as the ball may begin near one edge and curve towards the
        // other.
        if (std::abs(thrown.position.x) <= kRoom && std::abs(widest) <= kRoom) return thrown;
    }
}

// Group and name are the path to the kind's summary in the JSON report. A pair must be unique, or
// the later summary replaces the earlier one.
struct Kind {
    std::string group, name, title;
    std::function<SimulatedThrow(Random&)> make;
};

std::vector<Kind> AimlessKinds() {
    auto hit = [](float nearest, float furthest, float flattest, float steepest, float side = 1) {
        return [=](Random& random) {
            const float hook = steepest <= 2 ? 0 : -0.6f;
            // Offset and angle are drawn before the call, one after the other. C++ doesn't fix the
            // order in which arguments are evaluated, so several draws among them could make the
            // same seed give other throws elsewhere.
            const float offset = Between(random, nearest, furthest),
                        angle = Between(random, flattest, steepest);
            SimulatedThrow thrown = SimulatedThrow::AtHeadPin(offset, angle, Between(random, 5, 8), hook);
            // Mirroring must turn all three, or the ball would take another path instead of the
            // same one seen from the other side. As Measure seeds each kind alike, the mirrored
            // throws are exact images of those of "pocket".
            thrown.position.x *= side;
            thrown.velocityX *= side;
            thrown.acceleration *= side;
            return thrown;
        };
    };
    auto lane = [](Ball ball, float error) {
        // Captured by value, since the kinds are used long after this function has returned.
        return [=](Random& random) { return FullLane(random, ball, error); };
    };
    // An empty ball means the defaults of Ball, and the last number is the standard deviation of
    // the aim in metres. Mass and radius play no part in FullLane's path, so the heavier, larger
    // and smaller balls get the very throws of "average" and differ in that one attribute. A
    // faster ball has another path and may have other draws rejected.
    return {
        {"bands", "pocket", "any pocket hit", hit(0.03f, 0.11f, 1, 7)},
        {"bands", "mirrored", "the same from the left", hit(0.03f, 0.11f, 1, 7, -1)},
        {"bands", "flush", "flush, hooking in", hit(0.045f, 0.08f, 4, 7)},
        {"bands", "light", "light", hit(0.08f, 0.11f, 4, 7)},
        {"bands", "thin", "thin", hit(0.11f, 0.15f, 4, 7)},
        {"bands", "high", "high", hit(0.02f, 0.045f, 4, 7)},
        {"bands", "centre", "dead centre", hit(-0.012f, 0.012f, 0, 2)},
        {"lane", "careful", "full lane, careful aim", lane({}, 0.04f)},
        {"lane", "average", "full lane, average aim", lane({}, 0.10f)},
        {"attributes", "heavier", "the same, heavier ball", lane({5, 0.11f, 6.5f}, 0.10f)},
        {"attributes", "larger", "the same, larger ball", lane({3.2f, 0.115f, 6.5f}, 0.10f)},
        {"attributes", "smaller", "the same, smaller ball", lane({3.2f, 0.095f, 6.5f}, 0.10f)},
        {"attributes", "faster", "the same, faster ball", lane({3.2f, 0.11f, 8}, 0.10f)},
    };
}

// ---- what falls

std::string LeaveOf(int pinStatus) {
    // A set bit is a fallen pin, bit 0 being pin 1. With 447 all bits but 6 and 9 are set, which
    // gives "7-10". After a strike the text is empty.
    std::string leave;
    for (int pin = 0; pin < game::kPinCount; pin++)
        if (!(pinStatus >> pin & 1)) leave += (leave.empty() ? "" : "-") + std::to_string(pin + 1);
    return leave;
}

// Side by side, diagonal, or one right behind the other.
bool AreNeighbours(int pin, int other) {
    const engine::Vec3 way =
        game::GameUtil::GetPinPosition({}, {}, pin, 1) - game::GameUtil::GetPinPosition({}, {}, other, 1);
    // In a grid of equal triangles with sides of 1, the pin right behind is √3, about 1.73, away,
    // so it needs the wider limit. The bound on x keeps out pins that are as far away but at a
    // slant.
    return way.Length() < 1.1f || (std::abs(way.x) < 0.1f && way.Length() < 1.8f);
}

// The head pin is down and a gap divides those that stand.
bool IsSplit(int pinStatus) {
    // Turns the status around, so that a set bit is now a standing pin, and cuts off the bits
    // above the tenth.
    const int standing = ~pinStatus & 0x3ff;
    if (!(pinStatus & 1) || !standing) return false;
    // Starts from the lowest standing pin and spreads to standing neighbours until a pass adds
    // none. For 7-10, standing is 64 + 512 = 576 and reached starts as 64. The two aren't
    // neighbours, so reached stays 64 and it is a split. A single pin is reached at once and is
    // none.
    int reached = standing & -standing;
    for (int before = 0; before != reached;) {
        before = reached;
        for (int pin = 0; pin < game::kPinCount; pin++)
            for (int other = 0; other < game::kPinCount; other++)
                if ((reached >> pin & 1) && (standing >> other & 1) && AreNeighbours(pin, other))
                    reached |= 1 << other;
    }
    return reached != standing;
}

struct Thrown {
    SimulatedResult result;
    std::uint64_t hash = 0;
};

// Depends on the order of the values, so they must be mixed in a fixed one. Overflow of the
// unsigned product wraps around, as intended.
std::uint64_t Mix(std::uint64_t hash, std::uint64_t value) { return (hash ^ value) * 1099511628211ull; }

// Processor time of the calling thread alone: time spent waiting or displaced by other programs
// isn't counted. Both readings of a difference must come from the same thread.
double ThreadSeconds() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return double(now.tv_sec) + double(now.tv_nsec) * 1e-9;
}

// Workers take the next index from a shared counter, so slow throws don't hold up the others.
// Results are stored by index and thus keep the order of the throws, whichever thread made them.
// Time is added to `seconds`, so the caller must set it first.
std::vector<Thrown> ThrowAll(const std::vector<SimulatedThrow>& throws, unsigned threads, double& seconds) {
    std::vector<Thrown> results(throws.size());
    std::atomic<std::size_t> next = 0;
    std::mutex mutex;
    auto work = [&] {
        // One simulation per thread, used for all its throws. A hash that is the same for any
        // number of threads needs Run to carry nothing over from the throw before.
        ThrowSimulation simulation;
        const double start = ThreadSeconds();
        for (std::size_t i; (i = next++) < throws.size();) {
            results[i].result = simulation.Run(throws[i]);
            // The poses must be read before the next Run. Their bits are hashed rather than
            // rounded numbers, so that even the smallest difference shows.
            for (const engine::PhysicsPose& pose : simulation.PinPoses())
                for (float number : pose.numbers)
                    results[i].hash = Mix(results[i].hash, std::bit_cast<std::uint32_t>(number));
        }
        std::lock_guard lock(mutex);
        seconds += ThreadSeconds() - start;
    };
    std::vector<std::thread> workers;
    // Begins at 1 because the calling thread works too. The threads use local variables by
    // reference and must be joined before the return.
    for (unsigned i = 1; i < threads; i++) workers.emplace_back(work);
    work();
    for (std::thread& worker : workers) worker.join();
    return results;
}

// Takes a copy, as it sorts. Of ten values, a share of 0.5 gives index 5, the sixth smallest, and
// 0.9 gives index 9, the largest. The index is capped for a share of 1. Without values the result
// is -1.
float Percentile(std::vector<float> values, double share) {
    if (values.empty()) return -1;
    std::sort(values.begin(), values.end());
    return values[std::min(values.size() - 1, std::size_t(double(values.size()) * share))];
}

Json Summary(std::span<const Thrown> throws) {
    std::array<int, 11> counts{};
    int splits = 0, hits = 0;
    double pins = 0, roll = 0;
    std::map<std::string, int> leaves;
    for (const Thrown& thrown : throws) {
        const int status = thrown.result.pinStatus, fallen = std::popcount(unsigned(status));
        counts[fallen]++;
        pins += fallen;
        splits += IsSplit(status);
        // A negative time means that nothing was hit. Such throws count for the mean of the pins
        // but not for the mean rolling time.
        if (thrown.result.hitTime >= 0) {
            roll += thrown.result.hitTime;
            hits++;
        }
        if (fallen < 10) leaves[LeaveOf(status)]++;
    }
    std::vector<std::pair<std::string, int>> usual(leaves.begin(), leaves.end());
    // The map yields the leaves in order of their text and a stable sort keeps that order among
    // equally frequent ones, so the same throws always list the same six.
    std::stable_sort(usual.begin(), usual.end(), [](auto& a, auto& b) { return a.second > b.second; });
    usual.resize(std::min<std::size_t>(usual.size(), 6));
    // An ordered object keeps the order of insertion, so the most frequent leave is also printed
    // first.
    Json left = Json::object();
    for (auto& [leave, times] : usual) left[leave] = times;
    const double n = double(throws.size());
    return {{"throws", throws.size()},
            {"strikes", Rounded(counts[10] / n)},
            {"mean", Rounded(pins / n)},
            {"splits", Rounded(splits / n)},
            {"roll", Rounded(roll / std::max(hits, 1))},
            {"pins", counts},
            {"leaves", left}};
}

::ThrowAll ThrowerOf(const Options& options) {
    // Copies the thread count, so that the function may outlive the options. It returns the pin
    // status of each throw as bits, not a number of pins, in the order of the throws.
    return [threads = options.threads](const std::vector<SimulatedThrow>& throws) {
        double seconds = 0;
        std::vector<int> fallen;
        for (const Thrown& thrown : ThrowAll(throws, threads, seconds))
            fallen.push_back(thrown.result.pinStatus);
        return fallen;
    };
}

// The same gesture again and again, where a ball strikes most.
std::vector<Kind> AimedKinds(const Options& options) {
    const ShopBall ball = FindShopBall(options.ball);
    const ::ThrowAll throwAll = ThrowerOf(options);
    // The costly search runs once per line, here. The returned function holds copies of aim and
    // ball and only passes a new random number to ThrowAt for each throw.
    const auto best = [&](Line line) {
        const Aim aim = FindBestAim(ball, line, throwAll);
        return [=](Random& random) { return ThrowAt(aim, ball, random()); };
    };
    return {{"bands", "bestStraight", "best straight gesture", best(Line::Straight)},
            {"bands", "bestHook", "best hooked gesture", best(Line::Hook)}};
}

// All kinds are thrown in one go, so that threads needn't wait between them. Kind i has the
// results from i · count on: with 300 throws, the third kind begins at 600. The count must be
// above 0.
Json Measure(const Options& options, const std::vector<Kind>& kinds) {
    std::vector<SimulatedThrow> throws;
    for (const Kind& kind : kinds) {
        Random random(options.seed); // the same for each, so that they differ by their kind only
        for (int i = 0; i < options.count; i++) throws.push_back(kind.make(random));
    }
    double seconds = 0;
    const std::vector<Thrown> results = ThrowAll(throws, options.threads, seconds);

    Json report;
    for (std::size_t i = 0; i < kinds.size(); i++)
        report[kinds[i].group][kinds[i].name] =
            Summary({&results[i * std::size_t(options.count)], std::size_t(options.count)});
    std::vector<float> settle;
    std::uint64_t hash = 14695981039346656037ull;
    long steps = 0, restless = 0;
    float drift = 0;
    for (const Thrown& thrown : results) {
        const SimulatedResult& result = thrown.result;
        hash = Mix(hash, thrown.hash);
        steps += result.steps;
        drift = std::max(drift, result.untouchedDrift);
        // Settling is timed from the hit. Throws that hit but never came to rest have no such time
        // and are counted apart; those that neither hit nor came to rest are in neither figure.
        if (result.sleepTime >= 0)
            settle.push_back(result.sleepTime - result.hitTime);
        else if (result.hitTime >= 0)
            restless++;
    }
    report["settle"] = {{"median", Rounded(Percentile(settle, 0.5))},
                        {"ninetyPercent", Rounded(Percentile(settle, 0.9))},
                        {"restless", restless}};
    report["untouchedDrift"] = drift;
    // The seconds are summed over all threads, so more threads don't make this figure smaller by
    // sharing the work.
    report["microsecondsPerStep"] = Rounded(seconds * 1e6 / double(steps));
    // 16 hexadecimal digits and the terminating zero. The hash is given as text because many JSON
    // readers keep numbers as doubles, which can't hold all 64-bit integers exactly.
    char text[17];
    std::snprintf(text, sizeof text, "%016llx", static_cast<unsigned long long>(hash));
    report["hash"] = text;
    return report;
}

// Needs the kinds that Measure got, since each row is looked up by group and name.
void Print(const Json& report, const std::vector<Kind>& kinds) {
    std::printf("%-26s %7s %5s %6s %5s   %s\n", "", "strikes", "mean", "splits", "roll",
                "throws with 0 to 10 pins; usual leaves");
    for (const Kind& kind : kinds) {
        const Json& band = report[kind.group][kind.name];
        std::printf("%-26s %6.0f%% %5.2f %5.0f%% %4.2fs  ", kind.title.c_str(),
                    100 * band["strikes"].get<double>(), band["mean"].get<double>(),
                    100 * band["splits"].get<double>(), band["roll"].get<double>());
        for (int count : band["pins"]) std::printf(" %d", count);
        std::printf(";");
        for (auto& [leave, times] : band["leaves"].items())
            std::printf(" %s: %d", leave.c_str(), times.get<int>());
        std::printf("\n");
    }
    const Json& settle = report["settle"];
    std::printf("\nAll pins at rest after the hit: median %.2f s, 90 %% by %.2f s, %ld not within 5 s\n",
                settle["median"].get<double>(), settle["ninetyPercent"].get<double>(),
                settle["restless"].get<long>());
    std::printf("Untouched pins moved at most %.5f\n", report["untouchedDrift"].get<double>());
    std::printf("%.0f microseconds per step\n", report["microsecondsPerStep"].get<double>());
    std::printf("Final poses %s\n", report["hash"].get<std::string>().c_str());
}

constexpr const char* kHelp =
    R"(usage: tools/throws [--count N] [--seed N] [--threads N] [--ball ID | --shop | --fields | --check] [--json]
Throws N balls of each kind (300) at ten pins and prints strikes, splits, leaves, times and a hash of the final
poses. The same seed gives the same hash, whatever the threads.
The best gestures are looked for anew, with the starter ball or that of --ball, at its highest level.
--shop shows instead what every ball of the shop is worth at each level, to a player who knows it, and before that, what
each attribute adds. All these throws together decide about each figure: some hundred of each ball are plenty.
--fields shows instead what falls in the fun modes, for straight throws over the whole width; 10 throws of each
are plenty.
--check fails where an attribute adds nothing; where a level adds no strikes, or all levels of a ball less than 3 in 100;
where a ball strikes in more than 70; where a better class isn't better; and where a ball is luckier than its like.
)";

// The text is null if the option was the last word; this counts as not read. On failure the value
// stays as it was.
template <class T> bool ReadNumber(const char* text, T& value) {
    const auto number = text ? engine::ParseNumber<T>(text) : std::nullopt;
    value = number.value_or(value);
    return number.has_value();
}

}

int main(int, char** arguments) {
    Options options;
    // Runs up to the null pointer that ends the arguments. An option with a missing number steps
    // onto that null, but ReadNumber then fails and main returns before the loop could step past
    // it.
    for (char** argument = arguments + 1; *argument; argument++) {
        const std::string_view name = *argument;
        bool understood = true;
        if (name == "--help") return std::fputs(kHelp, stdout), 0;
        if (name == "--json")
            options.json = true;
        else if (name == "--shop")
            options.shop = true;
        else if (name == "--fields")
            options.fields = true;
        else if (name == "--count")
            understood = ReadNumber(*++argument, options.count) && options.count > 0;
        else if (name == "--check")
            options.shop = options.check = true;
        else if (name == "--seed")
            understood = ReadNumber(*++argument, options.seed);
        else if (name == "--ball")
            understood = ReadNumber(*++argument, options.ball);
        else if (name == "--threads")
            understood = ReadNumber(*++argument, options.threads) && options.threads > 0;
        else
            understood = false;
        if (!understood) return std::fputs(kHelp, stderr), 2;
    }
    // Only errors are passed on, and to stderr, so that stdout holds nothing but the report and
    // can be read as JSON.
    engine::SetLogSink([](engine::LogLevel level, const std::string& line) {
        if (level == engine::LogLevel::Error) std::fprintf(stderr, "%s\n", line.c_str());
    });
    if (options.fields) {
        MeasureFields(FindShopBall(options.ball), options.count, options.threads);
        return 0;
    }
    if (options.shop) {
        const ShopReport report(options.count, ThrowerOf(options));
        options.json ? void(std::printf("%s\n", report.ToJson().dump(2).c_str())) : report.Print();
        // True becomes exit code 1. Without --check, Check isn't called and the code is 0.
        return options.check && !report.Check();
    }
    std::vector<Kind> kinds = AimlessKinds();
    // Appended in a fixed order, as the final hash depends on the order of all throws.
    for (Kind& kind : AimedKinds(options)) kinds.push_back(std::move(kind));
    const Json report = Measure(options, kinds);
    if (options.json)
        std::printf("%s\n", report.dump(2).c_str());
    else
        Print(report, kinds);
}
