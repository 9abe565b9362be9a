// Opens every window with the layouts of the game.
#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/base/Localization.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "engine/base/TempFolder.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Clicks.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Layout.h"
#include "engine/scene/World.h"
#include "game/boot/SampleGame.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/makers/services/TestStore.h"
#include "game/ui/cells/TopBar.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/TabBar.h"
#include "game/ui/guide/GuideOverlay.h"
#include "tools/stage/Hands.h"
#include "tools/stage/LayoutRules.h"

#include <gmock/gmock.h>
#include <set>

using namespace engine;
using namespace game;
using testing::IsEmpty;

namespace {
const std::filesystem::path kPackage = Assets::PackageFolder(); // before any test changes it
constexpr Vec2 kPhone{1080, 1920}, kShapes[] = {kPhone, {1920, 1080}, {480, 640}, {360, 800}};

void Frames(int count) {
    while (count--) World::RunFrame(0.1f, false);
}

void SetShape(Vec2 size) {
    Screen::SetSize(int(size.x), int(size.y));
    Frames(1);
}

// Of what stays on the screen: something may just fly past.
template <class Find> auto Lasting(Find find) {
    auto found = find();
    for (int tries = 0; tries < 4 && !found.empty(); tries++) {
        Frames(7);
        found = find();
    }
    return found;
}

class AllWindows : public testing::Test {
protected:
    AllWindows() {
        Clock::SetStepped(true);
        Assets::SetFolders(kPackage, folder.path);
        Settings::Open(folder / "settings.json");
        game = std::make_unique<SampleGame>();
        Module<GameResManager>::Instance()->LoadLocalizationTxt();
        Layout::TakeProblems();
        SetLogSink([this](LogLevel level, const std::string& line) {
            if (level == LogLevel::Error) errors.push_back(line);
        });
        Localization::SetLanguage("English");
        SetShape(kPhone);
    }
    ~AllWindows() override {
        SetLogSink({});
        TestStore::End();
        World::Quit();
        Localization::Clear();
        game.reset();
        Clock::SetStepped(false);
        Assets::SetFolders({}, writableBefore);
    }

    // Those that have a layout of their own.
    static void ForEach(const std::function<void(EWindow)>& look) {
        for (const EWindow id : WindowIds()) {
            SCOPED_TRACE(NameOf(id));
            if (!GetString(id)) continue;
            if (id == EWindow::GiftBag) TestStore::Use(); // most of its pages need one
            look(id);
            TestStore::End();
        }
    }
    // Without what the last one has opened.
    static WindowBase& Open(EWindow id) {
        UIManager::Instance().ClearAll();
        WindowBase* window = UIManager::Instance().ShowSample(id);
        if (!window) throw Fault("has no layout");
        Frames(20);
        return *window;
    }

    TempFolder folder;
    const std::filesystem::path writableBefore = Assets::WritableFolder();
    std::unique_ptr<SampleGame> game;
    std::vector<std::string> errors;
};
}

TEST_F(AllWindows, TheScreenNeverGoesDarkBetweenTwoPages) {
    constexpr float kFrame = 0.02f;
    using enum EWindow;
    const std::set<EWindow> others{MainPage, Toturial, SetRoute, TestMessage}; // over a lane, or makers'
    const auto alpha = [](const WindowBase& window) {
        return window.IsShown() ? CanvasGroup::Of(window.Owner()).alpha : 0;
    };
    ForEach([&](EWindow id) {
        const UIManager& ui = UIManager::Instance();
        const WindowBase& page = Open(id);
        if (ui.GetTop() != &page || Windows::KindOf(id).isLane || others.contains(id)) return;
        UIManager::Instance().BackToMainPage();
        float least = 1;
        for (float time = 0; time < 0.3f; time += kFrame) {
            World::RunFrame(kFrame, false);
            least = std::min(least, 1 - (1 - alpha(page)) * (1 - alpha(*ui.GetTop())));
        }
        EXPECT_GT(least, 0.5f);
    });
}

