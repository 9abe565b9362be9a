#include "game/api/AccountRoutes.h"

#include "common/records/AccountRecords.h"
#include "common/records/LoginRecords.h"
#include "common/records/ServerConfigRecords.h"
#include "game/api/SendRequest.h"
#include "game/core/providers/Attribution.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/settings/Preferences.h"
#include "game/core/util/Util.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/Session.h"

namespace game::NetworkManager {

namespace {
constexpr const char* kServerConfig = "/config/getServerConfigInfo";
}

IRequest* LoginRequest(const std::string& accountId, const std::string& email,
                       Callback<std::optional<LoginResponse>> callback) {
    const game::LoginRequest request{.deviceId = SysInfo::deviceId(),
                                     .country = SysInfo::country,
                                     .platform = SysInfo::platform(),
                                     .facebookId = accountId,
                                     .language = Preferences::defaultLanguage,
                                     .email = email,
                                     .ansToken = Preferences::pushUserId,
                                     .version = SysInfo::version,
                                     .channel = SysInfo::Channel(),
                                     .adjust_adid = AttributionService::Instance().DeviceId(),
                                     .adjust_idfa = AttributionService::Instance().AppleAdId(),
                                     .adjust_gps_adid = AttributionService::Instance().GoogleAdId(),
                                     .timeStamp = Util::GetCurrentTimeOffset(),
                                     .configVersion = Module<UserInfoKeeper>::Instance()->gameConfigVersion};
    return SendRequest<LoginResponse>(
        "UserLogin", request,
        [](const LoginResponse& reply) {
            Session::token = reply.token;
            Module<UserInfoKeeper>::Instance()->ParseData(reply);
        },
        callback);
}

IRequest* DownloadServerConfig(Callback<std::optional<ServerConfig>> callback) {
    const ServerConfigRequest request{.language = Preferences::defaultLanguage,
                                      .platform = SysInfo::platform(),
                                      .branch = SysInfo::Channel(),
                                      .country = SysInfo::country,
                                      .deviceId = SysInfo::deviceId(),
                                      .version = SysInfo::version};
    return SendRequest<ServerConfig>(
        kServerConfig, request,
        [](const ServerConfig& reply) {
            Session::routeDict = reply.routeDict;
            Module<BonusWheelDataKeeper>::Instance()->gameBulletin = reply.gameBulletin;
            SysInfo::country = reply.country;
        },
        callback);
}

IRequest* BindAccount(const std::string& bindId, Callback<std::optional<BindAccountResponse>> callback) {
    return SendRequest<BindAccountResponse>("UserCheckAccount", BindAccountRequest{.bindId = bindId}, {},
                                            callback);
}

IRequest* UploadFacebookInfo(const std::string& facebookName) {
    return SendRequest<EmptyResponse>("UserUpdateName",
                                      UploadFacebookInfoRequest{.facebookName = facebookName});
}

IRequest* UploadAntiUserIdRequest(const std::string& id, const std::string& userName,
                                  Callback<bool> callback) {
    return SendRequest<UploadAntiUserIdResponse>(
        "UploadAntiUserId", game::UploadAntiUserIdRequest{.antiUserId = id, .userName = userName}, {},
        callback, &UploadAntiUserIdResponse::isSuccess);
}

IRequest* SetLanguage(const std::string& language, Callback<> callback) {
    return SendRequest<EmptyResponse>("UploadSetting", SetLanguageRequest{.language = language}, {},
                                      callback);
}

IRequest* FinishTutorial(ETutorialType type) {
    return SendRequest<EmptyResponse>(
        "UserFinishTutorial", FinishTutorialRequest{.tutorialType = type},
        [type](EErrorCode, auto&) { Module<UserInfoKeeper>::Instance()->FinishTutorial(type); });
}

IRequest* SyncDataRequest() {
    constexpr int kPause = 5; // seconds
    return SendRequest<SyncDataResponse>(
        {kSyncData, ERequestType::HaltOnceReceived, kPause}, PlayerRequest{},
        [](const SyncDataResponse& reply) { Module<UserInfoKeeper>::Instance()->SyncData(reply); });
}

}
