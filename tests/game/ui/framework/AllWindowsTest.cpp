// What a player would see in each window.
#include "AllWindowsTest.h"

#include "engine/base/Clock.h"
#include "engine/base/Localization.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Layout.h"
#include "engine/scene/World.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/Need.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/makers/services/TestStore.h"
#include "game/ui/cells/TopBar.h"
#include "game/ui/framework/widgets/TabBar.h"
#include "game/ui/guide/GuideOverlay.h"
#include "tools/stage/Hands.h"
#include "tools/stage/LayoutRules.h"

#include <set>

using namespace engine;
using namespace game;
using testing::IsEmpty;

// Each frame is a tenth of a second, so Frames(20) lets two seconds pass.
static void Frames(int count) {
    while (count--) World::RunFrame(0.1f, false);
}

// The order counts: the folder and the settings are set before the game is made, so that it works
// on the test's own files. Problems noted up to then are dropped, and the log is listened to from
// there on, so `errors` holds what the windows themselves cause.
AllWindows::AllWindows() {
    Clock::SetStepped(true);
    Assets::SetFolders({}, folder.path);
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

// The sink goes first, as it holds `this` and would write into a test that is ending. The world
// ends while the game still exists, and the clock and the folder are put back last for the tests
// to come.
AllWindows::~AllWindows() {
    SetLogSink({});
    TestStore::End();
    World::Quit();
    Localization::Clear();
    game.reset();
    Clock::SetStepped(false);
    Assets::SetFolders({}, writableBefore);
}

void AllWindows::ForEach(const std::function<void(EWindow)>& look) {
    for (const EWindow id : WindowIds()) {
        SCOPED_TRACE(NameOf(id));
        // A window for which there is no string is passed over.
        if (!GetString(id)) continue;
        if (id == EWindow::GiftBag) TestStore::Use(); // most of its pages need one
        look(id);
        // Done after every window that was looked at, so that the shop of one isn't found by the
        // next.
        TestStore::End();
    }
}

// Starts from an empty screen, so that no earlier window covers this one or is looked at with it.
// A window that can't be made throws instead of returning, which lets callers use the result
// without asking.
WindowBase& AllWindows::Open(EWindow id) {
    UIManager::Instance().ClearAll();
    WindowBase* window = UIManager::Instance().ShowSample(id);
    if (!window) throw Fault("it can't be made");
    Frames(20);
    return *window;
}

// The frame lets the layout follow before anyone looks.
void AllWindows::SetShape(Vec2 size) {
    Screen::SetSize(int(size.x), int(size.y));
    Frames(1);
}

// ---- while they open and close

TEST_F(AllWindows, TheScreenNeverGoesDarkBetweenTwoPages) {
    // Five times finer than Frames, to give about fifteen looks within the 0.3 seconds.
    constexpr float kFrame = 0.02f;
    using enum EWindow;
    const std::set<EWindow> others{MainPage, Toturial, SetRoute, TestMessage}; // over a lane, or makers'
    const auto alpha = [](const WindowBase& window) {
        return window.IsShown() ? CanvasGroup::Of(window.Owner()).alpha : 0;
    };
    ForEach([&](EWindow id) {
        UIManager& ui = UIManager::Instance();
        const WindowBase& page = Open(id);
        // Left out if something else has come on top, as then the window itself isn't what gives
        // way to the main page.
        if (ui.GetTop() != &page || Windows::KindOf(id).isLane || others.contains(id)) return;
        ui.BackToMainPage();
        float leastCovered = 1;
        for (float time = 0; time < 0.3f; time += kFrame) {
            World::RunFrame(kFrame, false);
            // What shines through is the product of what each lets through. Both at 0.5 cover 1 -
            // 0.5 * 0.5 = 0.75, but both at 0.2 just 0.36, which would be too dark.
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
        // Compared after the second opening: more texts would mean that a list was filled twice,
        // fewer that something didn't come back.
        const auto countTexts = [&] { return window.Owner().AllInChildren<Text>(false).size(); };
        const auto texts = countTexts();
        closeAndCheck(window);

        // It comes again with the same, in the language that is spoken by then.
        Localization::SetLanguage("Chinese");
        SignalMgr::Raise<EGameEvent::ChangeLanguage>();
        // It must be the same window, used again and not made anew, or what is left over from the
        // first time would go unseen.
        EXPECT_EQ(UIManager::Instance().ShowSample(id), &window);
        Frames(20);
        EXPECT_THAT(RawTexts(LookAtScreen()), IsEmpty());
        EXPECT_EQ(countTexts(), texts);
        closeAndCheck(window);
        EXPECT_THAT(errors, IsEmpty());
        // Emptied for each window, so that an error is reported once and under the right name.
        errors.clear();
    });
}

// ---- what is on them

static std::string NameOfShape(Vec2 shape) { return Concat(shape.x, " by ", shape.y); }

// What `findFaults` still finds after some more looks: something may just fly past.
template <class Find> static auto Lasting(Find findFaults) {
    // Without a fault it returns at once and no time passes. Otherwise it looks up to four times
    // more, 0.7 seconds apart, and a single look without faults is enough. What it returns is the
    // last look, not a sum of all.
    auto faults = findFaults();
    for (int tries = 0; tries < 4 && !faults.empty(); tries++) {
        Frames(7);
        faults = findFaults();
    }
    return faults;
}

TEST_F(AllWindows, HaveAllInItsPlaceInEachLanguageAndShape) {
    ForEach([](EWindow id) {
        for (const std::string& language : Localization::Languages()) {
            Localization::SetLanguage(language);
            // Opened once for each language; the shapes then change while it stays open, so this
            // also covers a window that has to rearrange itself.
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
            // The tabs are counted again on every turn, since choosing one may change what is
            // seen.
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
    // Looks among the seen parts, so that a hidden one of the same name isn't taken. Finding none
    // is a fault of the table above and not of the window, hence the throw.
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
            // Asked first, because closing all popups would also close the window under test if it
            // is one itself.
            if (!IsPopup(guide.window))
                UIManager::Instance().CloseAllPopupWindow(); // that came by themselves
            Frames(20);
            const Object& whole = findTarget(window, guide.target);
            // With kWhole the guide points at the named part, otherwise at one of its children:
            // "tabs" with 1 is a single tab in the bar.
            const Object& target = guide.part == kWhole ? whole : ChildOf(whole, guide.part);
            GuideManager::GuideRect(target.rect);
            GuideManager::SetGuidePop(guide.frame, target.rect, guide.words);
            for (const Vec2 shape : kShapes) {
                SetShape(shape);
                Frames(5);
                // Fetched again for each shape rather than kept, and asked for null before it is
                // spoken to.
                const GuideOverlay* overlay = GuideOverlay::Current();
                EXPECT_TRUE(overlay && overlay->IsSpeaking());
                EXPECT_THAT(PricesUnderGuides(LookAtScreen()), IsEmpty()) << NameOfShape(shape);
            }
            // The guide points into this window, so it goes before the next Open clears the
            // screen.
            GuideManager::Reset();
        }
}

TEST_F(AllWindows, HaveRoomForLongNames) {
    ForEach([](EWindow id) {
        // Replaces plain texts that show something. Empty ones and those with markup keep what
        // they have.
        for (Text* text : Open(id).Owner().AllInChildren<Text>(false))
            if (!text->Style().markup && !text->Shown().empty()) text->SetText("Maximiliana Wolfeschlegel");
        Frames(1);
        EXPECT_THAT(CutOff(LookAtScreen()), IsEmpty());
        EXPECT_THAT(SmallTexts(LookAtScreen()), IsEmpty());
    });
}

TEST_F(AllWindows, HaveRoomForLargeAmounts) {
    // Set once before the loop, so each window is opened with eight digits of one currency and
    // seven of the other.
    Player().UpdateCurrencies(98'765'432, 9'876'543);
    ForEach([](EWindow id) {
        Open(id);
        EXPECT_THAT(Lasting(LayoutFaults), IsEmpty());
    });
}

// As if they had been opened in the new shape.
TEST_F(AllWindows, FollowTheShapeOfTheScreen) {
    using Places = std::vector<std::pair<std::string, Vec2>>; // of texts and controls, by their names
    // Notes the name and centre of what can be read or used within a window. Parts outside any
    // window are left out, and so is the wheel, whose place differs from one look to the next.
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
    // Names may occur more than once, so it is enough that one part of that name is near the
    // place.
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
            // Goes away to another shape and back, so that the window has really been rearranged.
            // The phone goes by way of the wide one, the others by way of the phone.
            SetShape(shape == kPhone ? kWide : kPhone);
            SetShape(shape);
            // Asks whether each part of the fresh window is still in its place. Parts that have
            // come since then aren't counted.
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
        // Where no entrance to the settings is seen, the language can't be changed while the
        // window is open.
        if (!bar || !NeedDeep(bar->Owner(), "entrance").IsActive()) return;
        Localization::SetLanguage("Chinese");
        // Unlike in the test of opening and closing, the window is open as this is raised, so its
        // texts have to change in place.
        SignalMgr::Raise<EGameEvent::ChangeLanguage>();
        Frames(1);
        EXPECT_THAT(RawTexts(LookAtScreen()), IsEmpty());
    });
}

// ---- the controls themselves, as the pages in layouts/Look show them

TEST(AllLooks, HaveAThemeWithoutMistakes) {
    // Drops what earlier tests have left, so that the check at the end is about these four pages
    // alone.
    Layout::TakeProblems();
    for (const char* page : {"Look/Controls", "Look/Pieces", "Look/Popup", "Look/Long"}) {
        Object* shown = Instantiate(page, &Canvas::Main().Owner());
        ASSERT_TRUE(shown) << page;
        Frames(1);
        EXPECT_THAT(CutOff(LookAtScreen()), IsEmpty()) << page;
        // Removed before the next page comes, or both would be looked at together.
        Destroy(*shown);
    }
    EXPECT_THAT(Layout::TakeProblems(), IsEmpty());
    // There is no fixture here to end the world, so the test does it itself.
    World::Quit();
}
