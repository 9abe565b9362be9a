// Where to sign in, chosen before the sign-in window opens.
#include "engine/canvas/Button.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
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
constexpr Preference<int> savedRoute{"Route", -1};

std::string Developers(const char* scheme, const std::string& host, int port) {
    return Concat(scheme, "://", host, ":", port);
}
}

class SetRoute final : public WindowBase {
public:
    void OnCreate() override {
        const std::string own = Session::OwnAddress(),
                          match = "ws" + own.substr(std::min<std::size_t>(4, own.size()));
        const auto& [first, second] = WebAddresses::developers;
        routeList = {Developers("http", first, 2001) + "/Bowling/", own + "/qa/Bowling/",
                     own + "/prod/Bowling/", Developers("http", second, 2001) + "/Bowling/"};
        battleRouteList = {Developers("ws", first, 4001), match + "/qa", Session::MatchServer(),
                           Developers("ws", second, 4001)};
        dropdown->SetOptions(routeList);
        adIdDropdown->SetOptions({"TestId", "OfficialTestId", "Prod"});
        const int saved = savedRoute;
        const int index = saved >= 0 && saved < int(routeList.size()) ? saved : 0;
        dropdown->Choose(index);
    }

private:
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

    void OnConfirm() {
        if (!inputField->Value().empty()) {
            Makers::skipPauseServer = skipPauseServerToggle->IsOn();
            UIManager::Instance().ShowWindow(EWindow::Login);
            const std::string match = battleRouteInputField->Value();
            Session::UseServer(inputField->Value(), match == battleRouteList[kOwn] ? "" : match);
            Session::encrypt = battleEncrypt->IsOn();
            GameLog::filterLogType = logToggle->IsOn() ? ELogType::Log : ELogType::Error;
        }
        MoPubAdManager::adIdType = MoPubAdManager::AdIdType(adIdDropdown->Current());
        if (auto videos = Module<MoPubAdManager>::Instance()) videos->Initialize();
    }

    static constexpr std::size_t kOwn = 2;
    std::vector<std::string> routeList, battleRouteList; // of the same servers
    Part<Dropdown> dropdown{this, "dropdown", &SetRoute::OnChangeRoute}, adIdDropdown{this, "adIdDropdown"};
    Part<InputField> inputField{this, "inputField"}, battleRouteInputField{this, "battleRouteInputField"};
    Part<Toggle> battleEncrypt{this, "battleEncrypt"}, logToggle{this, "logToggle"},
        skipPauseServerToggle{this, "skipPauseServerToggle"};
    Part<Button> confirmBtn{this, "confirmBtn", &SetRoute::OnConfirm};
};
REGISTER_WINDOW(SetRoute, SetRoute, Page, "SetRoute", "选服界面")

}
