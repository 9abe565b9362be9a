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

// The chest for linking an account, which the server gives once.
void TakeBindingReward() {
    const auto isSignedIn = [] { return Module<UserInfoKeeper>::Instance() != nullptr; };
    const auto ask = [](auto reply) {
        return NetworkManager::GetTaskReward(ETaskRewardType::BindFacebook, reply);
    };
    const auto show = [](const std::optional<GetTaskRewardResponse>& reply) {
        if (reply) ShowTaskChests(*reply, ETaskRewardType::BindFacebook);
    };
    const auto saysNothing = [](EErrorCode code) { return code == EErrorCode::RepeatGetReward; };
    SendWithRetry(isSignedIn, ask, show, {.answer = saysNothing});
}

engine::Task Bind(ELoginType type, std::function<void()> done) {
    auto loading = UIManager::Instance().ShowLoading();
    const EErrorCode failure = co_await LoginController::Instance().BindTiThird(type);
    loading.reset();
    GameLog::Log("Sign in with", int(type));
    if (failure == EErrorCode::Unknow) { // that account has a player of its own, who signs in now
        GameFramework::ReloadGame();
        co_return;
    }

    const bool isBound = failure == EErrorCode::None;
    UIManager::Instance().ShowTip(
        isBound ? LocalizeKey::bindAccountSuccess() : LocalizeKey::bindAccountFailed(), true);
    if (!isBound) co_return;
    done();
    TakeBindingReward();
}

}

void BindAccount(ELoginType type, std::function<void()> done) {
    if (type == ELoginType::Facebook && !FacebookHelper::isSupported())
        return UIManager::Instance().ShowTip(LocalizeKey::Get("not_available"), true);
    StartTask(UIManager::Instance(), Bind(type, std::move(done)));
}

}
