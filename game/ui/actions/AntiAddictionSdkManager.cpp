#include "game/data/managers/AntiAddictionSdkManager.h"

#include "common/tables/ShopTables.h"
#include "engine/base/Clock.h"
#include "engine/base/Text.h"
#include "game/api/AccountRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

namespace {

constexpr const char* kLog = "Anti";

void Say(const char* term, PopupHandler then = {}) {
    UIManager::Instance().ShowCommonPopupOK("", LocalizeKey::Get(term), LocalizeKey::ok(), std::move(then));
}
int WholeSeconds() { return int(std::ceil(Clock::RealTime())); }

}

void AntiAddictionSdkManager::SetService(std::unique_ptr<IAntiAddiction> newService) {
    service = std::move(newService);
    isLogin = false;
    told.reset();
    if (service) service->InitAntiAddictionManager();
}

bool AntiAddictionSdkManager::HasLimit() const {
    const UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
    return service && user && user->AntiAddictionSwitch && service->QueryUserType() != USER_AGE_ADULT;
}

// ---- who it is

void AntiAddictionSdkManager::RegisterRs(const std::string& userName, const std::string& idCard) {
    if (service) service->Register(userName, idCard);
}
void AntiAddictionSdkManager::LoginRs(const std::string& userId) {
    if (service) service->Login(userId);
}
void AntiAddictionSdkManager::LogoutRs() {
    if (service) service->Logout();
}
void AntiAddictionSdkManager::ClearData() {
    isLogin = false;
    told.reset();
    if (service) service->ClearData();
}

void AntiAddictionSdkManager::RegisterSuccessCallBack() {
    const std::string id = service->QueryUserId();
    UIManager::Instance().WaitNetmessageLoading(NetworkManager::UploadAntiUserIdRequest(
        id, UserName, [this, id](EErrorCode code, bool isSuccess, const std::string&) {
            if (code != EErrorCode::None) return; // the form is still there
            isSuccess ? LoginRs(id) : TipTerm("real_name_taken");
        }));
}

void AntiAddictionSdkManager::RegisterFailCallBack(const std::string& errorDesc) {
    const auto parts = Split(errorDesc, "-");
    const bool isForPlayers = parts.size() == 2 && parts[0] == "1001";
    if (!isForPlayers) GameLog::Log(kLog, "sign-up failed: " + errorDesc);
    UIManager::Instance().ShowCommonPopupOK(LocalizeKey::Get("real_name_wrong_title"),
                                            isForPlayers ? parts[1] : LocalizeKey::Get("real_name_wrong"),
                                            LocalizeKey::back());
}

void AntiAddictionSdkManager::LoginSuccessCallBack() {
    if (!service->QueryCanPlay()) {
        Say(service->QueryMaxTime() > 0 ? "play_time_over" : "play_time_closed");
        return SignalMgr::Raise<EGameEvent::AnitLoginFail>();
    }
    leftTime = initTime = service->QueryLeftTime();
    endOfPlay = WholeSeconds() + leftTime;
    nextTick = Clock::GameTime() + 1;
    isLogin = true;
    SignalMgr::Raise<EGameEvent::AntiLoginSuccess>();
}

void AntiAddictionSdkManager::LoginFailCallBack(const std::string& errorDesc) {
    GameLog::Log(kLog, "sign-in failed: " + errorDesc);
    TipTerm("login_failed");
    SignalMgr::Raise<EGameEvent::AnitLoginFail>();
}

void AntiAddictionSdkManager::AtadSwitchCallBack() const {
    if (!service) return;
    GameLog::Log(kLog, Concat("play-time limits are on: ", service->QueryAtadSwitch() ? "True" : "False"));
}

// ---- time

void AntiAddictionSdkManager::Update() {
    if (!isLogin || Clock::GameTime() < nextTick || !HasLimit()) return;
    nextTick = Clock::GameTime() + 1;
    if (told.expired() && !service->QueryCanPlay()) {
        const auto isAwaited = std::make_shared<int>();
        told = isAwaited;
        Say("play_time_over", [isAwaited] { GameFramework::ReloadGame(); });
    }
    leftTime--;
    SignalMgr::Raise<EGameEvent::AntiRefreshTime>(int(endOfPlay) - WholeSeconds(), leftTime);
}

void AntiAddictionSdkManager::OnForceQuit() {
    if (!service || !isLogin) return;
    initTime = std::max(0, service->QueryLeftTime());
    service->TimeReportWithUserID(service->QueryUserId(), std::clamp(initTime - leftTime, 0, initTime));
}

// ---- money

bool AntiAddictionSdkManager::IsCanPay(int identifierId) const {
    if (!HasLimit()) return true;
    const int price = int(GameUtil::GetCpPriceValue(identifierId));
    const char* refusal = service->QueryMaxAmount() < price              ? "pay_single_limit"
                          : service->QueryLeftAmount() < price           ? "pay_month_limit"
                          : !service->QueryCanPay(std::to_string(price)) ? "pay_refused"
                                                                         : nullptr;
    if (refusal) TipTerm(refusal);
    return !refusal;
}

int AntiAddictionSdkManager::GetShopItemPrice(int cpId) {
    const auto* row = FindRow<IdentifierData>(cpId);
    return row ? int(std::lround(ParseNumber<double>(row->price).value_or(0) * 100)) : 0;
}

void AntiAddictionSdkManager::SubmitPayAmountRs(int amount) {
    if (service) service->SubmitPayAmount(service->QueryUserId(), std::to_string(amount));
}

}