// And come again with the same, in the language that is spoken by then.
TEST_F(AllWindows, OpenAndCloseWithoutAFault) {
    ForEach([this](EWindow id) {
        Localization::SetLanguage("English");
        WindowBase& window = Open(id);
        EXPECT_THAT(Windows::MissingParts(window), IsEmpty());
        EXPECT_TRUE(window.IsInteractable()) << "it never finished entering";
        const auto texts = window.Owner().AllInChildren<Text>(false).size();
        for (bool again : {true, false}) {
            window.Close();
            Frames(20);
            EXPECT_FALSE(window.IsShown());
            if (!again) break;
            Localization::SetLanguage("Chinese");
            SignalMgr::Raise<EGameEvent::ChangeLanguage>();
            EXPECT_EQ(UIManager::Instance().ShowSample(id), &window);
            Frames(20);
            EXPECT_THAT(RawTexts(LookAtScreen()), IsEmpty());
            EXPECT_EQ(window.Owner().AllInChildren<Text>(false).size(), texts);
        }
        EXPECT_THAT(std::exchange(errors, {}), IsEmpty());
    });
}

TEST_F(AllWindows, HaveAllInItsPlaceInEachLanguageAndShape) {
    ForEach([](EWindow id) {
        for (const std::string& language : Localization::Languages()) {
            Localization::SetLanguage(language);
            Open(id);
            for (const Vec2 shape : kShapes) {
                SetShape(shape);
                EXPECT_THAT(Lasting(LayoutFaults), IsEmpty())
                    << language << ", " << shape.x << " by " << shape.y;
            }
        }
    });
}

TEST_F(AllWindows, HaveAllInItsPlaceBehindEachTab) {
    ForEach([](EWindow id) {
        for (const std::string& language : Localization::Languages()) {
            Localization::SetLanguage(language);
            for (TabBar* tabs : Open(id).Owner().AllInChildren<TabBar>(false))
                for (int tab = 0; tab < int(tabs->Owner().AllInChildren<Toggle>(false).size()); tab++) {
                    tabs->Choose(tab);
                    Frames(20);
                    EXPECT_THAT(Lasting(LayoutFaults), IsEmpty()) << language << ", tab " << tab;
                }
        }
    });
}

// Whoever taps what it says may only mean what it points at.
TEST_F(AllWindows, ShowTheirPricesBesideEachGuide) {
    using enum EFrameType;
    const struct {
        EWindow window;
        const char* target;
        int part; // of tabs and cards, or all of it
        EFrameType frame;
        const char* words;
    } guides[] = {{EWindow::MainPage, "play", -1, Down, "guide_match"},
                  {EWindow::MainPage, "tabs", 1, Down, "ball_guide_step_1"},
                  {EWindow::MainPage, "tabs", 4, CustomFriend, ""},
                  {EWindow::MatchResult, "cards", -1, Up, "guide_open_card"},
                  {EWindow::Equip, "pageTabs", 1, Up, "tutorial_pin_1"},
                  {EWindow::Equip, "pageTabs", 3, Up, "equipment_click_pieces_bar"},
                  {EWindow::Equip, "card", -1, Up, "tutorial_change_order_1"},
                  {EWindow::EquipBallPopup, "levelUp", -1, Down, "ball_guide_step_3"},
                  {EWindow::EquipBallCompare, "levelUp", -1, Down, "ball_guide_step_3"}};
    for (const std::string& language : Localization::Languages())
        for (const auto& guide : guides) {
            Localization::SetLanguage(language);
            const Object& window = Open(guide.window).Owner();
            Frames(20);
            if (!IsPopup(guide.window))
                UIManager::Instance().CloseAllPopupWindow(); // that came by themselves
            Frames(20);
            const Object* target = nullptr;
            for (const RectTransform* seen : window.AllInChildren<RectTransform>(false))
                if (!target && seen->Owner().name == guide.target) target = &seen->Owner();
            ASSERT_TRUE(target) << guide.target;
            if (guide.part >= 0) target = target->Children()[std::size_t(guide.part)].get();
            GuideManager::GuideRect(target->rect);
            GuideManager::SetGuidePop(guide.frame, target->rect, guide.words);
            for (const Vec2 shape : kShapes) {
                SetShape(shape);
                Frames(5);
                EXPECT_TRUE(GuideOverlay::Current()->IsSpeaking()) << guide.words;
                EXPECT_THAT(PricesUnderGuides(LookAtScreen()), IsEmpty())
                    << guide.words << ", " << language << ", " << shape.x << " by " << shape.y;
            }
            GuideManager::Reset();
        }
}

