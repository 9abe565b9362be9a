#include "game/ui/cells/ChestContents.h"

#include "game/core/util/LocalizeKey.h"

namespace game {

std::string ContentsOf(const BoxData& chest, std::size_t quality) {
    const std::pair<const std::vector<int>&, const char*> kinds[] = {
        {chest.ballOdds, LocalizeKey::CHEST_POPUP_BALL},
        {chest.pinOdds, LocalizeKey::CHEST_POPUP_PIN},
        {chest.ballPiecesOdds, "chest_popup_shards"},
        {chest.materialOdds, "chest_popup_materials"}};
    std::vector<std::string> names;
    for (const auto& [odds, term] : kinds)
        if (quality < odds.size() && odds[quality] > 0) names.push_back(LocalizeKey::Get(term));
    if (names.empty()) return {};
    std::string list = names.front();
    for (std::size_t i = 1; i < names.size(); i++)
        list = LocalizeKey::Format(i + 1 < names.size() ? "list" : "list_end", list, names[i]);
    list.front() = char(std::toupper(static_cast<unsigned char>(list.front())));
    return list;
}

}
