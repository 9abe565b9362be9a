/*
 * Handles what surrounds the throws of a fun mode. The activity config gives the number of rounds
 * and so the size of the score sheet, which is why PrepareData has to run before the others. A run
 * then ends in one of three ways: finished, it is uploaded with Score() and the reply fills the
 * result window; left, it is reported as failed; without a lane, it goes back to the choice of
 * modes with no report of failure, unless a mode overrides that.
 */
#include "game/play/FunPlay.h"

#include "common/records/FunPlayRecords.h"
#include "common/tables/RewardTables.h"
#include "game/api/FunPlayRoutes.h"
#include "game/core/log/GameException.h"
#include "game/core/service/Module.h"
#include "game/data/keepers/FunPlayDataKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/FunPlayResultWindowData.h"

namespace game {

namespace {

// What analytics hear of a mode, and its name in the log.
struct ModeReports {
    const char* name;
    void (*start)();
    void (*complete)();
    void (*fail)();
};
// A mode without a row makes at() throw, so a new FunPlayType needs its row here before it can
// begin, be left or finish.
const ModeReports& ReportsOf(FunPlayType mode) {
    using G = GAHelper;
    static const std::map<FunPlayType, ModeReports> reports{
        {FunPlayType::drunkBowling,
         {"DrunkBowling", G::StartDrunkBowling, G::CompleteDrunkBowling, G::FailDrunkBowling}},
        {FunPlayType::dominoBowling, {"Domino", G::StartDomino, G::CompleteDomino, G::FailDomino}},
        {FunPlayType::strikeMaster,
         {"StrikeMaster", G::StartStrikeMaster, G::CompleteStrikeMaster, G::FailStrikeMaster}}};
    return reports.at(mode);
}

}

void FunPlay::PrepareData() {
    const ActivityConfigData* config = FunPlayDataKeeper::GetActivityConfig(mode);
    if (!config) throw GameException("A fun mode has no row for the player's league");
    // Keeps the score keeper at a usable size: 0 becomes 1, and 250 becomes 100.
    totalRound = std::clamp(config->round, 1, 100); // servers say how many
    scores = BowlingScoreKeeper(totalRound);
}

void FunPlay::BeginPlay() {
    StartSoon({.mode = mode, .rounds = totalRound});
    ReportsOf(mode).start();
}

void FunPlay::Leave() {
    ReportsOf(mode).fail();
    const FunPlayInfo* info = Module<FunPlayDataKeeper>::Instance()->GetFunPlayInfo(mode);
    // Without any info this is false, and the player just goes back, with no window.
    const bool wasLastTry = info && info->freePlayCnt <= 0;
    ReturnToStart();
    // Where players choose a mode, a video may bring another try.
    if (wasLastTry) UIManager::Instance().ShowWindow(EWindow::FunPlayChooseMode);
}

IRequest* FunPlay::AskForTries(NetworkManager::Callback<> callback) {
    return NetworkManager::GetFunPlayInfo(std::move(callback));
}

// Nothing was thrown, so that the server gives the try back once it is asked how many there are.
void FunPlay::OnLaneFailed() {
    Module<FunPlayDataKeeper>::Instance()->Forget(); // so that it is asked
    ReturnToStart();
    UIManager::Instance().ShowWindow(EWindow::FunPlayChooseMode);
}

void FunPlay::PlayFinish() {
    GameLog::Log(engine::Concat(ReportsOf(mode).name, " play finish"));
    auto send = [this](auto reply) {
        return NetworkManager::UploadFunPlayResult(mode, Score(), std::move(reply));
    };
    // The handler copies the mode and takes the rest from the reply, so that it needs nothing of
    // this play when it runs.
    Upload(send, [mode = mode](const FunPlayUploadResultResponse& reply) {
        UIManager::Instance().ShowWindow(
            EWindow::FunPlayResult,
            ShowOption::Data(FunPlayResultWindowData{mode, reply.score, reply.grade, reply.rewardItem}));
    });
    // Stands outside the handler, so that completion is reported whatever the server replies.
    ReportsOf(mode).complete();
}

}
