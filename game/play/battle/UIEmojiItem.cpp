#include "game/play/battle/UIEmojiItem.h"

#include "common/tables/RewardTables.h"
#include "engine/tween/Tween.h"
#include "game/core/audio/AudioManager.h"
#include "game/data/GameDataHub.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(UIEmojiItem)

void UIEmojiItem::Show(int emojiId) {
    const auto& all = Tables().GetAllData<EmojiData>();
    const auto emoji = std::ranges::find(all, emojiId, &EmojiData::id); // whatever the opponent has sent
    if (emoji == all.end()) return;
    if (emoji->type == EEmojiType::Text) return Say(emoji->resource);
    picture->Show(emoji->id, emoji->resource);
    picture->Owner().SetActive(true);
    phrase->SetText("");
    Appear(false);
}

void UIEmojiItem::Say(std::string_view term) { Speak(term, false); }

void UIEmojiItem::Keep(std::string_view term) {
    kept = term;
    Speak(term, true);
}

void UIEmojiItem::Speak(std::string_view term, bool stays) {
    picture->Owner().SetActive(false);
    phrase->SetKey(term);
    Appear(stays);
}

void UIEmojiItem::Clear() {
    kept.clear();
    isPassing = false;
    Tween::KillAll(Owner());
    Owner().SetActive(false);
}

void UIEmojiItem::Appear(bool stays) {
    constexpr float kGrow = 0.25f, kStay = 2; // seconds
    Object& object = Owner();
    AudioManager::Instance().PlayEffect(AudioEnum::emojiOut);
    Tween::KillAll(object);
    object.SetActive(true);
    object.SetLocalScale({0, 0, 1});
    isPassing = !stays;
    Tween come = Tween::Scale(object, {1, 1, 1}, kGrow).SetEase(Ease::OutBack);
    if (stays) return;
    come.OnComplete(Guarded(this, [this] {
        Tween go = Tween::Scale(Owner(), {0, 0, 1}, kGrow).SetDelay(kStay).SetEase(Ease::InBack);
        go.OnComplete(Guarded(this, &UIEmojiItem::OnGone));
    }));
}

void UIEmojiItem::OnGone() {
    isPassing = false;
    if (kept.empty()) return Owner().SetActive(false);
    Speak(kept, true);
}

}
