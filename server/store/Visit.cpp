#include "server/store/Visit.h"

#include "engine/base/Log.h"
#include "server/store/RecordKinds.h"

namespace game::server {

void Visit::Read(PlayerId player, const char* topic, engine::RecordRef record, State& state) {
    const auto text =
        store.database.Text("SELECT record FROM state WHERE player = ? AND topic = ?", {player, topic});
    if (!text) return;
    if (const engine::JsonResult result = engine::ReadJsonInto(record, *text); !result) {
        store.database.NoteDamage();
        throw DatabaseError(
            engine::Concat("The ", topic, " of player ", player, " can't be read: ", result.error));
    }
    state.before = RecordKinds::WithoutChecksum(*text);
    state.isStored = true;
}

bool Visit::GrantOnce(PlayerId player, std::string_view what) {
    return store.database.Run("INSERT OR IGNORE INTO granted VALUES (?, ?, ?)", {player, what, now}) == 1;
}

void Visit::Save() {
    for (auto& [key, state] : states) {
        std::string text = state.write(state.record);
        if (text == state.before) continue;
        store.database.Run("INSERT OR REPLACE INTO state VALUES (?, ?, ?)",
                           {key.first, key.second, RecordKinds::WithChecksum(key.first, key.second, text)});
        state.before = std::move(text);
        state.isStored = true;
    }
}

}
