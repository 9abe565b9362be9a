// Whatever the player has got, done and set is still there after a restart, and no less than was shown.
#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/net/DirectTransport.h"
#include "engine/scene/Scene.h"
#include "engine/scene/World.h"
#include "game/api/ShopRoutes.h"
#include "game/core/state/GameFramework.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/Facts.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

namespace {

// Each sign-in may open another question.
std::vector<std::string> KeptFacts() {
    std::vector<std::string> facts = KnownFacts(false);
    std::erase_if(facts, [](const std::string& fact) { return fact.starts_with("questions answered "); });
    return facts;
}

// As a new process begins: with nothing but what the disk has.
std::string AfterRestart(const std::vector<std::string>& before) {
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

// The next page asks for others in their place.
bool IsAnOfferOver() {
    return std::ranges::any_of(Shop().shopPackageList, [](const ShopPackage& package) {
        return Shop().GetPackageRemainTime(package.uuid) <= 0;
    });
}

// A match's result still counts what it brings.
bool IsInLobby() {
    const WindowBase* top = UIManager::Instance().GetTop();
    return top && top->WindowId() == EWindow::MainPage;
}

class SameAfterRestart final : public Expectation {
    void AtRest() override {
        constexpr double kPause = 60, kTrouble = 120; // seconds
        const double now = Clock::RealTime();
        if (now < next || now - DirectTransport::lastTrouble < kTrouble || !GameFramework::IsLoginSuccess ||
            RegularBowlingScene::Instance() || !IsInLobby())
            return;
        const std::vector<std::string> before = KeptFacts();
        if (before == std::exchange(known, before)) return;
        next = now + kPause;
        const auto told = Suppose([&] {
            if (!IsAnOfferOver()) return AfterRestart(before);
            NetworkManager::GetShopInfo({});
            Go(1);
            return AfterRestart(KeptFacts());
        });
        if (told && !told->empty()) Tell("a restart changes what the player has: ", *told);
    }

    std::vector<std::string> known;
    double next = 0;
};

}

EXPECTATION(SameAfterRestart)
