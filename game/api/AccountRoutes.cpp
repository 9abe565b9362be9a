/*
 * Sends the requests about the account and puts what comes back into state that the whole game
 * shares: Session, SysInfo and the player's data. Most functions hand SendRequest a route, a
 * filled record, a function that stores the reply, and the caller's callback. DownloadServerConfig
 * uses a fixed path and fills Session::routeDict for the named routes, so it goes before them.
 * RequestCountryCode bypasses all this and talks to the transport itself, and Test answers its own
 * request.
 */
#include "game/api/AccountRoutes.h"

#include "common/records/AccountRecords.h"
#include "common/records/LoginRecords.h"
#include "common/records/ServerConfigRecords.h"
#include "engine/net/Transport.h"
#include "game/api/SendRequest.h"
#include "game/core/providers/Attribution.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/settings/Preferences.h"
#include "game/core/util/Times.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/Session.h"

namespace game::NetworkManager {

namespace {
// The routes that are known before the server has told the others.
constexpr const char* kServerConfig = "/config/getServerConfigInfo";
// Used with Session::WithKey for a plain HTTP request, not with SendRequest.
constexpr const char* kCountry = "/prod/getAddressInfo";
}

IRequest* LoginRequest(const std::string& accountId, const std::string& email,
                       Callback<std::optional<LoginResponse>> callback) {
    // Needs `game::`, because in this namespace the function of the same name hides the record.
    // The country is whatever SysInfo holds by now; a reply that changes it later doesn't alter
    // this request.
    const game::LoginRequest request{.deviceId = Session::DeviceId(),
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
                                     .configVersion = Player().gameConfigVersion};
    return SendRequest<LoginResponse>(
        "UserLogin", request,
        [](const LoginResponse& reply) {
            // The token goes to the session, everything else about the player to the keeper.
            Session::token = reply.token;
            Player().ParseData(reply);
        },
        callback);
}

IRequest* DownloadServerConfig(Callback<std::optional<ServerConfig>> callback) {
    const ServerConfigRequest request{.language = Preferences::defaultLanguage,
                                      .platform = SysInfo::platform(),
                                      .branch = SysInfo::Channel(),
                                      .country = SysInfo::country,
                                      .deviceId = Session::DeviceId(),
                                      .version = SysInfo::version};
    // Given as a path, not as a name, since routeDict may still be empty.
    return SendRequest<ServerConfig>(
        kServerConfig, request,
        [](const ServerConfig& reply) {
            Session::routeDict = reply.routeDict;
            Bonus().gameBulletin = reply.gameBulletin;
            // An empty country means that the server doesn't know better, so the one we have
            // stays.
            if (!reply.country.empty()) SysInfo::country = reply.country;
        },
        callback);
}

// This goes to a path outside of the server's routes, whose reply isn't packed as theirs are.
void RequestCountryCode() {
    // Nobody is told when this ends or fails; the result shows in SysInfo::country alone.
    // DownloadServerConfig writes there too, so the later reply of the two wins.
    GameLog::Log("Request country code");
    constexpr float kMostSeconds = 10;
    constexpr std::uint64_t kMostBytes = 64 << 10;
    // Gives up after 10 seconds, and limits the reply to 64 << 10 = 65536 bytes.
    const engine::HttpRequest request{
        .url = Session::WithKey(kCountry), .timeout = kMostSeconds, .sizeLimit = kMostBytes};
    // Captures nothing, so it can run long after this function has returned.
    const auto onReply = [](const engine::HttpReply& reply) {
        if (!reply.IsOk()) return; // the country that the device has named will do
        GameLog::Log(reply.body);
        const auto found = NetMsgHelper::Deserialize<CountryCodeResponse>(reply.body);
        // Unreadable text, a reply without data and an empty country all leave SysInfo::country as
        // it was. The order matters: each test reads what the one before has found to exist.
        if (!found || !found->data || found->data->country.empty()) return;
        SysInfo::country = found->data->country;
        GameLog::Log("Get country code", SysInfo::country);
    };
    engine::Transport::Current().Send(request, onReply);
}

IRequest* Test(Callback<std::optional<Item>> callback) {
    auto network = Module<WebRequestManager>::Instance();
    // Without a manager there is no request, and the callback is never called.
    if (!network) return nullptr;
    const ServerMsg<Item> reply{.data = Item{.id = 10, .num = 100}};
    IGameRequest& request =
        network->GetNewRequest<Item>("test_url", RequestPlayer{.userId = "12345"}, std::move(callback));
    // The sample is packed like a server's reply, so that unpacking is tried as well.
    WebRequestManager::Answer(request, NetMsgHelper::SerializeAndEncrypt(reply));
    return &request;
}

IRequest* BindAccount(const std::string& bindId, Callback<std::optional<BindAccountResponse>> callback) {
    // The empty braces stand for storing nothing: what the reply says is left to the callback.
    return SendRequest<BindAccountResponse>("UserCheckAccount", BindAccountRequest{.bindId = bindId}, {},
                                            callback);
}

IRequest* UploadFacebookInfo(const std::string& facebookName, Callback<> callback) {
    return SendRequest<EmptyResponse>(Casual("UserUpdateName"),
                                      UploadFacebookInfoRequest{.facebookName = facebookName}, {}, callback);
}

IRequest* UploadAntiUserIdRequest(const std::string& id, const std::string& userName,
                                  Callback<bool> callback) {
    // The last argument picks the member that the callback gets, here a bool in place of the whole
    // reply.
    return SendRequest<UploadAntiUserIdResponse>(
        Casual("UploadAntiUserId"), game::UploadAntiUserIdRequest{.antiUserId = id, .userName = userName}, {},
        callback, &UploadAntiUserIdResponse::isSuccess);
}

IRequest* SetLanguage(const std::string& language, Callback<> callback) {
    return SendRequest<EmptyResponse>("UploadSetting", SetLanguageRequest{.language = language}, {},
                                      callback);
}

IRequest* FinishTutorial(ETutorialType type) {
    // `type` is captured by value, as the reply comes after this function has returned.
    return SendRequest<EmptyResponse>(Told("UserFinishTutorial"), FinishTutorialRequest{.tutorialType = type},
                                      [type] { Player().FinishTutorial(type); });
}

IRequest* SyncDataRequest() {
    Route route = UntilAnswered(kSyncData);
    route.isCasual = true;
    route.isUntiring = true;
    // There is no callback: callers see the outcome in the player's data.
    return SendRequest<SyncDataResponse>(route, PlayerRequest{},
                                         [](const SyncDataResponse& reply) { Player().SyncData(reply); });
}

}
