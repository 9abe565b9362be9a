/*
 * Builds a ball or ten pins on a hidden stand and shows it once its texture has loaded, so that
 * the former stand is seen until then. The ball setups work out size, effect and act and pass them
 * to ShowBall; pins go straight to Show. Both end in a Slot, which OnUpdate offers to BringIn
 * every frame until its stand is active. Scale belongs to the stand, rotation to the models on it,
 * so growing and turning don't disturb each other.
 */
#include "game/ui/showcase/EquipDisplaySceneControl.h"

#include "common/lane/ThrowUtil.h"
#include "engine/base/Clock.h"
#include "engine/render/Camera.h"
#include "engine/render/Library.h"
#include "engine/render/MeshView.h"
#include "engine/tween/Tween.h"
#include "game/core/service/Module.h"
#include "game/core/state/SceneManager.h"
#include "game/core/util/Need.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/simulation/BowlingPin.h"
#include "game/simulation/Models.h"
#include "game/simulation/TuningAssets.h"
#include "game/ui/framework/transition/Restart.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(EquipDisplaySceneControl)
DEFINE_FIELDS(EquipDisplaySceneControl, ballSetup, ballCompareSetup, giftBagBallSetup, pinSetup, rotateSpeed)

std::span<const char* const> NamesOf(ShowPlace) {
    static constexpr const char* kNames[] = {"ball", "compare", "gift-bag", "pins"};
    return kNames;
}

namespace {

float ScaleOf(const EquipAttributeInfo& info, int points) {
    return GameUtil::GetBallSize(info.GetRealSize(points));
}
float ScaleOf(const EquipmentData& config, const EquipAttributeInfo& info, bool maxPreview) {
    return config.expBall ? 1 : ScaleOf(info, maxPreview ? info.maxSize : info.size);
}

// On its own, a ball is shown as large as it can get, and a little larger.
float SizeOnItsOwn(const EquipmentData& config, bool isUniformSize, float scaleValue) {
    constexpr float kLarger = 1.2f;
    // A given size is taken as it is. Otherwise an expBall, whose scale is 1, comes out at 1 * 1.2
    // = 1.2.
    return isUniformSize ? scaleValue : ScaleOf(config, GetEquipAttributeInfo(config), true) * kLarger;
}

Object& AddModel(const EquipmentData& config, Object& parent) {
    Object* model = MakeModel(config, &parent);
    if (!model) throw Fault(Concat("Nothing to show for ", config.resource));
    // Kinematic, so that physics doesn't carry it off its place on the stand.
    model->Need<RigidBody>().Body().SetKinematic(true);
    model->SetActive(true);
    return *model;
}

// Needs a stand that AddModels has filled: at() throws on an empty one. Of pins it gives the first
// of the ten.
Object& FirstModel(const Object& stand) { return *stand.Children().at(0); } // a ball is the only one

}

EquipDisplaySceneControl* EquipDisplaySceneControl::Find() {
    auto scenes = Module<SceneManager>::Instance();
    return scenes ? scenes->ConvertScene<EquipDisplaySceneControl>(scenes->equipDisplayScene) : nullptr;
}

Object& EquipDisplaySceneControl::SetupOf(ShowPlace place) const {
    // By ShowPlace. The scene's layout sets them.
    const Handle<Object> setups[] = {ballSetup, ballCompareSetup, giftBagBallSetup, pinSetup};
    return *setups[int(place)];
}

EquipDisplaySceneControl::Slot& EquipDisplaySceneControl::SlotOf(ShowPlace place) {
    if (place == ShowPlace::Pins) return pins;
    // GiftBag falls through to the first ball's slot, so asking for one of the two replaces what
    // the other showed.
    return place == ShowPlace::Compare ? compared : ball;
}

Camera& EquipDisplaySceneControl::CameraOf(ShowPlace place) const {
    return NeedInside<Camera>(SetupOf(place), true);
}

void EquipDisplaySceneControl::SwitchBallObj(bool isSwitch) {
    // Only the setups are switched. A stand's own active flag, by which BringIn knows whether it
    // has been brought in, stays as it was.
    for (auto& setup : {ballSetup, ballCompareSetup, giftBagBallSetup}) setup->SetActive(isSwitch);
    pinSetup->SetActive(!isSwitch);
}

// ---- what is asked for

void EquipDisplaySceneControl::SetupBowlingBall(const EquipItem& item, bool maxPreview, bool isCompare) {
    const auto* config = FindRow<EquipmentData>(item.id);
    if (!config) return;
    ShowBall(ShowPlace::Ball, *config,
             {ScaleOf(*config, GetEquipAttributeInfo(item), maxPreview), maxPreview || EnableEffect(item),
              IronBall::EAct::Perform});
    NeedChild(*ballSetup, "lane").SetActive(!isCompare);
}

