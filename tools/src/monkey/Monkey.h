// Plays at random: whatever a player can do to the game, in any order and at any moment.
#pragma once
#include "engine/math/Vectors.h"
#include "engine/net/DirectTransport.h"
#include "game/ui/framework/EWindow.h"
#include "tools/src/monkey/Watch.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Stage.h"
#include "tools/stage/expectations/Expectations.h"

#include <map>
#include <optional>
#include <random>

namespace engine {
class Component;
struct ComponentType;
class TouchTarget;
}
namespace game {
class BowlingBall;
}

class Monkey {
public:
    // Given a window, it goes there again and again.
    Monkey(Stage& stage, unsigned seed, std::optional<game::EWindow> window);

    // What the server says the player has: coins and cash. Once the lobby is quiet, all must agree.
    std::function<std::pair<std::int64_t, std::int64_t>()> wallet;
    std::function<std::string()> others;       // do something with the player, and tell what
    std::function<void()> opponentLeaves;      // the match, if there is one
    std::function<void(double days)> passDays; // until the player comes back
    // Its replies get lost, garbled and repeated from now on.
    void Spoils(engine::DirectTransport& transport) {
        spoiled = &transport;
        watch.isConnectionPoor = true;
    }

    void TellAll() { watch.tells = true; }
    void SeekWindow();
    void Act();
    bool HasThrown() const { return watch.Throws() > 0; }
    bool wantsToThrow = false;                            // before anything else
    double SecondsSpent() const { return watch.Spent(); } // without those that it looked away
    int Faults() const { return watch.Faults(); }
    void Report() const; // where it has been
    bool HasBeenAt(game::EWindow window) const;

private:
    struct Habit;

    using Habits = std::span<const Habit>;
    void Choose(); // what to do next, and do it
    void Follow(Habits habits);
    void Look(); // for what can be touched now
    int Below(int count) { return int(random() % unsigned(count)); }
    float Part() { return float(Below(1000)) / 1000; }
    float Novelty(const SeenControl& control) const;
    float Promise(const SeenControl& control) const;
    void LearnWay();
    engine::Vec2 Anywhere();
    void Run(float seconds);
    void Swipe(int finger, engine::Vec2 from, engine::Vec2 to, float seconds);
    void Do(const Deed& deed, const std::function<void()>& act); // and ask what is expected of it
    void Rest();                                                 // until nothing moves, then ask the same
    void Restart();
    void ShowFault(); // a picture

    // ---- what it does
    void Touch();
    void Hit();
    void TapOn();
    void Drag();
    void Throw();
    void UseManyFingers();
    void GoBack();
    void Type();
    void Resize();
    void LookAway();
    void Speak();
    void RestartSometime();
    void ComeBack();
    void Win();
    void Count();
    void SpoilReply();
    void MeetOthers();

    engine::DirectTransport* spoiled = nullptr;
    Stage& stage;
    std::mt19937 random;
    Hand hand;
    Watch watch;
    Expectations expectations{[this](const std::string& fault) { watch.Tell(fault); }};
    std::optional<game::EWindow> window;
    std::vector<SeenControl> choices;
    struct Known {
        int touches = 0;
        float promise = 0; // how much that is new lies behind it
    };
    std::map<std::string, Known> known; // by name
    std::string touched;                // last
    bool isPatient = false;             // waits for what it has done
    double moodEnds = 0;
    std::map<const engine::ComponentType*, int> visits;   // of windows
    std::vector<engine::Handle<game::BowlingBall>> balls; // that can be chosen
    int signalsToRestart = 0;                             // counts down; 0: none is planned
    std::vector<engine::Connection> signals;
};
