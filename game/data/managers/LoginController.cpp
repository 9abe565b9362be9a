#include "game/data/managers/LoginController.h"

#include "common/records/AccountRecords.h"
#include "game/api/AccountRoutes.h"
#include "game/core/providers/FacebookHelper.h"
#include "game/core/service/Module.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/NetAsyncOperation.h"

using namespace engine;

namespace game {

TaskOf<std::string> LoginController::LoginToThird(ELoginType type) {
    if (type != ELoginType::Facebook) co_return "";
    auto answered = std::make_shared<bool>(false);
    FacebookHelper::Login([answered] { *answered = true; });
    co_await Until([answered] { return *answered; });
    co_return FacebookHelper::isLoggedIn ? FacebookHelper::facebookId : "";
}

TaskOf<EErrorCode> LoginController::BindTiThird(ELoginType type) {
    const std::string id = co_await LoginToThird(type);
    if (id.empty()) co_return EErrorCode::ServerInnerError;
    Module<UserInfoKeeper>::Instance()->loginType = type;
    if (!Module<UserInfoKeeper>::Instance()->facebookId.empty()) co_return EErrorCode::None; // joined already

    NetAsyncOperation<BindAccountResponse> binding;
    NetworkManager::BindAccount(id, binding.Report());
    BindAccountResponse reply;
    try {
        reply = co_await binding;
    } catch (const LogicException& failure) {
        co_return failure.Code;
    }
    Preferences::defaultLoginType = type;
    if (!reply.bindSuccess) co_return EErrorCode::Unknow;
    Module<UserInfoKeeper>::Instance()->BindFacebookId(id);
    co_return EErrorCode::None;
}

void LoginController::LogOutThird(ELoginType type) {
    if (type == ELoginType::Facebook) FacebookHelper::Logout();
    Preferences::defaultLoginType = ELoginType::None;
}

}
