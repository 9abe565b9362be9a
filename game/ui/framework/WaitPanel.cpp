#include "game/ui/framework/WaitPanel.h"

#include "engine/base/Clock.h"
#include "game/core/log/GameLog.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(WaitPanel)

namespace {
constexpr double kSpinnerDelay = 2;
constexpr const char* kLog = "Loading";
}

void WaitPanel::Add(IRequest& request) {
    DropAnswered();
    if (requests.empty()) since = Clock::RealTime();
    requests.emplace_back(request, request.Name());
    GameLog::Log(kLog, "add request.action", request.Name());
    Owner().SetActive(true);
}

void WaitPanel::Show() {
    GameLog::Log(kLog, "ShowLoading");
    forced = true;
    Owner().SetActive(true);
    spinner->SetActive(true);
}

void WaitPanel::Hide() {
    GameLog::Log(kLog, "HideLoading");
    forced = false;
    spinner->SetActive(false);
    Owner().SetActive(false);
}

void WaitPanel::Clear() {
    requests.clear();
    Hide();
}

void WaitPanel::DropAnswered() {
    std::erase_if(requests, [](auto& entry) {
        auto& [request, name] = entry;
        if (request && request->Requesting()) return false;
        GameLog::Log(kLog, "remove request.action", name);
        return true;
    });
}

void WaitPanel::OnUpdate() {
    if (forced) return;
    DropAnswered();
    if (requests.empty()) return Hide();
    if (!spinner->IsActiveSelf() && Clock::RealTime() - since >= kSpinnerDelay) {
        GameLog::Log(kLog, "ShowLoading");
        spinner->SetActive(true);
    }
}

}
