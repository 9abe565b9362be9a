// Shards of balls, and the balls that enough of them make.
#include "engine/base/Log.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"
#include "game/api/EquipmentRoutes.h"
#include "game/core/service/Module.h"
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
FragmentManager& Fragments() { return *Module<FragmentManager>::Instance(); }
}

class FragmentItem final : public View {
public:
    std::function<void(int id)> compound, explain;

    void RefreshItem(const FragmentData& row) {
        const int held = Fragments().Count(row.id), quality = int(row.equipQuality);
        const bool isReady = Fragments().IsEnough(row);
        id = row.id;
        card->SetSprite(held > 0 ? GameResManager::GetQualityBackground(quality)
                                 : Assets::FindSprite("card-lock"));
        crest->SetSprite(GameResManager::GetQualityBackgroundBar(quality));
        crestTxt->SetText(GameUtil::GetQualityLetter(quality));
        icon->SetSprite(GameResManager::GetFragmentSprite(id));
        icon->color = held > 0 ? Color{} : Color{0.42f, 0.38f, 0.55f};
        name->SetText(GameUtil::GetFragmentName(row));
        amount->SetText(Concat(held, "/", row.compoundNum));
        slider->Set(row.compoundNum > 0 ? float(held) / float(row.compoundNum) : 0, false);
        fill->SetSprite(isReady ? "fill-green" : "fill-amber");
        ApplyStyle(Owner(), isReady ? "shards-ready" : "shards-few");
        // Of a ball that has no use for another one
        const auto* ball =
            !row.isCommon && HasAllOf(row.equipmentId) ? FindRow<EquipmentData>(row.equipmentId) : nullptr;
        const std::int64_t count = isReady ? held / row.compoundNum : 1;
        makeTxt->SetText(
            ball ? LocalizeKey::Format("equip_make_coins", GameUtil::FormatCurrency(count * ball->ballWorth))
                 : LocalizeKey::Get("equip_make"));
    }

private:
    void OnCompoundClick() { compound(id); }
    void OnExplain() { explain(id); }

    Part<Button> button{this, ".", &FragmentItem::OnExplain};
    Part<Image> card{this, "."}, crest{this, "crest"}, icon{this, "icon"}, fill{this, "bar/track/fill"};
    Part<Text> crestTxt{this, "crest"}, name{this, "name"}, amount{this, "bar"}, makeTxt{this, "make/label"};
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
        groups = Fragments().Groups();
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
                if (Fragments().IsEnough(*row)) news.push_back(row->id);
        return news;
    }

    RectTransform* JumpTo(int id) override {
        for (int group = 0; group < int(groups.size()); group++) {
            const auto& list = groups[std::size_t(group)].fragments;
            const auto found = std::ranges::find(list, id, &FragmentData::id);
            if (found == list.end()) continue;
            Object* card = cards->JumpTo(group, int(found - list.begin()));
            if (!card) return nullptr;
            Object* make = card->Find("make");
            return make->IsActive() ? make->rect : card->rect;
        }
        return nullptr;
    }

private:
    void OnCompoundClick(int id) {
        GuideManager::SetGuidePopToggle(false);
        const auto held = Fragments().Fragments().find(id);
        if (held == Fragments().Fragments().end()) return;
        Request(
            [uuid = held->second.uuid](auto reply) { return NetworkManager::FragmentCompound(uuid, reply); },
            Guarded(this, &EquipFragmentPage::OnCompounded));
    }

    // What they are for, and where more of them come from.
    void OnExplain(int id) {
        const auto& row = *FindRow<FragmentData>(id);
        const int held = Fragments().Count(id);
        const auto tell = [&](const std::string& text, const std::string& ok, std::string no,
                              PopupHandler more) {
            UIManager::Instance().ShowCommonPopup(GameUtil::GetFragmentName(row), text, ok, std::move(no),
                                                  std::move(more));
        };
        if (row.isCommon)
            return tell(LocalizeKey::Format("shards_common_help", row.compoundNum,
                                            GameUtil::GetQualityLetter(int(row.equipQuality)), held),
                        LocalizeKey::ok(), "", {});
        const auto* finished = HasAllOf(row.equipmentId) ? FindRow<EquipmentData>(row.equipmentId) : nullptr;
        if (finished)
            return tell(LocalizeKey::Format("shards_coins_help", row.compoundNum,
                                            GameUtil::FormatCurrency(finished->ballWorth), held),
                        LocalizeKey::ok(), "", {});
        tell(LocalizeKey::Format("shards_help", row.compoundNum, held), LocalizeKey::Get("equip_obtain"),
             LocalizeKey::ok(), [quality = row.equipQuality] { OfferChest(quality); });
    }

    void OnCompounded(std::vector<RewardItem> balls) {
        // Coins come first, for those beyond use: the last one flies to the balls.
        const auto won = std::ranges::stable_partition(
            balls, [](const RewardItem& reward) { return reward.type != ERewardItemType::Equip; });
        if (balls.size() == 1 && ballTab)
            UIManager::Instance().ShowReward(balls[0], *ballTab);
        else
            UIManager::Instance().ShowRewards(balls, won.empty() ? nullptr : ballTab.Get());
        SignalMgr::Raise<EGameEvent::OnSyncData>();
        SignalMgr::Raise<EGameEvent::OnBallLevelUp>();
        SignalMgr::Raise<EGameEvent::CoinChanged>(false); // a ball at its top level is paid in coins
    }

    Part<CardGroups> cards{this, "fragments"};
    std::vector<FragmentManager::Group> groups;
};
REGISTER_COMPONENT(EquipFragmentPage)

}
