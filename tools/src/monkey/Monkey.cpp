/*
 * Plays the game at random, by touches, keys and disturbances from outside, and saves a picture
 * when the number of faults has risen. Each Act looks at the screen first, then throws or draws a
 * habit by weight, from one of two lists that take turns as its mood changes. Look refreshes
 * `choices`, from which habits take their targets, and feeds `curiosity`, which ranks them. Only
 * deeds that go through Do are held against the expectations. Signals of the game, which arrive
 * while a habit runs, keep the list of balls and can set off a restart.
 */
#include "tools/src/monkey/Monkey.h"

#include "engine/assets/ImageFile.h"
#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/canvas/Control.h"
#include "engine/canvas/InputField.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/render/Camera.h"
#include "engine/scene/World.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/net/Session.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/cells/TopBar.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tools/src/monkey/Balances.h"
#include "tools/src/monkey/Way.h"

#include <unistd.h>

using namespace engine;
using namespace game;

namespace {

constexpr Vec2 kScreenSizes[] = {{360, 640}, {360, 800}, {320, 480}, {480, 640}, {800, 450}, {270, 640}};
constexpr const char* kTypedTexts[] = {
    "a",
    "Anna Ström",
    "保龄球",
    "🎳👨‍👩‍👧",
    "<b>x</size>",
    "  ",
    "{0}%s\\n",
    "'; --",
    "-1",
    "2147483648",
    "\n",
    "\u202eabc",
    "WWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWW",
};
constexpr Key kTypedKeys[] = {Key::Enter, Key::Tab,  Key::Backspace, Key::Delete, Key::Left, Key::Right,
                              Key::Up,    Key::Down, Key::Home,      Key::End,    Key::Other};

// Calls `call` at each signal of the game, whichever it is. `signal`: the numbers of all.
template <int... signal> void ListenToAll(std::vector<Connection>& connections,
                                          const std::function<void()>& call,
                                          std::integer_sequence<int, signal...>) {
    (connections.push_back(SignalMgr::Subscribe<EGameEvent(signal)>([call](const auto&...) { call(); })),
     ...);
}

// Whether the page of a play is in front. A lane may also lie behind other pages, or popups above it.
bool IsPlaying() {
    const WindowBase* top = UIManager::Instance().GetTop();
    return RegularBowlingScene::Instance() && top && top == UIManager::Instance().Front() &&
           (top->WindowId() == EWindow::Toturial || Windows::KindOf(top->WindowId()).isLane);
}

}

struct Monkey::Habit {
    int weight;
    void (Monkey::*run)();
};

Monkey::Monkey(Stage& stage, unsigned seed, std::optional<EWindow> window)
    : stage(stage), random(seed), hand(seed), curiosity(window) {
    // 0 means that no restart is due, and 1 that the next signal brings it. The count is back at 0
    // before Restart runs, so signals sent during the restart don't set off another one.
    const auto countDown = [this] {
        if (signalsToRestart == 0) return;
        signalsToRestart--;
        if (signalsToRestart == 0) Restart();
    };
    ListenToAll(signals, countDown, std::make_integer_sequence<int, int(EGameEvent::Max)>());
    signals.push_back(SignalMgr::Subscribe<EGameEvent::ChooseBallEnter>(
        [this](const std::vector<EquipItem>&, const std::vector<BowlingBall*>& offered) {
            balls.clear();
            for (BowlingBall* ball : offered) balls.push_back(*ball);
        }));
    signals.push_back(SignalMgr::Subscribe<EGameEvent::ChooseBallComplete>([this] { balls.clear(); }));
}

// ---- what to do next

void Monkey::Act() {
    const int faults = watch.Faults();
    ChooseAndAct();
    if (watch.Faults() > faults) ShowFault();
}

