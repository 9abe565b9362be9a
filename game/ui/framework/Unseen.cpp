#include "game/ui/framework/Unseen.h"

#include "game/core/service/Module.h"
#include "game/core/state/GameFramework.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/UnseenRecord.h"
#include "game/net/Session.h"
#include "game/ui/framework/UIManager.h"

#include <deque>

namespace game {

REGISTER_COMPONENT(ShowsGains)

static std::string unseenBy; // the player whose they are
static std::deque<std::function<void()>> unseen;

static std::string CurrentAccount() {
    const UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
    return user && !user->userId.empty() ? Session::AccountMark() + user->userId : "";
}

void ShowUnseen(std::function<void()> show) {
    if (std::exchange(unseenBy, CurrentAccount()) != unseenBy) unseen.clear();
    unseen.push_back(std::move(show));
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
    const auto* gains = popup.Owner().Get<ShowsGains>();
    const std::any rest = gains ? gains->unseen() : std::any();
    if (!rest.has_value()) return;
    ShowUnseen(
        [id = popup.WindowId(), rest] { UIManager::Instance().ShowPopupWindow(id, ShowOption::Data(rest)); });
}

std::function<void()> TakeUnseen(const WindowBase& page) {
    const bool isSigningIn = page.WindowId() == EWindow::Login || page.WindowId() == EWindow::SetRoute;
    if (unseen.empty() || isSigningIn || unseenBy != CurrentAccount()) return {};
    auto next = std::move(unseen.front());
    unseen.pop_front();
    return next;
}

void NoteAllSeen() {
    const bool isAllSeen = unseen.empty() || unseenBy != CurrentAccount();
    if (isAllSeen && GameFramework::IsLoginSuccess) UnseenRecord::Clear();
}

void ForgetUnseen() { unseen.clear(); }

}
