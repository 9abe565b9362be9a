// The way into the game, from the first picture to the lobby: terms, the player's key, the server, an
// account and its downloads (EnterGame). Whatever fails says so and offers a way on (EntryQuestions).
#include "common/records/DailyChallengeRecords.h"
#include "engine/animation/Animator.h"
#include "engine/base/Clock.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "engine/render/Library.h"
#include "game/api/AccountRoutes.h"
#include "game/api/DailyChallengeRoutes.h"
#include "game/api/LostAnswers.h"
#include "game/core/providers/AppleAuthentication.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Makers.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/data/Downloads.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/Halls.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/AntiAddictionSdkManager.h"
#include "game/data/managers/BowlingChallengeManager.h"
#include "game/data/managers/FacebookHelper.h"
#include "game/data/managers/GAHelper.h"
#include "game/data/managers/LoginController.h"
#include "game/lobby/signin/EntryQuestions.h"
#include "game/net/OwnServer.h"
#include "game/net/Session.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/Unseen.h"
#include "game/ui/guide/Guide.h"

using namespace engine;

namespace game {

namespace {

constexpr double kLogoSeconds = 2.5;
constexpr double kSecondsForChallenge = 8; // in which the server can tell of today's

struct LookedAt {}; // opened with this, the window shows its buttons and signs nobody in

}

class LoginWindow final : public WindowBase {
public:
    static LookedAt Sample() { return {}; }

private:
    void OnEnterBegin(const std::any&) override {
        background->SetSprite(Module<GameResManager>::Instance()->BackgroundTexture());
        facebook->Owner().SetActive(FacebookHelper::isSupported());
        apple->Owner().SetActive(HasApple());
        Show(nullptr);
    }
    void OnEnterEnd(const std::any& opened) override {
        if (opened.has_value())
            Show(buttons.Get());
        else
            StartTask(*this, EnterGame());
    }
    void OnLeaveEnd() override { pictures.clear(); }
    void OnBack() override { AskToQuit(); }

    Task EnterGame() {
        const double logoEnd = Clock::GameTime() + kLogoSeconds;
        const auto isLogoShown = [logoEnd] { return Clock::GameTime() >= logoEnd; };
        if (!Preferences::licenseAgreed) co_await Until(isLogoShown); // until then, nobody is asked anything
        co_await AgreeToTerms();
        co_await RefuseWrongAddress();
        co_await FindKey();
        co_await KeepKey();
        const bool beginsAccount = co_await GetServerConfig();
        co_await TellWhyItReloaded();
        // Before the sign-in, which changes both: on this device, and on a server that the player had named.
        const bool hasPlayedHere = Preferences::defaultLoginType.Get() != ELoginType::None;
        const bool wasElsewhere =
            Session::named.empty() && Preferences::playsElsewhere && LoginController::HasOneElsewhere();
        const bool hasChosenToBegin = co_await SignIn(beginsAccount);
        co_await LoadResources();
        ReadLobbyPictures();
        co_await AskForChallenge();
        co_await Until(isLogoShown);
        const bool isNewHere = Player().guideToturial;
        if (wasElsewhere && isNewHere && !hasChosenToBegin) {
            const std::string where = WhereProgressIs();
            co_await AskToBegin(where, "begin_here");
        }
        if (Session::named.empty()) Preferences::playsElsewhere = false;
        if (hasPlayedHere && isNewHere) co_await TellWhyItBeginsAnew();
        LoginProcessFinish();
    }

    // ---- the server