void Monkey::ShowFault() {
    // The process and the number of faults are in the name, so monkeys that run side by side don't
    // overwrite each other's pictures. Several faults within one Act share one picture.
    const auto file =
        std::filesystem::temp_directory_path() / Concat("monkey-", getpid(), '-', watch.Faults(), ".png");
    if (WriteFile(file, EncodePng(stage.Picture()))) std::fprintf(stderr, "  %s\n", file.c_str());
}

void Monkey::ChooseAndAct() {
    static constexpr Habit kHasty[] = {
        {60, &Monkey::Touch},          {6, &Monkey::Hit},
        {10, &Monkey::Drag},           {20, &Monkey::Throw},
        {3, &Monkey::GoBack},          {4, &Monkey::Type},
        {3, &Monkey::UseManyFingers},  {1, &Monkey::Resize},
        {2, &Monkey::LookAway},        {1, &Monkey::ChangeLanguage},
        {1, &Monkey::RestartSometime}, {10, &Monkey::SpoilReply},
        {3, &Monkey::TapOn},
    };
    static constexpr Habit kPatient[] = {
        {60, &Monkey::Touch}, {4, &Monkey::Drag},     {20, &Monkey::Throw},          {4, &Monkey::GoBack},
        {4, &Monkey::Type},   {1, &Monkey::ComeBack}, {2, &Monkey::CompareBalances},
    };
    // A mood lasts 5 to 34 seconds by Clock::RealTime, and is only changed here, between two
    // deeds.
    if (Clock::RealTime() > moodEnds) {
        isPatient = !isPatient;
        moodEnds = Clock::RealTime() + 5 + Below(30);
    }
    Look();
    if (others && OneIn(6)) MeetOthers();
    // This returns before Rest, so during a play the expectations at rest are tried only in the
    // remaining quarter of the cases, and only when patient.
    if (IsPlaying() && !OneIn(4)) return Throw(); // it would hardly ever end a level
    if (isPatient) {
        Follow(kPatient);
        Rest();
    } else {
        Follow(kHasty);
        // One time in three the next deed follows without a pause, while the game may still be
        // busy with this one.
        if (!OneIn(3)) Run(Part() * (OneIn(5) ? 4 : 0.6f));
    }
}

void Monkey::Follow(Habits habits) {
    int all = 0;
    for (const Habit& habit : habits) all += habit.weight;
    // Each habit owns as many numbers as its weight. The patient weights add up to 95: a draw of
    // 70 becomes 10 after Touch and 6 after Drag, and falls below 0 at Throw, which runs. The draw
    // is less than the sum, so one habit is always hit.
    int draw = Below(all);
    for (const Habit& habit : habits) {
        draw -= habit.weight;
        if (draw < 0) return (this->*habit.run)();
    }
}

void Monkey::Look() {
    choices = SeenControls();
    std::string seen;
    for (const SeenControl& choice : choices) seen += choice.name + ", ";
    curiosity.Look(choices);
    // A restart here leaves `choices` as they were, so the deed that follows may aim at places of
    // the screen before it.
    if (!watch.Look(seen, !choices.empty())) Restart();
}

void Monkey::Seek(EWindow window) {
    if (!GoHome()) return;
    // Expect gives each control on the way a promise of 1, as much as an untouched one has. That
    // holds until the control is touched: the next Look then replaces it by what it has found.
    for (const std::string& name : FindWay(window)) {
        watch.Note("the way leads to " + name);
        curiosity.Expect(name);
    }
}

// ---- how it does something

void Monkey::Run(float seconds) {
    Go(seconds);
    if (OneIn(12)) stage.Picture(); // drawing may fail, too
}

void Monkey::Swipe(int finger, Vec2 from, Vec2 to, float seconds) {
    // The way needs at least one place, since the time is divided by their number and the finger
    // is lifted at the last. When `from` and `to` are the same, the finger is held there for these
    // seconds.
    const std::vector<Vec2> way = hand.Way(from, to);
    Input::Press(finger, from);
    for (const Vec2 place : way) {
        Input::Move(finger, place);
        Run(seconds / float(way.size()));
    }
    Input::Release(finger, way.back());
    Run(0);
}

