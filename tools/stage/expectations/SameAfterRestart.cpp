// Whatever the player has got, done and set is the same after a restart of the game.
#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/net/DirectTransport.h"
#include "engine/scene/Scene.h"
#include "engine/scene/World.h"
#include "game/api/ShopRoutes.h"
#include "game/core/state/GameFramework.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/simulation/RegularBowlingScene.h"
#include "tools/stage/Facts.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

namespace {

// What a restart must not change. Each sign-in may open another question, so answers to these are left out.
std::vector<std::string> KeptFacts() {
    std::vector<std::string> facts = KnownFacts(false);
    std::erase_if(facts, [](const std::string& fact) { return fact.starts_with("questions answered "); });
    return facts;
}

// What differs after a restart, with nothing but what the disk has; empty if nothing does.
std::string ChangedByRestart(const std::vector<std::string>& before) {
    constexpr int kPatience = 30; // seconds
    World::Quit();
    std::error_code error;
    std::filesystem::remove(Assets::WritableFolder() / "game.lock", error); // the real game still has it
    Scene::Load("Boot", LoadMode::Single);
    Go(0);
    for (int i = 0; i < kPatience && !GameFramework::IsLoginSuccess; i++) Go(1);
    ComeToRest();
    return GameFramework::IsLoginSuccess ? Difference(before, KeptFacts()) : "";
}

// Whether a package's time has run out. The shop replaces it when it opens next, and so does a restart.
bool IsAnOfferOver() {
    return std::ranges::any_of(Shop().shopPackageList, [](const ShopPackage& package) {
        return Shop().GetPackageRemainTime(package.uuid) <= 0;
    });
}

class SameAfterRestart final : public Expectation {
    void AtRest() override {
        constexpr double kSecondsBetweenTries = 60;
        if (!CanTry()) return;
        const std::vector<std::string> facts = KeptFacts();
        if (facts == lastFacts) return;
        lastFacts = facts;
        nextTry = Clock::RealTime() + kSecondsBetweenTries;
        const std::string changed = Suppose([&] {
            if (!IsAnOfferOver()) return ChangedByRestart(facts);
            NetworkManager::GetShopInfo({});
            Go(1);
            return ChangedByRestart(KeptFacts());
        });
        if (!changed.empty()) Tell("a restart changes what the player has: ", changed);
    }

    // Only in the lobby: elsewhere something may still be counted, such as what a match brings.
    bool CanTry() const {
        constexpr double kTrouble = 120; // seconds: the game may have missed something
        const double now = Clock::RealTime();
        return now >= nextTry && now - DirectTransport::lastTrouble >= kTrouble &&
               GameFramework::IsLoginSuccess && !RegularBowlingScene::Instance() && IsPage(EWindow::MainPage);
    }

    std::vector<std::string> lastFacts; // that a restart was tried with
    double nextTry = 0;                 // on the real-time clock
};

}

EXPECTATION(SameAfterRestart)
