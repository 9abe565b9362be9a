/*
 * Fills and turns the two pages of a player's season result. Show sets the texts of both pages and
 * leaves the cards transparent, RevealCards fades them in, and OnOk goes by `isAtNewScore`: the
 * first press turns the page and raises `turned`, the next one raises `closed`. Show sets the flag
 * back, so a view can be filled again.
 */
#include "game/social/SeasonScoreView.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(SeasonScoreView)

void SeasonScoreView::Show(const SeasonRewardInfo& info) {
    isAtNewScore = false;
    first->SetActive(true);
    second->SetActive(false);
    const int lastScore = info.seasonEloScore;
    const auto* band = FindRow<EloData>(Tables().GetEloDataId(lastScore));
    if (band) oldLeague->SetText(LocalizeKey::Get(band->nameKey));
    oldBadge->SetSprite(GameResManager::GetEloIcon(lastScore));
    before->SetSprite(GameResManager::GetEloIcon(lastScore));
    now->SetSprite(GameResManager::GetEloIcon(Player().eloScore));
    oldScore->SetText(GameUtil::GetEloScoreString(lastScore));
    // The second page starts with the old rating too, because OnOk rolls it to the new one.
    score->SetText(GameUtil::GetEloScoreString(lastScore));
    coins->SetText(GameUtil::FormatCurrency(info.rewardCoin));
    Object& content = cards->Content()->Owner();
    DestroyChildren(content);
    for (const RewardItem& item : info.rewardList) {
        Object& card = NeedNew("Cell/EquipItem", content);
        card.Need<EquipItemView>().SetNewRewardItem(item);
        CanvasGroup::Of(card).alpha = 0;
    }
}

void SeasonScoreView::RevealCards() {
    constexpr float kSecondsBetweenCards = 0.1f, kFadeSeconds = 0.3f;
    float delay = 0;
    for (auto& card : cards->Content()->Owner().Children()) {
        // Starts are 0.1 s apart: the fourth card begins at 0.3 s, just when the first has
        // finished its fade.
        Tween::Fade(CanvasGroup::Of(*card), 1, kFadeSeconds)
            .SetDelay(delay)
            .OnStart([] { AudioManager::Instance().PlayEffect(AudioEnum::seasonRewardItem); })
            .OnComplete([card = Handle(*card)] {
                // The card may be gone when its fade ends, for instance after another Show, so the
                // handle is checked first.
                if (card) Instantiate("Prefab/UI/CardShine", &*card);
            });
        delay += kSecondsBetweenCards;
    }
}

void SeasonScoreView::OnOk() {
    constexpr float kFadeSeconds = 0.5f, kWaitSeconds = 2, kRollSeconds = 3;
    if (isAtNewScore) return closed.Raise();
    isAtNewScore = true;
    turned.Raise();
    first->SetActive(false);
    second->SetActive(true);
    CanvasGroup& group = CanvasGroup::Of(*second);
    group.alpha = 0;
    Tween::Fade(group, 1, kFadeSeconds);
    // Ends tweens left on this text, so that two don't write to it at once.
    Tween::KillAll(*score);
    // The old rating stands for 2 s and then rolls for 3, so the new one is complete 5 s after the
    // press.
    Tween::Scramble(*score, GameUtil::GetEloScoreString(Player().eloScore), kRollSeconds)
        .SetDelay(kWaitSeconds);
}

}
