// A red dot in the lobby leads to something to do, and goes once all of it is done.
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "game/core/providers/VideoProvider.h"
#include "game/makers/services/TestVideos.h"
#include "game/ui/framework/UIManager.h"
#include "server/store/Route.h"
#include "tools/stage/Hands.h"
#include "tools/stage/StageServers.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"
#include "tools/stage/expectations/Layers.h"

using namespace engine;
using namespace game;

namespace {

using Controls = std::vector<SeenControl>;

EntityId IdOf(const SeenControl& control) { return control.target.Id(); }
bool Has(const Controls& controls, const SeenControl& control) {
    return std::ranges::count(controls, IdOf(control), IdOf) > 0;
}

bool Shows(const Object& object, std::string_view sprite) {
    const auto* image = object.rect ? dynamic_cast<const Image*>(object.rect->graphic) : nullptr;
    return image && image->SpriteName() == sprite;
}

// A dot, or the arrow over a ball that can be made better.
struct Mark {
    SeenControl control; // that it is on
    int count;           // the number in the dot; 1 without one
};

std::vector<Mark> SeenMarks(const Controls& controls) {
    std::vector<Mark> marks;
    for (const Image* image : UIManager::Instance().Owner().AllInChildren<Image>(false)) {
        const bool isDot = image->SpriteName() == "dot";
        const bool isArrow = image->SpriteName() == "arrow" && image->Owner().name == "arrow";
        if (!isDot && !isArrow) continue;
        const auto isOn = [&](const SeenControl& control) {
            return IsInside(control.target->Owner(), *image->Owner().Parent());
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

// On the lobby's page with the modes. Dots are followed from here, since all other pages open afresh from it.
bool IsOnFirstPage() {
    return IsInLobby() && std::ranges::any_of(SeenControls(), [](const SeenControl& control) {
               return control.name.starts_with("MatchModeWindow ");
           });
}

// The number of the dot on this control; 0 without a dot. Nothing while something covers the control.
std::optional<int> CountAt(const SeenControl& control) {
    const Controls controls = SeenControls();
    if (!Has(controls, control)) return {};
    for (const Mark& mark : SeenMarks(controls))
        if (IdOf(mark.control) == IdOf(control)) return mark.count;
    return 0;
}

void LeaveWindow() {
    GoBack();
    ComeToRest();
}

// Goes once from the lobby, from mark to mark, to what waits behind a dot, and does that.
class DotTrail {
public:
    // `lobby`: what can be touched there. `done`: what was of use so far, each time.
    DotTrail(const Controls& lobby, const std::vector<EntityId>& done) : lobby(lobby), done(done) {}

    // Touches one thing after another until one is of use: it changes something on the server, or its own
    // dot. Returns that; nothing if none is.
    std::optional<EntityId> DoNext(const SeenControl& root) {
        constexpr int kMostTouches = 25;
        std::optional<SeenControl> next = root;
        for (int touches = 0; next && touches < kMostTouches; touches++) {
            const int count = CountAt(*next).value_or(0);
            hasServerChanged = false;
            Touch(*next);
            // Looking at a page may be what its dot asks for, but only the first time.
            const bool hasOnlyLookedAgain = touches == 0 && std::ranges::count(done, IdOf(root)) > 0;
            const bool isOfUse = hasServerChanged || CountAt(*next).value_or(count) < count;
            if (isOfUse && !hasOnlyLookedAgain) return IdOf(*next);
            next = FindNext();
        }
        return {};
    }

    std::string way; // the names of what was touched, for a fault

private:
    // What it does where nothing is worth a touch.
    enum class Search { ScrollOn, ScrollBack, Leave, GiveUp };
    Search NextSearch() const {
        constexpr int kEach = 8;
        if (searches < kEach) return Search::ScrollOn;
        if (searches < 3 * kEach) return Search::ScrollBack; // twice as far: a list may open at its end
        return searches < 4 * kEach ? Search::Leave : Search::GiveUp;
    }
    std::optional<SeenControl> FindNext() {
        while (true) {
            const Search search = NextSearch();
            const bool canScroll = search == Search::ScrollOn || search == Search::ScrollBack;
            const std::optional<SeenControl> next = Next(canScroll);
            if (next || search == Search::GiveUp) return next;
            if (canScroll)
                Scroll(search == Search::ScrollOn);
            else if (!IsInLobby())
                LeaveWindow();
            searches++;
        }
    }

    void Touch(const SeenControl& control) {
        touched.push_back(IdOf(control));
        way += control.name.substr(control.name.rfind('/') + 1) + ", ";
        before = SeenControls();
        Tap(control.pixels);
        ComeToRest();
    }
    static void Scroll(bool on) {
        const Vec2 low = ScreenSize() * Vec2{0.5f, 0.3f}, high = ScreenSize() * Vec2{0.5f, 0.7f};
        Drag(on ? low : high, on ? high : low);
        ComeToRest();
    }

    // What has a mark, then what stands out, then anything with tabs last, unless there is more to scroll to.
    std::optional<SeenControl> Next(bool canScroll) const {
        const Controls controls = SeenControls();
        Controls marked, striking, others;
        for (const Mark& mark : SeenMarks(controls)) marked.push_back(mark.control);
        for (const SeenControl& control : controls) {
            const bool isTab = dynamic_cast<const Toggle*>(control.target.Get());
            if (Shows(control.target->Owner(), "btn-primary")) striking.push_back(control);
            others.insert(isTab ? others.end() : others.begin(), control);
        }
        if (canScroll) others.clear();
        for (const Controls& choice : {marked, striking, others})
            if (auto next = FirstNew(choice)) return next;
        return {};
    }
    // The first one that is worth a touch, those before others that the last touch has brought.
    std::optional<SeenControl> FirstNew(Controls controls) const {
        std::erase_if(controls, [this](auto& control) { return !IsWorthTouch(control); });
        for (const SeenControl& control : controls)
            if (!Has(before, control)) return control;
        return controls.empty() ? std::nullopt : std::optional(controls[0]);
    }
    // Not what belongs to the lobby, leads out, was touched on this way, or was of use a few times.
    bool IsWorthTouch(const SeenControl& control) const {
        constexpr int kMostUses = 3; // it may have more to do
        constexpr const char* kWaysOut[] = {"/close", "/back",    "/no",    "/cancel",
                                            "/leave", "/preview", "/obtain"};
        const std::string& name = control.name;
        return !Has(lobby, control) && !name.starts_with("MainLobby ") &&
               name.find("/topbar/") == name.npos && !std::ranges::count(touched, IdOf(control)) &&
               std::ranges::count(done, IdOf(control)) < kMostUses &&
               std::ranges::none_of(kWaysOut, [&](const char* end) { return name.ends_with(end); });
    }

    const Controls& lobby;
    const std::vector<EntityId>& done;
    std::vector<EntityId> touched; // on this way
    Controls before;               // what could be touched before the last touch
    int searches = 0;
    bool hasServerChanged = false; // by the last touch
    Connection answers =
        server::DirectServers::answered.Add([this](const server::Route& route, EErrorCode status) {
            const bool isChange = status == EErrorCode::None && route.kind == server::Kind::Changes;
            if (isChange) hasServerChanged = true;
        });
};

bool ComeBackToLobby() {
    constexpr int kMostLayers = 8; // windows, and rewards above them
    for (int i = 0; i < kMostLayers && !IsOnFirstPage(); i++) LeaveWindow();
    UIManager::Instance().CloseBubblePopup(); // otherwise the next touch would only do that
    return IsOnFirstPage();
}

// Does what the dot on this control leads to, again and again until it has gone. Empty if all is well.
std::string FaultOfDot(const SeenControl& root) {
    constexpr int kMostDeeds = 15;
    const Controls lobby = SeenControls();
    std::vector<EntityId> done;
    std::string way; // the last one
    int left = CountAt(root).value_or(0);
    bool hasShrunk = left == 0; // enough: others may bring more meanwhile, so that it doesn't reach 0
    for (int i = 0; i < kMostDeeds && left > 0; i++) {
        DotTrail trail(lobby, done);
        const std::optional<EntityId> deed = trail.DoNext(root);
        way = trail.way;
        if (!ComeBackToLobby()) return ""; // it has led to a match or the like
        const int leftBefore = left;
        left = CountAt(root).value_or(0);
        if (left < leftBefore) {
            hasShrunk = true;
            done.clear(); // the same button may have the next thing
        } else if (deed) {
            done.push_back(*deed);
        } else {
            return "leads to nothing that can be done: " + way;
        }
    }
    return hasShrunk ? "" : "stays, whatever is done: " + way;
}

class RedDots final : public Expectation {
    void AtRest() override {
        if (!IsOnFirstPage() || SeenLayers().back() == "bubbles") return;
        for (const Mark& dot : SeenMarks(SeenControls())) {
            const std::string name = Concat(dot.control.name, " (", dot.count, ')');
            if (!BeginTry(name)) continue;
            const std::string fault = Suppose([&] {
                constexpr int kPlenty = 100'000; // a ball may lack only those
                if (VideoProvider::Instance().IsInitialized()) TestVideos::Use(); // each is watched
                if (auto* servers = StageServers::Running()) servers->EarnCoins(kPlenty);
                return FaultOfDot(dot.control);
            });
            if (!fault.empty()) Tell("the red dot on ", name, ' ', fault);
            return; // one at a time
        }
    }
};

}

EXPECTATION(RedDots)
