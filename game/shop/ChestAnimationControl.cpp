#include "game/shop/ChestAnimationControl.h"

#include "common/tables/ShopTables.h"
#include "engine/scene/Layout.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/log/GameLog.h"
#include "game/data/GameResManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ChestAnimationControl)
DEFINE_FIELDS(ChestAnimationControl, needWaitOpenEvent)

// These particles fly once, from when they become active.
static void Burst(Object& particles) {
    particles.SetActive(false);
    particles.SetActive(true);
}

ChestAnimationControl* ChestAnimationControl::Make(const BoxData& box, Object& place) {
    DestroyChildren(place);
    const std::string prefab = GameResManager::GetChestControlPrefab(box);
    Object* made = prefab.empty() ? nullptr : Instantiate(prefab, &place);
    if (!made) {
        GameLog::LogErrorFormat("cannot get chest prefab for box {0} path: {1}", box.id, box.resource);
        return nullptr;
    }
    auto& chest = made->Need<ChestAnimationControl>();
    chest.closed->SetSprite(GameResManager::GetChestIcon(box.resource + "_large"));
    chest.opened->SetSprite(GameResManager::GetChestIcon(box.boxOpenRes + "_large"));
    return &chest;
}

void ChestAnimationControl::OnCreate() { animator->happened.Connect(this, &ChestAnimationControl::OnEvent); }

void ChestAnimationControl::ShowChest() {
    animator->ResetTrigger("openT");
    animator->SetTrigger("show");
    AudioManager::Instance().PlayEffect(AudioEnum::chestShow);
}

void ChestAnimationControl::OpenChest() {
    animator->SetTrigger("openT");
    AudioManager::Instance().PlayEffect(AudioEnum::chestOpen);
}

void ChestAnimationControl::ContinueOpen() {
    AudioManager::Instance().PlayEffect(AudioEnum::chestOpen);
    animator->SetTrigger("spit");
    Burst(*spitEffect);
}

// The animation tells how far it is.
void ChestAnimationControl::OnEvent(const std::string& name) {
    if (name == "landed") OnLanded();
    if (name == "onopen") OnOpened();
}

void ChestAnimationControl::OnLanded() {
    AudioManager::Instance().PlayEffect(AudioEnum::chestHitGround);
    Burst(*dust);
}

void ChestAnimationControl::OnOpened() {
    closed->Owner().SetActive(false);
    opened->Owner().SetActive(true);
    Burst(*spitEffect);
    const auto action = std::exchange(onOpen, {}); // first, since the action may call WaitOpen
    if (action) action();
}

}
