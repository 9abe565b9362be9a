#include "game/ui/framework/Unseen.h"

#include "game/core/state/GameFramework.h"
#include "game/data/managers/UnseenRecord.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

#include <deque>

namespace game {

namespace {

struct Queued {
    std::function<void()> show;
    std::optional<std::string> owner = {}; // of gains: the account that has got them
    std::any data = {};                    // that a popup is opened with
    bool needsPage = false;                // the popup was open before, and comes again only on a page
    bool IsGains() const { return owner.has_value(); }
};
std::deque<Queued> queue;

// The first that isn't another player's.
auto FindNext() {
    return std::ranges::find_if(queue, [player = GameUtil::CurrentAccount()](const Queued& next) {
        return !next.IsGains() || next.owner == player;
    });
}

void Queue(EWindow popup, const std::any& data, bool needsPage) {
    const auto show = [=] { UIManager::Instance().ShowPopupWindow(popup, {data}); };
    std::optional<std::string> owner;
    if (Windows::KindOf(popup).showsGains) owner = GameUtil::CurrentAccount();
    queue.push_back({show, owner, data, needsPage});
}

// At sign-in, on a lane, or while a page comes or goes, nothing else may open.
bool IsPlayerBusy() {
    const UIManager& ui = UIManager::Instance();
    const WindowBase* page = ui.GetTop();
    const bool isSigningIn =
        page && (page->WindowId() == EWindow::Login || page->WindowId() == EWindow::SetRoute);
    const bool isPageInFront = ui.InFront() == EFront::Page;
    const bool isPageMoving = page && isPageInFront && !page->IsInteractable();
    return ui.IsLaneInFront() || isSigningIn || isPageMoving;
}

}

void QueueGains(std::function<void()> show) {
    queue.push_back({std::move(show), GameUtil::CurrentAccount()}); // who has signed in by now
}

void QueueGains(const std::vector<RewardItem>& rewards) {
    constexpr std::size_t kMostInTurn = 6;
    if (rewards.empty()) return;
    QueueGains([rewards] {
        UIManager& ui = UIManager::Instance();
        if (rewards.size() > kMostInTurn)
            ui.ShowRewards(rewards); // all at once
        else
            ui.ShowReward(rewards, {}); // one after another
    });
}

void QueueGainsOfLastRun() {
    // Only gains have outlived the sign-in. While some wait, the record is of these: the game hasn't ended.
    if (FindNext() == queue.end()) QueueGains(UnseenRecord::Read());
}

void QueueWindow(std::function<void()> show) { queue.push_back({std::move(show)}); }

void QueuePopup(EWindow popup, const std::any& data) { Queue(popup, data, false); }

std::vector<OpenBoxWindowData> QueuedChests() {
    std::vector<OpenBoxWindowData> chests;
    for (const Queued& next : queue) {
        const auto* chest = std::any_cast<OpenBoxWindowData>(&next.data);
        if (chest && next.owner == GameUtil::CurrentAccount()) chests.push_back(*chest);
    }
    return chests;
}

void ShowNextQueued() {
    if (queue.empty() || IsPlayerBusy()) return;
    const auto next = FindNext();
    if (next == queue.end()) return;
    if (next->needsPage && UIManager::Instance().InFront() != EFront::Page) return;
    const auto show = std::move(next->show);
    queue.erase(next); // first, since `show` may queue others
    show();
}

// ---- for UIManager

void QueueRestOf(const WindowBase& popup) {
    const std::any rest = popup.Unseen();
    if (rest.has_value()) Queue(popup.WindowId(), rest, true);
}

void ClearRecordIfAllSeen() {
    if (GameFramework::IsLoginSuccess && FindNext() == queue.end()) UnseenRecord::Clear();
}

void DropAllButGains() {
    std::erase_if(queue, [](const Queued& next) { return !next.IsGains(); });
}

void ClearQueue() { queue.clear(); }

}
