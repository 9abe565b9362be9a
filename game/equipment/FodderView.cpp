#include "game/equipment/FodderView.h"

#include "common/Find.h"
#include "common/rules/OfferedExperience.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/guide/Guide.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(FodderView)

void FodderView::OnCreate() {
    cards->fill = [this](Object& card, int, int index) {
        Fill(card.Need<EquipItemView>(), balls[std::size_t(index)]);
    };
}

// ---- the list

void FodderView::Show(const EquipItem& into) {
    ball = into;
    balls.clear();
    for (const EquipItem& owned : Equipment().GetOwnedBallList()) {
        const bool isInLineUp = Equipment().IsItemEquiped(owned.uuid); // these can't be used up
        if (owned.uuid != ball.uuid && !isInLineUp) balls.push_back(owned);
    }
    // The least valuable come first, and those that can't be ticked last.
    std::ranges::sort(balls, {}, [](const EquipItem& each) {
        return std::tuple(each.locked, each.quality, each.level, each.id, each.uuid);
    });
    if (GuideManager::guidingEquip) PutDuplicateFirst();
    std::erase_if(chosen, [&](const std::string& uuid) {
        return std::ranges::find(balls, uuid, &EquipItem::uuid) == balls.end();
    });
    if (chosen.empty())
        for (const auto* toggle : {&all, &suggested}) (*toggle)->Set(false, false);
    none->SetActive(balls.empty());
    for (Object* use : {&cards->Owner(), &all->Owner(), &suggested->Owner()}) use->SetActive(!balls.empty());
    Refresh();
}

// The guide leads to the first card. So a ball comes first that the player can spare, since there is another
// one of its kind; if possible, one that is new.
void FodderView::PutDuplicateFirst() {
    std::map<int, int> spareCounts; // by id
    const auto isSpare = [](const EquipItem& each) {
        return each.quality == int(EquipQuality::D) && !each.locked;
    };
    for (const EquipItem& each : balls)
        if (isSpare(each)) spareCounts[each.id]++;
    auto first = std::ranges::find_if(
        balls, [&](const EquipItem& each) { return isSpare(each) && spareCounts[each.id] > 1; });
    if (first == balls.end()) return;
    const auto newest = std::ranges::find_if(balls, [&](const EquipItem& each) {
        return isSpare(each) && each.id == first->id && Equipment().IsNewEquipment(each.uuid);
    });
    if (newest != balls.end()) first = newest;
    std::rotate(balls.begin(), first, first + 1); // moves this one to the front
}

void FodderView::Refresh() { cards->Show({{LocalizeKey::selectBallToFuse(), int(balls.size())}}); }

void FodderView::Fill(EquipItemView& card, const EquipItem& shown) {
    card.SetEquipLevelupItem(shown);
    card.SetChoosed(IsChosen(shown));
    card.clickHandler = Guarded(this, &FodderView::OnClickItemView);
}

RectTransform* FodderView::First() {
    if (!Owner().IsActive() || balls.empty() || balls[0].locked) return nullptr;
    return cards->JumpTo(0, 0);
}

// ---- what is ticked

bool FodderView::IsChosen(const EquipItem& each) const { return std::ranges::count(chosen, each.uuid) > 0; }

int FodderView::Experience() const {
    std::vector<Fodder> fodder;
    for (const std::string& uuid : chosen) { // in the order in which the server uses them up, too
        const EquipItem* each = FindBy(balls, uuid, &EquipItem::uuid);
        const auto* config = each ? FindRow<EquipmentData>(each->id) : nullptr;
        if (config)
            fodder.push_back({*each, config, Tables().GetEquipUpgradeData(EquipQuality(each->quality))});
    }
    const auto* config = FindRow<EquipmentData>(ball.id);
    return config ? UseUp(fodder, LackingExperience(ball, *config)) : 0;
}

bool FodderView::HasValuable() const {
    const auto isValuable = [&](const EquipItem& each) {
        const auto* row = FindRow<EquipmentData>(each.id);
        const bool isMadeForIt = !row || row->expBall;
        return !isMadeForIt && (each.quality > ball.quality || each.level > row->baseLevel);
    };
    return std::ranges::any_of(balls, [&](auto& each) { return IsChosen(each) && isValuable(each); });
}

void FodderView::OnClickItemView(EquipItemBase& card) {
    const std::string uuid = card.equipItem->uuid; // Fill has set it
    const bool wasChosen = std::erase(chosen, uuid) > 0;
    if (!wasChosen) chosen.push_back(uuid);
    Refresh();
    changed.Raise();
}

// One of the two toggles has changed; `other` is the other one. Without `on`, nothing is ticked any more.
void FodderView::Select(bool on, Toggle& other, Use use) {
    chosen.clear();
    if (on) {
        other.Set(false, false);
        ChooseForNextLevel(use);
    }
    Refresh();
    changed.Raise();
}

void FodderView::ChooseForNextLevel(Use use) {
    const int needs = NextLevel(ball).value_or(LevelStep{}).exp;
    // Counts what is ticked by then.
    const auto isEnough = [&] { return ball.exp + Experience() >= needs; };
    for (const EquipItem& each : balls) {
        if (isEnough()) break;
        const bool isMeant = use == Use::All || each.quality < ball.quality;
        if (isMeant && !each.locked) chosen.push_back(each.uuid);
    }
    if (use == Use::OnlyWorse && chosen.empty() && !isEnough())
        UIManager::Instance().ShowTip(LocalizeKey::noRecommandTip());
}

}
