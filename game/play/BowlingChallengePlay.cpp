#include "game/play/BowlingChallengePlay.h"

#include "common/records/DailyChallengeRecords.h"
#include "game/api/DailyChallengeRoutes.h"
#include "game/core/service/Module.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/managers/BowlingChallengeManager.h"
#include "game/data/managers/GAHelper.h"
#include "game/play/battle/ActivityBattle.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/BowlingChallengeResultData.h"

namespace game {

namespace {

constexpr float kResultSeconds = 1;

}

// ---- the lane

void BowlingChallengePlay::PrepareData() {
    totalRound = 1;
    scores = BowlingScoreKeeper(totalRound);
}

LaneSetup BowlingChallengePlay::DescribeLane() const {
    LaneSetup setup = RegularPlay::DescribeLane();
    setup.uprightPin = kUprightActivityPin;
    return setup;
}

void BowlingChallengePlay::OnSceneLoadedSetup() {
    RegularBowlingScene& lane = RegularBowlingScene::Build();
    lane.Owner().name = "BowlingChallenge Scene Setup";
    lane.parsePinPos = [pins = Challenge().GetCurrentShape().datas](int pin) {
        constexpr engine::Vec3 kOrigin{0, 0, 10.9f};
        return std::optional(pins.at(std::size_t(pin)).realPos + kOrigin);
    };
    MatchInfoKeeper& match = *Module<MatchInfoKeeper>::Instance();
    PlayerInfoInMatch player = MatchInfoKeeper::LocalPlayer();
    player.BallList = match.playerUseBallList();
    player.Ball = player.BallList.at(0);
    if (const auto* pin = FindRow<EquipmentData>(Challenge().CurrentUseConfig().pinId))
        player.Pin = InitEquipItemFromConfig(1, *pin);
    match.selfPlayer = std::move(player);
    match.opponent.reset();
}

// ---- a try

void BowlingChallengePlay::BeginPlay() {
    // After midnight other pins stand on another lane.
    if (Challenge().TodaysShape() != &Challenge().GetCurrentShape())
        return UIManager::Instance().BackToMainPage();
    UIManager::Instance().ShowWindow(EWindow::BowlingChallenge);
}

void BowlingChallengePlay::BeginPlayAfterPay() {
    scores.ClearScore();
    StartSoon({FunPlayType::BowlingChallenge, &Challenge().GetCurrentShape()});
}

void BowlingChallengePlay::PrepareRound() { Hud().ShowPinPreview(0); }

void BowlingChallengePlay::CheckThrowResult() {
    SoloPlay::CheckThrowResult();
    Hud().ShowHitPinPreview(fallenPins);
}

void BowlingChallengePlay::Replay() {
    Reset();
    BeginPlay();
}

IRequest* BowlingChallengePlay::AskForTries(NetworkManager::Callback<> callback) {
    return NetworkManager::GetDailyChallengeInfo(
        [callback = std::move(callback)](EErrorCode code, auto&, const std::string& info) {
            callback(code, info);
        });
}

// ---- its result

void BowlingChallengePlay::PlayFinish() {
    Reset();
    UploadResult();
    GAHelper::CompleteBowlingChallenge();
}

void BowlingChallengePlay::UploadResult() {
    const int score = Challenge().lastScore = scores.totalScore();
    auto send = [score](auto reply) {
        return NetworkManager::SettleDailyChallenge(Challenge().isFree, score, Challenge().currentMatchId,
                                                    std::move(reply));
    };
    Upload(send, [this, score](const SettleChallengeRsp& reply) {
        CallAfter(*this, kResultSeconds, [this, score, won = reply.rewardItems] {
            if (won.empty()) return BeginPlay();
            UIManager::Instance().ShowWindow(EWindow::BowlingChallengeResult,
                                             ShowOption::Data(BowlingChallengeResultData{score, won}));
        });
    });
}

}
