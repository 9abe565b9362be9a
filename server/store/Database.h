// The server's database: one SQLite file, over one connection. Nothing else may open that file. Records of
// players are read and written through a Visit; this is below that, and for all other tables.
#pragma once
#include <atomic>
#include <filesystem>
#include <functional>
#include <initializer_list>
#include <stdexcept>
#include <variant>

struct sqlite3;
struct sqlite3_stmt;

namespace game::server {

// The disk is full, or the file is damaged, foreign or can't be read. Ends the request that met it.
class DatabaseError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// Another program has the file open, or another server has taken over.
class DatabaseInUse : public DatabaseError {
public:
    using DatabaseError::DatabaseError;
};
constexpr int kPatienceWithOthers = 5000; // milliseconds that a file may be in use before this is thrown

[[noreturn]] void ThrowDatabaseError(const std::filesystem::path& file, sqlite3* connection, int code);

// What changes survive once they are committed. Crash is faster, and enough for tests.
enum class Durability { PowerCut, Crash };

class DatabaseCopy;
class LastChange;

class Database {
public:
    using Value = std::variant<std::int64_t, std::string_view>;
    using Values = std::initializer_list<Value>; // for the placeholders of a statement

    // Creates the file, or takes one of an earlier version through the steps that it lacks. If it is damaged
    // or missing, the newest sound state takes its place (see Recovery.h), and what was there is kept as
    // "….damaged".
    //
    // Throws, and leaves all as it is, when a file there can't be read, or is of another program, a later
    // version or one before 1.0.
    //
    // `isReplaced` is asked before each write. It is true once a server on another machine uses the file,
    // which no lock keeps out. Then this one writes no more, since that would destroy what both have.
    explicit Database(
        const std::filesystem::path& file, Durability = Durability::PowerCut,
        std::function<bool()> isReplaced = [] { return false; });
    ~Database();

    // ---- statements. In `sql`, each ? stands for the next of the values.

    int Run(const char* sql, Values values = {}); // returns the number of changed rows
    // The first column of the first row; nothing without rows.
    std::optional<std::string> Text(const char* sql, Values values = {});
    std::optional<std::int64_t> Number(const char* sql, Values values = {});
    // The first column of all rows.
    std::vector<std::string> Texts(const char* sql, Values values = {});
    // All rows, which may only hold numbers.
    std::vector<std::vector<std::int64_t>> Rows(const char* sql, Values values = {});
    void Execute(const std::string& sql); // may hold several statements

    // ---- versions

    // SQL that has changed the tables since the first version. Each step is run once in a file, and leads to
    // its next version (`user_version`). A new one is added at the end; those that somebody may have run stay
    // as they are, since files only know how many they have been through. Tests add one.
    //
    // A step may change and delete records. Damaged ones are mended before it, so that JSON functions can
    // read all, and checksums are made anew after it. Older records lack newer fields. If a step fails, or a
    // record can't be read after it, or a value has become null, the server doesn't start, and the file stays
    // as it was. So fill a new table with INSERT OR IGNORE.
    static std::vector<const char*> steps;
    static std::int64_t LatestVersion();
    static constexpr int kApplication = 0x4C414E45; // "LANE", by which a file is known (`application_id`)
    // Whether this SQL works in a new database. If not, this version of SQLite doesn't know it.
    static bool CanDo(const std::string& sql);

    // ---- care

    // Call it often. It copies the file, a little each time. After damage, it opens the newest sound state.
    void Maintain(double now);
    void NoteDamage() { isDamaged = true; } // a record can't be read
    // Whether the disk had no room for the last change of this process. Any thread may ask.
    static bool LacksRoom() { return lacksRoom; }

private:
    void OpenNewest();
    void Open();
    void Upgrade(); // by the steps that the file lacks
    void Close();
    void CopyAll();
    void GiveWay(); // throws once another server uses the file

    // ---- statements
    sqlite3* Connection() const; // throws while the database couldn't be opened again
    // Calls `onRow` for each row, until it returns false.
    void ForEachRow(const char* sql, Values values, const std::function<bool(sqlite3_stmt*)>& onRow);
    [[noreturn]] void Throw(int code);

    friend class Transaction;
    friend class NoDiskWait;
    const std::filesystem::path file;
    const Durability durability;
    const std::function<bool()> isReplaced;
    std::unique_ptr<sqlite3, int (*)(sqlite3*)> connection;
    std::unique_ptr<DatabaseCopy> copy; // while one is made
    const std::unique_ptr<LastChange> last;
    double copiedAt = 0;      // when the last copy was begun; 0: none since the database was opened
    bool isDamaged = false;   // Maintain has to open the newest sound state
    bool waitsForDisk = true; // see NoDiskWait
    static inline std::atomic<bool> lacksRoom = false;
};

// All changes until Commit are made, or none of them. A transaction within another is part of that.
class Transaction {
public:
    explicit Transaction(Database& database);
    ~Transaction();
    Transaction(const Transaction&) = delete;
    void Commit();

private:
    Database& database;
    const bool isPart;                // of another transaction
    const std::int64_t changesBefore; // how many rows the connection had changed
    bool isOpen = true;
};

// While it exists, changes don't wait for the disk. They outlive the program, but perhaps no power cut until
// the next change without it. For changes that are many, or matter little. One within another ends both.
class NoDiskWait {
public:
    explicit NoDiskWait(Database& database);
    ~NoDiskWait();
    NoDiskWait(const NoDiskWait&) = delete;

private:
    void Set(bool waitsForDisk);
    Database& database;
};

}
