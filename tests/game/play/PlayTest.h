// Plays in the whole game, without a picture: a player without progress, and their servers.
#pragma once
#include "engine/base/Clock.h"
#include "engine/base/Localization.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshView.h"
#include "engine/scene/Layout.h"
#include "game/core/log/GameLog.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/data/GameDataHub.h"
#include "game/data/managers/GiftBagManager.h"
#include "game/play/SinglePlay.h"
#include "game/simulation/Models.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/Hands.h"
#include "tools/stage/StageServers.h"

#include <gmock/gmock.h>

namespace game {

class PlayTest : public testing::Test {
protected:
    // After some matches, the player has some of all.
    explicit PlayTest(StageServers::Outside trusted = StageServers::Outside::Nobody, int matches = 0) {
        using namespace engine;
        static const std::filesystem::path package = Assets::PackageFolder(); // before any test changes it
        setenv("SDL_AUDIODRIVER", "dummy", 0);
        Assets::SetFolders(package, folder.path);
        Layout::SetSource({});
        Clock::SetStepped(true);
        Screen::SetSize(kWidth, kHeight);
        servers.emplace(trusted).StartAsKnownGuest(matches);
        Until([] { return GameFramework::IsLoginSuccess; });
        Module<GiftBagManager>::Instance()->wasShown = true; // else one opens over the first play
        Localization::SetLanguage("English");                // whatever the device speaks
    }
    ~PlayTest() override {
        using namespace engine;
        GameLog::filterLogType = ELogType::Log; // players' logs are short
        Localization::Clear();
        World::Quit();
        Input::CancelAll(); // fingers that still lie on the screen
        Frames(1);
        Clock::SetStepped(false);
        Physics::SetAutomatic(true);
        Assets::SetFolders({}, writableBefore);
    }

    void BeWithoutLine(int minutes) {
        constexpr float kFrame = 0.1f;
        servers->transport.isDown = true;
        for (int i = 0; i < minutes * 600; i++) {
            engine::Input::NextFrame();
            engine::World::RunFrame(kFrame, false);
        }
        servers->transport.isDown = false;
    }

    static constexpr int kWidth = 540, kHeight = 960;
    static void Frames(int count) {
        while (count-- > 0) {
            engine::Input::NextFrame();
            engine::World::RunFrame(1 / 50.f, false);
        }
    }
    static void Until(const std::function<bool()>& reached) {
        for (int i = 0; i < 1000 && !reached(); i++) Frames(1);
        ASSERT_TRUE(reached());
    }

    // The first throw of the first level.
    static void BeginToAim() {
        GameFramework::gameStateManager()->PopToState(GetString(EGameState::Running));
        Frames(5);
        GameFramework::StartSinglePlay(0);
        Until([] { return Module<SinglePlay>::Instance()->currentThrow == 1; });
        SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
        Until([] { return Find("changeBall").IsActive(); });
    }

