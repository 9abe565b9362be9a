#include "game/ui/framework/Unseen.h"

#include "game/core/service/Module.h"
#include "game/core/state/GameFramework.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/UnseenRecord.h"
#include "game/net/Session.h"
#include "game/ui/framework/UIManager.h"

#include <deque>

namespace game {

namespace {

struct Waiting {
    std::function<void()> show;
    std::optional<std::string> player = {}; // who has got what it shows; without one, it shows no gains
    std::any data = {};                     // of a popup
    bool needsPage = false;                 // something has taken its place before
};
std::deque<Waiting> waiting;

std::string CurrentAccount() {
    const UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
    return user && !user->userId.empty() ? Session::AccountMark() + user->userId : "";
}

auto NextWaiting() {
    return std::ranges::find_if(waiting, [player = CurrentAccount()](const Waiting& next) {
        return next.player.value_or(player) == player;
    });
}

}

void ShowUnseen(std::function<void()> show) { waiting.push_back({std::move(show), CurrentAccount()}); }
void ShowLater(std::function<void()> show) { waiting.push_back({std::move(show)}); }
void ShowLater(EWindow popup, std::any data) {
    const auto show = [=] { UIManager::Instance().ShowPopupWindow(popup, ShowOption::Data(data)); };
    Windows::KindOf(popup).showsGains ? ShowUnseen(show) : ShowLater(show);
    waiting.back().data = std::move(data);
}

void KeepUnseen(const std::vector<RewardItem>& rewards) {
    constexpr std::size_t kFew = 6; // to look at one after another
    if (rewards.empty()) return;
    ShowUnseen([rewards] {
        UIManager& ui = UIManager::Instance();
        rewards.size() > kFew ? ui.ShowRewards(rewards) : ui.ShowReward(rewards, {});
    });
}
void KeepUnseen(const WindowBase& popup) {
    std::any rest = popup.Unseen();
    if (!rest.has_value()) return;
    ShowLater(popup.WindowId(), std::move(rest));
    waiting.back().needsPage = true;
}

void RecallUnseen() {
    if (NextWaiting() == waiting.end()) KeepUnseen(UnseenRecord::Read()); // else the game has gone on
}

std::vector<OpenBoxWindowData> WaitingChests() {
    std::vector<OpenBoxWindowData> chests;
    for (const Waiting& next : waiting)
        if (const auto* chest = std::any_cast<OpenBoxWindowData>(&next.data);
            chest && next.player == CurrentAccount())
            chests.push_back(*chest);
    return chests;
}

void ShowNextUnseen() {
    const UIManager& ui = UIManager::Instance();
    const WindowBase* page = ui.GetTop();
    const bool isSigningIn =
        page && (page->WindowId() == EWindow::Login || page->WindowId() == EWindow::SetRoute);
    const bool isMoving = ui.InFront() == EFront::Page && !page->IsInteractable();
    if (waiting.empty() || ui.IsLaneInFront() || isSigningIn || isMoving) return;
    const auto next = NextWaiting();
    if (next == waiting.end() || (next->needsPage && ui.InFront() != EFront::Page)) return;
    const auto show = std::move(next->show);
    waiting.erase(next);
    show();
}

void NoteAllSeen() {
    if (GameFramework::IsLoginSuccess && NextWaiting() == waiting.end()) UnseenRecord::Clear();
}

void KeepOnlyGains() {
    std::erase_if(waiting, [](const Waiting& next) { return !next.player; });
}
void ForgetUnseen() { waiting.clear(); }

}
