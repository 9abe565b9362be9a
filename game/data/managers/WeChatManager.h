// The player's WeChat account: the app signs in, the web service gives tokens and the profile. Codes, tokens
// and the secret are never logged.
#pragma once
#include "engine/base/Fields.h"
#include "engine/scene/Task.h"
#include "game/core/service/Singleton.h"

namespace game {

struct WechatData {
    std::string code, access_token, refresh_token, openid, nickname, headimgurl, headimgpath;
    FIELDS(code, access_token, refresh_token, openid, nickname, headimgurl, headimgpath)
};

class WeChatManager : public Singleton<WeChatManager> {
public:
    // Of the game at WeChat; who publishes it sets them.
    static inline std::string APP_ID, APP_SECRET, webApi = "https://wechat.example";

    WeChatManager() { ReadRecord(); }
    void ReadRecord();

    bool isLoggedIn() const { return loggedIn; }
    const std::string& wechatId() const { return data.openid; }
    const std::string& wechatNickName() const { return data.nickname; }
    const std::string& avatarUrl() const { return data.headimgurl; }

    void Login(std::function<void(bool)> callback);
    // The player's id there, or nothing: then they have to sign in again. `tryDirectGet`: with the tokens of
    // the last time.
    engine::TaskOf<std::string> RefreshWechatUserInfo(bool tryDirectGet);
    void ResetData();

    static void Share();
    static void Invite(const std::string& userId);
    static std::string AvatarUrl(std::string url); // a larger picture, and over a safe connection

private:
    engine::TaskOf<bool> GetAccessToken();
    engine::TaskOf<bool> RefreshAccessToken();
    engine::TaskOf<bool> TakeToken(std::string request);
    engine::TaskOf<bool> GetUserInfo();
    static void DownloadAvatar(const std::string& url, int tries);
    void Write2Disk() const;

    WechatData data;
    bool loggedIn = false;
};

}