    // Asks until the server answers, and this version of the game can play there. Returns whether a guest
    // would get a new account there, without a reason in its news.
    TaskOf<bool> GetServerConfig() {
        while (true) {
            ShowProgress(0, LocalizeKey::Get("get_server_config"));
            co_await FindServer();
            NetAsyncOperation<ServerConfig> asking;
            NetworkManager::DownloadServerConfig(asking.Report());
            co_await asking.Completed();
            if (const auto& failure = asking.Failure()) {
                co_await AskToConnectAgain(*failure);
                continue;
            }
            const ServerConfig& config = asking.GetResult();
            if (Util::VersionCompareUpdate(config.version, SysInfo::version)) {
                co_await AskForUpdate(Util::GetVersionNumber(config.version).value());
                continue;
            }
            if (!config.knowsDeviceIds) {
                co_await TellThatServerIsOld();
                continue;
            }
            if (!Makers::skipPauseServer && config.pauseServer && HasWords(config.pauseServerBulletin))
                co_await TellThatServerIsClosed(*config.pauseServerBulletin);
            const bool tellsWhy = OwnServer::isUsed && HasWords(config.gameBulletin);
            co_return config.beginsAccount && !tellsWhy;
        }
    }
    static bool HasWords(const std::optional<GameBulletin>& bulletin) {
        return bulletin && !bulletin->content.empty();
    }

    // Until its address is known, or the player's own server has said why it can't start. That may take long.
    static Task FindServer() {
        OwnServer::trouble = OwnServer::Trouble::None;
        if (Session::server.empty()) Session::findServer(); // there may be room for it now
        co_await Until([] {
            return !Session::server.empty() || OwnServer::trouble != OwnServer::Trouble::None ||
                   !OwnServer::isUsed;
        });
    }

    // ---- the account

    enum class SignInEnd { Done, TryAgain, ChooseAnew };

    // Returns whether the player has agreed to begin a new account, though there is or was another one.
    TaskOf<bool> SignIn(bool beginsAccount) {
        bool hasChosenToBegin = false;
        ELoginType type = Preferences::defaultLoginType;
        while (true) {
            if (!CanSignInWith(type)) {
                Show(buttons.Get());
                chosen = ELoginType::None;
                co_await Until([this] { return chosen != ELoginType::None; });
                type = chosen;
            }
            buttons->SetActive(false); // the progress may stay: it goes on soon
            if (type == ELoginType::Guest && beginsAccount) {
                beginsAccount = false; // the player is asked once
                hasChosenToBegin = co_await AskForNewAccount();
            }
            const SignInEnd end = co_await SignInWith(type);
            if (end == SignInEnd::Done) co_return hasChosenToBegin;
            if (end == SignInEnd::ChooseAnew) type = ELoginType::None;
        }
    }
    static bool CanSignInWith(ELoginType type) {
        if (type == ELoginType::None) return false;
        return type == ELoginType::AppleId ? HasApple() : LoginController::IsSupport(type);
    }

    TaskOf<SignInEnd> SignInWith(ELoginType type) {
        if (type != ELoginType::Guest) {
            const bool isKnownThere = co_await SignInToThird(type);
            if (!isKnownThere) co_return SignInEnd::ChooseAnew;
        }
        GAHelper::DesignEvent("start_login");
        auto waiting = UIManager::Instance().ShowLoading();
        const std::optional<LogicException> failure =
            co_await LoginController::Instance().LoginToServer(type);
        waiting.reset();
        GAHelper::DesignEvent(failure ? "login_failed" : "login_succeeded");
        if (failure) {
            const Answer isAgain = AskToTryAgain(*failure, LocalizeKey::ok());
            co_await isAgain.Given();
            co_return isAgain.IsYes() ? SignInEnd::TryAgain : SignInEnd::ChooseAnew;
        }
        const bool isAllowed = co_await IsAllowedToPlay();
        co_return isAllowed ? SignInEnd::Done : SignInEnd::ChooseAnew;
    }

    // At another provider, such as a social network. If that fails, the player is told.
    static TaskOf<bool> SignInToThird(ELoginType type) {
        auto waiting = UIManager::Instance().ShowLoading();
        const std::string id = co_await LoginController::Instance().LoginToThird(type);
        waiting.reset();
        if (!id.empty()) co_return true;
        UIManager::Instance().ShowCommonPopupOK("", LocalizeKey::loginFailed(), LocalizeKey::ok());
        co_return false;
    }