// `act` lets the game run on, so Before sees the state that the deed meets, and After the one when
// its time has passed. Whatever calls Swipe without this is noted at most, not checked.
void Monkey::Do(const Deed& deed, const std::function<void()>& act) {
    watch.Note(deed.name);
    expectations.Before(deed);
    act();
    expectations.After(deed);
}

void Monkey::Rest() {
    watch.Note("rest");
    signalsToRestart = 0; // a restart would come in the middle of what the expectations try
    if (ComeToRest()) expectations.AtRest();
}

// ---- its habits

// Mostly where it has been least, or what leads there.
void Monkey::Touch() {
    if (choices.empty()) return Hit();
    // max_element takes the first among equals, so without the shuffle, controls of the same
    // promise would be touched in the order of the screen. It also makes the first one a random
    // pick, which is kept one time in four.
    std::ranges::shuffle(choices, random);
    const SeenControl* best = &choices[0];
    if (!OneIn(4))
        best = &*std::ranges::max_element(choices, {},
                                          [this](auto& choice) { return curiosity.Promise(choice); });
    // The name must be remembered before the next Look, which credits this control with what the
    // touch has brought up.
    curiosity.Touch(best->name);
    const float held = OneIn(10) ? 0.7f : 0.05f;
    const Deed touch{Deed::Kind::Touch, "touch " + best->name, best->target, best->pixels};
    Do(touch, [&] { Swipe(0, touch.pixels, touch.pixels, held); });
}

void Monkey::Hit() {
    const Vec2 place = Anywhere();
    watch.Note(Concat("touch at ", place.x, ' ', place.y));
    Swipe(0, place, place, 0.05f);
}

// In one rhythm, as somebody who is tired of rewards.
void Monkey::TapOn() {
    // The place is chosen once and kept for all 3 to 12 taps, whatever comes up under the finger
    // meanwhile.
    const Vec2 place = choices.empty() || OneIn(3) ? Anywhere() : OneOf(choices).pixels;
    const float pause = 0.2f + Part();
    const int taps = 3 + Below(10);
    watch.Note(Concat(taps, " touches at ", place.x, ' ', place.y, ", one each ", pause));
    for (int i = 0; i < taps; i++) {
        Tap(place);
        Run(pause);
    }
}

void Monkey::Drag() {
    const Vec2 from = Anywhere(), to = Anywhere();
    watch.Note(Concat("drag from ", from.x, ' ', from.y, " to ", to.x, ' ', to.y));
    Swipe(0, from, to, Part());
}

void Monkey::Throw() {
    if (!IsPlaying()) return Touch();
    // A ball may have gone since it was offered. Such entries must leave the list before
    // ChooseBall picks one and asks for its position.
    std::erase_if(balls, [](auto& ball) { return !ball; });
    const auto& cameraController = RegularBowlingScene::Instance()->cameraController;
    if (!balls.empty() && cameraController) {
        ChooseBall(cameraController->Owner().Need<Camera>());
        // ChooseBallComplete empties the list while ChooseBall runs. If it hasn't come, the next
        // Throw tries to choose again.
        if (!balls.empty()) return; // it was still rolling in, and the touch has missed it
    }
    const Vec2 screen = ScreenSize();
    // On a screen of 1080 by 1920, the swipe goes from 540, 480 to an x between 432 and 648 and a
    // y of at most 192.
    const Vec2 from{screen.x / 2, screen.y * 0.25f},
        to{screen.x * (0.4f + Part() * 0.2f), screen.y * Part() * 0.1f};
    watch.Note(Concat("throw to ", to.x, ' ', to.y));
    Swipe(0, from, to, 0.2f + Part());
    Run(FlipsCoin() ? 8 : 0);
    // After about every fourth throw: otherwise it would see few results.
    for (int chance = 0; chance < 2; chance++)
        if (OneIn(8)) {
            // Two draws of one in eight hit at least once in 15 of 64 cases. Both may hit, and
            // then it is called twice for one throw.
            watch.Note("the opponent leaves");
            opponentLeaves();
        }
}

