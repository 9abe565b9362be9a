// Small parts that layouts place and nobody talks to.
#include "engine/base/Clock.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Toggle.h"
#include "engine/platform/Input.h"
#include "engine/platform/Program.h"
#include "engine/platform/Screen.h"
#include "engine/text/Markup.h"
#include "engine/tween/Tween.h"
#include "game/core/log/GameLog.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/net/Stranger.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/TextSelector.h"
#include "game/ui/framework/widgets/Wording.h"
#include "game/ui/framework/widgets/Writer.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(Writer)
DEFINE_FIELDS(Writer, sign, seal)

void Writer::Show(const Letter& letter, Text& title, Text& content) {
    const std::string stranger = Session::Stranger();
    const bool isOwn = stranger.empty();
    seal->SetActive(isOwn);
    Wording::Say(title, [=, own = letter.title] { return isOwn ? own : LocalizeKey::Get("server_letter"); });
    Wording::Say(sign->Need<Text>(), [=, own = letter.name] {
        return isOwn ? own : LocalizeKey::Format("server_writes", stranger);
    });
    if (isOwn) return content.SetText(letter.content);
    // Sizes and colours could make another heading, or another signature.
    constexpr const char* kLink = "#4a2fc4";
    content.SetText(Concat("<b>", EscapeMarkup(letter.title), "</b>\n\n", OnlyLinks(letter.content, kLink)));
}

REGISTER_COMPONENT(TextSelector)

void TextSelector::OnAwake() { Owner().Add<TextLinks>().clicked.Connect(this, &TextSelector::OnLink); }

// Servers write links too: the player sees first where one leads, all of it and as it is.
static void AskAndOpen(const std::string& address) {
    constexpr std::size_t kLongest = 160; // that there is room for
    const auto isPlain = [](char letter) { return letter > ' ' && letter <= '~'; };
    if (address.size() > kLongest || !std::ranges::all_of(address, isPlain))
        return UIManager::Instance().ShowTip(LocalizeKey::Get("not_available"), true);
    UIManager::Instance().Confirm(LocalizeKey::Format("link_question", EscapeMarkup(address)),
                                  LocalizeKey::yes(), LocalizeKey::no(),
                                  [address] { OpenInBrowser(address); });
}

// The lobby leads to all places, but hears nothing while another page covers it. There is none before the
// sign-in has ended.
static void GoToLobby() {
    UIManager& ui = UIManager::Instance();
    const WindowBase* lobby = ui.GetWindow(EWindow::MainPage);
    if (lobby && lobby != ui.GetTop()) ui.BackToMainPage();
}

void TextSelector::OnLink(const TextLink& link) {
    if (link.id.empty()) return;
    GameLog::Log("Click link", link.id);
    if (link.id == "url") return AskAndOpen(link.text);
    const std::string id = link.id; // the text may change now
    leaving.Raise();
    GoToLobby();
    SignalMgr::Raise<EGameEvent::OnClickLink>(id);
}

namespace {

// The knob of a switch slides to the side that says its state, and can be pushed there.
class ToggleSwitcher final : public TouchTarget {
public:
    COMPONENT_FIELDS()
    bool TakesPress() const override { return false; }
    bool TakesDrag(Vec2 way) const override { return std::abs(way.x) > std::abs(way.y); }
    void OnDragBegin(const CanvasTouch& touch) override {
        auto& toggle = Owner().Need<Toggle>();
        if (toggle.IsOn() != (touch.place.x > touch.start.x)) toggle.Click();
    }
    void OnEnable() override { Move(1); }
    void OnUpdate() override { Move(std::min(1.f, Clock::RealDelta() * speed)); }

private:
    void Move(float part) {
        if (!knob) return;
        float target = Owner().Need<Toggle>().IsOn() ? travel : -travel;
        Vec2 place = knob->AnchoredPosition();
        if (std::abs(place.x - target) < 0.5f) part = 1;
        if (place.x != target) knob->SetAnchoredPosition({Lerp(place.x, target, part), place.y});
    }

