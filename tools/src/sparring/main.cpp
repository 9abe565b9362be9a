// Measures sparring partners: what they hit, and how often players win against them. See --help.
#include "tools/src/Command.h"
#include "tools/src/sparring/Judged.h"
#include "tools/src/sparring/Ladder.h"
#include "tools/src/sparring/Month.h"
#include "tools/src/sparring/Pace.h"
#include "tools/src/sparring/Throws.h"

namespace {

constexpr const char* kHelp =
    R"(usage: tools/sparring [--throws N | --matches N | --schemes N | --pace N | --month N | --judged N]

--throws   sparring partners of several ratings throw at all pin layouts, N times each (200): prints how often they
           strike and clear the rest, and how their first balls miss
--matches  players play N ladder matches each, from the lowest rating up; their hands miss by so much in the mean:
           prints how many they win, and where they come to rest
--schemes  some of them lose on purpose until their partners bowl badly, and then win: fails if that pays
--pace     nobody throws: prints by the tables alone after how many matches, ten a day and N in all, each hall opens
           for players who win a given share of them, and how often they can't pay its fee
--month    N such players live through thirty days of matches, gifts, cards, chests and better balls on the real
           server: prints what they have and still wish for, and fails if somebody can't go on
--judged   every ball is thrown N times by any gesture at the lanes of all leagues, and the server judges it: fails if
           an honest throw is refused
)";

// Each returns whether all is well.
struct Measurement {
    std::string_view option;
    int least; // the smallest N that makes sense
    bool (*run)(int number);
};
template <void (*print)(int)> bool Always(int number) {
    print(number);
    return true;
}
constexpr Measurement kMeasurements[] = {
    {"--throws", 5, Always<ThrowAtAll>},
    {"--matches", 5, Always<PlayLadder>},
    {"--schemes", 5, [](int matches) { return !LosingOnPurposePays(matches); }},
    {"--pace", 5, Always<ShowPace>},
    {"--month", 1, LiveThroughMonth},
    {"--judged", 5, JudgeAll},
};

}

int main(int count, char** words) {
    const std::string_view option = count > 1 ? words[1] : "--throws";
    const int number = count > 2 ? engine::ParseNumber<int>(words[2]).value_or(0) : 200;
    const auto wanted = std::ranges::find(kMeasurements, option, &Measurement::option);
    if (wanted == std::end(kMeasurements) || number < wanted->least || count > 3)
        return PrintHelp(kHelp, {words + 1, words + count});
    PrintLog();
    return wanted->run(number) ? 0 : 1;
}
