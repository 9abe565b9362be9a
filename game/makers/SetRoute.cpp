// For makers: asks for the server before the sign-in window opens. "Server" in the log window leads here.
#include "engine/canvas/Button.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Toggle.h"
#include "game/core/log/GameLog.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Makers.h"
#include "game/core/settings/Preferences.h"
#include "game/core/settings/WebAddresses.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/net/Session.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/Dropdown.h"

using namespace engine;

namespace game {

namespace {
constexpr Preference<int> savedRoute{"Route", -1}; // an index into routeList

// "ws://host" for "http://host", and "wss://host" for "https://host".
std::string WebSocketAddress(std::string http) {
    return http.replace(0, std::string_view("http").size(), "ws");
}
}

class SetRoute final : public WindowBase {
public:
    void OnCreate() override {
        const std::string own = Session::OwnAddress();
        ownMatchServer = Session::MatchServer();
        AddDevelopersServer(WebAddresses::developers[0]);
        AddServer(own + "/qa/Bowling/", WebSocketAddress(own) + "/qa");
        AddServer(own + "/prod/Bowling/", ownMatchServer);
        AddDevelopersServer(WebAddresses::developers[1]);
        dropdown->SetOptions(routeList);
        adIdDropdown->SetOptions({"TestId", "OfficialTestId", "Prod"}); // as in MoPubAdManager::AdIdType
        static_assert(int(MoPubAdManager::AdIdType::Prod) == 2);
        const int saved = savedRoute;
        const bool isKnown = saved >= 0 && saved < int(routeList.size());
        dropdown->Choose(isKnown ? saved : 0);
    }

private:
    void AddServer(const std::string& route, const std::string& battleRoute) {
        routeList.push_back(route);
        battleRouteList.push_back(battleRoute);
    }
    void AddDevelopersServer(const std::string& host) {
        AddServer(Concat("http://", host, ":2001/Bowling/"), Concat("ws://", host, ":4001"));
    }

    void OnEnterBegin(const std::any&) override {
        skipPauseServerToggle->Set(false);
        ShowAddresses(dropdown->Current());
    }

    void ShowAddresses(int index) {
        inputField->Set(routeList[std::size_t(index)]);
        battleRouteInputField->Set(battleRouteList[std::size_t(index)]);
    }
    void OnChangeRoute(int index) {
        ShowAddresses(index);
        savedRoute = index;
    }

    // Without an address this page stays open, and only the videos follow the choice.
    void OnConfirm() {
        MoPubAdManager::adIdType = MoPubAdManager::AdIdType(adIdDropdown->Current());
        if (auto videos = Module<MoPubAdManager>::Instance()) videos->Initialize();
        if (!inputField->Value().empty()) GoToSignIn();
    }
    void GoToSignIn() {
        Makers::skipPauseServer = skipPauseServerToggle->IsOn();
        const std::string match = battleRouteInputField->Value();
        const bool isOwn = match == ownMatchServer; // which the session finds by itself
        Session::UseServer(inputField->Value(), isOwn ? "" : match);
        Session::encrypt = battleEncrypt->IsOn();
        GameLog::filterLogType = logToggle->IsOn() ? ELogType::Log : ELogType::Error;
        UIManager::Instance().ShowWindow(EWindow::Login);
    }

    std::vector<std::string> routeList;       // addresses of game servers
    std::vector<std::string> battleRouteList; // of the match servers that belong to them, in the same order
    std::string ownMatchServer;
    Part<Dropdown> dropdown{this, "dropdown", &SetRoute::OnChangeRoute}, adIdDropdown{this, "adIdDropdown"};
    Part<InputField> inputField{this, "inputField"}, battleRouteInputField{this, "battleRouteInputField"};
    Part<Toggle> battleEncrypt{this, "battleEncrypt"}, logToggle{this, "logToggle"},
        skipPauseServerToggle{this, "skipPauseServerToggle"};
    Part<Button> confirmBtn{this, "confirmBtn", &SetRoute::OnConfirm};
};
REGISTER_WINDOW(SetRoute, SetRoute, Page, "SetRoute", "选服界面")

}
