// What a database does about damage when it is opened: it goes on with the newest sound state that there is
// (see SavedStates.h), mends the records of that, and notes what players have lost (see SetBack.h).
#pragma once
#include "server/store/SavedStates.h"

namespace game::server {

// Database::OpenNewest makes one, and calls its functions in this order.
class Recovery {
public:
    // Chooses the newest state. Throws if there is only one that must stay, such as a later version's.
    Recovery(const std::filesystem::path& file, const LastChange& last);
    Recovery(const Recovery&) = delete;
    bool IsFirstStart() const { return states.empty(); }
    void TakePlace() const; // puts it in the database's place, before that is opened

    // ---- in the transaction of the first changes
    void MendRecords(Database& database) const; // if any can't be read
    void NoteSetBack(Database& database) const; // if anything is lost

    void Finish(Database& database) const; // once that is committed

private:
    void Choose();
    void FindLoss(std::int64_t lastKnown);

    const std::filesystem::path file;
    const std::vector<SavedState> states; // with the names that files had before TakePlace
    const SavedState* chosen = nullptr;   // the state to go on with; null: nothing can be used
    Condition condition{};                // of that state
    // What is lost with that choice:
    bool isOlder = false;       // the last changes, as when a copy goes on
    bool isBroughtBack = false; // only what was changed since the server has begun anew by mistake
    std::int64_t newest = 0;    // the highest number of a change that there ever was
};

}
