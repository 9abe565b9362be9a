#include "game/play/StrikeMasterPlay.h"

#include "game/data/GameDataHub.h"
#include "game/play/battle/BattleTipUI.h"

namespace game {

static constexpr float kCurtainSeconds = 0.25f; // to close or open it, while the lane changes behind it

void StrikeMasterPlay::PrepareData() {
    FunPlay::PrepareData();
    for (const EloData& league : Tables().GetAllData<EloData>())
        if (const auto* hall = FindRow<SceneConfigData>(league.sceneId)) lanes.push_back(hall);
    Match().battleSceneName = lanes.at(0)->scenePath;
}

// The lane is as in the ladder, but the ball starts where it does in all fun modes.
LaneSetup StrikeMasterPlay::DescribeLane() const {
    LaneSetup setup = LaneSetup::Of(*lanes.at(lane));
    setup.startOffset = FunPlay::DescribeLane().startOffset;
    return setup;
}

void StrikeMasterPlay::NewRound() {
    // Rounds count from 1, lanes from 0, and `currentRound` is still that of the round before.
    const std::size_t next = std::min(std::size_t(currentRound), lanes.size() - 1);
    const std::string name = lanes[next]->scenePath;
    const bool isSame = name == lanes[lane]->scenePath;
    lane = next; // first: DescribeLane reads it as the lane is loaded
    if (isSame) return FunPlay::NewRound();
    Hud().CloseCurtain(kCurtainSeconds);
    CallAfter(*this, kCurtainSeconds, [this, name] { ChangeLane(name, [this] { isRoundDue = true; }); });
}

void StrikeMasterPlay::Update() {
    FunPlay::Update();
    if (!isRoundDue || IsPaused()) return;
    isRoundDue = false;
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

// Also without the next lane, the strikes so far count.
void StrikeMasterPlay::OnLaneFailed() {
    if (strikes > 0) return PlayFinish();
    FunPlay::OnLaneFailed();
}

}