    Handle<RectTransform> knob;
    float travel = 0; // from the middle
    float speed = 18;
};
REGISTER_COMPONENT(ToggleSwitcher)
DEFINE_FIELDS(ToggleSwitcher, knob, travel, speed)

// Moves as if it lay deeper than the rest. The pointer stands in for the tilt of a phone.
class TiltMoveUI final : public Component {
public:
    COMPONENT_FIELDS()
    void OnAwake() override { home = Owner().Need<RectTransform>().AnchoredPosition(); }
    void OnUpdate() override {
        if (!Input::HasPointer()) return;
        const Vec2 half = Vec2{float(Screen::Width()), float(Screen::Height())} / 2;
        const Vec2 target = (Input::Pointer() - half) / half * moveRange;
        // A spring that doesn't swing.
        const float seconds = Clock::FrameDelta(), stiffness = 2 / smoothTime;
        const float left = std::exp(-stiffness * seconds);
        const Vec2 away = offset - target, step = (velocity + away * stiffness) * seconds;
        velocity = (velocity - step * stiffness) * left;
        offset = target + (away + step) * left;
        Owner().rect->SetAnchoredPosition(home + offset);
    }

private:
    Vec2 moveRange{100, 100}; // each way
    float smoothTime = 1;
    Vec2 home, offset, velocity;
};
REGISTER_COMPONENT(TiltMoveUI)
DEFINE_FIELDS(TiltMoveUI, moveRange, smoothTime)

// Puts the children of an object in the 3D world in rows.
class GridInWorld final : public Component {
public:
    COMPONENT_FIELDS()
    void OnEnable() override {
        auto& children = Owner().Children();
        for (int i = 0; i < std::min(int(children.size()), row * col); i++)
            children[std::size_t(i)]->SetLocalPosition({spacex * float(i / col), 0, spacez * float(i % col)});
    }

private:
    int row = 0, col = 0;
    float spacex = 0, spacez = 0; // from row to row, and inside one
};
REGISTER_COMPONENT(GridInWorld)
DEFINE_FIELDS(GridInWorld, row, col, spacex, spacez)

// Two pages that take turns. The left button brings the other one from the right, and the right button from
// the left.
class ScrollViewSwitch final : public Component {
public:
    COMPONENT_FIELDS()
    void OnStart() override {
        home = Page(0).AnchoredPosition();
        Page(1).SetAnchoredPosition({home.x + Page(0).Size().x, home.y});
        btnLeft->clicked.Connect(this, [this] { Slide(-1); });
        btnRight->clicked.Connect(this, [this] { Slide(1); });
    }

private:
    RectTransform& Page(int page) const {
        return *parentTrans->Owner().Children().at(std::size_t(page))->rect;
    }
    void Slide(int side) {
        constexpr float kSeconds = 0.3f;
        if (side == sliding) return;
        sliding = side;
        const float way = float(side) * Page(0).Size().x;
        RectTransform &goes = Page(current), &comes = Page(1 - current);
        current = 1 - current;
        for (const RectTransform* page : {&goes, &comes}) Tween::KillAll(page->Owner());
        comes.SetAnchoredPosition({home.x - way, home.y});
        Tween::Anchored(goes, {home.x + way, home.y}, kSeconds);
        Tween::Anchored(comes, home, kSeconds).OnComplete(Guarded(this, [this] { sliding = 0; }));
    }

    Handle<Button> btnLeft, btnRight;
    Handle<RectTransform> parentTrans; // of the pages
    int current = 0, sliding = 0;      // -1 to the left, 1 to the right
    Vec2 home;
};
REGISTER_COMPONENT(ScrollViewSwitch)
DEFINE_FIELDS(ScrollViewSwitch, btnLeft, btnRight, parentTrans)

// Larger on screens that are wider than the design, so that a header still reaches from edge to edge.
class TokenTopScale final : public Component {
public:
    void OnStart() override {
        const float aspect = float(Screen::Width()) / float(Screen::Height());
        const float wider = std::max(1.f, aspect * Canvas::kDesignSize.y / Canvas::kDesignSize.x);
        Owner().SetLocalScale({wider, wider, 1});
    }
};
REGISTER_COMPONENT(TokenTopScale)

// What is inside always fills the screen's height, while a canvas keeps its width in sight. Narrow screens
// cut off its sides.
class MatchScreenHeight final : public Component {
public:
    void OnStart() override { Fit(); }
    void OnLateUpdate() override { Fit(); }

private:
    void Fit() {
        const Canvas* canvas = Owner().Need<RectTransform>().FindCanvas();
        if (!canvas) return;
        const float scale = float(Screen::Height()) / Canvas::kDesignSize.y / canvas->Scale();
        const Vec2 size = canvas->Owner().rect->Size() / scale;
        if (size == Owner().rect->Size() && scale == Owner().LocalScale().x) return;
        Owner().SetLocalScale({scale, scale, 1});
        Owner().rect->SetSize(size);
    }
};
REGISTER_COMPONENT(MatchScreenHeight)

}

}
