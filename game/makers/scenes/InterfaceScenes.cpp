// Test scenes for small things of the interface: movements, guides, links, styles, sounds and rewards.
#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundLibrary.h"
#include "game/core/util/Random.h"
#include "game/makers/scenes/TestScene.h"
#include "game/ui/cells/RewardPanel.h"
#include "game/ui/framework/GameUtilItems.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/transition/TweenSequence.h"
#include "game/ui/guide/Guide.h"
#include "game/ui/openings/MainLobbyWindowData.h"

using namespace engine;

namespace game {

// Shakes something without an end, each time by other angles.
class ShakeTest final : public TestScene {
    std::string_view Keys() const override { return " "; }
    void OnKey(char) override {
        shaking.Kill();
        Turn(0);
        DrawTurns();
        shaking = Tween::Number(*this, 0, 1, duration, [this](float part) { Shake(part); })
                      .SetEase(Ease::Linear)
                      .SetCycles(Tween::kEndless, CycleMode::Restart)
                      .OnCycle([this] { DrawTurns(); });
    }

    // From one side to the other, each time as far as chance says.
    void DrawTurns() {
        for (int i = 0; i < vibo; i++) {
            const float degrees = strength * (1 - float(RandomBelow(rand)) / 180);
            const bool isLeft = i % 2 == 1;
            turns[std::size_t(i)] = isLeft ? -degrees : degrees;
        }
    }
    void Shake(float part) {
        const float at = part * vibo;
        const int index = std::min(int(at), vibo - 1);
        const float from = index ? turns[std::size_t(index - 1)] : 0;
        const float fade = fadeOut ? 1 - part : 1;
        Turn(Lerp(from, turns[std::size_t(index)], at - float(index)) * fade);
    }
    void Turn(float degrees) { shaken->SetLocalRotation(Quat::Euler({0, 0, degrees})); }

    static constexpr int vibo = 10;       // turns in each round
    static constexpr float duration = 1;  // seconds of a round
    static constexpr float strength = 10; // degrees of the widest turn
    static constexpr int rand = 90;       // how much they differ: by up to so many 180ths
    static constexpr bool fadeOut = true; // the last turns are narrower
    std::array<float, vibo> turns{};      // degrees
    Tween shaking;
    Part<> shaken{this, "shaken"};
};
REGISTER_COMPONENT(ShakeTest)

// A guide that darkens all but a button, until that is touched, and a sign beside it.
class GuideViewTest final : public TestScene {
public:
    void OnStart() override {
        GuideManager::GuideRect(button->Owner().rect);
        copy = GuideManager::CopyTransform(*sign->rect);
    }
    void OnDestroy() override { EndGuide(); }

private:
    void EndGuide() {
        GuideManager::HideGuide();
        if (copy) Destroy(*copy);
    }
    Part<Button> button{this, "guided", &GuideViewTest::EndGuide};
    Part<> sign{this, "sign"};
    Handle<Object> copy; // of the sign, in front of the guide
};
REGISTER_COMPONENT(GuideViewTest)

struct HyperLinkDetails {
    std::string hyperlinkName, hyperlinkDescription;
};

// A text with links. A touch of one shows its details. (The game's UIManager is another class.)
class UiManager final : public TestScene {
public:
    void OnCreate() override {
        links->clicked.Connect(this, &UiManager::Open);
        Close();
    }

private:
    void Open(const TextLink& link) {
        const HyperLinkDetails details{link.text, "The link \"" + link.id + "\" was touched."};
        name->SetText(details.hyperlinkName);
        description->SetText(details.hyperlinkDescription);
        Show(true);
    }
    void Close() { Show(false); }
    void Show(bool on) {
        panel->SetActive(on);
        closeButton->Owner().SetActive(on);
    }

