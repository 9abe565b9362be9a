#include "tests/game/play/PlayTest.h"

#include "engine/platform/Program.h"

using namespace engine;

namespace game {

PlayTest::PlayTest(StageServers::Outside trusted, int matches) {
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

PlayTest::~PlayTest() {
    GameLog::filterLogType = ELogType::Log; // players' logs are short
    Localization::Clear();
    World::Quit();
    QuitProgram(false); // some tests close the game
    Input::CancelAll(); // fingers that still lie on the screen
    Frames(1);
    Clock::SetStepped(false);
    Physics::SetAutomatic(true);
    Assets::SetFolders({}, writableBefore);
}

// ---- time

void PlayTest::Frames(int count) {
    while (count-- > 0) {
        Input::NextFrame();
        World::RunFrame(1 / 50.f, false);
    }
}

void PlayTest::Until(const std::function<bool()>& isReached) {
    for (int i = 0; i < 1000 && !isReached(); i++) Frames(1);
    ASSERT_TRUE(isReached());
}

void PlayTest::UntilShown(EWindow page) {
    Until([&] {
        const WindowBase* top = UIManager::Instance().GetTop(); // none right after a restart
        return top && top->WindowId() == page && top->IsInteractable();
    });
}

void PlayTest::BeWithoutLine(int minutes) {
    constexpr float kFrame = 0.1f;
    servers->transport.isDown = true;
    for (int i = 0; i < minutes * 600; i++) {
        Input::NextFrame();
        World::RunFrame(kFrame, false);
    }
    servers->transport.isDown = false;
}

// ---- the player's account

void PlayTest::SignInAnew() {
    GameFramework::ReloadGame();
    Until([] { return GameFramework::IsLoginSuccess; });
}

void PlayTest::SignInToLobby() {
    SignInAnew();
    ComeToRest();
    UIManager::Instance().CloseAllPopupWindow();
}

void PlayTest::OnServer(const std::function<void(server::Visit&)>& visit) {
    server::Visit records(servers->Now().store, {Me()});
    visit(records);
    records.Save();
}

// ---- what is on the screen

Object& PlayTest::InFront() {
    const WindowBase* front = UIManager::Instance().Front();
    if (!front) throw Fault("no window is open");
    return front->Owner();
}

std::string PlayTest::Tip() { return Notice().IsActive() ? NeedInside<Text>(Notice()).Shown() : ""; }

std::string PlayTest::Asked() {
    return Question() ? PartOf(Question()->Owner(), "content").Need<Text>().Shown() : "";
}

void PlayTest::UntilAsked() {
    Until([] { return Question() && Question()->IsInteractable(); });
}

void PlayTest::CloseWhatCovers() {
    constexpr int kLook = 20; // frames
    Until([] {
        Frames(kLook);
        if (UIManager::Instance().InFront() == EFront::Page) return true;
        GoBack();
        return false;
    });
}

bool PlayTest::Overlap(const Object& one, const Object& other) {
    const auto a = one.rect->WorldCorners(), b = other.rect->WorldCorners();
    return a[0].x < b[2].x && b[0].x < a[2].x && a[0].y < b[2].y && b[0].y < a[2].y;
}

// ---- what a finger does

void PlayTest::Press(Object& control) {
    constexpr int kLook = 65, kPatience = 1000; // frames
    const Handle<TouchTarget> target(control.Need<TouchTarget>());
    std::optional<Vec2> place;
    for (int seen = 0, waited = 0; seen < kLook; waited++, Frames(1)) {
        place = WhereReached(*target);
        seen = place ? seen + 1 : 0;
        if (!place) ScrollTo(control);
        if (waited > kPatience) throw Fault("no finger reaches " + ::NameOf(control));
    }
    Tap(*place);
}

void PlayTest::AnswerWith(const char* button) {
    if (!Question()) throw Fault("there is no question");
    Press(PartOf(Question()->Owner(), button));
}

void PlayTest::TapTwice(const char* control) {
    const Vec2 place = WhereReached(Find(control).Need<TouchTarget>()).value();
    for (int i = 0; i < 2; i++) Tap(place);
}

void PlayTest::PressBack(int framesAfter) {
    CanvasInput::backPressed.Raise();
    Frames(framesAfter);
}

// ---- a throw

void PlayTest::BeginToAim() {
    LeavePlay();
    Frames(5);
    GameFramework::StartSinglePlay(0);
    Until([] { return Module<SinglePlay>::Instance()->currentThrow == 1; });
    PickBall();
}

void PlayTest::PickBall() {
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
    Until([] { return Find("changeBall").IsActive(); });
}

void PlayTest::PickBallOnceOffered() {
    Until([] {
        SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
        return Find("changeBall").IsActive();
    });
}

void PlayTest::PullBall(Vec2 to, int heldFrames) {
    Input::Press(0, {270, 300});
    Frames(1);
    Input::Move(0, to);
    Frames(heldFrames);
}

void PlayTest::ThrowBall(Vec2 to, int heldFrames) {
    PullBall(to, heldFrames);
    Input::Release(0, to);
}

void PlayTest::FellPins(int count) {
    for (const auto& pin : Lane().Pins().bowlingPins()) {
        if (count == 0 || !pin->Owner().IsActive()) continue;
        pin->isTouched = true;
        pin->Owner().SetActive(false);
        count--;
    }
}

void PlayTest::LeavePlay() { GameFramework::gameStateManager()->PopToState(GetString(EGameState::Running)); }

// ---- the lane

int PlayTest::StandingPins() {
    return int(
        std::ranges::count_if(Lane().Pins().bowlingPins(), [](const auto& pin) { return pin->IsOnLane(); }));
}

bool PlayTest::PinsLookLike(int id) {
    const auto look = LoadTexture(*FindRow<EquipmentData>(id));
    return std::ranges::all_of(Lane().Pins().bowlingPins(), [&](const auto& pin) {
        return pin->Owner().template GetInChildren<MeshView>(true)->SharedMaterial()->texture == look;
    });
}

const Object* PlayTest::FindSeen(std::string_view name) {
    for (const auto& root : Scene::Active().Roots())
        if (root->name == name && root->IsActive()) return root.get();
    return nullptr;
}

std::vector<const BowlingBall*> PlayTest::SeenBalls() {
    std::vector<const BowlingBall*> balls;
    for (const auto& root : Scene::Active().Roots())
        if (const auto* ball = root->Get<BowlingBall>(); ball && root->IsActive()) balls.push_back(ball);
    return balls;
}

Vec2 PlayTest::OnScreen(Vec3 place) {
    return Lane().cameraController->Owner().Need<Camera>().WorldToScreen(place).XY();
}

void PlayTest::WatchBalls(int frames) {
    const float height = float(Screen::Height()), edge = 0.05f * height, jump = 0.15f * height;
    // How high the tops of the balls are in the picture that is seen now.
    const auto findTops = [] {
        std::map<const BowlingBall*, float> tops;
        for (const BowlingBall* ball : SeenBalls())
            tops[ball] = OnScreen(ball->Owner().Position() + Vec3::Up() * ball->realRadius()).y;
        return tops;
    };
    auto before = findTops();
    for (; frames > 0; frames--) {
        Frames(1);
        const auto now = findTops();
        for (const auto& [ball, top] : now)
            EXPECT_TRUE(before.contains(ball) || top < edge) << "appeared at " << top;
        for (const auto& [ball, top] : before) {
            if (top < edge) continue;
            const auto next = now.find(ball);
            ASSERT_TRUE(next != now.end()) << "vanished at " << top;
            EXPECT_NEAR(next->second, top, jump);
        }
        before = now;
    }
}

float PlayTest::WatchView(int frames) {
    const auto findRack = [] {
        const int last = int(Lane().Pins().bowlingPins().size()) - 1;
        return OnScreen(SpotOf(last)) / kHeight;
    };
    float furthest = 0;
    for (Vec2 before = findRack(); frames > 0; frames--) {
        Frames(1);
        const Vec2 now = findRack();
        furthest = std::max(furthest, (now - before).Length());
        before = now;
    }
    return furthest;
}

bool PlayTest::HidesWhatOneAimsAt(const Object& shown) {
    constexpr float kPinHeight = 0.38f;
    const Canvas& canvas = *shown.rect->FindCanvas();
    const auto corners = shown.rect->WorldCorners();
    const Vec2 low = canvas.ToScreen(corners[0]), high = canvas.ToScreen(corners[2]);
    const auto hidesPartOf = [&](Vec3 from, Vec3 to) { // a line on the lane
        constexpr int kParts = 20;
        for (int i = 0; i <= kParts; i++) {
            const Vec2 at = OnScreen(from + (to - from) * (float(i) / kParts));
            if (at.x > low.x && at.x < high.x && at.y > low.y && at.y < high.y) return true;
        }
        return false;
    };
    return std::ranges::any_of(Lane().Pins().bowlingPins(), [&](const auto& pin) {
        const Vec3 foot = pin->Base();
        return pin->Owner().IsActive() &&
               (hidesPartOf(foot, foot + Vec3::Up() * kPinHeight) || hidesPartOf(BallPlace(), foot));
    });
}

// ---- a match

void PlayTest::TouchInMatch() {
    constexpr int kLetGo = 12, kRest = 40; // frames after the finger has come down
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
    if (const WindowBase* question = Question(); question && finger == 0) // which may go by itself
        if (const auto ok = WhereReached(PartOf(question->Owner(), "ok").Need<Button>())) Tap(*ok);
    const bool mayAim = plays && Shown() == EWindow::Battle && Find("changeBall").IsActive();
    if (finger == 0 && mayAim) finger = 1;
    if (finger == 1) Input::Press(0, {270, 300});
    if (finger == 2) Input::Move(0, {float(pull), 60});
    if (finger == kLetGo) Input::Release(0, {float(pull), 60});
    finger = finger == 0 || finger > kRest ? 0 : finger + 1;
}

}
