// Ordinary hands tremble, slip and begin beside the thing. In each window they do what they mean.
#include "AllWindowsTest.h"

#include "engine/canvas/Button.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Toggle.h"
#include "tools/stage/Hands.h"

using namespace engine;
using namespace game;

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
        EXPECT_THAT(clicked, testing::IsEmpty());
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
