// Opens each window as the game has it, with sample data, and looks at what a player would see.
#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/base/Localization.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "engine/base/TempFolder.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Layout.h"
#include "engine/scene/World.h"
#include "game/boot/SampleGame.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/Need.h"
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
constexpr Vec2 kPhone{1080, 1920}, kWide{1920, 1080}, kShapes[] = {kPhone, kWide, {480, 640}, {360, 800}};

void Frames(int count) {
    while (count--) World::RunFrame(0.1f, false);
}

void SetShape(Vec2 size) {
    Screen::SetSize(int(size.x), int(size.y));
    Frames(1);
}

std::string NameOfShape(Vec2 shape) { return Concat(shape.x, " by ", shape.y); }

// What `findFaults` still finds after some more looks: something may just fly past.
template <class Find> auto Lasting(Find findFaults) {
    auto faults = findFaults();
    for (int tries = 0; tries < 4 && !faults.empty(); tries++) {
        Frames(7);
        faults = findFaults();
    }
    return faults;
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

    // For windows that have a layout of their own.
    static void ForEach(const std::function<void(EWindow)>& look) {
        for (const EWindow id : WindowIds()) {
            SCOPED_TRACE(NameOf(id));
            if (!GetString(id)) continue;
            if (id == EWindow::GiftBag) TestStore::Use(); // most of its pages need one
            look(id);
            TestStore::End();
        }
    }
    // With its sample data, and nothing else open. It has entered when this returns.
    static WindowBase& Open(EWindow id) {
        UIManager::Instance().ClearAll();
        WindowBase* window = UIManager::Instance().ShowSample(id);
        if (!window) throw Fault("it can't be made");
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
        UIManager& ui = UIManager::Instance();
        const WindowBase& page = Open(id);
        if (ui.GetTop() != &page || Windows::KindOf(id).isLane || others.contains(id)) return;
        ui.BackToMainPage();
        float leastCovered = 1;
        for (float time = 0; time < 0.3f; time += kFrame) {
            World::RunFrame(kFrame, false);
            const float covered = 1 - (1 - alpha(page)) * (1 - alpha(*ui.GetTop())); // by both together
            leastCovered = std::min(leastCovered, covered);
        }
        EXPECT_GT(leastCovered, 0.5f);
    });
}

TEST_F(AllWindows, OpenAndCloseWithoutAFault) {
    ForEach([this](EWindow id) {
        const auto closeAndCheck = [](WindowBase& window) {
            window.Close();
            Frames(20);
            EXPECT_FALSE(window.IsShown());
        };
        Localization::SetLanguage("English");
        WindowBase& window = Open(id);
        EXPECT_THAT(Windows::MissingParts(window), IsEmpty());
        EXPECT_TRUE(window.IsInteractable()) << "it never finished entering";
        const auto countTexts = [&] { return window.Owner().AllInChildren<Text>(false).size(); };
        const auto texts = countTexts();
        closeAndCheck(window);

        // It comes again with the same, in the language that is spoken by then.
        Localization::SetLanguage("Chinese");
        SignalMgr::Raise<EGameEvent::ChangeLanguage>();
        EXPECT_EQ(UIManager::Instance().ShowSample(id), &window);
        Frames(20);
        EXPECT_THAT(RawTexts(LookAtScreen()), IsEmpty());
        EXPECT_EQ(countTexts(), texts);
        closeAndCheck(window);
        EXPECT_THAT(errors, IsEmpty());
        errors.clear();
    });
}

