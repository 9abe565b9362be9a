#include "server/rules/Reports.h"

#include "common/records/ReportRecords.h"
#include "common/tables/MatchTables.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Typed.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Bonuses.h"
#include "server/rules/Unlocks.h"
#include "server/rules/Videos.h"

namespace game::server {

namespace {

// Counts a letter that the caller writes now. False: there were too many lately. Nobody's first letter is
// refused because of others at the same address.
bool TakeLetter(Visit& visit) {
    const std::string_view from = visit.caller.from;
    const double now = visit.store.world.now();
    Lobby& lobby = visit.store.lobby;
    if (from.empty()) return true; // this machine
    if (!lobby.lettersOfOne.Take(std::to_string(visit.me), now)) return false;
    const bool isFirst =
        !visit.store.database.Number("SELECT id FROM letter WHERE player = ? LIMIT 1", {visit.me});
    return isFirst || lobby.letters.Take(from, now);
}

ServerMsg<EmptyResponse> KeepLetter(Visit& visit, const ContactRequest& request) {
    constexpr std::size_t kLongestLetter = 16 << 10; // bytes
    constexpr int kMostLetters = 1000, kMostOfOne = 5;
    ContactRequest letter = request;
    letter.requestPlayer = {}; // both tell the device's id, by which the player signs in
    letter.deviceInfo.clear();
    const std::string record = engine::WriteJson(letter);
    if (engine::OneLine(letter.content).empty() || record.size() > kLongestLetter)
        return {EErrorCode::Unknow};
    if (!TakeLetter(visit)) return {EErrorCode::ServerInnerError}; // the game says "later"
    Database& database = visit.store.database;
    database.Run("INSERT INTO letter (player, at, record) VALUES (?, ?, ?)", {visit.me, visit.now, record});
    database.Run("DELETE FROM letter WHERE player = ?1 AND id NOT IN"
                 " (SELECT id FROM letter WHERE player = ?1 ORDER BY id DESC LIMIT ?2)",
                 {visit.me, kMostOfOne});
    // When there are too many in all, whoever has written most loses one: a flood drives out its own.
    database.Run("DELETE FROM letter WHERE (SELECT count(*) FROM letter) > ? AND id ="
                 " (SELECT min(id) FROM letter GROUP BY player ORDER BY count(*) DESC, min(id) LIMIT 1)",
                 {kMostLetters});
    return {.data = EmptyResponse{}};
}

// Games report many events. Only features that open as the player gets on are kept.
ServerMsg<EmptyResponse> TakeEvent(Visit& visit, const EventLogRequest& event) {
    const auto feature = engine::ParseNumber<int>(event.stringParam);
    const bool isFeature = event.eventType == LogEventType::PlayerUnlockStep && feature &&
                           *feature >= int(Features::START) && *feature <= int(Features::END) &&
                           HasOpened(visit, visit.me, Features(*feature));
    std::vector<int>& features = visit.Mine<Profile>().features;
    if (isFeature && !std::ranges::count(features, *feature)) features.push_back(*feature);
    return {.data = EmptyResponse{}};
}

ServerMsg<EmptyResponse> CountVideo(Visit& visit, const VideoEventRequest& event) {
    if (!HasVideos(visit)) return {.data = EmptyResponse{}};
    // That a video has ended may be reported after the request that it pays for. So its beginning is noted.
    const bool hasBegun = event.activity == EVideoActivity::VideoButtonClick;
    if (hasBegun && event.channel == EVideoChannel::single_unlock_video)
        visit.Mine<LevelProgress>().videoAt = visit.now;
    const bool hasEnded = event.activity == EVideoActivity::VideoReward;
    if (hasEnded) CountVideoForChest(visit);
    const bool isForCard = event.channel == EVideoChannel::arena_video; // these have a limit of their own
    if (hasEnded && !isForCard) visit.Mine<Profile>().videosWatched++;
    return {.data = EmptyResponse{}};
}

}

// Each line is set in, so that none looks like the beginning of a letter, and is harmless on a terminal.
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
        if (!engine::ReadJson(record, letter)) continue;
        const std::string sender = letter.email.empty() ? "a player" : engine::OneLine(letter.email);
        all += engine::Concat("From ", sender, " (", engine::OneLine(letter.version), "):\n",
                              Quoted(letter.content), "\n");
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

static constexpr Route kReportRoutes[] = {
    {"Feedback", Kind::Finishes, Follow<KeepLetter>},
    {"EventLog", Kind::Finishes, Follow<TakeEvent>},
    {"AdLog", Kind::Finishes, Follow<CountVideo>},
};
Routes ReportRoutes() { return kReportRoutes; }

}
