#include "game/ui/actions/BindAccount.h"

#include "common/records/RewardRecords.h"
#include "game/api/BonusRoutes.h"
#include "game/core/log/GameLog.h"
#include "game/core/service/Module.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/FacebookHelper.h"
#include "game/data/managers/LoginController.h"
#include "game/ui/actions/TaskChests.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/UIManager.h"

namespace game {

namespace {

void TakeReward() {
    SendWithRetry(
        [] { return Module<UserInfoKeeper>::Instance() != nullptr; },
        [](auto reply) { return NetworkManager::GetTaskReward(ETaskRewardType::BindFacebook, reply); },
        [](const std::optional<GetTaskRewardResponse>& reply) {
            if (reply) ShowTaskChests(*reply, ETaskRewardType::BindFacebook);
        },
        {.answer = [](EErrorCode code) { return code == EErrorCode::RepeatGetReward; }});
}

engine::Task Bind(ELoginType type, std::function<void()> done) {
    auto waiting = UIManager::Instance().ShowLoading();
    const EErrorCode failure = co_await LoginController::Instance().BindTiThird(type);
    waiting.reset();
    GameLog::Log("Sign in with", int(type));
    if (failure == EErrorCode::Unknow) { // that account has a player of its own
        GameFramework::ReloadGame();
        co_return;
    }
    const bool isBound = failure == EErrorCode::None;
    UIManager::Instance().ShowTip(
        isBound ? LocalizeKey::bindAccountSuccess() : LocalizeKey::bindAccountFailed(), true);
    if (!isBound) co_return;
    done();
    TakeReward();
}

}

void BindAccount(ELoginType type, std::function<void()> done) {
    if (type == ELoginType::Facebook && !FacebookHelper::isSupported())
        return UIManager::Instance().ShowTip(LocalizeKey::Get("not_available"), true);
    StartTask(UIManager::Instance(), Bind(type, std::move(done)));
}

}
