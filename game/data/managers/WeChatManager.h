// The player's WeChat account. The WeChat app signs in and gives a code; for that, the web service gives
// tokens; and for those, the player's id, name and picture. All of it is kept on the device. The log never
// has codes, tokens or the secret.
#pragma once
#include "engine/base/Fields.h"
#include "engine/scene/Task.h"
#include "game/core/service/Singleton.h"

namespace game {

struct WechatData { // in the file; headimgpath isn't used
    std::string code, access_token, refresh_token, openid, nickname, headimgurl, headimgpath;
    FIELDS(code, access_token, refresh_token, openid, nickname, headimgurl, headimgpath)
};

class WeChatManager : public Singleton<WeChatManager> {
public:
    // How WeChat knows the game. Who publishes it sets these; game servers are anybody's, and mustn't know
    // them.
    static inline std::string APP_ID, APP_SECRET, webApi = "https://wechat.example";

    WeChatManager() { ReadRecord(); }
    void ReadRecord(); // takes the account from the device

    bool isLoggedIn() const { return loggedIn; }
    const std::string& wechatId() const { return data.openid; }
    const std::string& wechatNickName() const { return data.nickname; }
    const std::string& avatarUrl() const { return data.headimgurl; }

    void Login(std::function<void(bool)> callback);
    // Asks the web service who the player is, with the code of Login or, if `tryDirectGet`, with the tokens
    // of the last time. Gives their id, or nothing: then the account is forgotten, and they have to sign in
    // again.
    engine::TaskOf<std::string> RefreshWechatUserInfo(bool tryDirectGet);
    void ResetData(); // forgets the account

    static void Share();
    static void Invite(const std::string& userId); // to become this player's friend
    static std::string AvatarUrl(std::string url); // of the same picture, but larger, and over TLS

private:
    engine::TaskOf<bool> GetAccessToken();
    engine::TaskOf<bool> RefreshAccessToken();
    engine::TaskOf<bool> TakeToken(std::string request);
    engine::TaskOf<bool> GetUserInfo();
    void Write2Disk() const;

    WechatData data;
    bool loggedIn = false; // the app has signed in, or the device has tokens from the last time
};

}