TEST_F(AllWindows, HaveRoomForLongNames) {
    ForEach([](EWindow id) {
        for (Text* text : Open(id).Owner().AllInChildren<Text>(false))
            if (!text->Style().markup && !text->Shown().empty()) text->SetText("Maximiliana Wolfeschlegel");
        Frames(1);
        EXPECT_THAT(CutOff(LookAtScreen()), IsEmpty());
        EXPECT_THAT(SmallTexts(LookAtScreen()), IsEmpty());
    });
}

TEST_F(AllWindows, HaveRoomForLargeAmounts) {
    Module<UserInfoKeeper>::Instance()->UpdateCurrencies(98'765'432, 9'876'543);
    ForEach([](EWindow id) {
        Open(id);
        EXPECT_THAT(Lasting(LayoutFaults), IsEmpty());
    });
}

// As if it had been opened in the new shape.
TEST_F(AllWindows, FollowTheShapeOfTheScreen) {
    using Places = std::vector<std::pair<std::string, Vec2>>;
    const auto findPlaces = [] {
        Places places;
        for (const Seen& seen : LookAtScreen()) {
            const auto* window = seen.graphic->Owner().GetInParents<WindowBase>();
            const bool turns = window && window->WindowId() == EWindow::Wheel; // by chance
            if (window && !turns && (seen.text || seen.graphic->GetRect().control))
                places.emplace_back(NameOf(seen.graphic->Owner()), seen.place.Center());
        }
        return places;
    };
    ForEach([&](EWindow id) {
        for (const Vec2 shape : kShapes) {
            SetShape(shape);
            Open(id);
            const Places fresh = findPlaces();
            SetShape(shape == kPhone ? kShapes[1] : kPhone);
            SetShape(shape);
            const auto findMoved = [&] {
                const Places now = findPlaces();
                std::vector<std::string> moved;
                for (const auto& [name, place] : fresh)
                    if (std::ranges::none_of(now, [&](const auto& other) {
                            constexpr float kBob = 10;
                            return other.first == name && (other.second - place).Length() < kBob;
                        }))
                        moved.push_back(name);
                return moved;
            };
            EXPECT_THAT(Lasting(findMoved), IsEmpty()) << shape.x << " by " << shape.y;
        }
    });
}

