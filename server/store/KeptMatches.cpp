#include "server/store/KeptMatches.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"

namespace game::server::KeptMatches {

void Keep(Database& database, const MatchPlan& plan) {
    database.Run("INSERT OR REPLACE INTO match VALUES (?, ?)", {plan.id, engine::WriteJson(plan)});
}

void KeepTurn(Database& database, const std::string& match, int turn, const std::string& record) {
    database.Run("INSERT OR REPLACE INTO turn VALUES (?, ?, ?)", {match, std::int64_t(turn), record});
}

std::size_t CountTurns(Database& database, const std::string& match) {
    return std::size_t(*database.Number("SELECT count(*) FROM turn WHERE match = ?", {match}));
}

bool IsKept(Database& database, const std::string& match) {
    return database.Number("SELECT 1 FROM match WHERE id = ?", {match}).has_value();
}

bool Forget(Database& database, const std::string& match) {
    database.Run("DELETE FROM turn WHERE match = ?", {match});
    return database.Run("DELETE FROM match WHERE id = ?", {match}) == 1;
}

std::vector<MatchPlan> All(Database& database) {
    std::vector<MatchPlan> kept;
    for (const std::string& id : database.Texts("SELECT id FROM match")) {
        MatchPlan plan;
        const auto record = database.Text("SELECT record FROM match WHERE id = ?", {id});
        const engine::JsonResult result = engine::ReadJson(record.value_or(""), plan);
        const bool isSound = result && plan.id == id && std::ranges::min(plan.players) > 0;
        if (isSound) {
            kept.push_back(std::move(plan));
            continue;
        }
        engine::LogError("The match ", id, " can't be read, and ends: ", result.error);
        Forget(database, id);
    }
    return kept;
}

std::vector<std::string> TurnsOf(Database& database, const std::string& match) {
    return database.Texts("SELECT record FROM turn WHERE match = ? ORDER BY number", {match});
}

}
