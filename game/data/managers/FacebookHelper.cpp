/*
 * Connects the game to the social network for login, sharing and invitations, and keeps a small
 * cache of names and pictures. A lookup goes from GetFacebookNamePicture through LookUp to
 * OnFound, which settles the name first and the picture once it is downloaded. Until then, callers
 * wait in lists inside the cache entry, which SetName and SetAvatar empty. A failed lookup ends in
 * Forget, which answers with empty values and drops the entry. Each step finds the entry by id
 * again, since it may be gone when an answer arrives.
 */
#include "game/data/managers/FacebookHelper.h"

#include "common/records/FriendRecords.h"
#include "engine/base/Clock.h"
#include "engine/base/Json.h"
#include "game/api/FriendRoutes.h"
#include "game/core/providers/SocialNetwork.h"
#include "game/core/service/Module.h"
#include "game/core/settings/WebAddresses.h"
#include "game/core/util/DownloadImage.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/Util.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"

using namespace engine;

namespace game {

namespace {

SocialNetwork& Network() { return SocialNetwork::Instance(); }

// The network's JSON about a player: {"id": …, "name": …, "picture": {"data": {"url": …}}}
struct Picture {
    std::string url;
    FIELDS(url)
};
struct PictureData {
    std::optional<Picture> data;
    FIELDS(data)
};
struct Profile {
    std::string id;
    // Name and picture are optional; OnFound passes on empty ones in their place. The id is
    // required, since it is compared with the one that was asked for.
    std::optional<std::string> name;
    std::optional<PictureData> picture;
    FIELDS(id, name, picture)
};

void OnShared(const SocialNetwork::Error& error) {
    if (error)
        LogInfo("ShareLink Error: ", *error);
    else
        LogInfo("ShareLink success!");
}

// The id of the player who has sent the link; empty if it isn't a FriendLink.
std::string SenderOf(const std::string& address) {
    // An address that contains "facebook" anywhere is turned down, even with the right parameter.
    // Otherwise the part from the question mark on is parsed: "?code=invite&request_ids=42" gives
    // 42.
    const std::size_t query = address.find('?');
    if (address.find("facebook") != address.npos || query == address.npos) return "";
    const auto values = Util::GetQueryString(std::string_view(address).substr(query), true);
    const auto sender = values.find("request_ids");
    return sender == values.end() ? "" : sender->second.value_or("");
}

void OnAppLink(const std::string& address) {
    const std::string id = SenderOf(address);
    UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
    if (id.empty() || !user) return;
    const bool isSignedIn = user->loginType != ELoginType::None;
    if (!isSignedIn)
        user->addFriendUserId = id; // until the friends are known
    else if (id != user->userId && !Friends().IsFriend(id))
        NetworkManager::FriendOperation(FriendOperation::DeepLinkAddFriend, id, {});
}

}

// The game's time stands still while the network covers the game. Afterwards the scale is set to
// 1, whatever it was before.
FacebookHelper::FacebookHelper()
    : covers(SocialNetwork::covers.Add([](bool isCovered) { Clock::SetTimeScale(isCovered ? 0 : 1); })) {
    const auto activate = [] {
        // This also runs when Initialize calls back, so it has to ask whether that has worked.
        if (!Network().IsInitialized()) return LogError("Failed to Initialize the Facebook SDK");
        Network().ActivateApp();
    };
    if (Network().IsInitialized())
        activate();
    else
        Network().Initialize(activate);
}

bool FacebookHelper::isSupported() { return Network().IsInitialized(); }
std::string FacebookHelper::facebookId() { return Network().UserId(); }

void FacebookHelper::Login(ErrorCallback callback) {
    GameLog::Log("Start login to facebook");
    // Here the callback runs before Login returns, so callers must be ready for it by then.
    if (isLoggedIn()) return callback("");
    Network().Login({"public_profile", "email"}, [callback](const SocialNetwork::Error& error) {
        if (error) GameLog::LogWarning("Facebook login error: " + *error);
        callback(error.value_or(""));
    });
}

void FacebookHelper::Logout() {
    GameLog::Log("facebook log out");
    if (isLoggedIn()) Network().Logout();
}

// ---- names and pictures

FacebookHelper::Cache::iterator FacebookHelper::Find(const std::string& id) {
    return std::ranges::find(cache, id, &FacebookInfo::facebookId);
}

void FacebookHelper::GetFacebookNamePicture(const std::string& facebookId, NameCallback nameCallback,
                                            AvatarCallback avatarCallback) {
    constexpr std::size_t kMostCached = 51;
    FacebookHelper* self = Module<FacebookHelper>::Instance();
    // No answer could come later, so both callbacks get their empty values right away.
    if (!self || !isSupported()) {
        if (nameCallback) nameCallback("");
        if (avatarCallback) avatarCallback({});
        return;
    }
    Cache& cache = self->cache;
    const auto known = self->Find(facebookId);
    const bool isNew = known == cache.end();
    // Either way the entry ends up last, as the one asked for most recently. Splicing moves the
    // list node itself, so its waiting callbacks stay with it.
    if (isNew)
        cache.push_back({facebookId});
    else
        cache.splice(cache.end(), cache, known);
    FacebookInfo& info = cache.back();
    // Copies, since the callbacks may ask for others, by which this entry may go.
    const auto name = info.facebookName;
    const auto picture = info.avatarTexture;
    // Only what isn't known yet is waited for. Joining the lists comes before LookUp, so that even
    // an immediate answer finds the callbacks there.
    if (nameCallback && !name) info.nameDelegate.push_back(nameCallback);
    if (avatarCallback && !picture) info.avatarDelegate.push_back(avatarCallback);
    if (isNew) {
        // The 52nd entry pushes out the one that was asked for longest ago. Its id is copied,
        // because Forget runs callbacks and erases the entry that holds the original.
        while (cache.size() > kMostCached) // somebody may still wait for the oldest
            self->Forget(std::string(cache.front().facebookId));
        self->LookUp(facebookId);
    }
    if (nameCallback && name) nameCallback(*name);
    if (avatarCallback && picture) avatarCallback(*picture);
}

void FacebookHelper::LookUp(const std::string& id) {
    GameLog::Log("try to get facebook name and picture id: " + id);
    const auto onAnswer = [this, id](const SocialNetwork::Error& error, const std::string& json) {
        if (!error) return OnFound(id, json);
        GameLog::LogWarning("GetFacebookNamePicture error: " + *error);
        Forget(id);
    };
    Network().Get(Format("/{0}?fields=id,name,picture.width(120)", id), Guarded(this, onAnswer));
}

void FacebookHelper::OnFound(const std::string& id, const std::string& json) {
    Profile profile;
    // An unreadable answer, or one about a different id, counts as a failed lookup.
    if (!ReadJson(json, profile) || profile.id != id) return Forget(id);
    SetName(id, profile.name.value_or(""));
    // A profile without a picture is a valid answer, so the entry stays, with an empty picture. A
    // download that brings nothing ends in Forget instead: the name goes with the entry, and the
    // next request starts over.
    if (!profile.picture || !profile.picture->data) return SetAvatar(id, {});
    const auto onPicture = [this, id](ImageData picture) {
        if (picture.IsEmpty())
            Forget(id);
        else
            SetAvatar(id, std::move(picture));
    };
    DownloadImage(profile.picture->data->url, Guarded(this, onPicture));
}

void FacebookHelper::SetName(const std::string& id, const std::string& name) {
    const auto info = Find(id);
    if (info == cache.end()) return;
    // Stored before anyone is called, so that a callback asking for the same id gets the name at
    // once. The list is taken out of the entry first: each callback runs once, and the loop
    // doesn't depend on the entry, which a callback may cause to be erased.
    info->facebookName = name;
    for (const auto& callback : std::exchange(info->nameDelegate, {}))
        RunGuarded("player's name", [&] { callback(name); });
}

void FacebookHelper::SetAvatar(const std::string& id, ImageData picture) {
    const auto info = Find(id);
    if (info == cache.end()) return;
    // The same order as in SetName, for the same reasons: store, take the list, then call.
    info->avatarTexture = picture;
    for (const auto& callback : std::exchange(info->avatarDelegate, {}))
        RunGuarded("player's picture", [&] { callback(picture); });
}

void FacebookHelper::Forget(const std::string& id) {
    // Whoever has already got the name isn't called again, as SetName left that list empty. Only
    // those still waiting hear of the failure.
    SetName(id, "");
    SetAvatar(id, {});
    // Searched for only now, since the callbacks above may have changed the cache.
    if (const auto info = Find(id); info != cache.end()) cache.erase(info);
}

// ---- invitations and links

void FacebookHelper::InviteFriends(std::function<void(const std::vector<std::string>& ids)> callback) {
    GameLog::Log("Invite", "Facebook Invite friends");
    // An error goes to the log only; the callback gets the ids in either case and can't tell the
    // two apart by anything else.
    Network().Invite({LocalizeKey::Get("share_invite_title"), LocalizeKey::Get("share_invite")},
                     [callback](const SocialNetwork::Error& error, const std::vector<std::string>& ids) {
                         GameLog::Log("Invite", "Facebook Invite friends", error ? *error : "Success");
                         callback(ids);
                     });
}

void FacebookHelper::ShareFriends() {
    GameLog::Log("Invite friends");
    Network().Share({FriendLink(), LocalizeKey::Get("share_invite_title"), LocalizeKey::Get("share_invite")},
                    OnShared);
}

std::string FacebookHelper::FriendLink() {
    // SenderOf reads request_ids on the receiving side, so the name has to stay the same in both
    // places. Encoding keeps special characters in the id from breaking up the query.
    return WebAddresses::deepLink +
           "?appname=lanecrest&code=invite&channel=fb&shareType=invite&request_ids=" +
           UrlEncode(Player().userId);
}

void FacebookHelper::ShareGame() {
    GameLog::Log("Share Game");
    Network().Share({GameLink(), LocalizeKey::Get("share_game_title"), LocalizeKey::Get("share_game"), true},
                    OnShared);
}

std::string FacebookHelper::GameLink() {
    // Without request_ids, SenderOf finds nobody in this link, so following it adds no friend.
    return WebAddresses::deepLink + "?appname=lanecrest&code=share&channel=fb&shareType=share";
}

void FacebookHelper::HandleAppLink() {
    GameLog::Log("Handle app link");
    Network().FetchAppLink(OnAppLink);
}

}
