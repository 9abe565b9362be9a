// A red dot in the lobby leads to something that can be done, and goes once that is done.
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "engine/platform/Screen.h"
#include "game/core/providers/VideoProvider.h"
#include "game/makers/services/TestVideos.h"
#include "game/ui/framework/UIManager.h"
#include "server/store/Route.h"
#include "tools/stage/Hands.h"
#include "tools/stage/StageServers.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"
#include "tools/stage/expectations/Layers.h"

#include <set>

using namespace engine;
using namespace game;

namespace {

using Controls = std::vector<SeenControl>;

EntityId IdOf(const SeenControl& control) { return control.target.Id(); }

bool Shows(const Object& object, std::string_view sprite) {
    const auto* image = object.rect ? dynamic_cast<const Image*>(object.rect->graphic) : nullptr;
    return image && image->SpriteName() == sprite;
}

bool IsBelow(const Object* object, const Object& above) {
    while (object && object != &above) object = object->Parent();
    return object;
}

// A dot, or the arrow over a ball that is ready.
struct Mark {
    SeenControl control; // that it is on
    int count;
};
std::vector<Mark> SeenMarks(const Controls& controls) {
    std::vector<Mark> marks;
    for (const Image* image : UIManager::Instance().Owner().AllInChildren<Image>(false)) {
        const bool isReady = image->SpriteName() == "arrow" && image->Owner().name == "arrow";
        if (image->SpriteName() != "dot" && !isReady) continue;
        const auto isOn = [&](const SeenControl& control) {
            return IsBelow(&control.target->Owner(), *image->Owner().Parent());
        };
        const auto control = std::ranges::find_if(controls, isOn);
        if (control == controls.end()) continue;
        const Text* count = image->Owner().GetInChildren<Text>(false);
        marks.push_back({*control, count ? std::max(std::atoi(count->Shown().c_str()), 1) : 1});
    }
    return marks;
}

bool IsInLobby() {
    const UIManager& ui = UIManager::Instance();
    return ui.Front() && ui.Front()->WindowId() == EWindow::MainPage && !ui.loadingShow();
}

// Whoever comes to another one from here finds it as it begins.
bool IsOnFirstPage() {
    return IsInLobby() && std::ranges::any_of(SeenControls(), [](const SeenControl& control) {
               return control.name.starts_with("MatchModeWindow ");
           });
}

// Goes from mark to mark to what waits behind a dot, and does that; then again, until the dot has gone.
class Follower {
public:
    explicit Follower(const SeenControl& root) : root(root), lobby(SeenControls()) {}

    std::string FindFault() {
        constexpr int kMost = 15; // things to do
        int left = CountAt(root).value_or(0);
        bool shrinks = left == 0; // others may have brought more than the dot says
        for (int i = 0; i < kMost && left > 0; i++) {
            way.clear();
            touched = done;
            const bool hasDone = DoNext();
            if (!ComeBack()) return "";
            const int before = std::exchange(left, CountAt(root).value_or(0));
            if (left < before) done.clear(), shrinks = true;
            if (!hasDone && left >= before) return "leads to nothing that can be done: " + way;
        }
        return shrinks ? "" : "stays, whatever is done: " + way;
    }

private:
    // Nothing where something lies over it.
    static std::optional<int> CountAt(const SeenControl& control) {
        const Controls controls = SeenControls();
        if (!std::ranges::count(controls, IdOf(control), IdOf)) return {};
        for (const Mark& mark : SeenMarks(controls))
            if (IdOf(mark.control) == IdOf(control)) return mark.count;
        return 0;
    }

    bool DoNext() {
        constexpr int kTouches = 25, kPages = 8, kAllPages = 3 * kPages; // of a list: it may open at its end
        std::optional<SeenControl> next = root;
        for (int touches = 0, pages = 0; next && touches < kTouches; touches++) {
            const int count = CountAt(*next).value_or(0);
            hasChanged = false;
            Touch(*next);
            const bool isPage = touches == 0 && std::ranges::count(done, IdOf(root)); // which is seen by now
            if (!isPage && (hasChanged || CountAt(*next).value_or(count) < count)) {
                done.push_back(IdOf(*next));
                return true;
            }
            for (; !(next = Next(pages < kAllPages)) && pages < kAllPages + kPages; pages++)
                if (pages < kAllPages)
                    TurnPage(pages < kPages);
                else if (!IsInLobby()) // that window has nothing
                    Leave();
        }
        return false;
    }
    bool ComeBack() {
        constexpr int kDeep = 8; // windows, and rewards above them
        for (int i = 0; i < kDeep && !IsOnFirstPage(); i++) Leave();
        UIManager::Instance().CloseBubblePopup(); // or the next touch would
        return IsOnFirstPage();
    }

