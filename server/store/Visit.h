// A rule's access to the records of players, for the time of one request. Records are read when they are
// asked for, and can be changed in place. In the end, Save writes all that have changed:
//
//     visit.Mine<Wallet>().coin += 100;
//
// A record is read once. After another visit has saved it, a new visit must begin, or Save would undo that.
#pragma once
#include "server/store/RecordKinds.h"
#include "server/store/Store.h"

#include <any>

namespace game::server {

// Who sends a request, and how. The texts are only there during the call.
struct Caller {
    PlayerId player = 0;
    std::string_view token;   // of the sign-in
    std::string_view address; // what the caller calls this server: "http://127.0.0.1:7421"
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
    PlayerId me;              // who asks; the rule of the sign-in sets it
    const std::int64_t now;   // seconds since 1970, by which days begin
    bool keepsAnyway = false; // the changes are saved even if the reply is an error

    // The time for what lasts moments, by a clock of its own: see ServerWorld::now.
    double Moment() const { return store.world.now(); }
    std::int64_t LastSeen(PlayerId player) const { // by the clock of `now`; 0: not lately
        const double moment = store.lobby.LastSeen(player);
        return moment > 0 ? now - std::int64_t(Moment() - moment) : 0;
    }

    // ---- records. Whoever has none gets a new one.

    template <PlayerState T> T& Mine() { return Of<T>(me); }
    template <PlayerState T> T& Of(PlayerId player) {
        std::ignore = &RecordKinds::isKnown<T>; // see there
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
    template <PlayerState T> bool Has() { // whether my record was ever saved
        Mine<T>();
        return states[{me, T::kTopic}].isStored;
    }
    // Saves all records that have changed, one after the other: the caller's Transaction keeps all or none.
    // One that was only looked at isn't saved: anybody can ask about players and clubs that don't exist.
    void Save();

    // ---- other things

    // True the first time for each name, and never again; also not after a restart.
    bool GrantOnce(std::string_view what) { return GrantOnce(me, what); }
    bool GrantOnceToAnybody(std::string_view what) { return GrantOnce(0, what); } // for whoever asks first

    // Ends the match that I am in; `match`: only if it is this one. That needs a visit of its own: all
    // records are saved first, and references to them end.
    void EndMatch(const std::string* match) {
        Save();
        states.clear();
        store.lobby.endMatch(me, match);
    }

private:
    bool GrantOnce(PlayerId player, std::string_view what);
    struct State {
        std::any record;
        bool isStored = false;
        std::string before; // the JSON that is saved, or that of a new record
        std::string (*write)(const std::any& record) = nullptr; // returns the JSON
    };
    void Read(PlayerId player, const char* topic, engine::RecordRef record, State& state);

    std::map<std::pair<PlayerId, std::string_view>, State> states; // by player and topic
};

// A visit of the server itself, without a request. Only Commit keeps what it has changed.
class OwnVisit : public Visit {
public:
    explicit OwnVisit(Store& store, const Caller& caller = {})
        : Visit(store, caller), change(store.database) {}
    void Commit() {
        Save();
        change.Commit();
    }

private:
    Transaction change;
};

}
