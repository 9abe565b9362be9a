// Whatever the player has got, done and set is still there after a restart, and no less than was shown.
#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/base/Text.h"
#include "engine/net/DirectTransport.h"
#include "engine/scene/Scene.h"
#include "engine/scene/World.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/settings/Preferences.h"
#include "game/core/state/GameFramework.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/FragmentManager.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

namespace {

// A line for each.
std::string Belongings() {
    const UserInfoKeeper& player = Player();
    const EquipDataKeeper& equipment = *Module<EquipDataKeeper>::Instance();
    std::string all;
    const auto add = [&](const auto&... words) { all += Concat(words..., '\n'); };
    add("coins ", player.coin);
    add("cash ", player.cash);
    add("picture ", player.avatarId, ", flag ", player.nationId);
    add("rating ", player.eloScore, ", level ", player.currentLevel);
    add("sound ", AudioManager::Instance().IsSoundOn(), ", music ", AudioManager::Instance().IsMusicOn());
    add("language ", Preferences::defaultLanguage.Get());
    std::map<std::string, std::string> balls;
    for (const auto* owned : {&equipment.GetOwnedBallList(), &equipment.GetOwnedPinList()})
        for (const EquipItem& item : *owned)
            balls[item.uuid] = Concat("ball ", item.id, ": level ", item.level, ", class ", item.quality,
                                      ", experience ", item.exp, ", locked ", item.locked);
    for (const auto& [uuid, ball] : balls) add(ball);
    for (const std::string& uuid : equipment.equipBallUuids()) add("in use ", balls[uuid]);
    add("pins in use ", balls[equipment.currentPinUuid()]);
    std::map<int, int> materials;
    for (const MaterialItem& item : player.materialList) materials[item.id] = item.num;
    for (const auto& [id, count] : materials)
        if (count > 0) add("material ", id, ": ", count);
    for (const auto& [id, item] : Module<FragmentManager>::Instance()->Fragments())
        if (item.exp > 0) add("shards ", id, ": ", item.exp);
    return all;
}

// As a new process begins: with nothing but what the disk has.
std::string AfterRestart() {
    constexpr int kPatience = 30; // seconds
    World::Quit();
    std::error_code error;
    std::filesystem::remove(Assets::WritableFolder() / "game.lock", error); // the real game still has it
    Scene::Load("Boot", LoadMode::Single);
    Go(0);
    for (int i = 0; i < kPatience && !GameFramework::IsLoginSuccess; i++) Go(1);
    ComeToRest();
    return GameFramework::IsLoginSuccess ? Belongings() : "";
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
        const std::string before = Belongings();
        if (before == std::exchange(known, before)) return;
        next = now + kPause;
        const std::string after = Suppose(AfterRestart).value_or("");
        if (after.empty() || after == before) return;
        const auto lines = Split(before, "\n"), others = Split(after, "\n");
        const auto [one, other] = std::ranges::mismatch(lines, others);
        Tell("a restart changes what the player has: ", one == lines.end() ? "" : *one, " or ",
             other == others.end() ? "" : *other);
    }

    std::string known;
    double next = 0;
};

}

EXPECTATION(SameAfterRestart)
