/*
 * Keeps one WeChat account in `data` and mirrors it in a file after each change. Login stores a
 * code, RefreshWechatUserInfo trades it for tokens and then for the profile, and each of these
 * steps reads from `data` what the step before it has put there. The web requests go through Ask,
 * which repeats those that get no answer and turns failures into an empty result.
 */
#include "game/data/managers/WeChatManager.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Text.h"
#include "engine/net/Transport.h"
#include "game/core/log/GameLog.h"
#include "game/core/providers/WeChatApp.h"
#include "game/core/service/Module.h"
#include "game/core/settings/WebAddresses.h"
#include "game/core/util/DownloadImage.h"
#include "game/data/keepers/UserInfoKeeper.h"

using namespace engine;

namespace game {

namespace {

// The first attempt counts too: four means three repeats. Both web requests and the avatar's
// download use it.
constexpr int kTries = 4;

std::filesystem::path RecordFile() { return Assets::WritableFolder() / "wechat.txt"; }

struct AccessTokenResp {
    // Ask takes 0 for success, so the field starts there and means an error only once a reply sets
    // another number.
    int errcode = 0;
    std::string access_token, refresh_token, openid;
    FIELDS(errcode, access_token, refresh_token, openid)
};
struct UserInfoResp {
    int errcode = 0;
    std::string openid, nickname, headimgurl;
    FIELDS(errcode, openid, nickname, headimgurl)
};

// Turns the transport's callback into something a task can wait for. The loop has no limit of its
// own: it goes on until the callback has filled the answer.
TaskOf<HttpReply> AskOnce(std::string request) {
    constexpr double kMostSeconds = 10;
    const auto answer = std::make_shared<std::optional<HttpReply>>(); // shared, as this task may end before
    Transport::Current().Send({.url = WeChatManager::webApi + request, .timeout = kMostSeconds},
                              [answer](const HttpReply& reply) { *answer = reply; });
    while (!*answer) co_await NextFrame();
    co_return std::move(**answer);
}

// Asks the web service. Nothing when it doesn't answer, or refuses.
template <class Reply> TaskOf<std::optional<Reply>> Ask(std::string request) {
    constexpr double kSecondsBetweenTries = 0.5;
    HttpReply answer = co_await AskOnce(request);
    // Only a missing answer is worth repeating; a refusal arrives as a good reply and is dealt
    // with below. If all four attempts take their full 10 seconds, the caller waits 4 * 10 + 3 *
    // 0.5 = 41.5 seconds.
    for (int tries = 1; tries < kTries && !answer.IsOk(); tries++) {
        co_await RealSeconds(kSecondsBetweenTries);
        answer = co_await AskOnce(request);
    }
    const std::string what = request.substr(0, request.find('?')); // for the log, without what is secret
    Reply reply;
    if (!answer.IsOk())
        GameLog::LogError("WeChat doesn't answer " + what);
    else if (ReadJson(answer.body, reply) && reply.errcode == 0)
        co_return reply;
    else
        GameLog::LogError("WeChat refuses " + what + ": " + std::to_string(reply.errcode));
    co_return std::nullopt;
}

// Calls itself with one try less while the picture comes back empty. On the last try the result is
// passed on as it is, even when empty.
void DownloadAvatar(const std::string& url, int tries) {
    const Handle<UserInfoKeeper> player(Module<UserInfoKeeper>::Instance()); // each player has a new one
    DownloadImage(url, [url, tries, player](const ImageData& picture) {
        if (!player) return;
        if (picture.IsEmpty() && tries > 1) return DownloadAvatar(url, tries - 1);
        player->ApplyAvatarSprite(picture);
    });
}

// The link already has its query, so callers can add parameters that begin with "&", as Invite
// does.
std::string DeepLink(const char* type) {
    return WebAddresses::deepLink + "?appname=lanecrest_cn&code=share&channel=ios_cn&shareType=" + type;
}

}

// Tasks and callbacks may hold `this`: a singleton is never freed.

// ---- the record on the device

void WeChatManager::ReadRecord() {
    data = {};
    // A file that can't be read as JSON may have filled some fields before failing, so these are
    // thrown away as well.
    if (const auto text = ReadFile(RecordFile()); text && !ReadJson(*text, data)) data = {};
    // A saved code alone doesn't count: after a restart between Login and the token request, the
    // player has to sign in again.
    loggedIn = !data.access_token.empty();
}

void WeChatManager::Write2Disk() const {
    if (!WriteFile(RecordFile(), WriteJson(data))) return;
    std::error_code none;
    using std::filesystem::perms;
    // The file holds tokens, so only its owner may read it. With the error code passed in, a
    // failure here doesn't throw.
    std::filesystem::permissions(RecordFile(), perms::owner_read | perms::owner_write, none);
}

void WeChatManager::ResetData() {
    data = {};
    loggedIn = false;
    Write2Disk();
}

// ---- signing in

void WeChatManager::Login(std::function<void(bool)> callback) {
    WeChatApp::Instance().Login([this, callback](const std::string& code, const std::string& error) {
        if (code.empty()) GameLog::Log("WechatLoginFail " + error);
        // Replaces the whole record, so the tokens and the profile of the former account go, even
        // when signing in has failed.
        data = {.code = code};
        loggedIn = !code.empty();
        Write2Disk();
        if (callback) callback(loggedIn);
    });
}

// Takes the request by value, as the task goes on after the caller's temporary string is gone. On
// failure the old tokens stay.
TaskOf<bool> WeChatManager::TakeToken(std::string request) {
    const std::optional<AccessTokenResp> reply = co_await Ask<AccessTokenResp>(request);
    if (!reply) co_return false;
    data.access_token = reply->access_token;
    data.refresh_token = reply->refresh_token;
    data.openid = reply->openid;
    Write2Disk();
    co_return true;
}

TaskOf<bool> WeChatManager::GetAccessToken() {
    return TakeToken(Concat("/sns/oauth2/access_token?appid=", UrlEncode(APP_ID),
                            "&secret=", UrlEncode(APP_SECRET), "&code=", UrlEncode(data.code),
                            "&grant_type=authorization_code"));
}

TaskOf<bool> WeChatManager::RefreshAccessToken() {
    return TakeToken(Concat("/sns/oauth2/refresh_token?appid=", UrlEncode(APP_ID),
                            "&grant_type=refresh_token&refresh_token=", UrlEncode(data.refresh_token)));
}

TaskOf<bool> WeChatManager::GetUserInfo() {
    const std::string request = Concat("/sns/userinfo?access_token=", UrlEncode(data.access_token),
                                       "&openid=", UrlEncode(data.openid));
    const std::optional<UserInfoResp> reply = co_await Ask<UserInfoResp>(request);
    if (!reply) co_return false;
    data.nickname = reply->nickname;
    data.openid = reply->openid;
    data.headimgurl = AvatarUrl(reply->headimgurl);
    Write2Disk();
    // Nobody waits for the picture: the task reports success as soon as the profile is stored.
    if (!data.headimgurl.empty()) DownloadAvatar(data.headimgurl, kTries);
    co_return true;
}

// With `tryDirectGet`, the stored token is tried first; otherwise the code is exchanged. If the
// profile fails although there is a token, the token is renewed once and the profile asked for
// again.
TaskOf<std::string> WeChatManager::RefreshWechatUserInfo(bool tryDirectGet) {
    bool hasToken = tryDirectGet, isKnown = false;
    if (!hasToken) hasToken = co_await GetAccessToken();
    if (hasToken) isKnown = co_await GetUserInfo();
    if (hasToken && !isKnown) { // the token may be out of date
        hasToken = co_await RefreshAccessToken();
        if (hasToken) isKnown = co_await GetUserInfo();
    }
    // Any failure that is left leads here, a silent web service included. The id is then empty,
    // which is what the caller gets.
    if (!isKnown) ResetData();
    co_return wechatId();
}

// ---- pictures and links

std::string WeChatManager::AvatarUrl(std::string url) {
    if (url.empty()) return url;
    // An address ending in "/abc/0" then ends in "/abc/132". One that has been through here before
    // comes out the same.
    url = url.substr(0, url.rfind('/') + 1) + "132"; // the address ends in the picture's size
    return url.starts_with("http:") ? "https" + url.substr(4) : url;
}

void WeChatManager::Share() {
    WeChatApp::Instance().Share(DeepLink("share"), "一起来打保龄球", "来玩一局吧。");
}
void WeChatManager::Invite(const std::string& userId) {
    WeChatApp::Instance().Share(DeepLink("invite") + "&request_ids=" + UrlEncode(userId), "朋友邀请你",
                                "来和我比一场吧。");
}

}