TEST_F(AllWindows, HaveAllInItsPlaceInEachLanguageAndShape) {
    ForEach([](EWindow id) {
        for (const std::string& language : Localization::Languages()) {
            Localization::SetLanguage(language);
            Open(id);
            for (const Vec2 shape : kShapes) {
                SetShape(shape);
                EXPECT_THAT(Lasting(LayoutFaults), IsEmpty()) << language << ", " << NameOfShape(shape);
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

// Whoever taps at the words of a guide may only mean what it points at, and no price that they cover.
TEST_F(AllWindows, ShowTheirPricesBesideEachGuide) {
    using enum EFrameType;
    constexpr int kWhole = -1;
    const struct {
        EWindow window;
        const char* target;
        int part; // which of the tabs or cards in the target, or kWhole
        EFrameType frame;
        const char* words;
    } guides[] = {{EWindow::MainPage, "play", kWhole, Down, "guide_match"},
                  {EWindow::MainPage, "tabs", 1, Down, "ball_guide_step_1"},
                  {EWindow::MainPage, "tabs", 4, CustomFriend, "guide_friends"},
                  {EWindow::MatchResult, "cards", kWhole, Up, "guide_open_card"},
                  {EWindow::Equip, "pageTabs", 1, Up, "tutorial_pin_1"},
                  {EWindow::Equip, "pageTabs", 3, Up, "equipment_click_pieces_bar"},
                  {EWindow::Equip, "card", kWhole, Up, "tutorial_change_order_1"},
                  {EWindow::EquipBallPopup, "levelUp", kWhole, Down, "ball_guide_step_3"},
                  {EWindow::EquipBallCompare, "levelUp", kWhole, Down, "ball_guide_step_3"}};
    const auto findTarget = [](const Object& window, std::string_view name) -> const Object& {
        for (const RectTransform* seen : window.AllInChildren<RectTransform>(false))
            if (seen->Owner().name == name) return seen->Owner();
        throw Fault(Concat("nothing that is seen is called ", name));
    };
    for (const std::string& language : Localization::Languages())
        for (const auto& guide : guides) {
            SCOPED_TRACE(Concat(guide.target, ": ", guide.words, ", ", language));
            Localization::SetLanguage(language);
            const Object& window = Open(guide.window).Owner();
            Frames(20);
            if (!IsPopup(guide.window))
                UIManager::Instance().CloseAllPopupWindow(); // that came by themselves
            Frames(20);
            const Object& whole = findTarget(window, guide.target);
            const Object& target = guide.part == kWhole ? whole : ChildOf(whole, guide.part);
            GuideManager::GuideRect(target.rect);
            GuideManager::SetGuidePop(guide.frame, target.rect, guide.words);
            for (const Vec2 shape : kShapes) {
                SetShape(shape);
                Frames(5);
                const GuideOverlay* overlay = GuideOverlay::Current();
                EXPECT_TRUE(overlay && overlay->IsSpeaking());
                EXPECT_THAT(PricesUnderGuides(LookAtScreen()), IsEmpty()) << NameOfShape(shape);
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
    Player().UpdateCurrencies(98'765'432, 9'876'543);
    ForEach([](EWindow id) {
        Open(id);
        EXPECT_THAT(Lasting(LayoutFaults), IsEmpty());
    });
}

// As if they had been opened in the new shape.
TEST_F(AllWindows, FollowTheShapeOfTheScreen) {
    using Places = std::vector<std::pair<std::string, Vec2>>; // of texts and controls, by their names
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
    const auto isAmong = [](const Places& places, const std::string& name, Vec2 place) {
        constexpr float kBob = 10; // some never stand quite still
        return std::ranges::any_of(places, [&](const auto& other) {
            return other.first == name && (other.second - place).Length() < kBob;
        });
    };
    ForEach([&](EWindow id) {
        for (const Vec2 shape : kShapes) {
            SetShape(shape);
            Open(id);
            const Places fresh = findPlaces();
            SetShape(shape == kPhone ? kWide : kPhone);
            SetShape(shape);
            const auto findMoved = [&] {
                const Places now = findPlaces();
                std::vector<std::string> moved;
                for (const auto& [name, place] : fresh)
                    if (!isAmong(now, name, place)) moved.push_back(name);
                return moved;
            };
            EXPECT_THAT(Lasting(findMoved), IsEmpty()) << NameOfShape(shape);
        }
    });
}

// The settings, where it is chosen, open from a top bar.
TEST_F(AllWindows, SpeakAnotherLanguageAtOnce) {
    ForEach([](EWindow id) {
        Localization::SetLanguage("English");
        const auto* bar = Open(id).Owner().GetInChildren<TopBar>();
        if (!bar || !NeedDeep(bar->Owner(), "entrance").IsActive()) return;
        Localization::SetLanguage("Chinese");
        SignalMgr::Raise<EGameEvent::ChangeLanguage>();
        Frames(1);
        EXPECT_THAT(RawTexts(LookAtScreen()), IsEmpty());
    });
}

// ---- ordinary hands: they tremble, slip and begin beside the thing

class HandsInAllWindows : public AllWindows {
protected:
    struct Deeds {
        const char* name;
        int tries = 0;
        std::vector<std::string> missed = {}; // what heard nothing of it
    };

    // Nothing comes of a click, so that the window stays as it is.
    static void SilenceClicks(const Object& window) {
        for (Button* button : window.AllInChildren<Button>()) button->clicked.Clear();
        for (Toggle* toggle : window.AllInChildren<Toggle>()) toggle->changed.Clear();
        for (TouchArea* area : window.AllInChildren<TouchArea>()) area->clicked.Clear();
        for (auto* click : window.AllInChildren<DeliberateClick>()) click->doubt = {};
    }
    // `way`: how far the finger slips meanwhile, in canvas units.
    void Tap(const SeenControl& control, Vec2 way) {
        constexpr float kPause = 2.5f; // between taps that mean something new
        Go(kPause);
        const Vec2 to = control.pixels + way * Canvas::Main().Scale();
        const auto isReachedAt = [&](Vec2 place) {
            return control.target && CanvasInput::TargetAt(place) == control.target.Get();
        };
        if (!isReachedAt(control.pixels) || !isReachedAt(to)) return;
        const bool slips = way != Vec2{};
        clicked.clear();
        if (slips)
            Drag(control.pixels, to);
        else
            Hand(seed++).Tap(control.pixels);
        Deeds& deeds = slips ? slippingTaps : taps;
        deeds.tries++;
        if (clicked.empty()) deeds.missed.push_back(control.name);
        EXPECT_THAT(clicked, testing::Each(control.name));
    }
    void Stroke(ScrollView& list, float way) {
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
    }

    Deeds taps{"taps"}, slippingTaps{"taps that slip"}, strokes{"strokes"};
    unsigned seed = 0; // another one for each hand
    std::vector<std::string> clicked;
    const Connection clicks = CanvasInput::clicking.Add(
        [this](const TouchTarget& target) { clicked.push_back(::NameOf(target.Owner())); });
};

TEST_F(HandsInAllWindows, DoWhatTheyMean19TimesIn20AndNothingElse) {
    for (const Vec2 shape : {Vec2{540, 960}, Vec2{405, 720}, Vec2{1920, 1080}}) {
        SetShape(shape);
        ForEach([this](EWindow id) {
            WindowBase& window = Open(id);
            for (ScrollView* list : window.Owner().AllInChildren<ScrollView>(false))
                for (const float way : {60.f, 300.f}) Stroke(*list, way);
            SilenceClicks(window.Owner());
            for (const SeenControl& control : SeenControls()) {
                const bool isButton = control.target && dynamic_cast<Button*>(control.target.Get());
                if (control.window != &window) continue;
                Tap(control, {});
                if (isButton) Tap(control, {30, 0});
            }
            window.Destroy(); // the next one hears clicks again
        });
    }
    for (const Deeds& deeds : {taps, slippingTaps, strokes}) {
        EXPECT_GT(deeds.tries, 60) << deeds.name;
        EXPECT_LE(std::ssize(deeds.missed) * 20, deeds.tries)
            << deeds.name << ": " << testing::PrintToString(deeds.missed);
    }
}

// ---- the controls themselves, as the pages in layouts/Look show them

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
