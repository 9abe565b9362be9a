// Goes through the game as a new player does, by touches alone, and leaves a picture of every place.
#include "engine/base/Settings.h"
#include "engine/scene/World.h"
#include "game/core/settings/Preferences.h"
#include "tools/src/Command.h"
#include "tools/src/journey/Clubs.h"
#include "tools/src/journey/Demands.h"
#include "tools/src/journey/Equipment.h"
#include "tools/src/journey/Events.h"
#include "tools/src/journey/FirstDays.h"
#include "tools/src/journey/Friends.h"
#include "tools/src/journey/Goals.h"
#include "tools/src/journey/Guides.h"
#include "tools/src/journey/Lobby.h"
#include "tools/src/journey/OtherValues.h"
#include "tools/src/journey/Ranks.h"
#include "tools/src/journey/Rewards.h"
#include "tools/src/journey/Shop.h"
#include "tools/src/journey/Steps.h"
#include "tools/stage/Bowler.h"
#include "tools/stage/FunModes.h"
#include "tools/stage/Offers.h"
#include "tools/stage/StageServers.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/Tutorial.h"

using namespace engine;
using namespace game;

namespace {

constexpr const char* kUsage =
    R"(usage: tools/journey DIR [--first-days | --other-values] [--quick] [--frames N] [--size 1080x1920]
       [--language English]

Begins as a new player: signs in, learns to throw, enters a match and leaves it, and opens every page of the game, all
by touches, and puts pictures into DIR. Ends with 0 when all places were reached, and all there was as players take
for granted (tools/stage/expectations).

--first-days    the player stays instead: plays on, and follows every guide
--other-values  the server tells the opposite of all that it tells players alike, such as the classic ladder
--quick         only looks at each place; else it tries there what can be touched, which takes longer
--frames        films all of it, every Nth frame, and lists in motion.txt what came, went or jumped at once; looks only
)";

// ---- a new player

constexpr std::initializer_list<Step> kAfterTutorial = {
    {EWindow::Quest, "yes"}, {EWindow::ChooseNation, "Nation"}, {EWindow::ChooseNation, "freeChoose"}};
// The last step has no control: Follow returns while the search is still going on, and ThrowOnce
// takes over from there.
constexpr std::initializer_list<Step> kToMatch = {
    {EWindow::MainPage, "play"}, {EWindow::MapChooseWnd, "play"}, {EWindow::MatchSearch}};
// Gives up the match after one throw, by way of the pause and its confirmation, so the result
// comes without playing to the end.
constexpr std::initializer_list<Step> kOutOfMatch = {{EWindow::Battle, "pause"},
                                                     {EWindow::BattleSetting, "exit"},
                                                     {EWindow::CommonPopup, "ok"},
                                                     {EWindow::MatchResult, "leave"}};

// From the first start of the game to the search for the first match.
bool ComeToFirstMatch(Stage& stage, StageServers& servers, const std::string& language) {
    stage.BeginChapter("new player");
    servers.StartAsNewPlayer(language);
    return Follow(stage, {{EWindow::License, "agree"}, {EWindow::Login, "guest"}}) &&
           PlayTutorial(stage, false) && Follow(stage, kAfterTutorial) && RefuseOffers(stage) &&
           Follow(stage, kToMatch);
}

// Waits for the end of the search.
bool ThrowOnce(Stage& stage) {
    constexpr float kLongestSearch = 90; // seconds, with the opponent's first turn
    Bowler bowler(stage);
    // A search that takes too long gives false and no throw is tried.
    return stage.RunUntil([&] { return bowler.IsAsked(); }, kLongestSearch) && bowler.Throw();
}

// ---- all the rest

bool PlayFunModes(Stage& stage) {
    using enum FunPlayType;
    // Stops at the first mode that fails; the later ones aren't played.
    return std::ranges::all_of(std::array{drunkBowling, dominoBowling, strikeMaster},
                               [&](FunPlayType mode) { return PlayFunMode(stage, mode); });
}

// Each begins anew, with another player. So what comes of a throw changes nothing in later chapters.
struct Chapter {
    const char* name;
    // Decides what is open to the guest, so a sight must stand in a chapter with enough of them:
    // friends need 2, clubs 8.
    int matches; // that the player has played before
    // Seen in this order in one run of the game, each beginning where the last one ended. One that
    // fails ends the chapter.
    std::vector<bool (*)(Stage&)> sights;
    int week = 0; // in which it happens
};
constexpr int kFriendsAreOpen = 2, kAllIsOpen = 8; // after so many matches
// The four treasure chapters differ in their week alone, 0 to 3, and so run the same sight on
// different treasures.
const Chapter kChapters[] = {
    {"challenge", 0, {PlayChallenge}},
    {"pages", kFriendsAreOpen, {SeePages, SeeProfiles, SeeFriends, SeeMyself, SeeRanks, SeeShop, SeeRewards}},
    {"equipment", kFriendsAreOpen, {SeeEquipment}},
    {"clubs", kAllIsOpen, {SeeClubs}},
    {"goals", kAllIsOpen, {SeeGoals, PayForOffers}},
    {"events", kAllIsOpen, {SeeEvents}},
    {"fun modes", kAllIsOpen, {PlayFunModes}},
    {"season's end", kAllIsOpen, {SeeSeasonEnd}},
    {"treasure", kAllIsOpen, {SeeTreasure}}, // another one each week
    {"second treasure", kAllIsOpen, {SeeTreasure}, 1},
    {"third treasure", kAllIsOpen, {SeeTreasure}, 2},
    {"fourth treasure", kAllIsOpen, {SeeTreasure}, 3},
};

