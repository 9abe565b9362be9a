#include "server/sparring/PartnerPeople.h"

#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/Leagues.h"

namespace game::server {

namespace {

struct Person {
    const char* name;
    const char* country;
    int avatar; // suits the name, and is not the one that new players have
};
constexpr Person kPeople[] = {
    // by place, which accounts, clubs and cups refer to: add none before others
    {"Mia", "DE", 3},    {"Lucas", "BR", 11}, {"Aino", "FI", 14},  {"Tom", "GB", 17},    {"Yuki", "JP", 2},
    {"Carla", "ES", 10}, {"Noah", "US", 16},  {"Priya", "IN", 4},  {"Emil", "DK", 24},   {"Sofia", "PT", 22},
    {"Jonas", "AT", 15}, {"Wei", "CN", 2},    {"Chloe", "FR", 3},  {"Oskar", "SE", 6},   {"Minjun", "KR", 16},
    {"Elena", "RO", 24}, {"Liam", "IE", 17},  {"Ayla", "TR", 22},  {"Mateo", "AR", 13},  {"Hana", "CZ", 3},
    {"Piotr", "PL", 19}, {"Grace", "AU", 21}, {"Omar", "EG", 16},  {"Ines", "BE", 18},   {"Dmytro", "UA", 15},
    {"Nora", "NO", 9},   {"Marco", "IT", 23}, {"Linh", "VN", 14},  {"Ethan", "CA", 19},  {"Zoe", "GR", 10},
    {"Thabo", "ZA", 21}, {"Rosa", "MX", 18},  {"Jan", "NL", 17},   {"Amira", "MA", 7},   {"Felix", "CH", 5},
    {"Putri", "ID", 2},  {"Hugo", "FR", 20},  {"Alma", "SE", 8},   {"Kofi", "GH", 11},   {"Marta", "PT", 12},
    {"Diego", "CL", 13}, {"Sana", "PK", 18},  {"Niko", "FI", 7},   {"Lea", "CH", 6},     {"Tariq", "JO", 13},
    {"Vera", "RU", 9},   {"Andre", "BR", 14}, {"Kaito", "JP", 23}, {"Ruth", "KE", 21},   {"Stefan", "AT", 20},
    {"Olivia", "NZ", 8}, {"Bao", "VN", 7},    {"Maja", "PL", 5},   {"Ivan", "BG", 19},   {"Clara", "DE", 4},
    {"Rami", "LB", 10},  {"Signe", "DK", 12}, {"Pablo", "ES", 15}, {"Jisoo", "KR", 9},   {"Ewan", "GB", 20},
    {"Lucia", "IT", 8},  {"Arjun", "IN", 5},  {"Freya", "NO", 6},  {"Milan", "RS", 2},   {"Camila", "CO", 22},
    {"Theo", "NL", 4},   {"Aylin", "TR", 20}, {"Mason", "US", 11}, {"Eszter", "HU", 24}, {"Juan", "PH", 23},
    {"Tova", "SE", 12},  {"Bruno", "PT", 10},
};
static_assert(std::size(kPeople) == kPartners);
// The first ratings of the last 36; those before are 110 apart. So nine begin in each league, most near its
// lower edge, and steady players may end a season in any place.
constexpr int kRatings[] = {60,   280,  500,  605,  610,  620,  640,  690,  1005, 1010, 1020, 1035,
                            1060, 1130, 1405, 1410, 1420, 1440, 1500, 1805, 1815, 1830, 1855, 1920,
                            2305, 2320, 2350, 2905, 2920, 2960, 3620, 3680, 3720, 3780, 3900, 3980};

// Leaves `count` of the `count + 2` best rows. Which ones depends on the place, so that partners differ.
void TakeSomeOfBest(std::vector<const EquipmentData*>& rows, std::size_t count, int place) {
    std::ranges::stable_sort(rows, std::greater(), &EquipmentData::equipQuality);
    rows.resize(std::min(rows.size(), count + 2));
    std::ranges::rotate(rows, rows.begin() + std::ptrdiff_t(std::size_t(place) % rows.size()));
    rows.resize(std::min(rows.size(), count));
}

}

int FirstRating(int place) {
    const int later = place - (kPartners - int(std::size(kRatings)));
    return later < 0 ? place * 110 : kRatings[later];
}

int RatingToPlay(int place, int left) {
    constexpr int kMostGained = 60;
    return std::clamp(left, FirstRating(place), FirstRating(place) + kMostGained);
}

int AvatarOf(int place) { return kPeople[place].avatar; }

void Introduce(Visit& visit, int place) {
    const Person& person = kPeople[place];
    Profile& profile = visit.Mine<Profile>();
    profile.name = person.name;
    for (const NationConfigData& nation : visit.tables.GetAllData<NationConfigData>())
        if (nation.code == person.country) profile.nationId = nation.id;
    profile.hasChosenNation = true;
    profile.avatarId = person.avatar;
    visit.Mine<Deeds>().bestScore = FirstRating(place);
    profile.eloScore = FirstRating(place);
}

bool Dress(Visit& visit, int place) {
    const int league = LeagueByRating(visit, FirstRating(place)) - 1; // from 0, as rows name it
    const int bestPins = league / 2;                                  // a class more with every other league
    std::vector<const EquipmentData*> balls, pins;
    for (const EquipmentData& row : visit.tables.GetAllData<EquipmentData>()) {
        const bool isBall = row.equipType == EquipType::Ball && !row.expBall && !row.isPackageBall;
        if (isBall && row.unlockEloId <= league) balls.push_back(&row);
        if (row.equipType == EquipType::Pin && int(row.equipQuality) <= bestPins) pins.push_back(&row);
    }
    Equipment& equipment = MyEquipment(visit);
    const std::size_t ballsInUse = equipment.ballsInUse.size();
    if (balls.empty() || balls.size() < ballsInUse || pins.empty()) return false;
    TakeSomeOfBest(balls, ballsInUse, place);
    TakeSomeOfBest(pins, 1, place);
    bool isNew = false;
    const auto own = [&](const EquipmentData& row) {
        const EquipItem item = NewItem(row);
        if (!std::ranges::count(equipment.owned, item.uuid, &EquipItem::uuid)) {
            equipment.owned.push_back(item);
            isNew = true;
        }
        return item.uuid;
    };
    equipment.ballsInUse.clear();
    for (const EquipmentData* ball : balls) equipment.ballsInUse.push_back(own(*ball));
    equipment.pinInUse = own(*pins.front());
    return isNew;
}

}
