#include "tests/fuzz/players/Knowledge.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"

#include <climits>

namespace game::server {

namespace {

// For fields of requests: what answers call the same thing.
const std::map<std::string, std::vector<std::string>, std::less<>> kSources = {
    {"friendUserId", {"userId"}},
    {"opponentId", {"userId"}},
    {"memberId", {"userId"}},
    {"playerUserId", {"userId"}},
    {"inviteId", {"inviteCode"}},
    {"searchName", {"userId", "name"}},
    {"matchUuid", {"MatchSearch.uuid", "matchUuid"}},
    {"uuid", {"MatchSearch.uuid", "matchUuid"}},
    {"readMails", {"InboxList.uuid"}},
    {"deleteMails", {"InboxList.uuid"}},
    {"rewardMails", {"InboxList.uuid"}},
    {"equipUuid", {"ownedEquipList.uuid", "equipItem.uuid"}},
    {"materialEquipList", {"ownedEquipList.uuid", "equipItem.uuid"}},
    {"packageUuid", {"packageInfo.uuid"}},
    {"GetSkyFallPackage.packageUuid", {"SkyFallPackage.uuid"}},
    {"RewardReceiveFreeCoin.id", {"freeRewardList.id"}},
    {"tournamentUuid", {"MatchGetTournamentInfo.uuid", "tournamentInfo.uuid"}},
    {"fragmentUuid", {"fragmentList.uuid", "fragmentItem.uuid"}},
    {"shopBoxId", {"boxInfo.id"}},
    {"ballIds", {"balls"}},
    {"rewardId", {"items.id"}},
    {"achievementId", {"achievementList.id"}},
};

}

void Knowledge::Note(const std::string& name, std::string value) {
    constexpr std::size_t kKept = 40;
    auto& known = values[name];
    std::erase(known, value);
    known.push_back(std::move(value));
    if (known.size() > kKept) known.pop_front();
}

// Goes through the text from name to value. It is sound JSON, since a server has written it.
void Knowledge::Read(std::string_view source, std::string_view json) {
    std::vector<std::string> parents; // the names of the records and lists around this place
    std::string key(source);
    const auto note = [&](std::string value) {
        if (!parents.empty()) Note(engine::Concat(parents.back(), '.', key), value);
        Note(key, std::move(value));
    };
    for (std::size_t i = 0; i < json.size(); i++) {
        const char c = json[i];
        if (c == '{' || c == '[') {
            parents.push_back(key == "data" ? std::string(source) : key);
        } else if (c == '}' || c == ']') {
            key = parents.back();
            parents.pop_back();
        } else if (c == '"') {
            const std::size_t begin = i + 1;
            i = begin;
            while (json[i] != '"') i += json[i] == '\\' ? 2 : 1;
            std::string text(json.substr(begin, i - begin));
            const bool isKey = i + 1 < json.size() && json[i + 1] == ':';
            const bool hasEscapes = text.find('\\') != text.npos;
            if (isKey)
                key = std::move(text);
            else if (!text.empty() && !hasEscapes)
                note(std::move(text));
        } else if (c == '-' || (c >= '0' && c <= '9')) {
            const std::size_t end = std::min(json.find_first_of(",]}", i), json.size());
            note(std::string(json.substr(i, end - i)));
            i = end - 1;
        }
    }
}

std::optional<std::string> Knowledge::For(const std::string& field, Luck& luck) const {
    const auto others = kSources.find(field);
    const std::vector<std::string> names = others == kSources.end() ? std::vector{field} : others->second;
    std::vector<const std::string*> all;
    for (const std::string& name : names)
        if (const auto known = values.find(name); known != values.end())
            for (const std::string& value : known->second) all.push_back(&value);
    if (all.empty()) return {};
    return *all[luck() % all.size()];
}

std::optional<std::string> Filler::Find(const std::string& name) {
    constexpr int kSurprise = 12; // one in so many
    if (luck() % kSurprise == 0) return {};
    for (const std::string& field : {engine::Concat(route, '.', name), name}) {
        const auto [first, last] = usual.equal_range(field);
        if (const auto count = std::uint64_t(std::distance(first, last)))
            return std::next(first, std::ptrdiff_t(luck() % count))->second;
        if (auto known = knowledge.For(field, luck)) return known;
    }
    return {};
}

std::int64_t Filler::Number(const char* given) {
    constexpr std::int64_t kOdd[] = {-1, 100, 1'000'000'000, INT_MAX, INT_MIN};
    constexpr int kSmall = 8, kSeldom = 40;
    if (luck() % kSeldom == 0) return kOdd[luck() % std::size(kOdd)];
    if (const auto known = Find(NameOf(given))) return engine::ParseNumber<std::int64_t>(*known).value_or(1);
    return std::int64_t(luck() % kSmall);
}

std::string Filler::Text(const char* given) {
    constexpr int kTexts = 30;
    return Find(NameOf(given)).value_or(std::to_string(luck() % kTexts));
}

bool Filler::Enter(const char* name) {
    if (name && std::string_view(name) == "requestPlayer") return false;
    lists.push_back(NameOf(name));
    return true;
}
bool Filler::EnterList(const char* name, std::size_t& size) {
    constexpr std::size_t kSizes[] = {1, 1, 1, 1, 2, 3, 6, 0};
    size = kSizes[luck() % std::size(kSizes)];
    lists.push_back(NameOf(name));
    return true;
}
bool Filler::EnterMap(const char* name, std::vector<std::string>& keys) {
    keys = {Text(name)};
    lists.push_back(NameOf(name));
    return true;
}

}
