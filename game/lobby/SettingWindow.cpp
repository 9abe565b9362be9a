#include "common/records/InviteRecords.h"
#include "engine/base/Typed.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/LayoutGroup.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "engine/platform/Input.h"
#include "engine/platform/Program.h"
#include "engine/scene/Layout.h"
#include "game/api/InviteRoutes.h"
#include "game/api/ReportRoutes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/providers/NativeServices.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/service/Module.h"
#include "game/core/settings/WebAddresses.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/FacebookHelper.h"
#include "game/data/managers/InviteManager.h"
#include "game/data/managers/LoginController.h"
#include "game/data/managers/WeChatManager.h"
#include "game/net/Session.h"
#include "game/ui/actions/BindAccount.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

namespace {

// As the server's log calls the ways to sign in.
const char* NameOf(ELoginType type) {
    constexpr const char* names[] = {"None", "Guest", "Facebook", "AppleId", "WeChat"};
    static_assert(std::size(names) == std::size_t(ELoginType::WeChat) + 1);
    return names[std::clamp(int(type), 0, int(std::size(names)) - 1)];
}

// The last word of what was typed: players may put a code in quotes, or paste an invitation that ends so.
std::string CodeIn(const std::string& typed) {
    const std::string plain = ToPlainLetters(typed);
    const auto isOfWord = [&plain](std::size_t place) {
        return std::isalnum(static_cast<unsigned char>(plain[place])) != 0;
    };
    std::size_t end = plain.size();
    while (end > 0 && !isOfWord(end - 1)) end--;
    std::size_t begin = end;
    while (begin > 0 && isOfWord(begin - 1)) begin--;
    return begin == end ? plain : plain.substr(begin, end - begin);
}

}

// The settings: sound, language, accounts to sign in with, invitations, and ways to the makers and the
// store. What this device or server doesn't have is left out.
class SettingWindow final : public WindowBase {
public:
    void OnCreate() override {
        version->SetText("v" + SysInfo::version);
        friendsCode->validate = GameUtil::WithoutSurrogates;
    }

private:
    static InviteManager& Invites() { return *Module<InviteManager>::Instance(); }
    static ELoginType LoginType() { return Player().loginType; }

    void OnEnterBegin(const std::any&) override {
        friendsCode->Set("");
        RefreshView();
    }

    void RefreshView() {
        sound->Set(AudioManager::Instance().IsSoundOn(), false);
        music->Set(AudioManager::Instance().IsMusicOn(), false);
        ShowAccounts();
        ShowPlaces();
        ShowInvitations();
        FitPanel();
    }

    // Shows the account that the player has joined, which can be left; or else all that can be joined.
    void ShowAccounts() {
        const bool isSignedIn = LoginType() > ELoginType::Guest;
        for (auto& [type, button, signIn, signOut] : accounts) {
            const bool isThis = LoginType() == type;
            const bool isThere = type != ELoginType::Facebook || FacebookHelper::isSupported();
            const bool canJoin = !isSignedIn && isThere && LoginController::IsSupport(type);
            Object& entry = (*button)->Owner();
            entry.SetActive(isThis || canJoin);
            ApplyStyle(entry, isThis ? "account-leave" : "account-join");
            NeedInside<engine::Text>(entry).SetKey(isThis ? signOut : signIn);
        }
    }

    // The ways out of the game. A single one takes the whole line.
    void ShowPlaces() {
        constexpr float kHalf = 416, kWhole = 860; // canvas units
        contact->Owner().SetActive(Session::IsShared());
        rate->Owner().SetActive(NativeComment::IsThere());
        page->Owner().SetActive(!WebAddresses::gamePage.empty());
        share->Owner().SetActive(!WebAddresses::deepLink.empty());
        const auto there = std::ranges::count_if(places->Owner().Children(),
                                                 [](const auto& place) { return place->IsActiveSelf(); });
        places->Owner().SetActive(there > 0);
        places->cellSize.x = there == 1 ? kWhole : kHalf;
        places->Owner().rect->MarkLayout();
    }

    // The player's own code for friends, and the field for a friend's code, which can be entered once.
    void ShowInvitations() {
        const InviteData& invites = Invites().data;
        const bool hasCodes = invites.inviteCodeSwith && Session::IsShared();
        ownCode->SetActive(hasCodes);
        enterCode->SetActive(hasCodes && !invites.usedInviteCode);
        code->SetText(Invites().Code());
    }

