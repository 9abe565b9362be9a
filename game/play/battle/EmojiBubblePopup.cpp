#include "game/play/battle/EmojiBubblePopup.h"

#include "common/tables/RewardTables.h"
#include "engine/base/Clock.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/Need.h"
#include "game/data/GameDataHub.h"
#include "game/data/managers/PerttyManager.h"
#include "game/ui/cells/EmojiMotion.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(EmojiBubblePopup)
DEFINE_FIELDS(EmojiBubblePopup, burst)

static constexpr double kPause = 10; // seconds: of a burst at most, and of the wait after it

void EmojiBubblePopup::OnCreate() {
    for (const EmojiData& emoji : Tables().GetAllData<EmojiData>()) {
        Object* cell = nullptr;
        if (emoji.type == EEmojiType::Emoji) {
            cell = &NeedNew("Cell/EmojiPicture", *pictures);
            NeedChild(*cell, "picture").Need<EmojiMotion>().Show(emoji.id, emoji.resource);
        } else {
            cell = &NeedNew("Cell/EmojiPhrase", *phrases);
            NeedInside<Text>(*cell).SetKey(emoji.resource);
        }
        cell->Need<Button>().clicked.Connect(this,
                                             std::function([this, id = emoji.id] { OnClickEmoji(id); }));
        if (PerttyManager::IsSpecialEmoji(emoji.id)) special[emoji.id] = cell;
    }
}

void EmojiBubblePopup::RefreshEmoji() {
    const bool isOpen = Perks().HasSpecials();
    for (auto& [id, cell] : special) ApplyStyle(*cell, isOpen ? "emoji-open" : "emoji-locked");
}

void EmojiBubblePopup::OnClickEmoji(int id) {
    UIManager& ui = UIManager::Instance();
    if (Perks().IsCanNotUseSpecialEmoji(id)) {
        ui.ShowTip(LocalizeKey::Get("subscription_not"), true);
        ui.KeepBubble();
        return;
    }
    const bool isBurstOver = burst > 0 && int(sent.size()) >= burst;
    if (isBurstOver && Clock::GameTime() < coldUntil) return ui.ShowTip(LocalizeKey::sendFrequently(), true);
    if (isBurstOver) sent.clear(); // another one begins
    const double now = Clock::RealTime();
    if (!sent.empty() && now - sent.front() > kPause) sent.pop_front(); // so that slow ones never fill it
    sent.push_back(now);
    coldUntil = Clock::GameTime() + kPause;
    chosen.Raise(id);
}

}
