#include "game/play/BowlingChallengePlay.h"

#include "common/records/DailyChallengeRecords.h"
#include "game/api/DailyChallengeRoutes.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/managers/BowlingChallengeManager.h"
#include "game/data/managers/GAHelper.h"
#include "game/play/battle/ActivityBattle.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/BowlingChallengeResultData.h"

namespace game {

void BowlingChallengePlay::PrepareData() {
    totalRound = 1;
    scores = BowlingScoreKeeper(totalRound);
}

// Other than in SoloPlay, the ball starts where the hall has it.
LaneSetup BowlingChallengePlay::DescribeLane() const {
    LaneSetup setup = RegularPlay::DescribeLane();
    setup.uprightPin = kUprightActivityPin;
    return setup;
}

void BowlingChallengePlay::OnSceneLoadedSetup() {
    SoloPlay::OnSceneLoadedSetup();
    RegularBowlingScene& lane = *RegularBowlingScene::Instance();
    lane.Owner().name = "BowlingChallenge Scene Setup";
    lane.parsePinPos = [pins = Challenge().GetCurrentShape().datas](int pin) {
        return std::optional(pins.at(std::size_t(pin)).realPos + kLayoutOrigin);
    };
    PlayerInfoInMatch& player = *Match().selfPlayer;
    player.BallList = Match().playerUseBallList();
    player.Ball = player.BallList.at(0); // everybody has a ball
    if (const auto* pin = FindRow<EquipmentData>(Challenge().CurrentUseConfig().pinId))
        player.Pin = InitEquipItemFromConfig(1, *pin);
}

void BowlingChallengePlay::BeginPlay() {
    // Each day has a row of the table. After midnight, other pins and so another lane are needed.
    const bool isSameDay = Challenge().TodaysShape() == &Challenge().GetCurrentShape();
    if (!isSameDay) return UIManager::Instance().BackToMainPage();
    UIManager::Instance().ShowWindow(EWindow::BowlingChallenge);
}

void BowlingChallengePlay::BeginPlayAfterPay() {
    scores.ClearScore();
    StartSoon({.mode = FunPlayType::BowlingChallenge, .pins = &Challenge().GetCurrentShape()});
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
    // The manager has stored the reply by then.
    const auto onReply = [callback = std::move(callback)](EErrorCode code, auto&, const std::string& info) {
        callback(code, info);
    };
    return NetworkManager::GetDailyChallengeInfo(onReply);
}

void BowlingChallengePlay::PlayFinish() {
    const int score = scores.totalScore();
    Reset();
    UploadResult(score);
    GAHelper::CompleteBowlingChallenge();
}

void BowlingChallengePlay::UploadResult(int score) {
    constexpr float kSecondsToSeeIt = 1;
    Challenge().lastScore = score;
    auto send = [score](auto reply) {
        return NetworkManager::SettleDailyChallenge(Challenge().isFree, score, Challenge().currentMatchId,
                                                    std::move(reply));
    };
    Upload(send, [this, score](const SettleChallengeRsp& reply) {
        CallAfter(*this, kSecondsToSeeIt, [this, score, won = reply.rewardItems] {
            if (won.empty()) return BeginPlay();
            UIManager::Instance().ShowWindow(EWindow::BowlingChallengeResult,
                                             ShowOption::Data(BowlingChallengeResultData{score, won}));
        });
    });
}

}
