// Begins the game against servers in this program, for scripted runs and tests:
//
//     StageServers servers;
//     servers.StartAsKnownGuest(); // then run frames until GameFramework::IsLoginSuccess
#pragma once
#include "common/records/AccountRecords.h"
#include "engine/assets/Assets.h"
#include "engine/base/TempFolder.h"
#include "server/net/DirectServers.h"

// Loads the game's first scene with the settings of a guest who has played before, and so signs in without
// a touch. `then` runs first: the settings are open by then, and nothing has been sent.
void StartAsGuest(std::function<void()> then);
// Lets the device's account have played so many matches, which opens features, and seen the guides up to
// `last`.
void LetHavePlayed(game::server::Servers& servers, const std::string& deviceId, int matches = 0,
                   game::ETutorialType last = game::ETutorialType::BallChange);

class StageServers : private engine::TempFolder, public game::server::DirectServers {
public:
    // Whom the servers believe about accounts and payments outside the game. On a desktop nobody, since it
    // has neither a store nor a social network; only tests of these want everybody.
    enum class Outside { Nobody, Everybody };
    struct Money {
        std::int64_t coins = 0, cash = 0;
        bool operator==(const Money&) const = default;
    };

    explicit StageServers(Outside trusted = Outside::Nobody,
                          const std::filesystem::path& package = engine::Assets::PackageFolder());
    ~StageServers();
    static StageServers* Running() { return running; } // null when none run
    static inline std::filesystem::path folder;        // what they store; empty when none run

    // ---- to begin the game. Both load its first scene in the next frame, until which the servers must live
    // Meets the terms, the sign-in and the tutorial.
    void StartAsNewPlayer(const std::string& language = "English");
    // As the two functions above say. Whoever has played matches also has friends, balls and much else.
    void StartAsKnownGuest(int matches = 0, game::ETutorialType last = game::ETutorialType::BallChange);

    // ---- about the player who is signed in
    void SignInElsewhere();     // on another device, which ends the game on this one
    void PassLevels(int count); // so that the next one is open
    void EarnCoins(int count);
    std::optional<Money> Balance(); // nothing before the sign-in
    // All that the servers have stored, a line for each topic, without what changes by itself, such as times.
    std::string Kept();

private:
    static inline StageServers* running = nullptr; // there is only one at a time
    void MeetOthers();
    void HaveSomeOfAll();
};
