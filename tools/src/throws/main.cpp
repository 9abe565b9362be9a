// Throws many balls at the pins and counts what falls. See --help.
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "tools/src/throws/Fields.h"
#include "tools/src/throws/RackReport.h"
#include "tools/src/throws/ShopReport.h"

#include <cstdio>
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
    unsigned threads = std::max(1u, std::thread::hardware_concurrency());
    int ball = 0; // the starter ball
    bool json = false;
    bool help = false, shop = false, fields = false,
         check = false; // what is wanted; else all kinds of throws

    // Nothing when they aren't understood. The last of the words is null.
    static std::optional<Options> Parse(const char* const* words);

private:
    bool ReadValue(std::string_view name, const char* value);
};

template <class T> bool ReadNumber(const char* text, T& value) {
    const std::optional<T> number = engine::ParseNumber<T>(text);
    value = number.value_or(value);
    return number.has_value();
}

bool Options::ReadValue(std::string_view name, const char* value) {
    if (name == "--count") return ReadNumber(value, count) && count > 0;
    if (name == "--seed") return ReadNumber(value, seed);
    if (name == "--ball") return ReadNumber(value, ball);
    if (name == "--threads") return ReadNumber(value, threads) && threads > 0;
    return false;
}

std::optional<Options> Options::Parse(const char* const* words) {
    Options options;
    for (; *words; words++) {
        const std::string_view name = *words;
        if (name == "--help") {
            options.help = true;
            return options;
        }
        if (name == "--json") {
            options.json = true;
        } else if (name == "--shop") {
            options.shop = true;
        } else if (name == "--fields") {
            options.fields = true;
        } else if (name == "--check") {
            options.shop = options.check = true;
        } else {
            words++;
            if (!*words || !options.ReadValue(name, *words)) return {};
        }
    }
    return options;
}

template <class Report> void Show(const Report& report, bool json) {
    if (json)
        std::printf("%s\n", report.ToJson().dump(2).c_str());
    else
        report.Print();
}

}

int main(int, char** words) {
    const std::optional<Options> options = Options::Parse(words + 1);
    if (!options || options->help) {
        std::fputs(kHelp, options ? stdout : stderr);
        return options ? 0 : 2;
    }
    engine::SetLogSink([](engine::LogLevel level, const std::string& line) {
        if (level == engine::LogLevel::Error) std::fprintf(stderr, "%s\n", line.c_str());
    });
    const Thrower throwAll = ThrowerOn(options->threads);
    if (options->fields) {
        MeasureFields(FindShopBall(options->ball), options->count, options->threads);
        return 0;
    }
    if (options->shop) {
        const ShopReport report(options->count, throwAll);
        Show(report, options->json);
        return !options->check || report.Check() ? 0 : 1;
    }
    std::vector<ThrowKind> kinds = AimlessKinds();
    for (ThrowKind& kind : AimedKinds(FindShopBall(options->ball), throwAll))
        kinds.push_back(std::move(kind));
    Show(MeasureAtRack(kinds, options->count, options->seed, options->threads), options->json);
}
