#include "game/data/managers/UnseenRecord.h"

#include "engine/base/Json.h"
#include "engine/base/Settings.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/Session.h"

using namespace engine;

namespace game::UnseenRecord {

namespace {

constexpr const char* kUnseen = "UNSEEN";

struct UnseenGains {
    std::string player;
    std::vector<RewardItem> got;
    FIELDS(player, got)
};

std::string noted; // by this start, which shows it by itself

UnseenGains LoadUnseen() {
    const std::string player = Session::AccountMark() + Player().userId;
    UnseenGains saved;
    if (Settings::Has(kUnseen)) ReadJson(Settings::GetString(kUnseen), saved); // a damaged one begins anew
    return saved.player == player ? saved : UnseenGains{player};
}

}

void Note(const std::vector<RewardItem>& got) {
    UnseenGains gains = LoadUnseen();
    gains.got.insert(gains.got.end(), got.begin(), got.end());
    noted = WriteJson(gains);
    Settings::SetString(kUnseen, noted);
}

void Clear() {
    if (noted.empty() || LoadUnseen().got.empty()) return; // it may be somebody else's
    Settings::Remove(kUnseen);
    noted.clear();
}

std::vector<RewardItem> Take() {
    const std::string saved = Settings::GetString(kUnseen);
    if (saved == noted) return {};
    const UnseenGains left = LoadUnseen();
    if (!left.got.empty()) noted = saved;
    return left.got;
}

}
