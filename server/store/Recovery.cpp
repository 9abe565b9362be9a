#include "server/store/Recovery.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/store/DatabaseCopy.h"
#include "server/store/DatabaseFiles.h"
#include "server/store/RecordKinds.h"
#include "server/store/SetBack.h"

namespace game::server {

namespace fs = std::filesystem;

namespace {

const char* TroubleWith(Condition condition) {
    using enum Condition;
    switch (condition) {
    case Damaged:
        return " is damaged";
    case Blank:
        return " holds nothing";
    case Foreign:
        return " belongs to another program";
    case Earlier:
        return " comes from before version 1.0, and can't be used";
    case Newer:
        return " belongs to a newer server";
    case Spoilt:
        return " has records that can't be read";
    case Whole:
        break;
    }
    return "";
}

// It can't be used here, but elsewhere.
bool MustStay(Condition found) { return found > Condition::Blank && found < Condition::Spoilt; }
// One damaged byte can make a file look spoilt, or like that of another program.
bool IsCertain(Condition found) { return found > Condition::Foreign && found != Condition::Spoilt; }

}

Recovery::Recovery(const fs::path& file, const LastChange& last) : file(file), states(SavedStates(file)) {
    const std::int64_t lastKnown = last.Read();
    Choose();
    FindLoss(lastKnown);
}

// ---- the newest state

// The first state that holds anything; or the best of equally new ones, if that isn't certain.
void Recovery::Choose() {
    for (const SavedState& state : states) {
        // Where a file doesn't tell its number, the order alone says what is newer.
        const bool isAsNew = chosen && state.lastChange && state.lastChange >= chosen->lastChange &&
                             state.begunAnew == chosen->begunAnew;
        if (condition > Condition::Blank && (IsCertain(condition) || !isAsNew)) break;
        const Condition found = ConditionOf(state);
        if (found != Condition::Whole && !IsAside(state.file))
            engine::LogWarning(state.file.string(), state.log.empty() ? "" : " with its log",
                               TroubleWith(found));
        if (found > condition) {
            chosen = &state;
            condition = found;
        }
    }
    if (MustStay(condition)) throw DatabaseError(chosen->file.string() + TroubleWith(condition));
}

// `lastKnown`: the number of the last change; 0: unknown.
void Recovery::FindLoss(std::int64_t lastKnown) {
    newest = lastKnown;
    for (const SavedState& each : states) newest = std::max(newest, each.lastChange);
    if (lastKnown > 0)
        isOlder = (chosen ? chosen->lastChange : 0) < lastKnown;
    else
        isOlder = !states.empty() && (!chosen || chosen->file != file);
    // True as well if the last start was interrupted while it did this.
    isBroughtBack = chosen && std::ranges::any_of(states, [&](const SavedState& other) {
                        const bool wasInPlace = other.file == file && chosen->file != file;
                        return other.begunAnew > chosen->begunAnew &&
                               (wasInPlace || other.lastChange > chosen->lastChange);
                    });
}

// Makes this state the database, and puts aside what isn't part of it. Without a file, that is all. Returns
// where the former database is now; empty if it is part of the state.
//
// It only renames files, which needs no room on the disk. If it is interrupted, the next start finds the same
// state again.
static fs::path PutInPlace(const SavedState& state, const fs::path& file) {
    const fs::path log = LogOf(file);
    std::vector<const char*> others; // endings of what isn't part of the state
    if (state.file != file) others.push_back("");
    if (state.log != log) others.push_back(kLogEnding);
    const fs::path aside = PutAside(file, others);
    // This is left when a new database was just being made. SQLite would empty whatever is there now.
    fs::remove(Beside(file, "-journal"));
    if (!state.log.empty() && state.log != log) fs::rename(state.log, log);
    if (!state.file.empty() && state.file != file) fs::rename(state.file, file);
    return state.file != file ? aside : "";
}

void Recovery::TakePlace() const {
    const SavedState state = chosen ? *chosen : SavedState{};
    const bool replacesSound = chosen && state.file != file && HoldsSomething(file) &&
                               ConditionOf({.file = file}) == Condition::Whole;
    const fs::path before = PutInPlace(state, file);
    if (replacesSound)
        engine::LogWarning(file.string(), isBroughtBack ? " had begun anew beside " : " was older than ",
                           state.file.filename().string(), ", which takes its place. It is kept as ",
                           before.filename().string(),
                           "; to go back to it, take all other files out of the folder");
    const bool lacksPartOfLog = isOlder && !state.log.empty();
    if (lacksPartOfLog || condition == Condition::Spoilt) CopyAside(file);
}

// ---- damaged records

namespace {

fs::path FolderOfUpgraded(const fs::path& copy) { return copy.string() + "-upgraded"; }
void RemoveUpgraded(const fs::path& copy) {
    std::error_code none;
    fs::remove_all(FolderOfUpgraded(copy), none);
}

// Makes another copy of this copy, and takes it through the steps that it lacks. Empty when it can't be used.
// Throws when there is no room for it: records would begin anew which the copy still has.
fs::path Upgraded(const fs::path& copy) {
    RemoveUpgraded(copy);
    const fs::path upgraded = FolderOfUpgraded(copy) / "server.db";
    const bool isDone = engine::RunGuarded("copy of an earlier version", [&] {
        fs::create_directory(upgraded.parent_path());
        fs::copy_file(copy, upgraded);
        Database(upgraded, Durability::Crash); // does the steps, and ends
    });
    if (isDone) return upgraded;
    RemoveUpgraded(copy);
    constexpr std::uintmax_t kCopies = 4; // with its log, and copies of its own
    if (fs::space(copy.parent_path()).available < kCopies * fs::file_size(copy))
        throw DatabaseError(engine::Concat("no room beside ", copy.string(), ", which damaged records need"));
    return "";
}

// Returns under which names the sound copies can be read, the newest first.
std::vector<std::string> AttachCopies(Database& database, const fs::path& file) {
    std::vector<std::string> names;
    const auto version = database.Number("PRAGMA main.user_version");
    int attached = 0;
    // False for a copy of another version, which lacks what a step has changed, and has what it has deleted.
    const auto attach = [&](const fs::path& source) {
        const std::string name = engine::Concat("copy", attached++);
        database.Run(engine::Concat("ATTACH ? AS ", name).c_str(), {source.string()});
        if (database.Number(engine::Concat("PRAGMA ", name, ".user_version").c_str()) != version)
            return false;
        names.push_back(name);
        return true;
    };
    for (const auto& each : DatabaseCopy::Of(file)) {
        if (!HoldsSomething(each) || ConditionOf({.file = each}) != Condition::Whole) continue;
        if (attach(each) || version != Database::LatestVersion()) continue;
        const fs::path upgraded = Upgraded(each);
        if (!upgraded.empty()) attach(upgraded);
    }
    return names;
}

// In place of an earlier loss. `also`: another name of SetBack.h.
void NoteLoss(Database& database, const char* also = nullptr) {
    database.Run("DELETE FROM granted WHERE player = 0 AND what LIKE ? || '%' AND what != ?",
                 {kSetBack, kSetBackFrom});
    for (const char* what : {kSetBack, also})
        if (what) database.Run("INSERT INTO granted VALUES (0, ?, 0)", {what});
}

// Damaged records get another topic. Copies fill the gaps, the first one first.
void ReplaceDamaged(Database& database, const std::vector<std::string>& copies) {
    database.Execute(
        engine::Concat("UPDATE OR REPLACE state SET topic = topic || ' damaged'", RecordKinds::kWhereWrong));
    database.Execute("DELETE FROM identity_copy WHERE player != -negative;"
                     "INSERT OR REPLACE INTO identity SELECT name, player FROM identity_copy;"
                     "INSERT OR IGNORE INTO identity_copy SELECT name, player, -player FROM identity");
    // No record is ever deleted. So what a copy has, and is missing here, was damaged.
    for (const std::string& source : copies)
        database.Execute(engine::Concat(
            "INSERT OR IGNORE INTO state SELECT player, topic, record FROM ", source,
            ".state; INSERT OR IGNORE INTO identity SELECT name, player FROM ", source, ".identity"));
}

}

// A record that can't be read would shut its player out. The latest copy of it that can be read takes its
// place, or else it begins anew.
void Recovery::MendRecords(Database& database) const {
    if (condition != Condition::Spoilt) return;
    const auto copies = AttachCopies(database, file);
    const auto wrong = database.Texts(
        engine::Concat("SELECT player || ' ' || topic FROM state", RecordKinds::kWhereWrong).c_str());
    const auto identities = database.Number("SELECT count(*) FROM identity");
    for (const std::string& record : wrong) engine::LogError("The database has a damaged record: ", record);

    // Indexes go first, and are made anew at the end: they can't let go of a text that is no JSON.
    constexpr const char* kIndexes =
        " FROM sqlite_schema WHERE type = 'index' AND tbl_name = 'state' AND sql IS NOT NULL";
    const auto indexes = database.Texts(engine::Concat("SELECT sql", kIndexes).c_str());
    for (const std::string& name : database.Texts(engine::Concat("SELECT name", kIndexes).c_str()))
        database.Execute("DROP INDEX " + name);
    ReplaceDamaged(database, copies);
    for (const std::string& index : indexes) database.Execute(index);
    if (!wrong.empty() || database.Number("SELECT count(*) FROM identity") < identities) NoteLoss(database);
}

// ---- what players have lost

void Recovery::NoteSetBack(Database& database) const {
    if (!isOlder && !isBroughtBack) return;
    if (isBroughtBack) {
        NoteLoss(database, kBroughtBack);
    } else {
        engine::LogError(file.string(), ": the last changes are lost, ",
                         chosen ? "it goes on with " + chosen->file.string() : "and there is no sound copy");
        NoteLoss(database, condition <= Condition::Blank ? kBegunAnew : nullptr);
    }
    database.Run("INSERT OR REPLACE INTO granted VALUES (0, ?, ?)",
                 {kSetBackFrom, chosen ? chosen->lastChange : 0});
    // With this number, all that was put aside is older from now on, whatever a log seems to add to it.
    constexpr std::int64_t kFurther = 100'000; // far more than a log ever holds
    const std::int64_t number = newest + kFurther;
    database.Run("UPDATE written SET number = ?1, again = ?1", {number});
    // Games ask for messages after the last one that they know: the next one gets a higher number than any
    // before.
    database.Run("INSERT INTO clubmessage SELECT max(?, ifnull(max(id), 0) + ?), 0, '' FROM clubmessage",
                 {number, kFurther});
    database.Run("DELETE FROM clubmessage WHERE club = 0");
}

void Recovery::Finish(Database& database) const {
    for (const std::string& name : // of AttachCopies
         database.Texts("SELECT name FROM pragma_database_list WHERE name LIKE 'copy%'"))
        database.Execute("DETACH " + name);
    for (const auto& each : DatabaseCopy::Of(file)) RemoveUpgraded(each);
    // The log already has the new number of NoteSetBack, and the file still the former one. Until the file
    // has it, too, kSetBackFrom shows the next start that they belong together.
    if (database.Number("SELECT 1 FROM granted WHERE player = 0 AND what = ?", {kSetBackFrom})) {
        database.Execute("PRAGMA wal_checkpoint(TRUNCATE)");
        database.Run("DELETE FROM granted WHERE player = 0 AND what = ?", {kSetBackFrom});
    }
    // It was compared with all others, and need not be again.
    if (chosen && chosen->begunAnew)
        database.Run("UPDATE granted SET at = 1 WHERE player = 0 AND what = ?", {kBegunAnew});
}

}