void EquipDisplaySceneControl::SetupBowlingBall(const EquipmentData& config, bool maxPreview) {
    ShowBall(ShowPlace::Ball, config,
             {ScaleOf(config, GetEquipAttributeInfo(config), maxPreview), maxPreview || config.EnableEffect(),
              IronBall::EAct::Burst});
    // A comparison may have switched the lane off before.
    NeedChild(*ballSetup, "lane").SetActive(true);
}

void EquipDisplaySceneControl::SetupCompareBowlingBall(const EquipItem& item) {
    const auto* config = FindRow<EquipmentData>(item.id);
    if (!config) return;
    const EquipAttributeInfo info = GetEquipAttributeInfo(item);
    ShowBall(ShowPlace::Compare, *config, {ScaleOf(info, info.size), EnableEffect(item)});
}

void EquipDisplaySceneControl::SetupCompareBowlingBall(const EquipmentData& config) {
    const EquipAttributeInfo info = GetEquipAttributeInfo(config);
    ShowBall(ShowPlace::Compare, config, {ScaleOf(info, info.size), config.EnableEffect()});
}

void EquipDisplaySceneControl::SetupCompareBowlingBall(int id, bool isUniformSize, float scaleValue) {
    if (const auto* config = FindRow<EquipmentData>(id))
        ShowBall(ShowPlace::Compare, *config,
                 {SizeOnItsOwn(*config, isUniformSize, scaleValue), config->EnableEffect()});
}

Object* EquipDisplaySceneControl::SetupGiftBagBowlingBall(int id, bool isUniformSize, float scaleValue) {
    const auto* config = FindRow<EquipmentData>(id);
    if (!config) return nullptr;
    return ShowBall(ShowPlace::GiftBag, *config, {SizeOnItsOwn(*config, isUniformSize, scaleValue), true});
}

void EquipDisplaySceneControl::SetupBowlingPin(int pinId) {
    const auto* config = FindRow<EquipmentData>(pinId);
    // Checked before the balls are switched off: with a wrong id, what is seen stays.
    if (!config || config->equipType != EquipType::Pin) return;
    SwitchBallObj(false);
    Show(ShowPlace::Pins, *config);
}

void EquipDisplaySceneControl::Burst() {
    constexpr double kBurstSeconds = 2.4;
    constexpr float kSwell = 1.12f, kSwellSeconds = 0.6f; // it stays so until it is set up anew
    Restart(NeedChild(*ballSetup, "burst"));
    burstEnds = Clock::GameTime() + kBurstSeconds;
    // Swells from the scale it has now, so 1 becomes 1.12.
    if (ball.stand) Tween::Scale(*ball.stand, ball.stand->LocalScale() * kSwell, kSwellSeconds);
}

// ---- how it gets there

Object* EquipDisplaySceneControl::ShowBall(ShowPlace place, const EquipmentData& config, const Look& look) {
    constexpr float kSecondsToGrow = 0.35f;
    SwitchBallObj(true);
    Slot& slot = SlotOf(place);
    // Remembered before Show, which may put a new stand into the slot; the comparison below tells
    // whether the old one was kept.
    const Handle<Object> before = slot.stand;
    // Must be set before Show, as BringIn may start the act in there at once.
    slot.act = look.act;
    Object& stand = Show(place, config);
    // A stand that is kept leaves Show without passing BringIn, so its new act starts here. A
    // hidden one acts when it is brought in.
    if (stand.IsActiveSelf()) LetAct(slot);
    Object& model = FirstModel(stand);
    if (Object* effect = model.Find("effect")) effect->SetActive(look.hasEffect);
    const Vec3 scale = Vec3::One() * look.scale;
    // A swelling or growth that still runs would otherwise work against the new scale.
    Tween::KillAll(stand);
    const bool wasThere = before.Get() == &stand;
    if (wasThere)
        Tween::Scale(stand, scale, kSecondsToGrow).SetEase(Ease::OutBack);
    else
        stand.SetLocalScale(scale);
    return &model;
}

