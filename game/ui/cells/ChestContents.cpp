/*
 * Puts the odds and money ranges of a chest's row into words. ContentsOf names what one class can
 * bring, and ShowClasses asks it for each card in turn. MoneyOf words the coins or cash, which
 * SummaryOf joins to the description. TellOfChest places that description in a bubble.
 */
#include "game/ui/cells/ChestContents.h"

#include "engine/canvas/RectTransform.h"
#include "engine/canvas/Text.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

namespace game {

std::string ContentsOf(const BoxData& chest, std::size_t quality) {
    const std::pair<const std::vector<int>&, const char*> kinds[] = {
        {chest.ballOdds, LocalizeKey::CHEST_POPUP_BALL},
        {chest.pinOdds, LocalizeKey::CHEST_POPUP_PIN},
        {chest.ballPiecesOdds, "chest_popup_shards"},
        {chest.materialOdds, "chest_popup_materials"}};
    std::vector<std::string> names;
    // A list of odds may be shorter than the number of classes: a missing entry counts as 0.
    for (const auto& [odds, term] : kinds)
        if (quality < odds.size() && odds[quality] > 0) names.push_back(LocalizeKey::Get(term));
    if (names.empty()) return {};
    std::string list = GameUtil::ListOf(names);
    // toupper needs a value in the range of unsigned char, and a plain char can be negative.
    list.front() = char(std::toupper(static_cast<unsigned char>(list.front())));
    return list;
}

int ShowClasses(const engine::Object& cards, const BoxData& chest) {
    int seen = 0;
    std::size_t quality = cards.Children().size();
    for (auto& card : cards.Children()) {
        // Counts down before any card is skipped, so that hidden ones use up their class too: of 5
        // cards, the first shows class 4 and the last class 0.
        quality--;
        const std::string kinds = ContentsOf(chest, quality);
        card->SetActive(!kinds.empty());
        if (kinds.empty()) continue;
        NeedChild(*card, "kinds").Need<engine::Text>().SetText(kinds);
        seen++;
    }
    return seen;
}

std::string MoneyOf(const BoxData& chest) {
    const bool isCash = chest.cashRatio > 0;
    const auto& range = isCash ? chest.cashRange : chest.coinRange;
    // A range is a least and a most amount. Other lengths, or a most of 0, mean that there is no
    // money to tell of.
    if (range.size() != 2 || range[1] <= 0) return {};
    const std::string least = GameUtil::FormatCurrency(range[0]), most = GameUtil::FormatCurrency(range[1]);
    const bool isFixed = range[0] == range[1];
    const std::string amount = isFixed ? most : LocalizeKey::Format("amount_range", least, most);
    return LocalizeKey::Format(isCash ? "amount_cash" : "amount_coins", amount);
}

std::string SummaryOf(const BoxData& chest) {
    const std::string money = MoneyOf(chest);
    const std::string& items = LocalizeKey::Get(chest.description);
    return money.empty() ? items : LocalizeKey::Format("chest_and_money", items, money);
}

void TellOfChest(int boxId, const engine::Object& cell, BubblePopupWindow& bubble) {
    constexpr float kGap = 12;
    const auto* chest = FindRow<BoxData>(boxId);
    if (!chest) return;
    NeedInside<engine::Text>(bubble.Owner(), true).SetKey(chest->description);
    UIManager::Instance().ShowBubblePopupWindow(bubble, [&] {
        // The middle of the cell's upper edge, raised by the gap in the cell's own units and then
        // turned into a world position.
        const engine::Rect place = cell.rect->LocalRect();
        bubble.Owner().SetPosition(cell.ToWorld({place.Center().x, place.Max().y + kGap, 0}));
    });
}

}
