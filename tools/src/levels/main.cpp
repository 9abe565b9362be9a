// Plays the single levels without a picture and counts who wins. See --help.
#include "common/rules/ScoreKeeper.h"
#include "engine/base/Json.h"
#include "game/core/util/LoadResource.h"
#include "tools/src/Command.h"
#include "tools/src/LaneTables.h"
#include "tools/src/levels/LevelPlayer.h"

#include <numeric>

using namespace game;

namespace {

constexpr const char* kHelp = R"(usage: tools/levels [--count N] [--seed N] [--json | --check]
Players of three skills play each pattern of obstacles N times (40) with a starter ball. Levels are put together
from these rounds. Prints for each level its rounds, its goal and how many of a hundred plays reach it.
--json: also the tenths, the scores that 10, 20 ... 90 of a hundred plays don't reach
--check: says only what is wrong: a level that is as good as lost or won, or much easier or harder than those before
)";

struct Options {
    int count = 40;
    unsigned seed = 1;
    bool json = false, check = false;
};

using Frames = std::vector<Frame>; // one round, played many times
// Skills are numbered by their place in kSkills, here and in all that follows.
constexpr std::size_t kSkillCount = std::size(kSkills);
// The obstacles of a round, as players of each skill have met them.
using Pattern = std::array<Frames, kSkillCount>;

// What players reach in a level, as --json prints it.
struct Result {
    double wins = 0;         // the share of plays
    std::vector<int> tenths; // see kHelp
    FIELDS(wins, tenths)
};
struct LevelResult {
    int level = 0, rounds = 0, goal = 0;
    Result beginner, regular, expert;
    FIELDS(level, rounds, goal, beginner, regular, expert)
};
// Must keep the order of kSkills, since one number picks both the skill and the member that its
// result goes to.
constexpr std::array<Result LevelResult::*, kSkillCount> kResults{
    &LevelResult::beginner, &LevelResult::regular, &LevelResult::expert};

// A level's score when each of its rounds goes as one of those that were played.
int DrawScore(const std::vector<const Pattern*>& rounds, std::size_t skill, std::mt19937& random) {
    const int count = int(rounds.size());
    BowlingScoreKeeper keeper(count);
    for (int round = 1; round <= count; round++) {
        const Frames& frames = (*rounds[round - 1])[skill];
        // Draws with repeats from the recorded plays of this round, so it needs at least one of
        // them. A few dozen plays can thus give many different scores for a level.
        const auto pick = [&] { return frames[random() % frames.size()]; };
        Frame frame = pick();
        // Counts throws from 1. A strike uses one number and another frame two, so a last round of
        // a strike, then 7 and 2, fills throws 1, 2 and 3 from two drawn frames.
        for (int thrown = 1; !keeper.IsRoundFinish(round); thrown++) {
            keeper.SetScoreMask(round, thrown, frame.first);
            if (frame.first != kFullRack) {
                // When just one extra throw is left, the drawn frame's first part uses it up and
                // its second part is dropped.
                if (keeper.IsRoundFinish(round)) break;
                thrown++;
                keeper.SetScoreMask(round, thrown, frame.second);
            }
            frame = pick(); // for the last round's extra throws
        }
    }
    return keeper.totalScore();
}

// Meets the obstacles once, because looking ahead depends only on them. All skills then choose
// from the same free ways.
Pattern PlayPattern(LevelPlayer& player, const RoundObstacleList& obstacles, const Options& options) {
    Pattern pattern;
    player.Meet(obstacles);
    for (std::size_t skill = 0; skill < kSkillCount; skill++)
        for (int i = 0; i < options.count; i++) {
            // The skill is no part of the seed either: play number 5 has the same luck for a
            // beginner and an expert, so their results differ by skill rather than by chance.
            std::seed_seq luck{options.seed, unsigned(i)}; // the same for all patterns
            std::mt19937 random(luck);
            pattern[skill].push_back(player.Play(kSkills[skill], random));
        }
    return pattern;
}

// Puts 400 plays of the level together from recorded rounds, without rolling a ball. The generator
// starts from the same seed for each level and skill, which makes the results repeatable.
Result MeasureSkill(const std::vector<const Pattern*>& rounds, std::size_t skill, int goal, unsigned seed) {
    constexpr int kPlays = 400;
    std::mt19937 random(seed);
    std::vector<int> scores;
    for (int i = 0; i < kPlays; i++) scores.push_back(DrawScore(rounds, skill, random));
    std::ranges::sort(scores);
    // Counts the scores below the goal; one that equals it wins. If 100 of the 400 lie below, the
    // wins are 0.75.
    const auto lost = std::ranges::lower_bound(scores, goal) - scores.begin();
    Result result{.wins = 1 - double(lost) / kPlays};
    // With 400 sorted scores these are the ones at 40, 80 and so on to 360.
    for (int i = 1; i < 10; i++) result.tenths.push_back(scores[i * kPlays / 10]);
    return result;
}

