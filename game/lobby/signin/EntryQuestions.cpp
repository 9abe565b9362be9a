#include "game/lobby/signin/EntryQuestions.h"

#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/Settings.h"
#include "engine/text/Markup.h"
#include "game/api/AccountRoutes.h"
#include "game/core/log/GameLog.h"
#include "game/core/providers/NativeServices.h"
#include "game/core/providers/PlayerKey.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/settings/Preferences.h"
#include "game/net/OwnServer.h"
#include "game/net/Session.h"
#include "game/ui/framework/NetworkErrors.h"
#include "game/ui/framework/TroubleText.h"

using namespace engine;

namespace game {

namespace {

// Quits the game. The step that awaits this never goes on.
Task QuitForGood() {
    GameFramework::QuitGame();
    co_await Until([] { return false; });
}

// A question for each frame: does the server answer again? It asks there, as nothing else does by then.
struct ServerCheck {
    static constexpr double kSecondsBetween = 3; // the player can read the message meanwhile
    std::optional<NetAsyncOperation<ServerConfig>> asked;
    double next = Clock::RealTime() + kSecondsBetween;

    bool operator()() {
        const bool isAnswered = asked && asked->IsCompleted();
        if (isAnswered && !asked->Failure()) return true;
        const bool isWaiting = asked && !isAnswered;
        if (Clock::RealTime() < next || isWaiting) return false;
        NetworkManager::DownloadServerConfig(asked.emplace().Report());
        next = Clock::RealTime() + kSecondsBetween;
        return false;
    }
};

}

// ---- before any server hears of the player

Task AgreeToTerms() {
    UIManager& ui = UIManager::Instance();
    co_await Until([&ui] { // the game may have to say first that it can't save anything
        return !ui.GetPopupWindow(EWindow::CommonPopup);
    });
    if (!Preferences::licenseAgreed) ui.ShowPopupWindow(EWindow::License);
    co_await Until([] { return Preferences::licenseAgreed.Get(); });
}

Task RefuseWrongAddress() {
    if (Session::named.empty() || !Session::server.empty()) co_return;
    const std::string begin = Session::named.substr(0, 200); // enough to recognise it
    const Answer isRead({.content = LocalizeKey::Format("server_misnamed", EscapeMarkup(begin)),
                         .okString = LocalizeKey::Get("quit")});
    co_await isRead.Given();
    co_await QuitForGood();
}

Task FindKey() {
    while (const auto lost = SysInfo::FindLostKey()) {
        LogError("The player's key ", lost->isMissing ? "is missing: " : "can't be read: ", lost->file);
        const char* trouble = lost->isMissing ? "key_missing" : "key_unreadable";
        const Answer isAgain({.content = LocalizeKey::Format(trouble, lost->file),
                              .okString = LocalizeKey::retry(),
                              .noString = LocalizeKey::Get("new_account")});
        co_await isAgain.Given();
        if (isAgain.IsYes()) continue;
        const Answer isSure({.content = LocalizeKey::Get("new_account_sure"),
                             .okString = LocalizeKey::yes(),
                             .noString = LocalizeKey::no()});
        co_await isSure.Given();
        if (isSure.IsYes() && !SysInfo::GiveUpKey())
            UIManager::Instance().ShowTip(LocalizeKey::Get("save_failed"), true);
    }
}

Task KeepKey() {
    while (!OwnServer::isUsed && !SysInfo::SaveKey()) {
        const bool isFull = IsDiskFull(Settings::SaveFault());
        const Answer isAgain({.content = LocalizeKey::Get(isFull ? "disk_full_server" : "save_failed"),
                              .okString = LocalizeKey::retry(),
                              .noString = LocalizeKey::Get("play_anyway")});
        co_await isAgain.Given();
        if (!isAgain.IsYes()) co_return;
    }
}

// ---- the server

Answer AskToTryAgain(const LogicException& failure, const std::string& no, std::string why) {
    if (failure.Code == EErrorCode::ConfigChanged) { // the message restarts the game: no answer follows
        GameUtil::CommonNetworkErrorOK(failure.Code, {}, failure.what());
        return {};
    }
    GameUtil::ErrorPopupLog(failure.Code, failure.what());
    if (why.empty()) why = GameUtil::TroubleText(failure.Code);
    const bool isLineDown = failure.Code == EErrorCode::NetworkError && !Session::server.empty();
    return Answer({.content = std::move(why),
                   .okString = LocalizeKey::retry(),
                   .noString = no,
                   .isOver = isLineDown ? std::function<bool()>(ServerCheck{}) : nullptr});
}

Task AskToConnectAgain(const LogicException& failure) {
    const bool isSilent = failure.Code == EErrorCode::NetworkError && !Session::named.empty() &&
                          !Session::hasOtherKey; // of which the usual words tell
    std::string why;
    if (isSilent) why = LocalizeKey::Format("server_silent", PinnedUrl(Session::named).url);
    const Answer isAgain = AskToTryAgain(failure, LocalizeKey::relogin(), why);
    co_await isAgain.Given();
    if (!isAgain.IsYes()) GameFramework::ReloadGame();
    co_await NextFrame(); // a restart ends this task here
}

Task AskForUpdate(Util::VersionNumber newest) {
    const std::string version = Concat(newest.major, '.', newest.minor, '.', newest.revision);
    const bool isStranger = !Session::Stranger().empty();
    const char* const wish = isStranger ? "server_wants_version" : "new_version_content";
    const Answer update({.title = LocalizeKey::newVersionTitle(),
                         .content = LocalizeKey::Format(wish, SysInfo::version, version),
                         .okString = LocalizeKey::Get(NativeComment::IsThere() ? "update" : "retry"),
                         .noString = LocalizeKey::Get("quit")});
    co_await update.Given();
    if (!update.IsYes()) co_await QuitForGood();
    if (NativeComment::IsThere()) NativeComment::Comment(); // opens the game's page in the store
}

Task TellThatServerIsOld() {
    const Answer isAgain({.content = LocalizeKey::Get(OwnServer::isUsed ? "own_server_old" : "server_old"),
                          .okString = LocalizeKey::retry(),
                          .noString = LocalizeKey::Get("quit")});
    co_await isAgain.Given();
    if (!isAgain.IsYes()) co_await QuitForGood();
}

Task ShowBulletin(const BulletinWindowData& letter) {
    UIManager& ui = UIManager::Instance();
    ui.ShowPopupWindow(EWindow::Bulletin, ShowOption::Data(letter));
    co_await Until([&ui] { return !ui.GetPopupWindow(EWindow::Bulletin); }); // however it was closed
}

Task TellThatServerIsClosed(const GameBulletin& why) {
    GameLog::Log("Show pause server bulletin");
    const BulletinWindowData letter{why, EBulletinType::PauseServer};
    co_await ShowBulletin(letter);
    co_await QuitForGood();
}

Task TellWhyItReloaded() {
    const std::string notice = GameFramework::reloadNotice;
    GameFramework::reloadNotice.clear();
    if (notice.empty()) co_return;
    const Answer isRead({.content = notice, .okString = LocalizeKey::ok()});
    co_await isRead.Given();
}

// ---- the account

std::string WhyAccountIsGone() {
    const std::string folder = Assets::WritableFolder().string(), server = Session::Stranger();
    LogError("The server doesn't know the account any more that belonged to ", folder);
    return server.empty() ? LocalizeKey::Format("account_gone", folder)
                          : LocalizeKey::Format("account_gone_there", server, folder);
}
std::string WhereProgressIs() {
    const std::string last = Preferences::lastServer;
    const std::string place = last.empty() ? LocalizeKey::Get("friends_server") : EscapeMarkup(last);
    return LocalizeKey::Format("progress_elsewhere", place);
}
Task AskToBegin(const std::string& why, const char* begin) {
    const Answer quits(
        {.content = why, .okString = LocalizeKey::Get("quit"), .noString = LocalizeKey::Get(begin)});
    co_await quits.Given();
    if (quits.IsYes()) co_await QuitForGood();
}

}
