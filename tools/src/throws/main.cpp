// Throws many balls at the pins and counts what falls. See --help.
#include "tools/src/Command.h"
#include "tools/src/throws/Fields.h"
#include "tools/src/throws/RackReport.h"
#include "tools/src/throws/ShopReport.h"

#include <thread>

namespace {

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

struct Options {
    int count = 300;
    unsigned seed = 1;
    // Where the number of processors isn't known, hardware_concurrency may return 0; one thread is
    // used then.
    unsigned threads = std::max(1u, std::thread::hardware_concurrency());
    int ball = 0; // the starter ball
    bool json = false;
    bool shop = false, fields = false, check = false; // what is wanted; else all kinds of throws
};

// Serves any report with ToJson and Print, here those of the shop and of the rack.
template <class Report> void Show(const Report& report, bool json) {
    if (json)
        std::printf("%s\n", report.ToJson().dump(2).c_str());
    else
        report.Print();
}

}

// The try block spans the whole function, so an exception from reading options, searching or
// measuring ends in one message on stderr and exit code 1.
int main(int count, char** words) try {
    Options options;
    const std::span arguments(words + 1, words + count);
    const std::vector<Option> known{
        {"--count", options.count},   {"--seed", options.seed, 0}, {"--threads", options.threads},
        {"--ball", options.ball, 0},  {"--json", options.json},    {"--shop", options.shop},
        {"--fields", options.fields}, {"--check", options.check},
    };
    const bool isRead = ReadOptions(arguments, known);
    // --fields can't be joined with the other modes or with --json: MeasureFields returns no
    // report that Show could print.
    if (!isRead || (options.fields && (options.shop || options.check || options.json)))
        return PrintHelp(kHelp, arguments);
    PrintLog();
    const Thrower throwAll = ThrowerOn(options.threads);
    if (options.fields) {
        MeasureFields(FindShopBall(options.ball), options.count, options.threads);
        return 0;
    }
    // --check alone also builds and shows the shop report, since its tests use the same
    // measurements.
    if (options.shop || options.check) {
        const ShopReport report(options.count, throwAll);
        Show(report, options.json);
        // Check runs only if asked for, after the report is shown. The exit code is 1 if it fails,
        // so scripts can rely on it.
        return !options.check || report.Check() ? 0 : 1;
    }
    std::vector<ThrowKind> kinds = AimlessKinds();
    // The ball is a temporary that is gone after this call, which works because the kinds hold
    // copies of it and of their aims. They come after the aimless ones.
    for (ThrowKind& kind : AimedKinds(FindShopBall(options.ball), throwAll)) kinds.push_back(std::move(kind));
    Show(MeasureAtRack(kinds, options.count, options.seed, options.threads), options.json);
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