    // The server would begin an account for a guest who has one already. Files may be missing, or those of
    // somebody else; another's server may have begun anew, or the game was started without its address. False
    // for everybody else, who isn't asked. Whoever says no leaves the game.
    static TaskOf<bool> AskForNewAccount() {
        const bool isGone = LoginController::HasAccountHere();
        const bool isElsewhere = Session::named.empty() && LoginController::HasOneElsewhere();
        if (!isGone && !isElsewhere) co_return false;
        const std::string why = isGone ? WhyAccountIsGone() : WhereProgressIs();
        co_await AskToBegin(why, isGone ? "new_account" : "begin_here");
        co_return true;
    }

    // Some countries limit how long minors may play.
    static TaskOf<bool> IsAllowedToPlay() {
        auto& limits = AntiAddictionSdkManager::Instance();
        if (!Player().AntiAddictionSwitch || !limits.IsSupport()) co_return true;
        std::optional<bool> answer;
        const auto yes = SignalMgr::Subscribe<EGameEvent::AntiLoginSuccess>([&] { answer = true; });
        const auto no = SignalMgr::Subscribe<EGameEvent::AnitLoginFail>([&] { answer = false; });
        if (limits.UserId.empty())
            UIManager::Instance().ShowPopupWindow(EWindow::CertificationWnd);
        else
            limits.LoginRs(limits.UserId);
        co_await Until([&answer] { return answer.has_value(); });
        co_return *answer;
    }

    // ---- what the server lists for this player

    Task LoadResources() {
        ShowProgress(0, "");
        co_await NextFrame(); // so that it is seen
        co_await ReleaseInBackground();
        bool downloads = true; // false: the player goes on with the game's own files
        while (true) {
            DownloadEnd end = DownloadEnd::Done;
            if (downloads) end = co_await Download();
            if (end == DownloadEnd::Done) {
                const bool areTablesThere = co_await LoadTables();
                if (areTablesThere) co_return;
            }
            const bool isFull = end == DownloadEnd::DiskFull;
            const Answer isAgain(
                {.content = LocalizeKey::Get(isFull ? "disk_full_server" : "download_failed"),
                 .okString = LocalizeKey::retry(),
                 .noString = LocalizeKey::Get("play_anyway")});
            co_await isAgain.Given();
            downloads = isAgain.IsYes();
            if (!downloads) UseOwnFiles();
        }
    }

    // Done, Failed or DiskFull. The player has been told if some files are unusable.
    TaskOf<DownloadEnd> Download() {
        GAHelper::DesignEvent("download_configuration");
        const UserInfoKeeper& player = Player();
        bool isHalfReported = false;
        const auto follow = [&](const DownloadProgress& now) {
            ShowDownload(now);
            if (now.done < 0.5f || isHalfReported) return;
            isHalfReported = true;
            GAHelper::DesignEvent("download_50");
        };
        const DownloadEnd end =
            co_await CheckDownloadServerConfigs(player.configList, player.resourceList, follow);
        if (end == DownloadEnd::Failed || end == DownloadEnd::DiskFull) co_return end;
        GAHelper::DesignEvent("download_100");
        if (end == DownloadEnd::PartlyUnusable) {
            const Answer isRead(
                {.content = LocalizeKey::Get("download_unusable"), .okString = LocalizeKey::ok()});
            co_await isRead.Given();
        }
        co_return DownloadEnd::Done;
    }
    void ShowDownload(const DownloadProgress& now) { // {0} and {1} are in the translation
        constexpr double kKilobyte = 1024;
        const std::string text =
            now.files ? Concat(LocalizeKey::Get("download_config"), " ({2:F1}K/{3:F1}K)") : "";
        ShowProgress(now.done, Format(text, int(float(now.files) * now.done), now.files,
                                      double(now.bytes) / kKilobyte, double(now.of) / kKilobyte));
    }

