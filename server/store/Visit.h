// One request's access to the records of players. Its changes are saved together with the reply, or not at
// all.
#pragma once
#include "server/store/RecordKinds.h"
#include "server/store/Store.h"

#include <any>

namespace game::server {

// The sender of a request. The texts are valid during the call.
struct Caller {
    PlayerId player = 0;
    std::string_view token;
    std::string_view address; // what the caller calls this server, such as "http://127.0.0.1:7421"
    int requestId = 0;
    std::string_view from = {};   // the caller's own address; empty: this machine
    std::string_view record = {}; // of a throw, if the request brings one
};

class Visit {
public:
    Visit(Store& store, const Caller& caller)
        : store(store), tables(store.tables), caller(caller), me(caller.player), now(store.world.Date()) {}
    Visit(const Visit&) = delete;

    Store& store;
    const ServerTables& tables;
    const Caller caller;
    PlayerId me;
    const std::int64_t now;   // seconds since 1970; what lasts moments is timed by `Moment`
    bool keepsAnyway = false; // save the changes even if the reply is an error

    double Moment() const { return store.world.now(); }
    std::int64_t LastSeen(PlayerId player) const { // as `now`; 0: not lately
        const double moment = store.lobby.LastSeen(player);
        return moment > 0 ? now - std::int64_t(Moment() - moment) : 0;
    }
    template <PlayerState T> T& Mine() { return Of<T>(me); }
    template <PlayerState T> T& Of(PlayerId player) {
        std::ignore = &RecordKinds::isKnown<T>;
        State& state = states[{player, T::kTopic}];
        if (!state.record.has_value()) {
            T record;
            Read(player, T::kTopic, engine::JsonRef(record), state);
            state.record = std::move(record);
            state.write = [](const std::any& r) { return engine::WriteJson(std::any_cast<const T&>(r)); };
            if (!state.isStored) state.before = state.write(state.record);
        }
        return std::any_cast<T&>(state.record);
    }
    template <PlayerState T> bool Has() { // whether it was ever saved
        Mine<T>();
        return states[{me, T::kTopic}].isStored;
    }
    // True once for each name, also across restarts and repeated requests.
    bool GrantOnce(std::string_view what) { return GrantOnce(me, what); }
    bool GrantOnceToAnybody(std::string_view what) { return GrantOnce(0, what); } // for the first who asks

    // Saves the changed records. One that was only looked at leaves nothing: anybody can ask about players
    // and clubs that don't exist.
    void Save();
    // The match that I am in ends, by a visit of its own: records that were read before are gone.
    void EndMatch(const std::string* match) { // null: whichever it is
        Save();
        states.clear();
        store.lobby.endMatch(me, match);
    }

private:
    bool GrantOnce(PlayerId player, std::string_view what);
    struct State {
        std::any record;
        bool isStored = false;
        std::string before; // as it is stored, or as a new one begins
        std::string (*write)(const std::any& record) = nullptr;
    };
    void Read(PlayerId player, const char* topic, engine::RecordRef record, State& state);

    std::map<std::pair<PlayerId, std::string_view>, State> states;
};

}
