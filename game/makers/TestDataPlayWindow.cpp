// The page above the test play (see TestDataPlay.h): makers change the throw and the layouts of pins here.
#include "common/tables/EquipmentTables.h"
#include "engine/assets/Assets.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/makers/PinLayouts.h"
#include "game/makers/TestDataPlay.h"
#include "game/makers/TestScenes.h"
#include "game/makers/TestThrow.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/Dropdown.h"

#include <cmath>

using namespace engine;

namespace game {

namespace {

constexpr TextPreference savedPath{"PinShapeSavedPath"};

// Takes the numbers of balls and pins from their file anew, in case somebody has changed it meanwhile. The
// rows are overwritten where they are, since others hold pointers to them.
void ReadEquipmentAnew() {
    GameDataHub file;
    if (!file.LoadGameConfig<EquipmentData>(std::string("Equipment"))) return;
    for (const EquipmentData& changed : file.GetAllData<EquipmentData>())
        for (const EquipmentData& row : Tables().GetAllData<EquipmentData>())
            if (row.id == changed.id) const_cast<EquipmentData&>(row) = changed;
}

}

class TestDataPlayWindow final : public WindowBase {
public:
    static constexpr bool kIsLane = true;
    void OnCreate() override {
        for (auto& [field, value] : fields)
            field->changed.Connect(this, [value = value](const std::string& text) {
                const auto number = ParseNumber<float>(text);
                if (number && std::isfinite(*number)) BowlingPlayConfig().*value = *number;
            });
        for (auto& [slider, value] : sliders)
            slider->changed.Connect(this, [this, value = value](float number) {
                BowlingPlayConfig().*value = number;
                ShowValues();
            });
        scenes->left.Connect(this, &Self::OnScenesLeft);
        updated = SignalMgr::Subscribe<EGameEvent::TestPlayDataUpdated>(this, &Self::OnEquipChanged);
    }
    void OnUpdate() override { ShowInfo(); }
    void OnBack() override {
        if (Play() && !Play()->isSignedIn) return GameFramework::ReloadGame();
        UIManager::Instance().BackToMainPage();
    }

private:
    using Config = BowlingPlayDataConfiguration;
    // Null before it begins.
    static ModulePointer<TestDataPlay> Play() { return Module<TestDataPlay>::Instance(); }
    static EquipDataKeeper::TestModel& Model() { return Equipment().testModel; }

    void OnEnterBegin(const std::any&) override {
        ReadEquipmentAnew();
        for (auto& [field, value] : fields) field->Set(Format("{0:F2}", BowlingPlayConfig().*value), false);
        for (auto& [slider, value] : sliders) slider->Set(BowlingPlayConfig().*value, false);
        free->Set(TestDataPlay::isFree, false);
        freeEditorPanel->SetActive(TestDataPlay::isFree);
        shown->Set(false); // the controls are hidden at first, so that the aim is seen
        ShowValues();
        EnableEditing(!layouts.root.empty());
        OnEquipChanged();
        scenes->ShowWanted(); // a test scene that needs a lane may have led here
        tools->SetActive(!scenes->Owner().IsActiveSelf());
    }
    void OnScenesLeft() { tools->SetActive(true); }
    void OnLeaveEnd() override { scenes->Leave(); }

    // ---- the throw

    void ShowValues() {
        scaleTxt->SetText(Format("{0:F1}", BowlingPlayConfig().ballScale));
        ShowInfo();
    }
    void OnThrow() { SignalMgr::Raise<EGameEvent::TestPlayDataThrow>(); }
    void OnLoadBallAndPin() { UIManager::Instance().ShowPopupWindow(EWindow::MatchChangeEquip); }
    void OnFree(bool on) {
        freeEditorPanel->SetActive(on);
        TestDataPlay::isFree = on;
        SignalMgr::Raise<EGameEvent::SetCanFreeEdit>(on);
    }
    void OnShown(bool isShown) { controls->SetActive(isShown); }
    void OnBallLevel(float level) {
        Model().ballLevel = int(level);
        SignalMgr::Raise<EGameEvent::TestPlayDataUpdated>(); // OnEquipChanged shows it
    }

    // Another ball, other pins or another level of the ball.
    void OnEquipChanged() {
        const auto* ball = FindRow<EquipmentData>(Model().ballId);
        const auto* pins = FindRow<EquipmentData>(Model().pinId);
        if (!ball || !pins) return;
        equipmentInfo = DescribePins(*pins) + DescribeBall(*ball);
        ballLevel->SetRange(float(ball->baseLevel), float(ball->maxLevel));
        ballLevel->Set(float(Model().ballLevel), false);
        levelText->SetText(Concat("ball lv:", Model().ballLevel));
        ShowInfo();
    }
    // With the mass that PinController::ApplyPinParam gives them.
    static std::string DescribePins(const EquipmentData& pins) {
        const auto& hall = Match().sceneConfig;
        const float mass = float(pins.weightShow) * 0.1f + (hall ? hall->pinWeight : 0);
        return Format("\nscene:{0}\npin:{1} mass:{2} massInScene:{3:F2}", hall ? hall->id : -1, pins.id,
                      pins.weightShow, std::max(0.1f, mass));
    }
    static std::string DescribeBall(const EquipmentData& row) {
        const EquipItem ball = Model().Ball();
        const EquipAttributeInfo attributes = GetEquipAttributeInfo(ball);
        return Format("\nball:{0} {1}\nballLevel:{2}\nballAttr:weight {3}, speed {4}, size {5}, trail {6}",
                      row.id, LocalizeKey::Get(row.name), ball.level, attributes.weight, attributes.speed,
                      attributes.size, attributes.trail);
    }
    void ShowInfo() {
        const ThrowParam thrown = Play() ? Play()->throwParam : TestThrow(BowlingPlayConfig());
        infoTxt->SetText(ToString(thrown) + equipmentInfo);
    }

