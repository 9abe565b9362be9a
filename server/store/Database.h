// The server's one SQLite file, over one connection. Nothing else may open that file.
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

// Another program has the file open.
class DatabaseInUse : public DatabaseError {
public:
    using DatabaseError::DatabaseError;
};
constexpr int kPatienceWithOthers = 5000; // milliseconds

// What SQLite says.
[[noreturn]] void ThrowDatabaseError(const std::filesystem::path& file, sqlite3* connection, int code);

enum class Durability { PowerCut, Crash }; // what committed changes survive; Crash is enough for tests

class DatabaseCopy;
class LastChange;

class Database {
public:
    using Value = std::variant<std::int64_t, std::string_view>;
    using Values = std::initializer_list<Value>; // for the statement's placeholders

    // Creates the file, or takes one of an earlier version through the steps that it lacks. Whatever is
    // damaged or missing, it goes on with the newest sound state that is left, and keeps what it replaces as
    // "….damaged". This throws, and leaves all as it is, when one is of a newer server, from before
    // version 1.0 or of another program, or can't be read.
    // `isReplaced` is asked before each write. Once another server uses the file, which no lock keeps out,
    // this one leaves all as it is: a write would destroy what both have.
    explicit Database(
        const std::filesystem::path& file, Durability = Durability::PowerCut,
        std::function<bool()> isReplaced = [] { return false; });
    ~Database();

    static constexpr int kApplication = 0x4C414E45; // "LANE": `application_id`
    // Each runs once in a file, and leads to the next version (`user_version`). It may change and delete
    // records: damaged ones are mended before it, JSON functions can read all, and sums are made anew after
    // it. Older records lack newer fields. When a record can't be read after it, or a value has become null,
    // the server doesn't start, and the file stays as it was; so it does at any error: fill a new table with
    // INSERT OR IGNORE. They are only counted: a step that somebody may have run keeps its place and its
    // words. Tests add one.
    static std::vector<const char*> steps;
    static std::int64_t LatestVersion();
    static bool CanDo(const std::string& sql); // in a new database: else this SQLite doesn't know it

    // Call it often. It makes backup copies beside the file, a little each time, and returns to the last one
    // when it has met damage.
    void Maintain(double now);
    // Whether the last change that this process has tried to keep found no room. From any thread.
    static bool LacksRoom() { return lacksRoom; }
    void NoteDamage() { isDamaged = true; } // of a record that can't be read

    int Run(const char* sql, Values values = {}); // returns the number of changed rows
    // The first column of the rows.
    std::optional<std::string> Text(const char* sql, Values values = {});
    std::optional<std::int64_t> Number(const char* sql, Values values = {});
    std::vector<std::string> Texts(const char* sql, Values values = {});
    // All columns, of rows that hold numbers only.
    std::vector<std::vector<std::int64_t>> Rows(const char* sql, Values values = {});

private:
    struct Closer {
        void operator()(sqlite3* connection) const;
    };
    sqlite3* Connection() const; // throws while the database couldn't be opened again
    void OpenNewest();
    void Open();
    void Close();
    void GiveWay();
    void MendRecords();
    void CopyAll();
    void NoteLoss(const char* also = nullptr);
    void Upgrade();
    [[noreturn]] void Throw(int code);
    void Visit(const char* sql, Values values, const std::function<bool(sqlite3_stmt*)>& onRow);
    void Execute(const char* sql); // several statements

    friend class Transaction;
    friend class NoDiskWait;
    const std::filesystem::path file;
    const Durability durability;
    const std::function<bool()> isReplaced;
    std::unique_ptr<sqlite3, Closer> connection;
    std::unique_ptr<DatabaseCopy> copy; // while one is made
    const std::unique_ptr<LastChange> last;
    double copiedAt = 0;
    bool isDamaged = false, isUnhurried = false;
    static inline std::atomic<bool> lacksRoom = false;
};

// All changes until Commit, or none of them. A nested transaction is part of the outer one.
class Transaction {
public:
    explicit Transaction(Database& database);
    ~Transaction();
    Transaction(const Transaction&) = delete;
    void Commit();

private:
    Database& database;
    const bool isPart;
    const std::int64_t changesBefore;
    bool isOpen = true;
};

// While it exists, nobody waits for the disk: what is written outlives the program, but perhaps no power cut
// until the next change by somebody else.
class NoDiskWait {
public:
    explicit NoDiskWait(Database& database);
    ~NoDiskWait();
    NoDiskWait(const NoDiskWait&) = delete;

private:
    void Set(bool isUnhurried);
    Database& database;
};

}
