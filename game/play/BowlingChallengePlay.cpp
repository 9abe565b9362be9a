#include "game/play/BowlingChallengePlay.h"

#include "common/records/DailyChallengeRecords.h"
#include "engine/base/Clock.h"
#include "game/api/DailyChallengeRoutes.h"
#include "game/core/providers/Reports.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/managers/BowlingChallengeManager.h"
#include "game/play/battle/ActivityBattle.h"
#include "game/play/battle/BattleTipUI.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/BowlingChallengeResultData.h"

namespace game {

namespace {

constexpr float kReadySeconds = 2, kResultSeconds = 1;

BowlingChallengeManager& Challenge() { return *Module<BowlingChallengeManager>::Instance(); }

}

// ---- the lane

void BowlingChallengePlay::PrepareData() {
    totalRound = 1;
    scores = BowlingScoreKeeper(totalRound);
}

LaneSetup BowlingChallengePlay::DescribeLane() const {
    constexpr float kUpright = 0.8f;
    LaneSetup setup = RegularPlay::DescribeLane();
    setup.uprightPin = kUpright;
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
    if (Challenge().TodaysShape() != &Challenge().GetCurrentShape()) return GameUtil::LeaveBattleToMainPage();
    UIManager::Instance().ShowWindow(EWindow::BowlingChallenge);
}

void BowlingChallengePlay::BeginPlayAfterPay() {
    activityBattleUI =
        static_cast<ActivityBattle*>(UIManager::Instance().ShowWindow(EWindow::ActivityBattle));
    scores.ClearScore();
    untilStart = kReadySeconds;
}

void BowlingChallengePlay::Update() {
    SinglePlay::Update();
    if (untilStart <= 0 || paused) return;
    untilStart -= engine::Clock::FrameDelta();
    if (untilStart > 0) return;
    Reset();
    NewRound();
}

void BowlingChallengePlay::NewRound() {
    currentRound++;
    currentThrow = 0;
    Lane().RoundSetup(currenPlayer);
    Tips().YourTurn(currentRound);
    activityBattleUI->ShowPinPreview(0);
    NewThrow();
}

void BowlingChallengePlay::CheckThrowResult() {
    SinglePlay::CheckThrowResult();
    activityBattleUI->ShowHitPinPreview(fallenPins);
}

void BowlingChallengePlay::ShowVelocity(float kmh, float ratio) {
    activityBattleUI->ShowVelocityBoard(kmh, ratio);
}

void BowlingChallengePlay::EndThrowLogic() {
    isCurrentThrowEnd = false;
    throwStates.PopState();
    PlayFinish();
}

void BowlingChallengePlay::Replay() {
    untilStart = 0;
    Reset();
    BeginPlay();
}

// ---- its result

void BowlingChallengePlay::PlayFinish() {
    Reset();
    activityBattleUI->SetInteractable(false); // it is too late to give up
    UploadResult();
    GAHelper::CompleteBowlingChallenge();
}

void BowlingChallengePlay::UploadResult() {
    const int score = Challenge().lastScore = scores.totalScore();
    const auto play = engine::Handle<BowlingChallengePlay>(this);
    auto send = [score](auto reply) {
        return NetworkManager::SettleDailyChallenge(Challenge().isFree, score, Challenge().currentMatchId,
                                                    std::move(reply));
    };
    auto show = [play, score](const std::optional<SettleChallengeRsp>& reply) {
        CallAfter(*play, kResultSeconds, [play, score, won = reply.value().rewardItems] {
            if (won.empty()) return play->BeginPlay();
            UIManager::Instance().ShowWindow(EWindow::BowlingChallengeResult,
                                             ShowOption::Data(BowlingChallengeResultData{score, won}));
        });
    };
    SendWithRetry([play] { return bool(play); }, send, show,
                  {.question = LocalizeKey::uploadResultFailedRetry(),
                   .no = LocalizeKey::no(),
                   .noHandler = Guarded(this, &BowlingChallengePlay::Replay)});
}

}