void Monkey::ChooseBall(const Camera& camera) {
    constexpr float kUntilReady = 1.5f; // seconds
    watch.Note("choose a ball");
    // The ball lies in the world, so its place must be projected by the camera of the lane to
    // become a touch on the screen.
    const Vec2 place = camera.WorldToScreen(OneOf(balls)->Owner().Position()).XY();
    Swipe(0, place, place, 0.05f);
    // One time in four it doesn't wait, and if the choice has been taken at once, the throw
    // follows right away.
    if (!OneIn(4)) Run(kUntilReady);
}

void Monkey::UseManyFingers() {
    const int count = 2 + Below(4);
    watch.Note(Concat(count, " fingers"));
    // The last place of each finger, by its number: moves change it, and the release needs it.
    std::vector<Vec2> places;
    for (int finger = 0; finger < count; finger++) {
        const bool isOnControl = !choices.empty() && FlipsCoin();
        places.push_back(isOnControl ? OneOf(choices).pixels : Anywhere());
        Input::Press(finger, places.back());
        if (FlipsCoin()) Run(0);
    }
    for (int moves = Below(20); moves > 0; moves--) {
        const int finger = Below(count);
        Vec2& place = places[finger];
        place = Anywhere();
        Input::Move(finger, place);
        Run(0);
    }
    for (int finger = 0; finger < count; finger++) {
        // Each finger is either cancelled or released, so none of the 2 to 5 stays down for the
        // next habit.
        if (OneIn(8))
            Input::Cancel(finger);
        else
            Input::Release(finger, places[finger]);
        if (FlipsCoin()) Run(0);
    }
    Run(0);
}

void Monkey::GoBack() {
    Do({Deed::Kind::Back, "back"}, [this] {
        Input::PressKey({Key::Back});
        Run(0);
    });
}

void Monkey::Type() {
    // Without a focused field there is nothing to type into, and the turn goes to a touch instead.
    if (!InputField::Focused()) return Touch();
    const char* text = OneOf(kTypedTexts);
    watch.Note(Concat("type ", text));
    Input::Type(text);
    if (FlipsCoin()) Input::PressKey({OneOf(kTypedKeys), OneIn(3), OneIn(6)});
    Run(0);
}

void Monkey::Resize() {
    const Vec2 size = OneOf(kScreenSizes);
    watch.Note(Concat("size ", size.x, ' ', size.y));
    Screen::SetSize(int(size.x), int(size.y));
    // The places in `choices` belong to the old size, but ChooseAndAct looks again before the next
    // deed.
    Run(0);
}

// To another window or, as on a phone, to another program: then the game stands still meanwhile.
void Monkey::LookAway() {
    const float longest = OneIn(6) ? 300 : 5;
    const float seconds = Part() * longest;
    watch.Note(Concat("look away for ", seconds));
    if (FlipsCoin()) Input::Press(Below(3), Anywhere()); // with a finger still on the screen
    Run(0);
    // The run before this lets the game go on with the finger down. Cancelling all then leaves
    // none pressed while the focus is away, or for later habits.
    Input::CancelAll();
    World::Focus(false);
    const bool standsStill = FlipsCoin();
    if (standsStill) {
        World::Pause(true);
        // The time passes in one jump of up to 300 seconds, without a Run between, so the game
        // meets it as a whole when it goes on.
        Clock::Advance(seconds);
        World::Pause(false);
    }
    World::Focus(true);
    Run(0);
}

