#include "game/data/managers/LoginController.h"

#include "common/records/AccountRecords.h"
#include "common/records/LoginRecords.h"
#include "engine/base/Settings.h"
#include "game/api/AccountRoutes.h"
#include "game/core/providers/PlayerKey.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/FacebookHelper.h"
#include "game/data/managers/SignInWithAppleMgr.h"
#include "game/net/Session.h"

using namespace engine;

namespace game {

// ---- accounts on game servers

// For each server there is a setting whose name ends so, as no other one's does. It has the number of the
// device's key (SysInfo) with which the game has signed in there. With another key, that account can't be
// reached any more.
constexpr const char* kAccount = "account";
static std::string AccountKey() { return Session::AccountMark() + kAccount; }
static bool IsAccountReachable(const std::string& key) {
    return Settings::GetInt(key) == SysInfo::KeyNumber();
}

bool LoginController::HasAccountHere() {
    if (Settings::Has(AccountKey())) return IsAccountReachable(AccountKey());
    // A server that was set up anew has another AccountMark. So if it is at the address where the game was
    // last, the account that now counts as one elsewhere was here.
    const bool isAtLastAddress =
        !Session::named.empty() && PinnedUrl(Session::named).url == Preferences::lastServer.Get();
    return isAtLastAddress && HasOneElsewhere();
}

bool LoginController::HasOneElsewhere() {
    return std::ranges::any_of(Settings::Keys(), [](const std::string& key) {
        return key.ends_with(kAccount) && key != AccountKey() && IsAccountReachable(key);
    });
}

static void NoteAccount() {
    Settings::SetInt(AccountKey(), SysInfo::KeyNumber());
    if (!Session::named.empty()) {
        Preferences::playsElsewhere = true; // until the player begins at home
        Preferences::lastServer.Note(PinnedUrl(Session::named).url);
    }
    Settings::Save();
}

TaskOf<std::optional<LogicException>> LoginController::LoginToServer(ELoginType type) {
    Player().loginType = type;
    NetAsyncOperation<LoginResponse> signingIn;
    const Account account = AccountAt(type);
    NetworkManager::LoginRequest(account.id, account.email, signingIn.Report());
    co_await signingIn.Completed();
    const auto& failure = signingIn.Failure();
    if (!failure) {
        NoteAccount();
        Preferences::defaultLoginType = type;
        co_return failure;
    }
    Player().loginType = ELoginType::None;
    // If another's server refuses, the player's own may still know them.
    if (Session::AccountMark().empty()) Preferences::defaultLoginType = ELoginType::None;
    co_return failure;
}

// ---- accounts at other providers

LoginController::Account LoginController::AccountAt(ELoginType type) {
    if (type == ELoginType::Facebook) return {FacebookHelper::facebookId(), ""};
    if (type != ELoginType::AppleId) return {};
    const SignInWithAppleMgr& apple = SignInWithAppleMgr::Instance();
    return {apple.appleId, apple.email};
}

TaskOf<std::string> LoginController::LoginToThird(ELoginType type) {
    if (type != ELoginType::Facebook && type != ELoginType::AppleId) co_return "";
    const auto answered = std::make_shared<bool>(false); // both call back in any case
    SignInWithAppleMgr& apple = SignInWithAppleMgr::Instance();
    if (type == ELoginType::AppleId)
        apple.SignInWithApple([answered](bool) { *answered = true; });
    else
        FacebookHelper::Login([answered](const std::string&) { *answered = true; });
    const auto hasAnswered = [answered] { return *answered; };
    co_await Until(hasAnswered);
    co_return AccountAt(type).id;
}

// Gives why it has failed, if it has.
static TaskOf<std::optional<EErrorCode>> Bind(ELoginType type, std::string id) {
    NetAsyncOperation<BindAccountResponse> binding;
    NetworkManager::BindAccount(id, binding.Report());
    co_await binding.Completed();
    if (binding.Failure()) co_return binding.Failure()->Code;
    Preferences::defaultLoginType = type;
    if (!binding.GetResult().bindSuccess) co_return EErrorCode::Unknow;
    co_return std::nullopt;
}

TaskOf<EErrorCode> LoginController::BindTiThird(ELoginType type) {
    const std::string id = co_await LoginToThird(type);
    if (id.empty()) co_return EErrorCode::ServerInnerError;
    const Handle<UserInfoKeeper> player(Player()); // if it goes meanwhile, a fault ends this
    const bool isBound = !player->facebookId.empty();
    if (isBound && player->facebookId != id) co_return EErrorCode::ServerInnerError; // the server would, too
    if (!isBound) {
        const std::optional<EErrorCode> failure = co_await Bind(type, id);
        if (failure) co_return *failure; // also None: an answer that says nothing
        player->BindFacebookId(id);
        if (type == ELoginType::Facebook) player->CheckFacebookInfo();
    }
    player->loginType = type;
    co_return EErrorCode::None;
}

void LoginController::LogOutThird(ELoginType type) {
    if (type == ELoginType::Facebook) FacebookHelper::Logout();
    Preferences::defaultLoginType = ELoginType::None;
}

}
