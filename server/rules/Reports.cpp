// What the game tells its makers.
#include "common/records/ReportRecords.h"
#include "server/rules/AllRoutes.h"

namespace game::server {

namespace {

constexpr std::size_t kLongestLetter = 16 << 10;
constexpr int kMostLetters = 1000;

// Letters wait in the server's folder for somebody to read them.
ServerMsg<EmptyResponse> KeepLetter(Visit& visit, const ContactRequest& request) {
    ContactRequest letter = request;
    letter.requestPlayer = {}; // both tell the device's id, by which the player signs in
    letter.deviceInfo.clear();
    const std::string record = engine::WriteJson(letter);
    if (letter.content.empty() || record.size() > kLongestLetter) return {EErrorCode::Unknow};
    Database& database = visit.store.database;
    database.Run("INSERT INTO letter (player, at, record) VALUES (?, ?, ?)", {visit.me, visit.now, record});
    database.Run("DELETE FROM letter WHERE id <= (SELECT max(id) FROM letter) - ?", {kMostLetters});
    return {.data = EmptyResponse{}};
}

// Nobody counts these here.
template <class Report> ServerMsg<EmptyResponse> Thank(Visit&, const Report&) {
    return {.data = EmptyResponse{}};
}

}

Routes ReportRoutes() {
    static constexpr Route routes[] = {
        {"Feedback", Kind::Changes, Follow<KeepLetter>},
        {"EventLog", Kind::Asks, Follow<Thank<EventLogRequest>>},
        {"AdLog", Kind::Asks, Follow<Thank<VideoEventRequest>>},
    };
    return routes;
}

}