    Part<TextLinks> links{this, "text"};
    Part<> panel{this, "details"};
    Part<Text> name{this, "details/name"}, description{this, "details/description"};
    Part<Button> closeButton{this, "closeDetails", &UiManager::Close};
};
REGISTER_COMPONENT(UiManager)

// A button that has four listeners: each click logs four lines.
class TestClick final : public TestScene {
public:
    void OnCreate() override {
        for (int i = 0; i < 4; i++) button->clicked.Connect(this, &TestClick::OnClick);
    }

private:
    void OnClick() { GameLog::Log("hello world"); }
    Part<Button> button{this, "click"};
};
REGISTER_COMPONENT(TestClick)

// Two panels that a finger moves: one chooses how the controls on the other look.
class GUISkinTest final : public TestScene {
public:
    void OnCreate() override {
        for (auto* panel : {&config, &sample}) {
            (*panel)->dragged.Connect(this, [panel](const CanvasTouch& touch) {
                RectTransform& rect = *(*panel)->Owner().rect;
                rect.SetAnchoredPosition(rect.AnchoredPosition() + touch.moved);
            });
        }
        for (std::size_t i = 0; i < kSkins.size(); i++)
            NeedNew("Cell/TestRequest", *skins).Need<Button>().clicked.Connect(this, [this, i] {
                Choose(i);
            });
        Choose(0);
    }

private:
    struct Skin {
        const char *name, *panel, *button;
    };
    static constexpr std::array kSkins{Skin{"Panel", "skin-panel", "skin-second"},
                                       Skin{"Card", "skin-card", "skin-first"},
                                       Skin{"Glass", "skin-glass", "skin-quiet"}};

    void Choose(std::size_t chosen) {
        for (std::size_t i = 0; i < kSkins.size(); i++) {
            const std::string name = kSkins[i].name;
            NeedInside<Text>(*skins->Children()[i]).SetText(i == chosen ? "--- " + name + " ---" : name);
        }
        ApplyStyle(config->Owner(), kSkins[chosen].panel);
        ApplyStyle(sample->Owner(), kSkins[chosen].panel);
        ApplyStyle(*button, kSkins[chosen].button);
        title->SetText(kSkins[chosen].name);
    }

    Part<TouchArea> config{this, "config"}, sample{this, "sample"};
    Part<> skins{this, "skins"}, button{this, "button"};
    Part<Text> title{this, "title"};
};
REGISTER_COMPONENT(GUISkinTest)

// N, R and T play a movement forwards, backwards, and hold it. P and B draw a sound from a group.
class SmallPartsTest final : public TestScene {
    std::string_view Keys() const override { return "nrtpb"; }
    void OnKey(char letter) override {
        if (letter == 'n') sequence->PlayForwards();
        if (letter == 'r') sequence->PlayBackwards();
        if (letter == 't') sequence->TogglePause();
        if (letter == 'p') Sound("pins");
        if (letter == 'b') Sound("ball");
    }
    void Sound(const char* group) { AudioManager::Instance().PlaySound(sounds->GetClipFromName(group)); }

    Part<SoundLibrary> sounds{this, "."};
    Part<TweenSequence> sequence{this, "moved"};
};
REGISTER_COMPONENT(SmallPartsTest)

// Shows on the panel of rewards what nothing else brings there: P a package, B a ball.
class RewardTest final : public TestScene {
    std::string_view Keys() const override { return "pb"; }
    void OnKey(char letter) override {
        UIManager& ui = UIManager::Instance();
        if (letter == 'p') NeedInside<RewardPanel>(ui.Owner(), true).ShowPackageAnim();
        if (letter == 'b') ui.ShowReward(GameUtil::GetDummyRewardItem(EItemType::Equip, kComet));
    }
    static constexpr int kComet = 11;
};
REGISTER_COMPONENT(RewardTest)

// Begins one of the older guides through the equipment: L that to the balls, P that to the pins.
class EquipGuideTest final : public TestScene {
    std::string_view Keys() const override { return "lp"; }
    void OnKey(char letter) override {
        if (letter == 'l')
            GuideManager::StartGuideEquip();
        else
            GuideManager::StartGuideEquipPin();
        UIManager& ui = UIManager::Instance();
        ui.CloseAllPopupWindow();
        ui.BackToMainPage(ShowOption::Data(MainLobbyWindowData{ELobbyPage::Equip}));
    }
};
REGISTER_COMPONENT(EquipGuideTest)

}
