// The functions of GameFramework that ask before the player leaves something of value.
#include "game/core/state/GameFramework.h"

#include "engine/base/Clock.h"
#include "game/core/util/LocalizeKey.h"
#include "game/ui/framework/UIManager.h"

namespace game {

namespace {

// How far the player is with leaving, and what closing the window does then. A double click counts as one.
enum class ELeaving {
    No,     // closing asks, if leaving has a price
    Asked,  // the player reads the price; closing agrees to it
    Telling // they have agreed, and the server hears the last word of the stake; closing quits at once
};

struct {
    ELeaving step = ELeaving::No;
    int framesAsked = 0;    // in which the question was shown
    double answersFrom = 0; // in real time: until then, closing again is only a double click

    void IgnoreDoubleClick() {
        constexpr double kDoubleClickSeconds = 1;
        answersFrom = engine::Clock::RealTime() + kDoubleClickSeconds;
    }
} leaving;

std::weak_ptr<Stake> atStake; // held by who has called Hold

// Tells the server the last word, and calls `leave` afterwards. False if there is none: the caller leaves.
bool TellFirst(const std::function<void()>& leave) {
    const auto stake = atStake.lock();
    const auto onTold = [leave] { // may be called twice: the second time does nothing
        const bool isAwaited = leaving.step == ELeaving::Telling;
        leaving.step = ELeaving::No;
        if (isAwaited) leave();
    };
    leaving.step = ELeaving::Telling;
    if (stake && stake->lastWord && stake->lastWord(onTold)) return true;
    leaving.step = ELeaving::No;
    return false;
}

void TellAndLeave(const std::function<void()>& leave) {
    if (!TellFirst(leave)) leave();
}

}

void GameFramework::UpdateLeaving() {
    constexpr int kFramesUntilSeen = 3; // the first ones with the question may be long
    if (leaving.step != ELeaving::Asked || leaving.framesAsked >= kFramesUntilSeen) return;
    leaving.framesAsked++;
    leaving.IgnoreDoubleClick();
}

std::shared_ptr<void> GameFramework::Hold(Stake stake) {
    const auto held = std::make_shared<Stake>(std::move(stake));
    atStake = held;
    return held;
}

std::string GameFramework::PriceOfLeaving() {
    const auto stake = atStake.lock();
    return stake && stake->price ? stake->price() : "";
}

void GameFramework::AskToLeave(std::function<void()> leave) {
    const std::string price = PriceOfLeaving();
    if (price.empty()) return leave();
    leaving.step = ELeaving::Asked; // if the server is being told: this question then counts, not that answer
    leaving.framesAsked = 0;
    const auto stay = [] { leaving.step = ELeaving::No; };
    const auto agree = [=] {
        stay();
        leave();
    };
    // The price has changed. Without one, what was at stake has ended: the player stays, and sees how.
    const auto askAnew = [=] {
        stay();
        if (!PriceOfLeaving().empty()) AskToLeave(leave);
    };
    UIManager::Instance().ShowMessage({.isFinal = true,
                                       .comesFirst = true,
                                       .isNoMain = true,
                                       .content = price,
                                       .okString = LocalizeKey::Get(LocalizeKey::LEAVE),
                                       .noString = LocalizeKey::Get("battle_keep_playing"),
                                       .okHandler = agree,
                                       .noHandler = stay,
                                       .isOver = [price] { return PriceOfLeaving() != price; },
                                       .overHandler = askAnew});
}

// Also begins what has to come before the end (ELeaving).
bool GameFramework::MayQuit(bool byPlayer) {
    const bool isDoubleClick =
        leaving.step != ELeaving::No && engine::Clock::RealTime() <= leaving.answersFrom;
    if (byPlayer && isDoubleClick) return false;
    leaving.IgnoreDoubleClick();
    if (leaving.step == ELeaving::Telling) return true;
    isShutDown = !byPlayer;
    const bool hasAgreed = leaving.step == ELeaving::Asked;
    if (hasAgreed || !byPlayer || PriceOfLeaving().empty()) return !TellFirst(QuitGame);
    AskToLeave([] { TellAndLeave(QuitGame); });
    return false;
}

void GameFramework::SignInAnew() {
    AskToLeave([] { TellAndLeave(ReloadGame); });
}

}
