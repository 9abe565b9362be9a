/*
 * Runs one small scene at a time, chosen from a list of buttons, and shows what is logged
 * meanwhile. Choose goes straight to Begin, or by way of `wanted` and a new test play when the
 * scene needs a lane that isn't there. Begin ends what ran before, starts to listen to the log and
 * only then makes the scene. Buttons and keyboard meet in Press, and OnUpdate carries the
 * collected log lines to the scene and the text. End undoes all of this and brings back the list.
 */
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

namespace {

// Each is the name of a class in scenes/.
// clang-format off
constexpr const char* kScenes[] = {
    "TestSceneControl", "BallPinModifier", "ImpulseKeyTest", "LevelEditor", "ShakeTest", "BackdropTest",
    "ShowSceneTest", "LocalMatchTest", "WebsocketTest", "BundleProbeTest", "TestDownloadAssetBundle",
    "TestGetAssetBundle", "TestLoadFromFile", "TestUri", "JsonTest", "PurchaseCacheTest",
    "ScrollExample", "OptionScrollView", "ScrollTest", "SmallPartsTest", "RewardTest", "GuideViewTest",
    "EquipGuideTest", "UiManager", "TestClick", "GUISkinTest", "LogCallbackTest", "ScreenCaptureTest"};
// clang-format on

// These look at the lane of a play.
bool NeedsLane(const std::string& scene) {
    return scene == "BallPinModifier" || scene == "ImpulseKeyTest" || scene == "LevelEditor";
}

}

// Every thread may log, and perhaps still does while the scene ends. So the log shares these with the view.
struct TestScenes::Lines {
    struct Line {
        std::string text;
        bool isError = false;
    };
    std::mutex lock;
    std::vector<Line> fresh;

    // Moves the lines out under the lock, so that they are handled after it is free. Otherwise a
    // scene that logs from its OnLog could block itself, since the log watch takes the same mutex.
    std::vector<Line> TakeFresh() {
        const std::scoped_lock alone(lock);
        return std::exchange(fresh, {});
    }
};

// ---- the list

void TestScenes::OnCreate() {
    for (const char* name : kScenes) AddButton(*names, name, {467, 92}, [this, name] { Choose(name); });
}

void TestScenes::Show() {
    End();
    Owner().SetActive(true);
}

void TestScenes::ShowWanted() {
    if (wanted.empty()) return;
    Show();
    // `wanted` is emptied as it is read, so that a later call doesn't begin the same scene again.
    Begin(std::exchange(wanted, ""));
}

// Goes back one step per call: a running scene gives way to the list, and the list is hidden with
// `left` raised.
void TestScenes::GoOut() {
    if (!Owner().IsActiveSelf()) return;
    if (scene->IsActiveSelf()) return End();
    Owner().SetActive(false);
    left.Raise();
}

// Takes two rounds at most: the first ends the scene, the second hides the list, which ends the
// loop.
void TestScenes::Leave() {
    while (Owner().IsActiveSelf()) GoOut();
}

void TestScenes::AddButton(Object& parent, const std::string& text, Vec2 size, std::function<void()> click) {
    Object& button = NeedNew("Cell/TestRequest", parent);
    button.name = text;
    button.rect->SetSize(size);
    NeedInside<Text>(button).SetText(text);
    button.Need<Button>().clicked.Connect(this, std::move(click));
}

void TestScenes::Choose(const std::string& name) {
    if (!NeedsLane(name) || RegularBowlingScene::Instance()) return Begin(name);
    // Noted before the test play starts, because it is static and so can be read by the view in
    // that play's window.
    wanted = name;
    UIManager::Instance().CloseAllPopupWindow();
    GameFramework::StartTestDataPlay();
}

// ---- a scene

namespace {
// From its layout, or without one if it has none. Null when neither is there.
TestScene* MakeScene(const std::string& name, Object& parent) {
    const std::string layout = "Test/" + name;
    if (Layout::Exists(layout)) {
        Object* made = Instantiate(layout, &parent);
        return made ? made->Get<TestScene>() : nullptr;
    }
    const ComponentType* type = FindComponentType(name);
    // The cast gives null when the component of that name isn't a TestScene, and Begin then treats
    // it as not found.
    return type ? dynamic_cast<TestScene*>(&Object::Create(name, &parent).Add(*type)) : nullptr;
}
}

void TestScenes::Begin(const std::string& name) {
    End();
    Listen(); // before the scene is made, which may already log
    menu->SetActive(false);
    scene->SetActive(true);
    title->SetText(name);
    running = MakeScene(name, *stage);
    if (running) return AddKeys();
    GameLog::LogError("There is no test scene " + name);
    // Also clears what a failed attempt has left on the stage.
    End();
}

void TestScenes::AddKeys() {
    constexpr float kRow = 1040, kSpacing = 24, kWidest = 220, kHeight = 92; // canvas units
    const std::string_view letters = running->Keys();
    if (letters.empty()) return;
    // The buttons share the row with gaps between them. Five letters give 1064 / 5 - 24 = 188.8
    // each, which fills 1040 with four gaps; four would give 242 and are held to 220.
    const float width = std::min(kWidest, (kRow + kSpacing) / float(letters.size()) - kSpacing);
    for (const char key : letters) {
        const std::string name = key == ' ' ? "Space" : std::string(1, char(std::toupper(key)));
        AddButton(*keys, name, {width, kHeight}, [this, key] { Press(key); });
    }
}

// May be called when no scene runs, as Show and Begin do. Listening stops first, so that what is
// logged while the scene is destroyed isn't collected.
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

void TestScenes::OnUpdate() {
    for (const KeyPress& press : Input::Keys())
        if (!press.repeated) Press(press.text == " " ? ' ' : press.letter);
    // Both are checked, because OnDisable drops `lines` while the scene may still be there.
    if (running && lines) ShowLog();
}

void TestScenes::Press(char key) {
    // A scene gets only characters that its Keys() lists; a zero key is dropped before the search.
    if (running && key && running->Keys().find(key) != std::string_view::npos) running->OnKey(key);
}

// ---- what it logs

void TestScenes::Listen() {
    // Each scene gets new Lines, so that a late line from another thread can't turn up under the
    // next scene.
    lines = std::make_shared<Lines>();
    SetLogWatch([lines = lines](LogLevel level, const std::string& line) {
        const std::scoped_lock alone(lines->lock);
        lines->fresh.push_back({line, level == LogLevel::Error});
    });
}

void TestScenes::StopListening() {
    // The watch is removed only if this view has set one, so that another's isn't taken away.
    if (lines) SetLogWatch({});
    lines.reset();
}

void TestScenes::ShowLog() {
    constexpr std::size_t kMostLines = 60;
    const std::vector<Lines::Line> fresh = lines->TakeFresh();
    if (fresh.empty()) return;
    for (const auto& [line, isError] : fresh) {
        // The scene gets the line as it was logged, with its colour tags; only the window's copy
        // loses them.
        running->OnLog(line, isError);
        shown.push_back(WithoutColours(line));
        // Drops the oldest: with 60 lines shown, three new ones push out the first three.
        if (shown.size() > kMostLines) shown.pop_front();
    }
    std::string text;
    for (const std::string& line : shown) text += line + "\n";
    log->SetText(text);
    // Rebuilt before the view is scrolled, so that the position is set with the new text's size.
    log->Owner().rect->Rebuild();
    logView->SetPosition({0, 0});
}

}
