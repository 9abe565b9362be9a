// Begins the game against servers in this program, for scripted runs and tests:
//
//     StageServers servers;
//     servers.StartAsKnownGuest(); // then run frames until GameFramework::IsLoginSuccess
#pragma once
#include "common/records/AccountRecords.h"
#include "engine/assets/Assets.h"
#include "engine/base/TempFolder.h"
#include "server/net/DirectServers.h"

// Loads the game's first scene with settings of somebody who has been here. `then` runs before anything else
// does; the game's own settings are open by then.
void StartAsKnownGuest(std::function<void()> then);
// Matches that were played open features. Guides after the last one that was seen are still to come.
void FinishTutorials(game::server::Servers& servers, const std::string& deviceId, int matches = 0,
                     game::ETutorialType last = game::ETutorialType::BallChange);

class StageServers : private engine::TempFolder, public game::server::DirectServers {
public:
    // Whom the server believes about accounts and payments elsewhere. A desktop has neither store nor social
    // network.
    enum class Outside { Nobody, Everybody };
    explicit StageServers(Outside trusted = Outside::Nobody,
                          const std::filesystem::path& package = engine::Assets::PackageFolder());
    ~StageServers();
    static inline std::filesystem::path folder;        // of those that run
    static StageServers* Running() { return running; } // or null
    // All that they have stored about the player who is signed in, a line for each topic, without what passes
    // by itself.
    static std::string Kept();

    // Loads the game's first scene. A new player meets the terms, the sign-in and the tutorial; a known guest
    // signs in without a touch and has seen all guides up to the last one.
    void StartAsNewPlayer(const std::string& language = "English");
    void StartAsKnownGuest(int matches = 0, // after some, with friends and belongings
                           game::ETutorialType last = game::ETutorialType::BallChange);

    void SignInElsewhere();     // another device takes the player's account
    void PassLevels(int count); // for the player who is signed in
    void EarnCoins(int count);  // the same player
    // The same player's coins and cash; nothing before the sign-in.
    std::optional<std::pair<std::int64_t, std::int64_t>> Balance();

private:
    static inline StageServers* running = nullptr;
    void MeetOthers();
    void HaveSomeOfAll();
};