    static void Leave() {
        GoBack();
        ComeToRest();
    }
    void Touch(const SeenControl& control) {
        touched.insert(touched.end(), kEach, IdOf(control));
        way += control.name.substr(control.name.rfind('/') + 1) + ", ";
        before = SeenControls();
        Tap(control.pixels);
        ComeToRest();
    }
    static void TurnPage(bool on) {
        const Vec2 screen{float(Screen::Width()), float(Screen::Height())};
        const Vec2 low = screen * Vec2{0.5f, 0.3f}, high = screen * Vec2{0.5f, 0.7f};
        on ? Drag(low, high) : Drag(high, low);
        ComeToRest();
    }

    // What has a mark, then what stands out, then anything; other pages come last.
    std::optional<SeenControl> Next(bool hasMoreBelow) const {
        const Controls controls = SeenControls();
        Controls marked, striking, others;
        for (const Mark& mark : SeenMarks(controls)) marked.push_back(mark.control);
        for (const SeenControl& control : controls) {
            const bool isTab = dynamic_cast<const Toggle*>(control.target.Get());
            if (Shows(control.target->Owner(), "btn-primary")) striking.push_back(control);
            others.insert(isTab ? others.end() : others.begin(), control);
        }
        if (hasMoreBelow) others.clear();
        for (const Controls& choice : {marked, striking, others})
            if (auto next = FirstNew(choice)) return next;
        return {};
    }
    // Rather one that the last touch has brought.
    std::optional<SeenControl> FirstNew(Controls controls) const {
        std::erase_if(controls, [this](auto& control) { return !IsNew(control); });
        for (const SeenControl& control : controls)
            if (!std::ranges::count(before, IdOf(control), IdOf)) return control;
        return controls.empty() ? std::nullopt : std::optional(controls[0]);
    }
    bool IsNew(const SeenControl& control) const {
        constexpr const char* kWaysOut[] = {"/close", "/back",    "/no",    "/cancel",
                                            "/leave", "/preview", "/obtain"};
        const std::string& name = control.name;
        return !std::ranges::count(lobby, IdOf(control), IdOf) && !name.starts_with("MainLobby ") &&
               name.find("/topbar/") == name.npos && std::ranges::count(touched, IdOf(control)) < kEach &&
               std::ranges::none_of(kWaysOut, [&](const char* end) { return name.ends_with(end); });
    }

    static constexpr int kEach = 3; // times: a row may show the next thing
    const SeenControl root;
    const Controls lobby;
    Controls before;                     // the last touch
    std::vector<EntityId> touched, done; // this time, and what was of use
    std::string way;
    bool hasChanged = false; // on the server
    Connection answers =
        server::DirectServers::answered.Add([this](const server::Route& route, EErrorCode status) {
            hasChanged |= status == EErrorCode::None && route.kind == server::Kind::Changes;
        });
};

class RedDots final : public Expectation {
    void AtRest() override {
        if (!IsOnFirstPage() || SeenLayers().back() == "bubbles") return;
        for (const Mark& dot : SeenMarks(SeenControls())) {
            const std::string name = Concat(dot.control.name, " (", dot.count, ')');
            if (!followed.insert(name).second) continue;
            const auto follow = [&] {
                if (VideoProvider::Instance().IsInitialized()) TestVideos::Use(); // each is watched
                constexpr int kPlenty = 100'000; // a ball may lack only those
                if (auto* servers = StageServers::Running()) servers->EarnCoins(kPlenty);
                return Follower(dot.control).FindFault();
            };
            const std::string fault = Suppose(follow).value_or("");
            if (!fault.empty()) Tell("the red dot on ", name, ' ', fault);
            return; // one at a time
        }
    }

    std::set<std::string> followed;
};

}

EXPECTATION(RedDots)
