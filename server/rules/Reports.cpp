#include "server/rules/Reports.h"

#include "common/records/ReportRecords.h"
#include "common/tables/MatchTables.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Typed.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Bonuses.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Unlocks.h"

namespace game::server {

namespace {

constexpr std::size_t kLongestLetter = 16 << 10;
constexpr int kMostLetters = 1000, kMostOfOne = 5;

// Nobody's first letter is refused because of others at the same address.
bool MayWrite(Visit& visit) {
    const std::string_view from = visit.caller.from;
    const double now = visit.store.world.now();
    Lobby& lobby = visit.store.lobby;
    if (from.empty()) return true;
    if (!lobby.lettersOfOne.Take(std::to_string(visit.me), now)) return false;
    return !visit.store.database.Number("SELECT id FROM letter WHERE player = ? LIMIT 1", {visit.me}) ||
           lobby.letters.Take(from, now);
}

// Letters wait in the server's folder for somebody to read them.
ServerMsg<EmptyResponse> KeepLetter(Visit& visit, const ContactRequest& request) {
    ContactRequest letter = request;
    letter.requestPlayer = {}; // both tell the device's id, by which the player signs in
    letter.deviceInfo.clear();
    const std::string record = engine::WriteJson(letter);
    if (engine::OneLine(letter.content).empty() || record.size() > kLongestLetter)
        return {EErrorCode::Unknow};
    if (!MayWrite(visit)) return {EErrorCode::ServerInnerError}; // "later" is right
    Database& database = visit.store.database;
    database.Run("INSERT INTO letter (player, at, record) VALUES (?, ?, ?)", {visit.me, visit.now, record});
    database.Run("DELETE FROM letter WHERE player = ?1 AND id NOT IN"
                 " (SELECT id FROM letter WHERE player = ?1 ORDER BY id DESC LIMIT ?2)",
                 {visit.me, kMostOfOne});
    // Then one of whoever has written most: a flood doesn't reach the others'.
    database.Run("DELETE FROM letter WHERE (SELECT count(*) FROM letter) > ? AND id ="
                 " (SELECT min(id) FROM letter GROUP BY player ORDER BY count(*) DESC, min(id) LIMIT 1)",
                 {kMostLetters});
    return {.data = EmptyResponse{}};
}

// Only what opens as the player gets on is kept.
ServerMsg<EmptyResponse> TakeEvent(Visit& visit, const EventLogRequest& event) {
    const auto feature = engine::ParseNumber<int>(event.stringParam);
    const bool isFeature = event.eventType == LogEventType::PlayerUnlockStep && feature &&
                           *feature >= int(Features::START) && *feature <= int(Features::END) &&
                           HasOpened(visit, visit.me, Features(*feature));
    if (!isFeature) return {.data = EmptyResponse{}};
    std::vector<int>& features = visit.Mine<Profile>().features;
    if (!std::ranges::count(features, *feature)) features.push_back(*feature);
    return {.data = EmptyResponse{}};
}

// Those that open cards after a match have a limit of their own. The report of a reward may come after what
// it pays for, so that only the video's beginning can be asked for.
ServerMsg<EmptyResponse> CountVideo(Visit& visit, const VideoEventRequest& event) {
    if (!HasVideos(visit)) return {.data = EmptyResponse{}};
    if (event.activity == EVideoActivity::VideoButtonClick &&
        event.channel == EVideoChannel::single_unlock_video)
        visit.Mine<LevelProgress>().videoAt = visit.now;
    if (event.activity == EVideoActivity::VideoReward) CountVideoForChest(visit);
    if (event.activity == EVideoActivity::VideoReward && event.channel != EVideoChannel::arena_video)
        visit.Mine<Profile>().videosWatched++;
    return {.data = EmptyResponse{}};
}

}

// Harmless on a terminal, and nothing in it looks like another letter.
static std::string Quoted(std::string_view text) {
    std::string quoted;
    for (const std::string& line : engine::Split(text, "\n"))
        quoted += engine::Concat("    ", engine::OneLine(line), '\n');
    return quoted;
}

std::string ReportsOf(Database& database) {
    std::string all;
    for (const std::string& record : database.Texts("SELECT record FROM letter ORDER BY id")) {
        ContactRequest letter;
        if (engine::ReadJson(record, letter))
            all +=
                engine::Concat("From ", letter.email.empty() ? "a player" : engine::OneLine(letter.email),
                               " (", engine::OneLine(letter.version), "):\n", Quoted(letter.content), "\n");
    }
    for (const auto& row :
         database.Rows("SELECT each.key, sum(each.value = 1), sum(each.value = 2) FROM state,"
                       " json_each(record, '$.answers') AS each WHERE topic = 'profile' GROUP BY each.key"))
        if (row[1] + row[2] > 0)
            all += engine::Concat("Question ", row[0], ": ", row[1], " yes, ", row[2], " no\n");
    for (const auto& row :
         database.Rows("SELECT json_extract(record, '$.stars') AS stars, count(*) FROM state"
                       " WHERE topic = 'profile' AND stars > 0 GROUP BY stars"))
        all += engine::Concat(row[0], " stars: ", row[1], "\n");
    return all;
}

Routes ReportRoutes() {
    static constexpr Route routes[] = {
        {"Feedback", Kind::Finishes, Follow<KeepLetter>},
        {"EventLog", Kind::Finishes, Follow<TakeEvent>},
        {"AdLog", Kind::Finishes, Follow<CountVideo>},
    };
    return routes;
}

}
