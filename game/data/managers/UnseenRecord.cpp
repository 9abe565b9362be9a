#include "game/data/managers/UnseenRecord.h"

#include "engine/base/Json.h"
#include "engine/base/Settings.h"
#include "game/data/keepers/UserInfoKeeper.h"

using namespace engine;

namespace game::UnseenRecord {

static std::string Key() { return PlayerMark() + "Unseen"; }

void Note(const std::vector<RewardItem>& got) {
    std::vector<RewardItem> all = Read();
    all.insert(all.end(), got.begin(), got.end());
    Settings::SetString(Key(), WriteJson(all));
}

std::vector<RewardItem> Read() {
    std::vector<RewardItem> all;
    if (Settings::Has(Key())) ReadJson(Settings::GetString(Key()), all); // if damaged, the list begins anew
    return all;
}

void Clear() { Settings::Remove(Key()); }

}
