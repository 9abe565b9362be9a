#include "game/ui/framework/WaitPanel.h"

#include "engine/base/Clock.h"
#include "engine/canvas/CanvasGroup.h"
#include "game/core/log/GameLog.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(WaitPanel)

static constexpr const char* kLoadingLog = "Loading";

void WaitPanel::Add(IRequest& request, bool covers, const char* whatFor) {
    DropOver();
    if (requests.empty()) waitingSince = Clock::RealTime();
    requests.push_back({request, request.Name(), covers, whatFor});
    GameLog::Log(kLoadingLog, "add request.action", request.Name());
    Refresh();
}

std::shared_ptr<void> WaitPanel::Hold(double spinnerAfter) {
    auto held = std::make_shared<int>();
    holdings.push_back({held, Clock::RealTime() + spinnerAfter});
    Refresh();
    return held;
}

void WaitPanel::DropRequests() {
    requests.clear();
    Refresh();
}

void WaitPanel::Clear() {
    holdings.clear();
    DropRequests();
}

bool WaitPanel::IsWaiting() const {
    return std::ranges::any_of(requests, &Entry::IsCovering) ||
           !std::ranges::all_of(holdings, &Holding::IsOver);
}

bool WaitPanel::MayLeave() const {
    const auto keepsPlayer = [](const Entry& entry) {
        return entry.IsCovering() && !entry.request->isCasual;
    };
    return std::ranges::none_of(requests, keepsPlayer) && std::ranges::all_of(holdings, &Holding::IsOver);
}

void WaitPanel::OnUpdate() {
    DropOver();
    Refresh();
}

void WaitPanel::DropOver() {
    std::erase_if(requests, [](const Entry& entry) {
        if (entry.IsOpen()) return false;
        GameLog::Log(kLoadingLog, "remove request.action", entry.name);
        return true;
    });
    std::erase_if(holdings, [](const Holding& holding) { return holding.IsOver(); });
}

void WaitPanel::Refresh() {
    const bool hasSpinner = HasSpinner();
    if (hasSpinner && !spinner->IsActiveSelf()) GameLog::Log(kLoadingLog, "ShowLoading");
    spinner->SetActive(hasSpinner);
    const std::string key = requests.empty() ? "" : requests.front().whatFor; // of the longest wait
    if (key.empty())
        reason->SetText("");
    else
        reason->SetKey(key);
    Owner().SetActive(!requests.empty() || !holdings.empty());
    CanvasGroup::Of(Owner()).blocksTouches = IsWaiting();
}

bool WaitPanel::HasSpinner() const {
    constexpr double kSeconds = 2; // that a request may take without one
    const double now = Clock::RealTime();
    const auto isLong = [now](const Holding& holding) { return now >= holding.spinnerAt; };
    if (std::ranges::any_of(holdings, isLong)) return true;
    if (requests.empty() || now - waitingSince < kSeconds) return false;
    // The spinner of a request that covers nothing would hide a question.
    return std::ranges::any_of(requests, &Entry::covers) || UIManager::Instance().InFront() != EFront::Popup;
}

}
