// Plays at random: whatever a player can do to the game, in any order and at any moment. Watch notices when
// that breaks something, and Expectations what players would find wrong.
#pragma once
#include "engine/math/Vectors.h"
#include "engine/net/DirectTransport.h"
#include "tools/src/monkey/Curiosity.h"
#include "tools/src/monkey/Watch.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Stage.h"
#include "tools/stage/StageServers.h"
#include "tools/stage/expectations/Expectations.h"

#include <random>

namespace engine {
class Camera;
}
namespace game {
class BowlingBall;
}

class Monkey {
public:
    // Given a window, it goes there again and again.
    Monkey(Stage& stage, unsigned seed, std::optional<game::EWindow> window);
    Monkey(const Monkey&) = delete; // the game's signals reach this one

    // ---- what it needs of the servers. All but `others` must be set before it acts
    std::function<StageServers::Money()> wallet; // what the player has; the game must agree
    std::function<void()> opponentLeaves;        // the match, if there is one
    std::function<void(double days)> passDays;   // until the player comes back
    std::function<std::string()> others;         // do something with the player, and tell what
    // From now on, replies get lost, garbled and repeated on the way.
    void Spoils(engine::DirectTransport& transport) {
        spoiled = &transport;
        watch.isConnectionPoor = true;
    }

    // ---- what it does
    void TellAll() { watch.tells = true; } // it says all that it does
    void Seek(game::EWindow window);       // learns the way there
    void Act();                            // does one thing
    // Goes where it can throw, before anything else.
    void WantToThrow(bool wants) { curiosity.wantsToThrow = wants; }

    // ---- how it went
    bool HasThrown() const { return watch.Throws() > 0; }
    double SecondsSpent() const { return watch.Spent(); } // without those that it looked away
    void Tell(const std::string& fault) {                 // that others have found
        watch.Tell(fault);
        ShowFault();
    }
    int Faults() const { return watch.Faults(); }
    void Report() const { // prints where it has been
        curiosity.Report();
        watch.Report();
    }
    bool HasBeenAt(game::EWindow window) const { return curiosity.HasBeenAt(window); }

private:
    struct Habit;
    using Habits = std::span<const Habit>;

    void ChooseAndAct();
    void Follow(Habits habits);
    void ShowFault(); // leaves a picture

    // ---- chance
    int Below(int count) { return int(random() % unsigned(count)); } // from 0
    bool OneIn(int count) { return Below(count) == 0; }              // of so many times
    bool FlipsCoin() { return Below(2) == 1; }
    template <class List> auto& OneOf(List& list) { return list[Below(int(std::size(list)))]; }
    float Part() { return float(Below(1000)) / 1000; }                              // from 0 to 1
    engine::Vec2 Anywhere() { return ScreenSize() * engine::Vec2{Part(), Part()}; } // on the screen

    // ---- how it does something
    void Look(); // and restarts the game when nothing leads on
    void Run(float seconds);
    void Swipe(int finger, engine::Vec2 from, engine::Vec2 to, float seconds);
    void Do(const Deed& deed, const std::function<void()>& act); // and asks what players expect of it
    void Rest();                                                 // until nothing moves, and asks the same

    // ---- its habits
    void Touch(); // a control
    void Hit();   // any place
    void TapOn(); // many times in one place
    void Drag();
    void Throw();
    void ChooseBall(const engine::Camera& camera);
    void UseManyFingers();
    void GoBack();
    void Type();
    void Resize(); // the screen
    void LookAway();
    void ChangeLanguage();
    void Restart();
    void RestartSometime();
    void ComeBack();        // another day
    void CompareBalances(); // on the screen, in the game and on the server
    void SpoilReply();
    void MeetOthers();

    engine::DirectTransport* spoiled = nullptr; // null: all replies arrive
    Stage& stage;
    std::mt19937 random;
    Hand hand;
    Watch watch;
    Expectations expectations{[this](const std::string& fault) { watch.Tell(fault); }};
    Curiosity curiosity;
    std::vector<SeenControl> choices; // what can be touched now
    bool isPatient = false;           // waits for what it has done, rather than going on at once
    double moodEnds = 0;              // when that changes, on the real-time clock
    std::vector<engine::Handle<game::BowlingBall>> balls; // that are offered now
    int signalsToRestart = 0; // it restarts amid one of the game's next signals; 0: it doesn't plan to
    std::vector<engine::Connection> signals;
};
