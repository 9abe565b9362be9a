#include "game/ui/framework/WaitPanel.h"

#include "engine/base/Clock.h"
#include "engine/canvas/CanvasGroup.h"
#include "game/core/log/GameLog.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(WaitPanel)

namespace {
constexpr double kSpinnerDelay = 2;
constexpr const char* kLoadingLog = "Loading";
}

void WaitPanel::Add(IRequest& request, bool covers, const char* whatFor) {
    DropAnswered();
    if (requests.empty()) since = Clock::RealTime();
    requests.push_back({request, request.Name(), covers, whatFor});
    GameLog::Log(kLoadingLog, "add request.action", request.Name());
    Show();
}

std::shared_ptr<void> WaitPanel::Hold(double spinnerAfter) {
    auto held = std::make_shared<int>();
    holds.emplace_back(held, Clock::RealTime() + spinnerAfter);
    Owner().SetActive(true);
    Show();
    return held;
}

void WaitPanel::DropRequests() {
    requests.clear();
    Show();
}

void WaitPanel::Clear() {
    holds.clear();
    DropRequests();
}

bool WaitPanel::IsWaiting() const {
    const auto isHeld = [](auto& entry) { return !entry.first.expired(); };
    return std::ranges::any_of(requests, &Entry::IsOpen) || std::ranges::any_of(holds, isHeld);
}

bool WaitPanel::MayLeave() const {
    const auto keeps = [](const Entry& entry) { return entry.IsOpen() && !entry.request->isCasual; };
    const auto isHeld = [](auto& entry) { return !entry.first.expired(); };
    return std::ranges::none_of(requests, keeps) && std::ranges::none_of(holds, isHeld);
}

void WaitPanel::DropAnswered() {
    std::erase_if(requests, [](auto& entry) {
        if (entry.request && entry.request->Requesting()) return false;
        GameLog::Log(kLoadingLog, "remove request.action", entry.name);
        return true;
    });
    std::erase_if(holds, [](auto& entry) { return entry.first.expired(); });
}

void WaitPanel::Show() {
    const auto isLong = [](auto& entry) { return Clock::RealTime() >= entry.second; };
    // What covers nothing stays behind a question, too.
    const auto isSeen = [this] {
        return std::ranges::any_of(requests, &Entry::covers) ||
               UIManager::Instance().InFront() != EFront::Popup;
    };
    const bool hasSpinner = std::ranges::any_of(holds, isLong) ||
                            (!requests.empty() && Clock::RealTime() - since >= kSpinnerDelay && isSeen());
    if (hasSpinner && !spinner->IsActiveSelf()) GameLog::Log(kLoadingLog, "ShowLoading");
    spinner->SetActive(hasSpinner);
    const char* reason = requests.empty() ? "" : requests.front().whatFor;
    *reason ? whatFor->SetKey(reason) : whatFor->SetText("");
    Owner().SetActive(!requests.empty() || !holds.empty());
    CanvasGroup::Of(Owner()).blocksTouches = !holds.empty() || std::ranges::any_of(requests, &Entry::covers);
}

void WaitPanel::OnUpdate() {
    DropAnswered();
    Show();
}

}
