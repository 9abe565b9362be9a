// Limits how long minors play and what they pay. The header is in game/data, which can't open windows.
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

void ShowMessage(const char* term, PopupHandler onOk = {}) {
    UIManager::Instance().ShowCommonPopupOK("", LocalizeKey::Get(term), LocalizeKey::ok(), std::move(onOk));
}

}

void AntiAddictionSdkManager::SetService(std::unique_ptr<IAntiAddiction> newService) {
    service = std::move(newService);
    isSignedIn = false;
    timeUpMessage.reset();
    if (service) service->InitAntiAddictionManager();
}

bool AntiAddictionSdkManager::HasLimit() const {
    const UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
    return service && user && user->AntiAddictionSwitch && service->QueryUserType() != USER_AGE_ADULT;
}

// ---- registration and sign-in. ...Rs asks the service; only it calls ...CallBack, so that it exists then.

void AntiAddictionSdkManager::RegisterRs(const std::string& userName, const std::string& idCard) {
    if (service) service->Register(userName, idCard);
}
void AntiAddictionSdkManager::LoginRs(const std::string& userId) {
    if (service) service->Login(userId);
}
void AntiAddictionSdkManager::LogoutRs() { // ClearData follows
    if (service) service->Logout();
}
void AntiAddictionSdkManager::ClearData() {
    isSignedIn = false;
    timeUpMessage.reset();
    if (service) service->ClearData();
}

void AntiAddictionSdkManager::RegisterSuccessCallBack() { // `this` is there as long as the game
    const std::string id = service->QueryUserId();
    UIManager::Instance().WaitNetmessageLoading(NetworkManager::UploadAntiUserIdRequest(
        id, UserName, [this, id](EErrorCode code, bool isSuccess, const std::string&) {
            if (code != EErrorCode::None) return; // the form is still open, for another try
            if (isSuccess)
                LoginRs(id);
            else
                TipTerm("real_name_taken");
        }));
}

void AntiAddictionSdkManager::RegisterFailCallBack(const std::string& errorDesc) {
    const auto parts = Split(errorDesc, "-"); // code and reason
    const bool isReasonForPlayers = parts.size() == 2 && parts[0] == "1001";
    if (!isReasonForPlayers) GameLog::Log(kLog, "sign-up failed: " + errorDesc);
    UIManager::Instance().ShowCommonPopupOK(
        LocalizeKey::Get("real_name_wrong_title"),
        isReasonForPlayers ? parts[1] : LocalizeKey::Get("real_name_wrong"), LocalizeKey::back());
}

void AntiAddictionSdkManager::LoginSuccessCallBack() {
    if (!service->QueryCanPlay()) {
        const bool isDayForPlay = service->QueryMaxTime() > 0;
        ShowMessage(isDayForPlay ? "play_time_over" : "play_time_closed");
        return SignalMgr::Raise<EGameEvent::AnitLoginFail>();
    }
    secondsLeft = service->QueryLeftTime();
    endOfPlay = std::ceil(Clock::RealTime()) + secondsLeft;
    nextTick = Clock::GameTime() + 1;
    isSignedIn = true;
    SignalMgr::Raise<EGameEvent::AntiLoginSuccess>();
}

void AntiAddictionSdkManager::LoginFailCallBack(const std::string& errorDesc) {
    GameLog::Log(kLog, "sign-in failed: " + errorDesc);
    TipTerm("login_failed");
    SignalMgr::Raise<EGameEvent::AnitLoginFail>();
}

void AntiAddictionSdkManager::AtadSwitchCallBack() const {
    GameLog::Log(kLog, Concat("play-time limits are on: ", service->QueryAtadSwitch() ? "True" : "False"));
}

// ---- play time: `secondsLeft` stands still in a pause, and `endOfPlay`, on the real clock, doesn't

void AntiAddictionSdkManager::Update() {
    if (!isSignedIn || Clock::GameTime() < nextTick || !HasLimit()) return;
    nextTick = Clock::GameTime() + 1;
    const bool isMessageOpen = !timeUpMessage.expired();
    if (!isMessageOpen && !service->QueryCanPlay()) EndPlay();
    secondsLeft--;
    const int untilEndOfPlay = int(endOfPlay - std::ceil(Clock::RealTime()));
    SignalMgr::Raise<EGameEvent::AntiRefreshTime>(untilEndOfPlay, secondsLeft);
}

void AntiAddictionSdkManager::EndPlay() {
    const auto message = std::make_shared<int>(); // lives as long as the message's handler
    timeUpMessage = message;
    ShowMessage("play_time_over", [message] { GameFramework::ReloadGame(); });
}

void AntiAddictionSdkManager::OnForceQuit() {
    if (!service || !isSignedIn) return;
    // The service hasn't counted this session yet: it still answers with the time that was left at sign-in.
    const int leftAtSignIn = std::max(0, service->QueryLeftTime());
    const int secondsPlayed = std::clamp(leftAtSignIn - secondsLeft, 0, leftAtSignIn);
    service->TimeReportWithUserID(service->QueryUserId(), secondsPlayed);
}

// ---- payments

bool AntiAddictionSdkManager::IsCanPay(int identifierId) const { // tells the player why not
    if (!HasLimit()) return true;
    const int price = int(GameUtil::GetCpPriceValue(identifierId)); // whole cents, as a float rounds
    const char* refusal = nullptr;
    if (service->QueryMaxAmount() < price)
        refusal = "pay_single_limit";
    else if (service->QueryLeftAmount() < price)
        refusal = "pay_month_limit";
    else if (!service->QueryCanPay(std::to_string(price)))
        refusal = "pay_refused";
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
