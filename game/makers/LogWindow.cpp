// The newest lines of the log, as they were when it was opened, and the way to the other tools of makers.
#include "engine/canvas/Button.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Input.h"
#include "engine/scene/Layout.h"
#include "game/core/log/GameLog.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Makers.h"
#include "game/core/state/GameFramework.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/makers/AntiAddictionLocalTest.h"
#include "game/makers/HttpMatchSearch.h"
#include "game/makers/TestScenes.h"
#include "game/makers/WithoutColours.h"
#include "game/ui/framework/UIManager.h"

#include <deque>

using namespace engine;

namespace game {

namespace {
constexpr std::size_t MAX_LOG_ITEM_COUNT = 100;
constexpr std::size_t LOG_LENGTH_PER_ITEM = 1500; // characters; one text with all of them would be slow
}

class LogWindow final : public WindowBase {
public:
    static constexpr bool kIsForLane = true;
    static std::vector<std::string> Sample() {
        std::vector<std::string> lines;
        for (int i = 0; i < 60; i++)
            lines.push_back(Concat("762:1:2024/03/05|14:07:09 [State] Push <state> ", i,
                                   i % 4 ? "" : " of several, which takes two lines to say"));
        return lines;
    }
    void OnCreate() override { scenes->left.Connect(this, &LogWindow::OnScenesLeft); }
    void OnUpdate() override {
        if (std::ranges::any_of(Input::Keys(),
                                [](const KeyPress& press) { return press.letter == 'q' && !press.repeated; }))
            GameLog::Log("this is a test log");
    }

private:
    void OnEnterBegin(const std::any& opened) override {
        GameLog::isError = false;
        if (auto* sample = OpenedWith<std::vector<std::string>>(opened))
            logList.assign(sample->begin(), sample->end());
        GetContent();
        const std::vector<std::string> texts = Pack();
        const Object& shown = lines->Content()->Owner();
        while (shown.Children().size() < texts.size())
            if (!Instantiate("Cell/LogItem", &lines->Content()->Owner())) return;
        for (std::size_t i = 0; i < shown.Children().size(); i++) {
            Object& item = *shown.Children()[i];
            item.SetActive(i < texts.size());
            if (i < texts.size()) item.Need<Text>().SetText(texts[i]);
        }
    }
    void OnEnterEnd(const std::any&) override { lines->SetPosition({0, 0}); } // to the newest

    void OnLeaveEnd() override { scenes->Leave(); }

    void GetContent() {
        for (const std::string& line : GameLog::GetLogContent()) logList.push_back(WithoutColours(line));
        while (logList.size() > MAX_LOG_ITEM_COUNT) logList.pop_front();
    }

    std::vector<std::string> Pack() const {
        std::vector<std::string> texts;
        std::string text;
        std::size_t length = 0;
        for (const std::string& line : logList) {
            text += line + "\n";
            length += ToUtf16(line).size();
            if (length <= LOG_LENGTH_PER_ITEM) continue;
            texts.push_back(std::exchange(text, {}));
            length = 0;
        }
        if (!text.empty()) texts.push_back(std::move(text));
        return texts;
    }

    std::deque<std::string> logList; // the oldest first
    void ChooseServer() {
        Makers::choosesRoute = true;
        GameFramework::ReloadGame();
    }

    void LimitPlay() {
        AntiAddictionSdkManager::Instance().SetService(std::make_unique<AntiAddictionLocalTest>());
        Module<UserInfoKeeper>::Instance()->AntiAddictionSwitch = true;
        Close();
        UIManager::Instance().ShowPopupWindow(EWindow::CertificationWnd);
    }
    void SendRequests() {
        Close();
        UIManager::Instance().ShowWindow(EWindow::TestMessage);
    }
    void TryScenes() {
        log->SetActive(false);
        scenes->Show();
    }
    void OnScenesLeft() { log->SetActive(true); }
    void PlayOverHttp() {
        Close();
        SearchHttpMatch();
    }
    void PlayTest() {
        Close();
        GameFramework::StartTestDataPlay();
    }

    Part<> log{this, "log"};
    Part<TestScenes> scenes{this, "scenes"};
    Part<ScrollView> lines{this, "lines"};
    Part<Button> server{this, "server", &LogWindow::ChooseServer},
        testPlay{this, "testPlay", &LogWindow::PlayTest}, tryScenes{this, "tryScenes", &LogWindow::TryScenes},
        requests{this, "requests", &LogWindow::SendRequests},
        httpMatch{this, "httpMatch", &LogWindow::PlayOverHttp},
        ageLimits{this, "ageLimits", &LogWindow::LimitPlay};
};
REGISTER_WINDOW(Log, LogWindow, Popup, "Log", "日志界面")

}