std::vector<LevelResult> MeasureAll(const Options& options) {
    // The player keeps a reference to the lane, so the lane is made first and destroyed last.
    LevelLane lane;
    LevelPlayer player(lane);
    // A map, because the levels keep pointers to its patterns while more are added, and its
    // entries don't move.
    std::map<std::string, Pattern> patterns; // by their obstacles as JSON: many levels share some
    std::vector<LevelResult> results;
    for (int id = 0; id < kLevelCount; id++) {
        const auto level = LoadResource<LevelConfig>(LevelConfigName(id));
        if (!level) std::exit(1); // which is logged
        std::vector<const Pattern*> rounds;
        for (const RoundObstacleList& obstacles : level->roundObstacleList) {
            // Adds an empty pattern when the obstacles are new, which is then played. Otherwise
            // the recorded one is used again, even for two equal rounds in one level.
            const auto [pattern, isNew] = patterns.try_emplace(engine::WriteJson(obstacles));
            if (isNew) pattern->second = PlayPattern(player, obstacles, options);
            rounds.push_back(&pattern->second);
        }
        // Levels are counted from 0 inside and from 1 in what is printed. The reference holds
        // until the next level is added, which comes after its last use.
        LevelResult& result = results.emplace_back(id + 1, level->LevelRounds(), level->completeScore);
        for (std::size_t skill = 0; skill < kSkillCount; skill++)
            result.*kResults[skill] = MeasureSkill(rounds, skill, result.goal, options.seed);
    }
    return results;
}

// Gives one sentence for each expectation that doesn't hold, and nothing when all do. It needs at
// least one level, because it looks at the first and the last.
std::vector<std::string> FindFaults(const std::vector<LevelResult>& levels) {
    constexpr std::size_t kBefore = 6; // levels that one is compared with
    constexpr double kEasier = 0.25, kHarder = 0.35;
    std::vector<std::string> faults;
    const auto expect = [&](bool holds, const std::string& fault) {
        if (!holds) faults.push_back(fault);
    };
    std::vector<double> wins; // of all skills
    for (const LevelResult& level : levels) {
        // The plain mean of the three: 0.3, 0.6 and 0.9 give 0.6.
        wins.push_back((level.beginner.wins + level.regular.wins + level.expert.wins) / 3);
        expect(level.expert.wins > 0.1, engine::Concat("nobody wins level ", level.level));
    }
    expect(levels.front().beginner.wins > 0.6, "beginners lose the first level");
    expect(wins.back() < 0.6, "the last level is easy");
    for (std::size_t i = 1; i < wins.size(); i++) {
        // The first levels have fewer before them: level 3 is compared with two, level 7 and later
        // ones with six.
        const std::size_t count = std::min(i, kBefore);
        const double before = std::accumulate(&wins[i - count], &wins[i], 0.0) / double(count);
        // If those before are won half the time, a level is too easy from 0.75 up and too hard
        // from 0.15 down. A level may thus be harder by more than it may be easier.
        expect(wins[i] < before + kEasier,
               engine::Concat("level ", i + 1, " is much easier than those before"));
        expect(wins[i] > before - kHarder,
               engine::Concat("level ", i + 1, " is much harder than those before"));
    }
    return faults;
}

void PrintTable(const std::vector<LevelResult>& levels) {
    std::printf("level rounds goal");
    for (const Skill& skill : kSkills) std::printf(" %9s", skill.name);
    std::printf("\n");
    for (const LevelResult& level : levels) {
        std::printf("%5d %6d %4d", level.level, level.rounds, level.goal);
        // Eight places and the percent sign are as wide as the nine of the names above, which
        // keeps the columns in line.
        for (const auto result : kResults) std::printf(" %8.0f%%", 100 * (level.*result).wins);
        std::printf("\n");
    }
}

}

int main(int count, char** words) {
    Options options;
    const std::span arguments(words + 1, words + count);
    const std::vector<Option> known{
        {"--count", options.count},
        {"--seed", options.seed},
        {"--json", options.json},
        {"--check", options.check},
    };
    // The two forms of output exclude each other, so asking for both brings the help.
    if (!ReadOptions(arguments, known) || (options.json && options.check)) return PrintHelp(kHelp, arguments);
    // The 0 leaves a driver that the environment already names.
    setenv("SDL_AUDIODRIVER", "dummy", 0); // silent
    PrintLog();
    LoadLaneTables();
    const std::vector<LevelResult> levels = MeasureAll(options);
    if (options.check) {
        const std::vector<std::string> faults = FindFaults(levels);
        for (const std::string& fault : faults) std::printf("%s\n", fault.c_str());
        // Ends with 1 when there is a fault, so that a script can tell without reading the text.
        return !faults.empty();
    }
    if (options.json)
        std::printf("%s\n", engine::WriteJson(levels).c_str());
    else
        PrintTable(levels);
}
