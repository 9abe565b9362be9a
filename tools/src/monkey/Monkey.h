// Plays at random: whatever a player can do to the game, in any order and at any moment.
#pragma once
#include "engine/math/Vectors.h"
#include "engine/net/DirectTransport.h"
#include "engine/platform/Offscreen.h"
#include "game/ui/framework/EWindow.h"
#include "tools/src/monkey/Watch.h"
#include "tools/stage/Hands.h"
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
    // Given a window, it opens that again and again.
    Monkey(engine::Offscreen& screen, unsigned seed, std::optional<game::EWindow> window);

    // What the server says the player has: coins and cash. Once the lobby is quiet, all must agree.
    std::function<std::pair<std::int64_t, std::int64_t>()> wallet;
    std::function<std::string()> others; // do something with the player, and tell what
    // Its replies get lost, garbled and repeated from now on.
    void Spoils(engine::DirectTransport& transport) {
        spoiled = &transport;
        watch.isConnectionPoor = true;
    }

    void Act();
    void GoThrow(); // whatever leads to a throw: to a lane first
    bool HasThrown() const { return watch.Throws() > 0; }
    int Faults() const { return watch.Faults(); }
    void Report() const; // where it has been

private:
    struct Habit;

    void Choose(); // what to do next, and do it
    void Look();   // for what can be touched now
    int Below(int count) { return int(random() % unsigned(count)); }
    float Part() { return float(Below(1000)) / 1000; }
    engine::Vec2 Anywhere();
    void Run(float seconds) { screen.Run(seconds, Below(12) == 0); }
    void Swipe(int finger, engine::Vec2 from, engine::Vec2 to, float seconds);
    void Do(const Deed& deed, const std::function<void()>& act); // and ask what is expected of it
    void Rest();                                                 // until nothing moves, then ask the same
    void Restart();
    void ShowFault(); // a picture

    // ---- what it does
    void Touch();
    void Hit();
    void Drag();
    void Throw();
    void UseManyFingers();
    void GoBack();
    void Type();
    void Resize();
    void LookAway();
    void Speak();
    void RestartSometime();
    void OpenWindow();
    void Count();
    void SpoilReply();
    void MeetOthers();

    engine::DirectTransport* spoiled = nullptr;
    engine::Offscreen& screen;
    std::mt19937 random;
    Watch watch;
    Expectations expectations{[this](const std::string& fault) { watch.Tell(fault); }};
    std::optional<game::EWindow> window;
    std::vector<SeenControl> choices;
    std::map<std::string, int> touched;                   // by name
    std::map<const engine::ComponentType*, int> visits;   // of windows
    std::vector<engine::Handle<game::BowlingBall>> balls; // that can be chosen
    std::mt19937 chance;                                  // for replies
    bool isCounting = false;                              // with a good connection
    int signalsToRestart = 0;                             // counts down; 0: none is planned
    std::vector<engine::Connection> signals;
};
