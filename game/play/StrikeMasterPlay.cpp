#include "game/play/StrikeMasterPlay.h"

#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"
#include "game/play/battle/BattleTipUI.h"

namespace game {

namespace {
constexpr float kCurtainSeconds = 0.25f;
}

void StrikeMasterPlay::PrepareData() {
    FunPlay::PrepareData();
    for (const EloData& league : Module<GameDataHub>::Instance()->GetAllData<EloData>())
        if (const auto* hall = FindRow<SceneConfigData>(league.sceneId)) lanes.push_back(hall);
    Module<MatchInfoKeeper>::Instance()->battleSceneName = lanes.at(0)->scenePath;
}

LaneSetup StrikeMasterPlay::DescribeLane() const {
    const float start = FunPlay::DescribeLane().startOffset;
    LaneSetup setup = LaneSetup::Of(*lanes.at(lane));
    setup.startOffset = start;
    return setup;
}

void StrikeMasterPlay::NewRound() {
    const std::size_t next = std::min(std::size_t(currentRound), lanes.size() - 1);
    const std::string& name = lanes[next]->scenePath;
    const bool isSame = name == lanes[lane]->scenePath;
    lane = next;
    if (isSame) return FunPlay::NewRound();
    Hud().CloseCurtain(kCurtainSeconds);
    CallAfter(*this, kCurtainSeconds, [this, &name] { ChangeLane(name, [this] { isLaneNew = true; }); });
}

void StrikeMasterPlay::Update() {
    FunPlay::Update();
    if (!isLaneNew || IsPaused()) return;
    isLaneNew = false;
    Hud().OpenCurtain(kCurtainSeconds);
    FunPlay::NewRound();
}

void StrikeMasterPlay::CheckThrowResult() {
    RegularPlay::CheckThrowResult();
    hasMissed = !AreAllDown();
    GameLog::Log(hasMissed ? "Check throw strike False" : "Check throw strike True");
    if (hasMissed) {
        Tips().Miss();
    } else {
        strikes++;
        Tips().Strike();
    }
    Hud().SetStrikeMasterScore(strikes);
}

// The strikes so far count.
void StrikeMasterPlay::OnLaneFailed() { strikes > 0 ? PlayFinish() : FunPlay::OnLaneFailed(); }

}