// Needs servers that have just been made and a game that has quit. The order counts: time and
// settings must be in place before the guest starts, as the game takes them up then.
void Begin(const Chapter& chapter, Stage& stage, StageServers& servers, const std::string& language) {
    constexpr double kWeek = 7 * 24 * 3600; // seconds
    // Week 3 puts the servers 3 * 604800 = 1814400 seconds ahead. It is set and not added to, so
    // no chapter inherits the time of another.
    servers.ahead = chapter.week * kWeek;
    stage.BeginChapter(chapter.name);
    // Clears what the chapter before left behind. The language goes in after that, or it would be
    // lost with the rest.
    Settings::RemoveAll();
    Preferences::defaultLanguage = language;
    Settings::Save(); // the game reads them anew
    servers.StartAsKnownGuest(chapter.matches);
}

bool See(const Chapter& chapter, Stage& stage) {
    // Offers are refused twice, since news can be followed by more of them. The step without a
    // control only makes sure that the lobby is there, and pictures it, before the sights begin.
    return RefuseOffers(stage) && Follow(stage, {{EWindow::MainPage}}) && FollowNews(stage) &&
           RefuseOffers(stage) && std::ranges::all_of(chapter.sights, [&](auto see) { return see(stage); });
}

// The new player's way comes first and on its own servers; then each chapter gets a fresh game and
// fresh servers. The first failure ends the journey, as later chapters aren't tried.
bool SeeAll(Stage& stage, const std::string& language) {
    constexpr auto kOutside = StageServers::Outside::Everybody; // the way leads through the store, too
    // Optional, so that the servers can be ended and made again within one function; what is left
    // of them ends with it on any return.
    std::optional<StageServers> servers(kOutside);              // only one at a time
    if (!ComeToFirstMatch(stage, *servers, language) || !ThrowOnce(stage) || !Follow(stage, kOutOfMatch) ||
        !RefuseOffers(stage))
        return false;
    for (const Chapter& chapter : kChapters) {
        World::Quit();
        stage.Run(0); // lets the game end before its servers do
        // Ended explicitly before the next ones are made, and after the game, which still talks to
        // them until it has quit.
        servers.reset();
        servers.emplace(kOutside);
        Begin(chapter, stage, *servers, language);
        if (!See(chapter, stage)) return false;
    }
    return true;
}

// The servers stay the same for both parts: the first days go on with the player who has just come
// to the first match.
bool FollowGuides(Stage& stage, const std::string& language) {
    StageServers servers;
    return ComeToFirstMatch(stage, servers, language) && SpendFirstDays(stage, servers);
}

struct Options {
    std::filesystem::path folder;
    Offscreen::Size size;
    std::string language = "English";
    bool isGuided = false, hasOtherValues = false;
    bool isQuick = false;   // tries nothing at the places
    int framesAPicture = 0; // of a film of all; 0: there is none
};

// Nothing when they make no sense, alone or together.
std::optional<Options> ParseOptions(std::span<char* const> words) {
    // The folder has to be the first word. A dash there, as in "--quick DIR", means that it is
    // missing, and the usage is printed instead.
    if (words.empty() || words[0][0] == '-') return {};
    Options options;
    options.folder = words[0];
    // Ties each word to a field of the options above, whose defaults stay for words that aren't
    // given.
    const std::vector<Option> known{
        {"--first-days", options.isGuided}, {"--other-values", options.hasOtherValues},
        {"--quick", options.isQuick},       {"--frames", options.framesAPicture},
        {"--size", options.size},           {"--language", options.language},
    };
    // The two ways exclude each other, because Travel can take only one of them.
    if (!ReadOptions(words.subspan(1), known) || (options.isGuided && options.hasOtherValues)) return {};
    // A film implies a quick look, also without --quick: "DIR --frames 3" sets both, and main then
    // leaves out PrepareToSuppose.
    if (options.framesAPicture > 0) options.isQuick = true;
    return options;
}

// Without either option the whole tour is made, which is the longest way.
bool Travel(Stage& stage, const Options& options) {
    if (options.hasOtherValues) return PlayWithOtherValues(stage);
    if (options.isGuided) return FollowGuides(stage, options.language);
    return SeeAll(stage, options.language);
}

}

// The try spans the whole body, so an exception from any step ends with its message and 1. The
// stage and the demands have been destroyed by the time the handler runs.
int main(int count, char** words) try {
    // Leaves out the program's name. The span can be empty, which ParseOptions checks before it
    // looks at the first word.
    const std::span arguments(words + 1, words + count);
    const std::optional<Options> options = ParseOptions(arguments);
    if (!options) return PrintHelp(kUsage, arguments);
    if (!options->isQuick) PrepareToSuppose(); // before the screen opens
    Stage stage(options->folder, options->size);
    // Before the journey starts, so that the film has its first frames, too.
    if (options->framesAPicture > 0) stage.FilmAll(options->framesAPicture);
    // Made after the stage that it refers to, so it goes before it, and before the journey, which
    // it is to watch from the start.
    Demands demands(stage);
    const bool hasArrived = Travel(stage, *options);
    // Two things are needed for 0: the end of the way, and the demands met along it. When the way
    // was cut short, the demands aren't asked.
    return hasArrived && demands.AreMet() ? 0 : 1;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