    // ---- the layouts of pins

    PinSolution* Chosen() { // null when there is none
        const int index = configs->Current();
        return index < 0 ? nullptr : &layouts.root[std::size_t(index)];
    }
    void EnableEditing(bool enable) {
        for (Button* button : {save.Get(), setNumber.Get(), tempSave.Get()}) button->SetInteractable(enable);
        for (InputField* field : {pinNumber.Get(), pinConfigName.Get()}) field->SetInteractable(enable);
    }
    void ShowLayouts() {
        std::vector<std::string> names;
        for (const PinSolution& layout : layouts.root) names.push_back(layout.name);
        configs->SetOptions(std::move(names));
        const int last = int(layouts.root.size()) - 1;
        configs->Choose(last);
        if (last >= 0) OnLayout(last);
    }
    void OnLayout(int) {
        const PinSolution* layout = Chosen();
        if (!layout) return;
        pinConfigName->Set(layout->name, false);
        PutOnLane(*layout);
    }
    void PutOnLane(const PinSolution& layout) {
        Model().PinPos = layout;
        pinNumber->Set(std::to_string(layout.datas.size()), false);
        SignalMgr::Raise<EGameEvent::TestPlayDataUpdated>();
    }

    void OnNewPinConfig() {
        EnableEditing(true);
        layouts.Add();
        ShowLayouts();
    }
    void OnName(const std::string& name) {
        if (!Chosen()) return;
        Chosen()->name = name;
        configs->Rename(configs->Current(), name);
    }
    void OnSetNumber() {
        const auto count = ParseNumber<int>(pinNumber->Value());
        if (!count || *count <= 0 || !Chosen()) return;
        PinLayouts::SetCount(*Chosen(), *count);
        PutOnLane(*Chosen());
    }
    // Keeps the pins where they stand now, also where a throw has moved them. Saving does so, too.
    void OnTempSave() {
        if (!Chosen() || !Play() || !Play()->sceneReady) return;
        const PinList& pins = Play()->Lane().Pins().bowlingPins();
        auto& spots = Chosen()->datas;
        for (std::size_t i = 0; i < std::min(spots.size(), pins.size()); i++)
            spots[i].realPos = pins[i]->Base() - kLayoutOrigin;
        Model().PinPos = *Chosen();
    }
    void OnSave() {
        if (layouts.root.empty()) return; // as after a load that has failed: the file may hold some
        OnTempSave();
        if (savedPath.Get().empty()) savedPath = (Assets::WritableFolder() / "PinShapes.json").string();
        const bool isSaved = layouts.Save(savedPath.Get());
        UIManager::Instance().ShowTip(isSaved ? savedPath.Get() : LocalizeKey::Get("save_failed"), true);
    }
    void OnLoad() {
        EnableEditing(true);
        if (savedPath.Get().empty()) return;
        savedPath = std::filesystem::absolute(savedPath.Get()).string();
        layouts.Load(savedPath.Get());
        ShowLayouts(); // also after a failure, which changes the list too
    }

    PinLayouts layouts;
    std::string equipmentInfo; // what the text says of ball and pins, below the throw
    Connection updated;

    using Self = TestDataPlayWindow;
    // The widgets that each show and change one number.
    struct Field {
        Part<InputField> field;
        float Config::* value;
    } fields[6]{
        {{this, "ballMass"}, &Config::ballMass},          {{this, "pinMass"}, &Config::pinMass},
        {{this, "verticalVelMin"}, &Config::ballVelZMin}, {{this, "verticalVelMax"}, &Config::ballVelZMax},
        {{this, "horizonVelMax"}, &Config::velocityXMax}, {{this, "pinGap"}, &Config::pinGap}};
    struct Scale {
        Part<Slider> slider;
        float Config::* value;
    } sliders[4]{{{this, "ballScale"}, &Config::ballScale},
                 {{this, "touchX"}, &Config::touchPosX},
                 {{this, "touchY"}, &Config::touchPosY},
                 {{this, "ballPos"}, &Config::ballPosX}};
    Part<TestScenes> scenes{this, "scenes"};
    Part<> tools{this, "tools"};                     // all that is seen here; a test scene takes its place
    Part<> controls{this, "controls"};               // the numbers, which the toggle `shown` hides
    Part<> freeEditorPanel{this, "freeEditorPanel"}; // the weights, which only count with the toggle `free`
    Part<engine::Text> scaleTxt{this, "scaleTxt"}, levelText{this, "levelText"}, infoTxt{this, "infoTxt"};
    Part<Slider> ballLevel{this, "ballLevel", &Self::OnBallLevel};
    Part<Toggle> free{this, "toggle", &Self::OnFree}, shown{this, "shown", &Self::OnShown};
    Part<Dropdown> configs{this, "configs", &Self::OnLayout};
    Part<InputField> pinConfigName{this, "pinConfigName", &Self::OnName}, pinNumber{this, "pinNumber"};
    Part<Button> throwBtn{this, "throw", &Self::OnThrow},
        loadBallAndPin{this, "loadBallAndPin", &Self::OnLoadBallAndPin},
        setNumber{this, "setNumber", &Self::OnSetNumber},
        newPinConfig{this, "newPinConfig", &Self::OnNewPinConfig},
        tempSave{this, "tempSave", &Self::OnTempSave}, save{this, "save", &Self::OnSave},
        load{this, "load", &Self::OnLoad};
};
REGISTER_WINDOW(TestDataPlay, TestDataPlayWindow, Page, "TestDataPlay")

}
