// The page of EquipWindow with shards: parts of balls, of which enough make a new ball. Of a ball that the
// player needs no more of, they make coins.
#include "common/Find.h"
#include "engine/base/Log.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"
#include "game/api/EquipmentRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/managers/FragmentManager.h"
#include "game/equipment/BallParts.h"
#include "game/equipment/CardGroups.h"
#include "game/equipment/EquipPageView.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/guide/Guide.h"

using namespace engine;

namespace game {

namespace {

// The ball that these shards are for, if the player has no use for another one: then they make coins. Else
// null.
const EquipmentData* FinishedBall(const FragmentData& row) {
    const bool isFinished = !row.isCommon && HasAllOf(row.equipmentId);
    return isFinished ? FindRow<EquipmentData>(row.equipmentId) : nullptr;
}

}

// A kind of shards, with a button that makes balls of them.
class FragmentItem final : public View {
public:
    // The page sets both before anybody can press the card. They get the id of the FragmentData.
    std::function<void(int id)> compound, explain;

    void RefreshItem(const FragmentData& row) {
        const int held = Shards().Count(row.id), quality = int(row.equipQuality);
        id = row.id;
        card->SetSprite(held > 0 ? GameResManager::GetQualityBackground(quality)
                                 : Assets::FindSprite("card-lock"));
        crest->Show(row.equipQuality);
        icon->SetSprite(GameResManager::GetFragmentSprite(id));
        icon->color = held > 0 ? Color{} : Color{0.42f, 0.38f, 0.55f};
        name->SetText(GameUtil::GetFragmentName(row));
        ShowProgress(row, held);
    }

private:
    void ShowProgress(const FragmentData& row, int held) {
        const bool isReady = Shards().IsEnough(row); // never where compoundNum is 0
        amount->SetText(Concat(held, "/", row.compoundNum));
        slider->Set(row.compoundNum > 0 ? float(held) / float(row.compoundNum) : 0, false);
        fill->SetSprite(isReady ? "fill-green" : "fill-amber");
        ApplyStyle(Owner(), isReady ? "shards-ready" : "shards-few");
        const EquipmentData* finished = FinishedBall(row);
        if (!finished) return makeTxt->SetText(LocalizeKey::Get("equip_make"));
        const std::int64_t balls = isReady ? held / row.compoundNum : 1;
        makeTxt->SetText(
            LocalizeKey::Format("equip_make_coins", GameUtil::FormatCurrency(balls * finished->ballWorth)));
    }
    void OnCompoundClick() { compound(id); }
    void OnExplain() { explain(id); }

    Part<Button> button{this, ".", &FragmentItem::OnExplain};
    Part<Image> card{this, "."}, icon{this, "icon"}, fill{this, "bar/track/fill"};
    Part<CrestView> crest{this, "crest"};
    Part<Text> name{this, "name"}, amount{this, "bar"}, makeTxt{this, "make/label"};
    Part<Slider> slider{this, "bar"};
    Part<Button> make{this, "make", &FragmentItem::OnCompoundClick};
    int id = -1;
};
REGISTER_COMPONENT(FragmentItem)

class EquipFragmentPage final : public EquipPageView {
public:
    void OnCreate() override {
        cards->fill = [this](Object& card, int group, int index) {
            auto& item = card.Need<FragmentItem>();
            item.RefreshItem(*groups[std::size_t(group)].fragments[std::size_t(index)]);
            item.compound = Guarded(this, &EquipFragmentPage::OnCompoundClick);
            item.explain = Guarded(this, &EquipFragmentPage::OnExplain);
        };
    }

    void RefreshView() override {
        groups = Shards().Groups();
        std::vector<CardGroups::Group> titles;
        for (const auto& group : groups) {
            const std::string name = LocalizeKey::Get(group.name);
            const bool isForAny = group.type == EFragmentType::Common;
            titles.push_back(
                {isForAny ? name : LocalizeKey::Format("ball_pieces", name), int(group.fragments.size())});
        }
        cards->Show(std::move(titles));
    }
    std::vector<int> News() const override {
        std::vector<int> news;
        for (const auto& group : groups)
            for (const FragmentData* row : group.fragments)
                if (Shards().IsEnough(*row)) news.push_back(row->id);
        return news;
    }

    RectTransform* JumpTo(int id) override {
        for (int group = 0; group < int(groups.size()); group++) {
            const auto& list = groups[std::size_t(group)].fragments;
            const auto found = std::ranges::find(list, id, &FragmentData::id);
            if (found == list.end()) continue;
            RectTransform* card = cards->JumpTo(group, int(found - list.begin()));
            if (!card) return nullptr;
            const Object& make = NeedChild(card->Owner(), "make");
            return make.IsActive() ? make.rect : card;
        }
        return nullptr;
    }

private:
    void OnCompoundClick(int id) {
        GuideManager::SetGuidePopToggle(false);
        const FragmentSingleItem* held = FindIn(Shards().Fragments(), id);
        if (!held) return;
        Request([uuid = held->uuid](auto reply) { return NetworkManager::FragmentCompound(uuid, reply); },
                Guarded(this, &EquipFragmentPage::OnCompounded));
    }

    // Tells what these shards are for. Where the player can use more of them, a second button leads to a
    // chest.
    void OnExplain(int id) {
        const auto* row = FindRow<FragmentData>(id);
        if (!row) return;
        const int held = Shards().Count(id);
        const std::string title = GameUtil::GetFragmentName(*row);
        UIManager& ui = UIManager::Instance();
        if (row->isCommon) {
            const std::string letter = GameUtil::GetQualityLetter(int(row->equipQuality));
            return ui.ShowCommonPopup(
                title, LocalizeKey::Format("shards_common_help", row->compoundNum, letter, held),
                LocalizeKey::ok(), "");
        }
        if (const EquipmentData* finished = FinishedBall(*row)) {
            const std::string coins = GameUtil::FormatCurrency(finished->ballWorth);
            return ui.ShowCommonPopup(title,
                                      LocalizeKey::Format("shards_coins_help", row->compoundNum, coins, held),
                                      LocalizeKey::ok(), "");
        }
        ui.ShowCommonPopup(title, LocalizeKey::Format("shards_help", row->compoundNum, held),
                           LocalizeKey::Get("equip_obtain"), LocalizeKey::ok(),
                           [quality = row->equipQuality] { OfferChest(quality); });
    }

    // Shows the new balls, and the coins for those that the player has no use for. Coins come first, since
    // the last reward flies to the tab of the balls, if it is a ball.
    void OnCompounded(std::vector<RewardItem> rewards) {
        const auto balls = std::ranges::stable_partition(
            rewards, [](const RewardItem& reward) { return reward.type != ERewardItemType::Equip; });
        if (rewards.size() == 1 && ballTab)
            UIManager::Instance().ShowReward(rewards[0], *ballTab); // only a ball flies there
        else
            UIManager::Instance().ShowRewards(rewards, balls.empty() ? nullptr : ballTab.Get());
        SignalMgr::Raise<EGameEvent::OnSyncData>();
        SignalMgr::Raise<EGameEvent::OnBallLevelUp>();
        SignalMgr::Raise<EGameEvent::CoinChanged>(false);
    }

    Part<CardGroups> cards{this, "fragments"};
    std::vector<FragmentManager::Group> groups;
};
REGISTER_COMPONENT(EquipFragmentPage)

}