Object& EquipDisplaySceneControl::Show(ShowPlace place, const EquipmentData& config) {
    Slot& slot = SlotOf(place);
    Object& floor = NeedChild(SetupOf(place), "place");
    // The floor counts too: Ball and GiftBag share a slot but not a floor, so the same ball is
    // built anew when it changes between them.
    const bool isThere = slot.stand && slot.resource == config.resource && slot.stand->Parent() == &floor;
    if (isThere) return *slot.stand;
    // With a former one still there, the latest is still waiting for its texture. If A is seen, B
    // waits and C is asked for, B is destroyed and A stays until C can be shown.
    if (slot.former && slot.stand)
        Destroy(*slot.stand); // nobody has seen it yet
    else
        slot.former = slot.stand;
    slot.resource = config.resource;
    slot.texture = SharedTextureSoon("textures/" + config.resource, kSurfaceTexture);

    Object& stand = Object::Create(config.resource, &floor, false);
    slot.stand = stand;
    AddModels(config, stand, slot);
    // The texture may be loaded already; then the stand is seen without waiting for the next
    // frame. Slot and models must be complete by now, as BringIn uses both.
    BringIn(slot);
    return stand;
}

void EquipDisplaySceneControl::AddModels(const EquipmentData& config, Object& stand, const Slot& slot) {
    constexpr int kPins = 10;
    constexpr float kBallRadius = 0.126f;
    const bool isBall = config.equipType == EquipType::Ball;
    for (int i = 0; i < (isBall ? 1 : kPins); i++) {
        Object& model = AddModel(config, stand);
        if (isBall) {
            // One radius up, so that it rests on the floor. The stand scales height and ball
            // alike: at 1.2 both are 0.1512.
            model.SetLocalPosition({0, kBallRadius, 0});
            // The right factor works first: 97 degrees about the upright axis, then a tilt of 30.
            model.SetLocalRotation(Quat::AngleAxis(30, Vec3::Right()) * Quat::AngleAxis(97, Vec3::Up()));
        } else {
            model.SetLocalPosition(GameUtil::GetPinPosition({}, {}, i, BowlingPlayConfig().pinGap));
            model.SetLocalRotation(model.Need<BowlingPin>().pinInitRotation());
        }
        // Handed over even while it is loading: it is the same texture whose width BringIn
        // watches.
        NeedInside<MeshView>(model, true).OwnMaterial().texture = slot.texture;
    }
}

// Can be called at any time: it does nothing without a stand, before the texture is there, or once
// the stand is active.
void EquipDisplaySceneControl::BringIn(Slot& slot) {
    const bool hasTexture = slot.texture && slot.texture->Width() > 1; // until then it is a single dot
    if (!slot.stand || slot.stand->IsActiveSelf() || !hasTexture) return;
    slot.stand->SetActive(true);
    // Goes only after the new one is active, so that the place is never empty in between.
    if (slot.former) Destroy(*slot.former);
    LetAct(slot);
}

void EquipDisplaySceneControl::LetAct(const Slot& slot) {
    // Models without an IronBall have no act and are left alone.
    if (auto* iron = FirstModel(*slot.stand).Get<IronBall>()) iron->Act(slot.act);
}

// ---- turning

void EquipDisplaySceneControl::OnUpdate() {
    for (Slot* slot : {&ball, &compared, &pins}) BringIn(*slot);
    // burstEnds starts at 0, so this also keeps the light off before the first Burst.
    if (Clock::GameTime() > burstEnds) NeedChild(*ballSetup, "burst").SetActive(false);
    TurnByItself(ball);
    TurnByItself(compared);
}

void EquipDisplaySceneControl::TurnByItself(const Slot& slot) const {
    if (!slot.stand || Clock::GameTime() < slot.restsUntil) return;
    Object& model = FirstModel(*slot.stand);
    // Multiplied from the left, it turns about the world's upright axis, however the ball is
    // tilted. At 60 degrees a second, a frame of 1/60 s turns it by 1 degree, the same way as a
    // finger moving right.
    model.SetRotation(Quat::AngleAxis(-rotateSpeed * Clock::FrameDelta(), Vec3::Up()) * model.Rotation());
}

void EquipDisplaySceneControl::Turn(ShowPlace place, Vec2 degrees) {
    constexpr double kRest = 1.5; // seconds before it turns by itself again
    Slot& slot = SlotOf(place);
    if (!slot.stand) return;
    // Each movement of the finger starts the rest anew, so the ball waits until 1.5 seconds after
    // the last.
    slot.restsUntil = Clock::GameTime() + kRest;
    Quat turn = Quat::AngleAxis(-degrees.x, Vec3::Up());
    if (place != ShowPlace::Pins) turn = Quat::AngleAxis(degrees.y, Vec3::Right()) * turn; // pins stand
    // The models turn, not the stand: each pin spins in its own spot and the ten keep their
    // formation.
    for (auto& model : slot.stand->Children()) model->SetRotation(turn * model->Rotation());
}

}