    void FitPanel() {
        constexpr float kAround = 235;             // for the title and the version, in canvas units
        for (const auto& group : rows->Children()) // an empty one would leave a gap
            group->SetActive(std::ranges::any_of(group->Children(), &Object::IsActiveSelf));
        rows->rect->Rebuild();
        sheet->rect->SetSize({sheet->rect->Size().x, rows->rect->Size().y + kAround});
    }

    void OnToggleSfx(bool on) { AudioManager::Instance().SetSoundVolume(on ? 1 : 0); }
    void OnToggleMusic(bool on) { AudioManager::Instance().SetMusicVolume(on ? 1 : 0); }
    void OnLanguage() { UIManager::Instance().ShowPopupWindow(EWindow::LanguageSetting); }
    void OnContactUs() { UIManager::Instance().ShowPopupWindow(EWindow::ContactUs); }
    void OnRateUs() { NativeComment::Comment(); }
    void OnPage() { OpenInBrowser(WebAddresses::gamePage); }
    void OnShareGame() {
        if (LoginType() == ELoginType::Facebook)
            FacebookHelper::ShareGame();
        else if (LoginType() == ELoginType::WeChat)
            WeChatManager::Share();
        else
            GameUtil::ShareLink(LocalizeKey::Get("share_game"), FacebookHelper::GameLink());
        NetworkManager::EventLog(LogEventType::DeepLinkShare, NameOf(LoginType()));
    }

    // ---- invitations

    void OnCopyClick() {
        Input::SetClipboard(Invites().Code());
        TipTerm("link_copied");
    }
    void OnSendClick() {
        const std::string given = CodeIn(friendsCode->Value());
        if (given.empty()) return TipTerm("club_invitation_null");
        auto send = [given](auto reply) {
            return NetworkManager::InviteFriendRequest(EInviteType::InviteCode, {given}, reply);
        };
        Request(send, &SettingWindow::OnInvited);
    }
    void OnInvited() {
        TipTerm("invite_code_entered");
        RefreshView();
    }

    // ---- accounts

    // Joins this account or, if the player is signed in with it, leaves it.
    void OnAccount(ELoginType type) {
        if (type != LoginType()) return BindAccount(type, WhileShown(&SettingWindow::RefreshView));
        LoginController::Instance().LogOutThird(type);
        GameFramework::ReloadGame();
    }
    void OnFacebook() { OnAccount(ELoginType::Facebook); }
    void OnWechat() { OnAccount(ELoginType::WeChat); }
    void OnApple() { OnAccount(ELoginType::AppleId); }

    using Self = SettingWindow;
    Part<> sheet{this, "sheet"}, rows{this, "rows"}, ownCode{this, "ownCode"}, enterCode{this, "enterCode"};
    Part<LayoutGroup> places{this, "places"};
    Part<Toggle> sound{this, "sound", &Self::OnToggleSfx}, music{this, "music", &Self::OnToggleMusic};
    Part<Button> language{this, "language", &Self::OnLanguage}, contact{this, "contact", &Self::OnContactUs},
        rate{this, "rate", &Self::OnRateUs}, page{this, "page", &Self::OnPage},
        share{this, "share", &Self::OnShareGame}, copy{this, "copy", &Self::OnCopyClick},
        send{this, "send", &Self::OnSendClick};
    Part<engine::Text> code{this, "code"}, version{this, "version"};
    Part<InputField> friendsCode{this, "friendsCode"};
    Part<Button> facebook{this, "facebook", &Self::OnFacebook}, wechat{this, "wechat", &Self::OnWechat},
        apple{this, "apple", &Self::OnApple};

    const struct {
        ELoginType type;
        Part<Button>* button;
        const char *signIn, *signOut; // keys of the button's text
    } accounts[3] = {{ELoginType::Facebook, &facebook, "login_facebook", "logout_fb"},
                     {ELoginType::WeChat, &wechat, "login_wechat", "logout_wechat"},
                     {ELoginType::AppleId, &apple, "sign_in_with_apple", "sign_out_apple"}};
};
REGISTER_WINDOW(Setting, SettingWindow, Popup, "Popup/Setting", "系统设置界面")

}
