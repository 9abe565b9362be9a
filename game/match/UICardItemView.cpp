#include "game/match/UICardItemView.h"

#include "engine/tween/Tween.h"
#include "game/core/audio/AudioManager.h"
#include "game/match/CardOpening.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(UICardItemView)

void UICardItemView::Initialize(int index) {
    cardIndex = index;
    Owner().SetActive(true);
    Tween::KillAll(card->Owner());
    for (Object* grown : {&item->Owner(), &price->Owner()}) Tween::KillAll(*grown, true); // to its full size
    shining.Stop();
    for (Object* hidden : {shine.Get(), video.Get(), done.Get(), &item->Owner(), &price->Owner()})
        hidden->SetActive(false);
    card->Owner().SetActive(true);
    card->Owner().SetLocalScale({1, 1, 1});
    back->SetSprite("card-back");
    isGold = isOpen = false;
    SetInteractable(true);
}

void UICardItemView::SetGoldCard(bool opensByVideo) {
    back->SetSprite("card-back-gold");
    isGold = true;
    video->SetActive(opensByVideo);
}

void UICardItemView::SetOpenMethod(const MatchRewardCostData* cost) {
    const bool hasPrice = cost && cost->openType != ECardOpenType::Free;
    price->Owner().SetActive(hasPrice);
    if (!hasPrice) return;
    CardOpening::Sell(*price, *cost, [this, number = cost->openCost] { priceTapped.Raise(*this, number); });
}

void UICardItemView::PointAtPrice() {
    Object& label = price->Owner();
    Tween::KillAll(label);
    label.SetLocalScale({1.2f, 1.2f, 1});
    Tween::Scale(label, {1, 1, 1}, 0.3f).SetEase(Ease::OutBack);
}

void UICardItemView::DisplayCardItem(const RewardItem& reward, bool now) {
    constexpr float kHalfTurnSeconds = 0.15f;
    constexpr double kSecondsUntilShine = 0.5;
    isOpen = true;
    SetInteractable(false);
    price->Owner().SetActive(false);
    if (now) return ShowFace(reward);
    AudioManager::Instance().PlayEffect(AudioEnum::cardTurn);
    Tween::Scale(card->Owner(), {0, 1, 1}, kHalfTurnSeconds)
        .SetEase(Ease::InQuad)
        .OnComplete(Guarded(this, [this, reward] {
            ShowFace(reward);
            const Vec3 full = item->Owner().LocalScale();
            item->Owner().SetLocalScale({0, full.y, 1});
            Tween::Scale(item->Owner(), full, kHalfTurnSeconds).SetEase(Ease::OutBack);
        }));
    const bool isOfBestClass = reward.equipItem && reward.equipItem->quality == int(EquipQuality::S);
    if (!isOfBestClass) return;
    shining = CallAfter(*this, kSecondsUntilShine, [this] {
        shine->SetActive(true);
        AudioManager::Instance().PlayEffect(AudioEnum::cardShow);
    });
}

void UICardItemView::ShowFace(const RewardItem& reward) {
    card->Owner().SetActive(false);
    item->Owner().SetActive(true);
    item->SetNewRewardItem(reward);
    done->SetActive(isGold);
}

}