// Whatever hands do is what they meant, 19 times in 20, and nothing else is ever clicked.
TEST_F(AllWindows, UnderstandOrdinaryHands) {
    struct Kind {
        const char* name;
        int tries = 0;
        std::vector<std::string> missed = {};
    } taps{"taps"}, slips{"taps that slip"}, strokes{"strokes"};
    std::vector<std::string> clicked;
    unsigned seed = 0;
    const Connection clicks = CanvasInput::clicking.Add(
        [&](const TouchTarget& target) { clicked.push_back(::NameOf(target.Owner())); });
    const auto tap = [&](const SeenControl& control, Vec2 way) {
        constexpr float kPause = 2.5f; // between taps that mean something new
        Go(kPause);
        const Vec2 to = control.pixels + way * Canvas::Main().Scale();
        if (!control.target || CanvasInput::TargetAt(control.pixels) != control.target.Get() ||
            CanvasInput::TargetAt(to) != control.target.Get())
            return;
        clicked.clear();
        if (way == Vec2{})
            Hand(seed++).Tap(control.pixels);
        else
            Drag(control.pixels, to);
        Kind& kind = way == Vec2{} ? taps : slips;
        kind.tries++;
        if (clicked.empty()) kind.missed.push_back(control.name);
        EXPECT_THAT(clicked, testing::Each(control.name));
    };
    const auto stroke = [&](ScrollView& list, float way) {
        const auto corners = list.Owner().rect->WorldCorners();
        const Canvas& canvas = *list.Owner().rect->FindCanvas();
        const Vec2 from = canvas.ToScreen(Lerp(corners[0], corners[2], 0.5f));
        const Vec2 along = list.vertical ? Vec2{0, way} : Vec2{-way, 0};
        const Object* hit = CanvasInput::ObjectAt(from);
        if (!hit || hit->GetInParents<ScrollView>() != &list || !list.Scrolls(along)) return;
        clicked.clear();
        const Vec2 before = list.Position();
        Hand(seed++).Drag(from, from + along * canvas.Scale());
        strokes.tries++;
        if (list.Position() == before) strokes.missed.push_back(::NameOf(list.Owner()));
        EXPECT_THAT(clicked, IsEmpty());
    };
    for (const Vec2 shape : {Vec2{540, 960}, Vec2{405, 720}, Vec2{1920, 1080}}) {
        SetShape(shape);
        ForEach([&](EWindow id) {
            WindowBase& window = Open(id);
            for (ScrollView* list : window.Owner().AllInChildren<ScrollView>(false))
                for (const float way : {60.f, 300.f}) stroke(*list, way);
            // Nothing comes of a click.
            for (Button* button : window.Owner().AllInChildren<Button>()) button->clicked.Clear();
            for (Toggle* toggle : window.Owner().AllInChildren<Toggle>()) toggle->changed.Clear();
            for (TouchArea* area : window.Owner().AllInChildren<TouchArea>()) area->clicked.Clear();
            for (auto* click : window.Owner().AllInChildren<DeliberateClick>()) click->doubt = {};
            for (const SeenControl& control : SeenControls()) {
                const bool isButton = control.target && dynamic_cast<Button*>(control.target.Get());
                if (control.window != &window) continue;
                tap(control, {});
                if (isButton) tap(control, {30, 0});
            }
            window.Destroy(); // the next one hears clicks again
        });
    }
    for (const Kind& kind : {taps, slips, strokes}) {
        EXPECT_GT(kind.tries, 60) << kind.name;
        EXPECT_LE(std::ssize(kind.missed) * 20, kind.tries)
            << kind.name << ": " << testing::PrintToString(kind.missed);
    }
}

// The settings, where it is chosen, open from a top bar.
TEST_F(AllWindows, SpeakAnotherLanguageAtOnce) {
    ForEach([](EWindow id) {
        Localization::SetLanguage("English");
        const auto* bar = Open(id).Owner().GetInChildren<TopBar>();
        if (!bar || !bar->Owner().FindDeep("entrance")->IsActive()) return;
        Localization::SetLanguage("Chinese");
        SignalMgr::Raise<EGameEvent::ChangeLanguage>();
        Frames(1);
        EXPECT_THAT(RawTexts(LookAtScreen()), IsEmpty());
    });
}

TEST(AllLooks, HaveAThemeWithoutMistakes) {
    Layout::TakeProblems();
    for (const char* page : {"Look/Controls", "Look/Pieces", "Look/Popup", "Look/Long"}) {
        Object* shown = Instantiate(page, &Canvas::Main().Owner());
        ASSERT_TRUE(shown) << page;
        Frames(1);
        EXPECT_THAT(CutOff(LookAtScreen()), IsEmpty()) << page;
        Destroy(*shown);
    }
    EXPECT_THAT(Layout::TakeProblems(), IsEmpty());
    World::Quit();
}
