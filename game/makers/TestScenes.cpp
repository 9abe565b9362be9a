#include "game/makers/TestScenes.h"

#include "engine/platform/Input.h"
#include "engine/scene/Layout.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/makers/WithoutColours.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"

#include <mutex>

using namespace engine;

namespace game {

REGISTER_COMPONENT(TestScenes)

const std::vector<TestScenes::Entry> TestScenes::kScenes = {{"TestSceneControl"},
                                                            {"BallPinModifier", true},
                                                            {"ImpulseKeyTest", true},
                                                            {"LevelEditor", true},
                                                            {"ShakeTest"},
                                                            {"BackdropTest"},
                                                            {"ShowSceneTest"},
                                                            {"LocalMatchTest"},
                                                            {"WebsocketTest"},
                                                            {"BundleProbeTest"},
                                                            {"TestDownloadAssetBundle"},
                                                            {"TestGetAssetBundle"},
                                                            {"TestLoadFromFile"},
                                                            {"TestUri"},
                                                            {"JsonTest"},
                                                            {"PurchaseCacheTest"},
                                                            {"ScrollExample"},
                                                            {"OptionScrollView"},
                                                            {"ScrollTest"},
                                                            {"SmallPartsTest"},
                                                            {"RewardTest"},
                                                            {"GuideViewTest"},
                                                            {"EquipGuideTest"},
                                                            {"UiManager"},
                                                            {"TestClick"},
                                                            {"GUISkinTest"},
                                                            {"LogCallbackTest"},
                                                            {"ScreenCaptureTest"}};

// Every thread may log.
struct TestScenes::Lines {
    std::mutex lock;
    std::vector<std::pair<std::string, bool>> fresh; // and whether it is an error
};

void TestScenes::OnCreate() {
    for (const Entry& entry : kScenes)
        AddButton(*names, entry.name, {467, 92}, [this, &entry] { Choose(entry); });
}

void TestScenes::Show() {
    End();
    Owner().SetActive(true);
}

void TestScenes::ShowWanted() {
    const Entry* entry = std::exchange(wanted, nullptr);
    if (!entry) return;
    Show();
    Begin(*entry);
}

bool TestScenes::GoOut() {
    if (!Owner().IsActiveSelf()) return false;
    if (scene->IsActiveSelf()) return End(), true;
    Owner().SetActive(false);
    left.Raise();
    return true;
}

void TestScenes::OnUpdate() {
    for (const KeyPress& press : Input::Keys())
        if (!press.repeated) Press(press.text == " " ? ' ' : press.letter);
    if (running && lines) ShowLog();
}

void TestScenes::AddButton(Object& parent, const std::string& text, Vec2 size, std::function<void()> click) {
    Object* button = Instantiate("Cell/TestRequest", &parent);
    if (!button) return;
    button->name = text;
    button->rect->SetSize(size);
    button->GetInChildren<Text>()->SetText(text);
    button->Need<Button>().clicked.Connect(this, std::move(click));
}

void TestScenes::Choose(const Entry& entry) {
    if (!entry.needsLane || RegularBowlingScene::Instance()) return Begin(entry);
    wanted = &entry;
    UIManager::Instance().CloseAllPopupWindow();
    GameFramework::StartTestDataPlay();
}

void TestScenes::Begin(const Entry& entry) {
    End();
    lines = std::make_shared<Lines>();
    SetLogWatch([lines = lines](LogLevel level, const std::string& line) {
        const std::scoped_lock alone(lines->lock);
        lines->fresh.emplace_back(line, level == LogLevel::Error);
    });
    menu->SetActive(false);
    scene->SetActive(true);
    title->SetText(entry.name);
    const std::string layout = std::string("Test/") + entry.name;
    if (Layout::Exists(layout)) {
        Object* made = Instantiate(layout, &*stage);
        running = made ? made->Get<TestScene>() : nullptr;
    } else if (const ComponentType* type = FindComponentType(entry.name)) {
        running = dynamic_cast<TestScene*>(&Object::Create(entry.name, &*stage).Add(*type));
    }
    if (!running) return End();
    constexpr float kRow = 1040, kSpacing = 24, kWidest = 220;
    const float width = std::min(kWidest, (kRow + kSpacing) / float(running->Keys().size()) - kSpacing);
    for (const char key : running->Keys())
        AddButton(*keys, key == ' ' ? "Space" : std::string(1, char(std::toupper(key))), {width, 92},
                  [this, key] { Press(key); });
}

void TestScenes::StopListening() {
    if (lines) SetLogWatch({});
    lines.reset();
}

void TestScenes::End() {
    StopListening();
    shown.clear();
    running = nullptr;
    DestroyChildren(*stage);
    DestroyChildren(*keys);
    log->SetText("");
    title->SetText(LocalizeKey::Get("makers_test_scenes"));
    menu->SetActive(true);
    scene->SetActive(false);
}

void TestScenes::Press(char key) {
    if (running && key && running->Keys().find(key) != std::string_view::npos) running->OnKey(key);
}

void TestScenes::ShowLog() {
    constexpr std::size_t kMostLines = 60;
    std::vector<std::pair<std::string, bool>> fresh;
    {
        const std::scoped_lock alone(lines->lock);
        fresh.swap(lines->fresh);
    }
    if (fresh.empty()) return;
    for (const auto& [line, isError] : fresh) {
        running->OnLog(line, isError);
        shown.push_back(WithoutColours(line));
        if (shown.size() > kMostLines) shown.pop_front();
    }
    std::string text;
    for (const std::string& line : shown) text += line + "\n";
    log->SetText(text);
    log->Owner().rect->Rebuild();
    logView->SetPosition({0, 0});
}

}
