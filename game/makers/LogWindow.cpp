// For makers: a popup with the log's newest lines as it opens, and buttons that open their other tools.
#include "engine/canvas/Button.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Input.h"
#include "game/core/log/GameLog.h"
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
constexpr std::size_t MAX_LOG_ITEM_COUNT = 100; // lines
// Lines are shown in blocks of about so many characters: one text with all of them would be slow.
constexpr std::size_t LOG_LENGTH_PER_ITEM = 1500;
}

class LogWindow final : public WindowBase {
public:
    static constexpr bool kIsForLane = true;
    static std::vector<std::string> Sample() {
        std::vector<std::string> sample;
        for (int i = 0; i < 60; i++) {
            const char* ending = i % 4 == 0 ? " of several, which takes two lines to say" : "";
            sample.push_back(Concat("762:1:2024/03/05|14:07:09 [State] Push <state> ", i, ending));
        }
        return sample;
    }
    void OnCreate() override { scenes->left.Connect(this, &LogWindow::OnScenesLeft); }
    // The key Q writes a line, to see that logging works.
    void OnUpdate() override {
        const auto isQ = [](const KeyPress& press) { return press.letter == 'q' && !press.repeated; };
        if (std::ranges::any_of(Input::Keys(), isQ)) GameLog::Log("this is a test log");
    }

private:
    void OnEnterBegin(const std::any& opened) override {
        GameLog::isError = false; // the errors are about to be seen
        if (auto* sample = OpenedWith<std::vector<std::string>>(opened))
            logList.assign(sample->begin(), sample->end());
        GetContent();
        ShowBlocks(JoinIntoBlocks());
    }
    void OnEnterEnd(const std::any&) override { lines->SetPosition({0, 0}); } // to the newest
    void OnLeaveEnd() override { scenes->Leave(); }

    // Adds the lines that were logged since the last call, and drops the oldest ones.
    void GetContent() {
        for (const std::string& line : GameLog::GetLogContent()) logList.push_back(WithoutColours(line));
        while (logList.size() > MAX_LOG_ITEM_COUNT) logList.pop_front();
    }

    std::vector<std::string> JoinIntoBlocks() const {
        std::vector<std::string> blocks;
        std::string block;
        std::size_t length = 0;
        for (const std::string& line : logList) {
            block += line + "\n";
            length += ToUtf16(line).size();
            if (length <= LOG_LENGTH_PER_ITEM) continue;
            blocks.push_back(block);
            block.clear();
            length = 0;
        }
        if (!block.empty()) blocks.push_back(block);
        return blocks;
    }

    // Uses the items of the last time again, and hides those that it doesn't need.
    void ShowBlocks(const std::vector<std::string>& blocks) {
        Object& list = lines->Content()->Owner();
        while (list.Children().size() < blocks.size()) NeedNew("Cell/LogItem", list);
        for (std::size_t i = 0; i < list.Children().size(); i++) {
            Object& item = *list.Children()[i];
            const bool isUsed = i < blocks.size();
            item.SetActive(isUsed);
            if (isUsed) item.Need<Text>().SetText(blocks[i]);
        }
    }

    // ---- the other tools

    // Starts the game anew, with a window that asks for the server.
    void ChooseServer() {
        Makers::choosesRoute = true;
        GameFramework::ReloadGame();
    }
    void PlayTest() {
        Close();
        GameFramework::StartTestDataPlay();
    }
    void TryScenes() {
        log->SetActive(false);
        scenes->Show();
    }
    void OnScenesLeft() { log->SetActive(true); }
    void SendRequests() {
        Close();
        UIManager::Instance().ShowWindow(EWindow::TestMessage);
    }
    void PlayOverHttp() {
        Close();
        SearchHttpMatch();
    }

    // Switches on the limits for minors, with a service for tests in place of a real one, and asks who plays.
    void LimitPlay() {
        AntiAddictionSdkManager::Instance().SetService(std::make_unique<AntiAddictionLocalTest>());
        Player().AntiAddictionSwitch = true;
        Close();
        UIManager::Instance().ShowPopupWindow(EWindow::CertificationWnd);
    }

    std::deque<std::string> logList; // the oldest first; GameLog gives each line only once

    Part<> log{this, "log"}; // the lines and the buttons; the test scenes take its place
    Part<ScrollView> lines{this, "lines"};
    Part<TestScenes> scenes{this, "scenes"};
    Part<Button> server{this, "server", &LogWindow::ChooseServer},
        testPlay{this, "testPlay", &LogWindow::PlayTest}, tryScenes{this, "tryScenes", &LogWindow::TryScenes},
        requests{this, "requests", &LogWindow::SendRequests},
        httpMatch{this, "httpMatch", &LogWindow::PlayOverHttp},
        ageLimits{this, "ageLimits", &LogWindow::LimitPlay};
};
REGISTER_WINDOW(Log, LogWindow, Popup, "Log", "日志界面")

}