    // False if they can't be used. Meanwhile the ball reaches the pins at the end of the bar.
    TaskOf<bool> LoadTables() {
        constexpr double kSecondsOfFall = 0.3;
        ShowProgress(1, LocalizeKey::Get("load_resource"));
        pins->SetTrigger("hit");
        const double fallen = Clock::GameTime() + kSecondsOfFall;
        co_await ReadTablesAhead();
        if (!Tables().LoadGameData(Player().tag)) co_return false;
        TellLoadedLength("Json");
        if (Module<GameResManager>::Instance()->LoadLocalizationTxt()) TellLoadedLength("Localization.txt");
        Localization::SetLanguage(Preferences::defaultLanguage.Get()); // perhaps only this server has it
        co_await NextFrame();
        GameResManager::LoadPackagePrefab();
        const auto arePinsDown = [fallen] { return Clock::GameTime() >= fallen; };
        co_await Until(arePinsDown);
        co_return true;
    }

    // ---- on to the lobby

    // So that the lobby is whole at once.
    void ReadLobbyPictures() {
        const UserInfoKeeper& player = Player();
        const auto read = [this](const Assets::Sprite& sprite) {
            pictures.push_back(SharedPicture(sprite.image));
        };
        read(GameResManager::GetCharacterTexture());
        read(GameResManager::GetEloIconById(OwnLeague()));
        read(GameResManager::GetAvatarSprite(player.avatarId));
        if (player.nationId > 0) read(GameResManager::GetNationSprite(player.nationId));
    }

    // The game may begin with today's challenge. An answer that takes too long only reaches the keeper.
    static Task AskForChallenge() {
        NetAsyncOperation<ChallengeInfo> asking;
        NetworkManager::GetDailyChallengeInfo(asking.Report());
        const double end = Clock::RealTime() + kSecondsForChallenge;
        const auto isOver = [&] { return asking.IsCompleted() || Clock::RealTime() > end; };
        co_await Until(isOver);
    }

    // Whoever has played on this device and is new to the server again learns the reason from the server's
    // news. Everybody else reads these in the lobby.
    static Task TellWhyItBeginsAnew() {
        BonusWheelDataKeeper& keeper = Bonus();
        if (!HasWords(keeper.gameBulletin)) co_return;
        keeper.bulletinShowed = true;
        const BulletinWindowData letter{*keeper.gameBulletin, EBulletinType::Game};
        co_await ShowBulletin(letter);
    }

    void LoginProcessFinish() {
        QueueGainsOfLastRun();
        NetworkManager::AskForLost(QueueMissedGains);
        SignalMgr::Raise<EGameEvent::LoginSuccess>();
        if (Player().guideToturial)
            BeginTutorial();
        else if (!Challenge().TryPlayChallenge(true))
            UIManager::Instance().BackToMainPage();
    }
    static void BeginTutorial() {
        Preferences::ResetMatchCountAndAdCount();
        GuideManager::StartGuidePVP();
        GuideManager::guideTutorialStage = GuideManager::GUIDE_TUTORIAL_CORE_PLAY;
        GameFramework::StartTutorial();
    }

    // ---- what is seen

    void Show(Object* group) { // the buttons, the progress, or (null) neither
        buttons->SetActive(group == buttons.Get());
        progress->SetActive(group == progress.Get());
    }
    void ShowProgress(float done, const std::string& text) {
        Show(progress.Get());
        bar->Set(done);
        progressText->SetText(text);
    }

    static bool HasApple() { return AppleAuthentication::Instance().IsSupported(); }

    void OnGuest() { chosen = ELoginType::Guest; }
    void OnFacebook() { chosen = ELoginType::Facebook; }
    void OnApple() { chosen = ELoginType::AppleId; }

    ELoginType chosen{};                            // by a button; None: not yet
    std::vector<std::shared_ptr<Texture>> pictures; // of the lobby, kept until that is there
    Part<Image> background{this, "background"};
    Part<> buttons{this, "buttons"}, progress{this, "progress"};
    Part<Button> guest{this, "guest", &LoginWindow::OnGuest},
        facebook{this, "facebook", &LoginWindow::OnFacebook}, apple{this, "apple", &LoginWindow::OnApple};
    Part<Slider> bar{this, "bar"};
    Part<Animator> pins{this, "target"}; // at the end of the bar
    Part<engine::Text> progressText{this, "progressText"};
};
REGISTER_WINDOW(Login, LoginWindow, Page, "Login", "登录界面")

}
