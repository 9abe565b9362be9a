// Plays the single levels without a picture and counts who wins. See --help.
#include "common/rules/ScoreKeeper.h"
#include "game/core/util/LoadResource.h"
#include "tools/src/Command.h"
#include "tools/src/LaneTables.h"
#include "tools/src/levels/LevelPlayer.h"

#include <nlohmann/json.hpp>
#include <numeric>

using namespace game;
using Json = nlohmann::ordered_json;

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
constexpr std::size_t kSkillCount = std::size(kSkills);
// The obstacles of a round, as players of each skill have met them.
using Pattern = std::array<Frames, kSkillCount>;

// A level's score when each of its rounds goes as one of those that were played.
int DrawScore(const std::vector<const Frames*>& rounds, std::mt19937& random) {
    const int count = int(rounds.size());
    BowlingScoreKeeper keeper(count);
    const auto pick = [&](const Frames& frames) { return frames[random() % frames.size()]; };
    for (int round = 1; round <= count; round++) {
        const Frames& frames = *rounds[round - 1];
        Frame frame = pick(frames);
        for (int thrown = 1, next = 1; !keeper.IsRoundFinish(round); thrown++) {
            const int fallen = next == 1 ? frame.first : frame.second;
            keeper.SetScoreMask(round, thrown, fallen);
            const bool cleared = next == 2 || fallen == kFullRack;
            next = cleared ? 1 : 2;
            if (cleared) frame = pick(frames);
        }
    }
    return keeper.totalScore();
}

Pattern PlayPattern(LevelPlayer& player, const RoundObstacleList& obstacles, const Options& options) {
    Pattern pattern;
    player.Meet(obstacles);
    for (std::size_t skill = 0; skill < kSkillCount; skill++)
        for (int i = 0; i < options.count; i++) {
            std::seed_seq luck{options.seed, unsigned(i)}; // the same for all patterns
            std::mt19937 random(luck);
            pattern[skill].push_back(player.Play(kSkills[skill], random));
        }
    return pattern;
}

// What players of one skill reach: the share of plays that are won, and the scores at each tenth of them.
Json MeasureSkill(const std::vector<const Frames*>& rounds, int goal, unsigned seed) {
    constexpr int kPlays = 400;
    std::mt19937 random(seed);
    std::vector<int> scores;
    for (int i = 0; i < kPlays; i++) scores.push_back(DrawScore(rounds, random));
    std::ranges::sort(scores);
    const auto lost = std::ranges::lower_bound(scores, goal) - scores.begin();
    Json tenths = Json::array();
    for (int i = 1; i < 10; i++) tenths.push_back(scores[i * kPlays / 10]);
    return {{"wins", 1 - double(lost) / kPlays}, {"tenths", tenths}};
}

// A row for each level, as --json prints it.
Json Measure(const Options& options) {
    LevelLane lane;
    LevelPlayer player(lane);
    std::map<std::string, Pattern> patterns; // by their obstacles as JSON: many levels share some
    Json report = Json::array();
    for (int id = 0; id < kLevelCount; id++) {
        const auto level = LoadResource<LevelConfig>(LevelConfigName(id));
        if (!level) std::exit(1); // which is logged
        std::vector<const Pattern*> rounds;
        for (const RoundObstacleList& obstacles : level->roundObstacleList) {
            const auto [pattern, isNew] = patterns.try_emplace(engine::WriteJson(obstacles));
            if (isNew) pattern->second = PlayPattern(player, obstacles, options);
            rounds.push_back(&pattern->second);
        }
        Json row{{"level", id + 1}, {"rounds", level->LevelRounds()}, {"goal", level->completeScore}};
        for (std::size_t skill = 0; skill < kSkillCount; skill++) {
            std::vector<const Frames*> frames;
            for (const Pattern* pattern : rounds) frames.push_back(&(*pattern)[skill]);
            row[kSkills[skill].name] = MeasureSkill(frames, level->completeScore, options.seed);
        }
        report.push_back(row);
    }
    return report;
}

double WinsOf(const Json& row, const Skill& skill) { return row[skill.name]["wins"].get<double>(); }

std::vector<std::string> FindFaults(const Json& report) {
    constexpr std::size_t kBefore = 6; // levels that one is compared with
    constexpr double kEasier = 0.25, kHarder = 0.35;
    const auto& [beginner, regular, expert] = kSkills;
    std::vector<std::string> faults;
    const auto expect = [&](bool holds, const std::string& fault) {
        if (!holds) faults.push_back(fault);
    };
    std::vector<double> wins; // of all skills
    for (const Json& row : report) {
        wins.push_back((WinsOf(row, beginner) + WinsOf(row, regular) + WinsOf(row, expert)) / 3);
        expect(WinsOf(row, expert) > 0.1, engine::Concat("nobody wins level ", wins.size()));
    }
    expect(WinsOf(report.front(), beginner) > 0.6, "beginners lose the first level");
    expect(wins.back() < 0.6, "the last level is easy");
    for (std::size_t i = 1; i < wins.size(); i++) {
        const std::size_t count = std::min(i, kBefore);
        const double before = std::accumulate(&wins[i - count], &wins[i], 0.0) / double(count);
        expect(wins[i] < before + kEasier,
               engine::Concat("level ", i + 1, " is much easier than those before"));
        expect(wins[i] > before - kHarder,
               engine::Concat("level ", i + 1, " is much harder than those before"));
    }
    return faults;
}

void Print(const Json& report) {
    std::printf("level rounds goal");
    for (const Skill& skill : kSkills) std::printf(" %9s", skill.name);
    std::printf("\n");
    for (const Json& row : report) {
        std::printf("%5d %6d %4d", row["level"].get<int>(), row["rounds"].get<int>(), row["goal"].get<int>());
        for (const Skill& skill : kSkills) std::printf(" %8.0f%%", 100 * WinsOf(row, skill));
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
    if (!ReadOptions(arguments, known)) return PrintHelp(kHelp, arguments);
    setenv("SDL_AUDIODRIVER", "dummy", 0); // silent
    PrintLog();
    LoadLaneTables();
    const Json report = Measure(options);
    if (options.check) {
        const std::vector<std::string> faults = FindFaults(report);
        for (const std::string& fault : faults) std::printf("%s\n", fault.c_str());
        return !faults.empty();
    }
    if (options.json)
        std::printf("%s\n", report.dump().c_str());
    else
        Print(report);
}
