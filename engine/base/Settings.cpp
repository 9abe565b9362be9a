#include "engine/base/Settings.h"

#include "engine/base/Files.h"
#include "engine/base/Guard.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"

#include <set>

namespace engine::Settings {

namespace {

namespace fs = std::filesystem;

struct Store {
    std::map<std::string, int> ints;
    std::map<std::string, float> floats;
    std::map<std::string, std::string> strings;
    FIELDS(ints, floats, strings)
};

Store store;
fs::path storeFile;
bool isChanged = false;    // since it was read or saved
std::error_code readFault; // why the file couldn't be read, though it is there
std::error_code saveFault;
std::set<std::string> removedUnread; // keys that were removed or set since: such a file may still have them

fs::path Beside(fs::path file, const char* ending) { return file += ending; }
fs::path FormerFile() { return Beside(storeFile, ".former"); }

// Leaves the store as it is, which is empty, when the file can't be used.
JsonResult Read(const fs::path& file) {
    const auto text = ReadSavedFile(file, readFault);
    return text ? ReadJson(*text, store) : JsonResult{"it can't be read"};
}

void GoBackToFormer(const std::string& damage) {
    const fs::path damaged = Beside(storeFile, ".damaged");
    std::error_code ignored;
    fs::rename(storeFile, damaged, ignored);
    const bool hasFormer = bool(Read(FormerFile()));
    isChanged = hasFormer; // so that it is saved; the link is there should nobody do that
    if (hasFormer) fs::create_hard_link(FormerFile(), storeFile, ignored);
    LogError("The saved settings are damaged (", damage, ") and ",
             hasFormer ? "go back to their former state" : "start anew", ", the old file is ",
             damaged.string());
}

// Gives what the next version replaces a second name, so that nothing is written twice.
void KeepFormer() {
    const fs::path next = Beside(storeFile, ".next");
    std::error_code error;
    fs::remove(next, error);
    fs::create_hard_link(storeFile, next, error);
    if (!error) fs::rename(next, FormerFile(), error);
}

// What was changed since the file couldn't be read counts, and the rest comes from the file.
void ReadAfterFault() {
    Store changed = std::move(store);
    const std::set<std::string> removed = removedUnread; // which Open clears
    Open(storeFile);
    for (const std::string& key : removed) Remove(key);
    isChanged = true;
    changed.ints.merge(store.ints);
    changed.floats.merge(store.floats);
    changed.strings.merge(store.strings);
    store = std::move(changed);
}

template <class T> T Get(const std::map<std::string, T>& values, std::string_view key, T fallback) {
    const auto found = values.find(std::string(key));
    return found == values.end() ? fallback : found->second;
}

template <class T> void Set(std::map<std::string, T>& values, std::string_view key, T value) {
    const auto found = values.find(std::string(key));
    if (found != values.end() && found->second == value) return;
    Remove(key); // it may have been of another type
    values[std::string(key)] = std::move(value);
    isChanged = true;
}

}

void Open(const fs::path& file) {
    storeFile = file;
    store = {};
    isChanged = false;
    readFault = saveFault = {};
    removedUnread.clear();
    std::error_code ignored;
    if (!fs::exists(file, ignored)) return;
    const JsonResult result = Read(file);
    if (result) return;
    if (readFault)
        LogError("The saved settings can't be read: ", readFault.message());
    else
        GoBackToFormer(result.error);
}

bool Save() {
    if (!isChanged) return true;
    if (readFault) ReadAfterFault();
    saveFault = readFault;
    if (saveFault) return false; // what can't be read may be whole, and isn't replaced
    if (storeFile.empty()) throw Fault("the settings have no file yet");
    KeepFormer();
    isChanged = !WriteFile(storeFile, WriteReadableJson(store), Sync::Now, &saveFault);
    return !isChanged;
}

std::error_code SaveFault() { return saveFault; }

int GetInt(std::string_view key, int fallback) { return Get(store.ints, key, fallback); }
float GetFloat(std::string_view key, float fallback) { return Get(store.floats, key, fallback); }
std::string GetString(std::string_view key, std::string_view fallback) {
    return Get(store.strings, key, std::string(fallback));
}

void SetInt(std::string_view key, int value) { Set(store.ints, key, value); }
void SetFloat(std::string_view key, float value) {
    if (!std::isfinite(value)) throw Fault("a setting must be a finite number: " + std::string(key));
    Set(store.floats, key, value);
}
void SetString(std::string_view key, std::string_view value) {
    constexpr std::size_t kLongest = 64 << 10; // they are read at each start, and written at each change
    if (value.size() > kLongest) return LogError("The setting ", key, " is too long to be kept");
    Set(store.strings, key, std::string(value));
}

std::vector<std::string> Keys() {
    std::vector<std::string> keys;
    const auto add = [&keys](const auto& values) {
        for (const auto& [key, value] : values) keys.push_back(key);
    };
    add(store.ints);
    add(store.floats);
    add(store.strings);
    return keys;
}

bool Has(std::string_view key) {
    const std::string name(key);
    return store.ints.contains(name) || store.floats.contains(name) || store.strings.contains(name);
}

void Remove(std::string_view key) {
    const std::string name(key);
    const std::size_t count = store.ints.erase(name) + store.floats.erase(name) + store.strings.erase(name);
    if (count > 0) isChanged = true;
    if (readFault) removedUnread.insert(name);
}

void RemoveAll() {
    store = {};
    isChanged = true;
}

}
