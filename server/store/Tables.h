// The tables of the server's database, as SQL that makes those that are missing. It is the first of the steps
// in Database.h, so it stays as it is.
//
// Copies of a database, and files that were put aside, are read as they were written: `state`, `identity`,
// `identity_copy`, `written` and `granted` keep their columns, whatever a later step adds.
#pragma once

namespace game::server {

inline constexpr const char* kTables =
    // Players. `token` is that of their sign-in, and `identity` has the names by which they sign in: both are
    // digests.
    "CREATE TABLE IF NOT EXISTS player (id INTEGER PRIMARY KEY, token TEXT UNIQUE) STRICT;"
    "CREATE TABLE IF NOT EXISTS identity (name TEXT PRIMARY KEY, player INTEGER NOT NULL)"
    " STRICT, WITHOUT ROWID;"
    // Repeats each identity, so that a damaged character is noticed. Identities are added and deleted, never
    // updated: so there is no trigger for that.
    "CREATE TABLE IF NOT EXISTS identity_copy (name TEXT PRIMARY KEY, player INTEGER NOT NULL,"
    " negative INTEGER NOT NULL) STRICT, WITHOUT ROWID;"
    "CREATE TRIGGER IF NOT EXISTS identity_added AFTER INSERT ON identity BEGIN"
    " DELETE FROM identity_copy WHERE name = NEW.name;"
    " INSERT INTO identity_copy VALUES (NEW.name, NEW.player, -NEW.player); END;"
    "CREATE TRIGGER IF NOT EXISTS identity_removed AFTER DELETE ON identity BEGIN"
    " DELETE FROM identity_copy WHERE name = OLD.name; END;"
    // Early servers knew a device by a digest that would open its account on other servers, too.
    "DELETE FROM identity WHERE name LIKE 'device %';"
    // All that players have, as records: see RecordKinds.h.
    "CREATE TABLE IF NOT EXISTS state (player INTEGER, topic TEXT, record TEXT NOT NULL,"
    " PRIMARY KEY (player, topic)) STRICT, WITHOUT ROWID;"
    // For searches of players. Queries must repeat these expressions. Many players may have the same name:
    // with `lastDay` in the index, those who were here last are found without a look at all of them.
    "CREATE INDEX IF NOT EXISTS players_by_name ON state (json_extract(record, '$.name') COLLATE NOCASE,"
    " json_extract(record, '$.lastDay'), player) WHERE topic = 'profile';"
    "CREATE INDEX IF NOT EXISTS players_by_outside_name ON state"
    " (json_extract(record, '$.facebookName') COLLATE NOCASE, json_extract(record, '$.lastDay'), player)"
    " WHERE topic = 'profile';"
    "CREATE INDEX IF NOT EXISTS invitation_code ON state (json_extract(record, '$.code'))"
    " WHERE topic = 'invitations';"
    // What a player gets only once: see Visit::GrantOnce.
    "CREATE TABLE IF NOT EXISTS granted (player INTEGER, what TEXT, at INTEGER NOT NULL,"
    " PRIMARY KEY (player, what)) STRICT, WITHOUT ROWID;"
    // The number of the last change, twice, and the version of the file, which stands elsewhere, too. So
    // damage to them is noticed.
    "CREATE TABLE IF NOT EXISTS written (number INTEGER NOT NULL, again INTEGER NOT NULL,"
    " version INTEGER NOT NULL) STRICT;"
    "INSERT INTO written SELECT 0, 0, 0 WHERE NOT EXISTS (SELECT 1 FROM written);"
    // Answers of the game server: see Replies.h.
    "CREATE TABLE IF NOT EXISTS reply (token TEXT, route TEXT, request INTEGER, at INTEGER NOT NULL,"
    " body TEXT NOT NULL, asked TEXT NOT NULL DEFAULT '', PRIMARY KEY (token, route, request)) STRICT;"
    "CREATE INDEX IF NOT EXISTS reply_age ON reply (at);"
    "CREATE TABLE IF NOT EXISTS letter (id INTEGER PRIMARY KEY, player INTEGER, at INTEGER NOT NULL,"
    " record TEXT NOT NULL) STRICT;"
    "CREATE INDEX IF NOT EXISTS letters_of_player ON letter (player);"
    // Matches in progress: see KeptMatches.h.
    "CREATE TABLE IF NOT EXISTS match (id TEXT PRIMARY KEY, record TEXT NOT NULL) STRICT;"
    "CREATE TABLE IF NOT EXISTS turn (match TEXT, number INTEGER, record TEXT NOT NULL,"
    " PRIMARY KEY (match, number)) STRICT, WITHOUT ROWID;"
    // For searches of clubs. `name` is in lower case, and `part` is the name from each of its characters on.
    // `room` is 0 when a club is full, and 2 for those of sparring partners.
    "CREATE TABLE IF NOT EXISTS club (id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT NOT NULL UNIQUE,"
    " room INTEGER NOT NULL, rating INTEGER NOT NULL) STRICT;"
    "CREATE INDEX IF NOT EXISTS club_room ON club (room, id, rating);"
    "CREATE TABLE IF NOT EXISTS clubname (part TEXT, club INTEGER, PRIMARY KEY (part, club))"
    " STRICT, WITHOUT ROWID;"
    "CREATE TABLE IF NOT EXISTS clubpoints (season INTEGER, club INTEGER, points INTEGER NOT NULL,"
    " PRIMARY KEY (season, club)) STRICT, WITHOUT ROWID;"
    "CREATE INDEX IF NOT EXISTS clubpoints_best ON clubpoints (season, points);"
    "CREATE TABLE IF NOT EXISTS clubmessage (id INTEGER PRIMARY KEY AUTOINCREMENT, club INTEGER NOT NULL,"
    " record TEXT NOT NULL) STRICT;"
    "CREATE INDEX IF NOT EXISTS clubmessage_club ON clubmessage (club, id);"
    // A player's place in each season. A league has several rooms, in which players are ranked by `points`,
    // their rating, and `at`, when they reached it.
    "CREATE TABLE IF NOT EXISTS league (player INTEGER, season INTEGER, level INTEGER NOT NULL,"
    " room INTEGER NOT NULL, points INTEGER NOT NULL, at INTEGER NOT NULL, PRIMARY KEY (player, season))"
    " STRICT, WITHOUT ROWID;"
    "CREATE INDEX IF NOT EXISTS league_room ON league (season, level, room);"
    "CREATE TABLE IF NOT EXISTS cups (season INTEGER, player INTEGER, won INTEGER NOT NULL,"
    " PRIMARY KEY (season, player)) STRICT, WITHOUT ROWID;"
    "CREATE INDEX IF NOT EXISTS cups_best ON cups (season, won);";

}