    static RegularBowlingScene& Lane() { return *RegularBowlingScene::Instance(); }
    // Lets so many frames pass, in which no ball vanishes before it has left the picture.
    static void WatchBallsLeave(int frames) {
        for (std::map<engine::Object*, float> seen; frames-- > 0;) { // how high their tops are
            std::map<engine::Object*, float> now;
            for (auto& root : engine::Scene::Active().Roots()) {
                const auto* ball = root->Get<BowlingBall>();
                if (!ball || !root->IsActive()) continue;
                const engine::Vec3 top = root->Position() + engine::Vec3::Up() * ball->realRadius();
                now[root.get()] =
                    Lane().cameraController->Owner().Need<engine::Camera>().WorldToScreen(top).y;
            }
            for (const auto& [ball, height] : std::exchange(seen, now))
                EXPECT_TRUE(now.contains(ball) || height < kHeight * 0.05f) << height;
            Frames(1);
        }
    }
    // The furthest that the rack moves in the picture from one frame to the next, in heights of the screen.
    static float WatchView(int frames) {
        const auto rack = [] {
            const auto& camera = Lane().cameraController->Owner().Need<engine::Camera>();
            const auto& pins = Lane().Pins();
            const int last = int(pins.bowlingPins().size()) - 1;
            return camera.WorldToScreen(*pins.SpotOf(last)).XY() / kHeight;
        };
        float most = 0;
        for (engine::Vec2 before = rack(); frames-- > 0; before = rack()) {
            Frames(1);
            most = std::max(most, (rack() - before).Length());
        }
        return most;
    }
    static constexpr float kGlide = 0.025f; // the most of it that doesn't look like a jump
    static bool StandPins(int id) {         // that look like these, on the lane
        const auto look = LoadTexture(*FindRow<EquipmentData>(id));
        return std::ranges::all_of(Lane().Pins().bowlingPins(), [&](const auto& pin) {
            return pin->Owner().template GetInChildren<engine::MeshView>(true)->SharedMaterial()->texture ==
                   look;
        });
    }
    static EWindow Shown() { return UIManager::Instance().GetTop()->WindowId(); }
    static engine::Object& Find(const char* name) {
        return *UIManager::Instance().GetTop()->Owner().FindDeep(name);
    }
    static void UntilShown(EWindow window) {
        Until([&] {
            const WindowBase* top = UIManager::Instance().GetTop(); // none right after a restart
            return top && top->WindowId() == window && top->IsInteractable();
        });
    }
    // With a finger, once the player has had the control in sight for a moment. Scrolls there.
    static void Press(engine::Object& control) {
        constexpr int kLook = 65, kPatience = 1000; // frames
        const engine::Handle<engine::TouchTarget> target(control.Need<engine::TouchTarget>());
        std::optional<engine::Vec2> place;
        for (int seen = 0, waited = 0; seen < kLook; waited++, Frames(1)) {
            place = WhereReached(*target);
            seen = place ? seen + 1 : 0;
            if (!place) ScrollTo(control);
            if (waited > kPatience) throw engine::Fault("no finger reaches " + ::NameOf(control));
        }
        Tap(*place);
    }
    static void Press(const char* button) { Press(Find(button)); }
    static bool Overlap(const engine::Object& one, const engine::Object& other) {
        const auto a = one.rect->WorldCorners(), b = other.rect->WorldCorners();
        return a[0].x < b[2].x && b[0].x < a[2].x && a[0].y < b[2].y && b[0].y < a[2].y;
    }
    // Pins, the ball or the way between them.
    static bool HidesWhatOneAimsAt(const engine::Object& shown) {
        using namespace engine;
        constexpr float kPinHeight = 0.38f;
        const Canvas& canvas = *shown.rect->FindCanvas();
        const Camera& camera = Lane().cameraController->Owner().Need<Camera>();
        const auto corners = shown.rect->WorldCorners();
        const Vec2 low = canvas.ToScreen(corners[0]), high = canvas.ToScreen(corners[2]);
        const auto hides = [&](Vec3 from, Vec3 to) {
            constexpr int kParts = 20;
            for (int i = 0; i <= kParts; i++) {
                const Vec3 at = camera.WorldToScreen(from + (to - from) * (float(i) / kParts));
                if (at.x > low.x && at.x < high.x && at.y > low.y && at.y < high.y) return true;
            }
            return false;
        };
        return std::ranges::any_of(Lane().Pins().bowlingPins(), [&](const auto& pin) {
            const Vec3 foot = pin->Base();
            return pin->Owner().IsActive() && (hides(foot, foot + Vec3::Up() * kPinHeight) ||
                                               hides(Lane().bowlingBall().Owner().Position(), foot));
        });
    }
    static void TapTwice(const char* control) {
        const engine::Vec2 place = WhereReached(Find(control).Need<engine::TouchTarget>()).value();
        for (int i = 0; i < 2; i++) Tap(place);
    }

    // By the key, until the page lies open: offers, rewards, chests.
    static void CloseWhatCovers() {
        constexpr int kLook = 20; // frames
        Until([] {
            Frames(kLook);
            if (UIManager::Instance().InFront() == EFront::Page) return true;
            GoBack();
            return false;
        });
    }

    // What a player does in this frame of a match.
    static WindowBase* Question() { return UIManager::Instance().GetPopupWindow(EWindow::CommonPopup); }
    void TouchInMatch() {
        namespace Input = engine::Input;
        SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
        if (WindowBase* question = Question(); question && finger == 0) // which may go by itself
            if (const auto ok = WhereReached(question->Owner().FindDeep("ok")->Need<engine::Button>()))
                Tap(*ok);
        const bool mayAim = plays && Shown() == EWindow::Battle && Find("changeBall").IsActive();
        if (finger == 0 && mayAim) finger = 1;
        if (finger == 1) Input::Press(0, {270, 300});
        if (finger == 2) Input::Move(0, {float(pull), 60});
        if (finger == 12) Input::Release(0, {float(pull), 60});
        finger = finger == 0 || finger > 40 ? 0 : finger + 1;
    }
    bool plays = true;
    int finger = 0, pull = 270;

    engine::TempFolder folder;
    std::optional<StageServers> servers; // reset it before putting others in their place
    std::filesystem::path writableBefore = engine::Assets::WritableFolder();
};

}