// Where players can come to it: the settings, which have the languages, open from a top bar.
void Monkey::ChangeLanguage() {
    UIManager& ui = UIManager::Instance();
    if (!ui.Front() || !ui.Front()->Owner().GetInChildren<TopBar>()) return Touch();
    watch.Note("look at the languages");
    ui.ShowPopupWindow(EWindow::LanguageSetting);
    Run(1);
    // `choices` still hold the page below the popup, so it must look again. Then only the
    // languages are kept, and if there are none, Touch hits any place.
    Look();
    std::erase_if(choices, [](auto& choice) { return !choice.name.ends_with("LanguageItem"); });
    Touch();
    GoBack();
    Run(1);
}

void Monkey::Restart() {
    // Restart may also be called from within a signal, by the countdown of the constructor, and so
    // in the middle of a habit that lets the game run.
    watch.NoteRestart();
    GameFramework::ReloadGame();
}

// At once, or amid one of the next signals, when the game least expects it.
void Monkey::RestartSometime() {
    if (watch.Doubts() || !OneIn(3)) return;
    if (FlipsCoin()) return Restart();
    // The restart falls on the last signal counted, so one fewer passes before it: 1 to 10 here
    // are 0 to 9 in the note.
    signalsToRestart = 1 + Below(10);
    watch.Note(Concat("restart within the signal after ", signalsToRestart - 1));
}

void Monkey::ComeBack() {
    if (!GameFramework::IsLoginSuccess || watch.Doubts()) return Touch();
    const double days = OneIn(3) ? 1 + Below(30) : 1;
    watch.Note(Concat("come back after days: ", days));
    // The days must pass before the restart, so that the game already starts on the later day.
    passDays(days);
    Restart();
}

// The next one of any route.
void Monkey::SpoilReply() {
    // An empty list of routes has to be ruled out first: there would be no entry to step to.
    if (!spoiled || Session::routeDict.empty()) return Touch();
    const auto route = std::next(Session::routeDict.begin(), Below(int(Session::routeDict.size())));
    // The part behind the last slash: "a/b/c" gives "c". Without a slash, rfind returns npos,
    // which becomes 0 by adding 1, and the whole route is taken.
    const std::string name = route->second.substr(route->second.rfind('/') + 1);
    // The 1 includes Cut among the draws; a kind with a higher number than Cut would never come
    // up.
    const auto how = Spoil(Below(int(Spoil::Cut) + 1));
    const double seconds = Below(40);
    watch.Note(Concat("spoil the next ", name, " (", int(how), ')'));
    spoiled->SpoilNext(name, how, seconds);
}

// Mostly while the player looks at friends and clubs.
void Monkey::MeetOthers() {
    const bool isSearching = UIManager::Instance().GetWindow(EWindow::MatchSearch); // left by its button only
    if (GameFramework::IsLoginSuccess && !IsPlaying() && !isSearching && OneIn(3)) {
        watch.Note("look at the friends");
        UIManager::Instance().ShowWindow(EWindow::MainPage,
                                         ShowOption::Data(MainLobbyWindowData{.page = ELobbyPage::Social}));
    }
    // The others act whether or not the friends have been opened, and the text that they return
    // becomes the note.
    watch.Note(others());
}

void Monkey::CompareBalances() {
    constexpr float kStep = 5;     // seconds
    constexpr int kMostSteps = 15; // a late answer may still come, and be asked for again
    watch.Note("count");
    std::string difference;
    // A difference is told only if it is still there after 15 steps of 5 seconds, 75 in all, with
    // the wallet asked anew each time. The lobby is checked on both sides of Run, because the game
    // may leave it meanwhile, and then nothing can be compared.
    for (int step = 0; step < kMostSteps; step++) {
        if (!IsLobbyQuiet()) return;
        Run(kStep);
        if (!IsLobbyQuiet()) return;
        difference = DifferenceOfBalances(wallet());
        if (difference.empty()) return;
    }
    watch.Tell(difference);
}
