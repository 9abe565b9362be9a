#include "engine/base/Settings.h"

#include "engine/base/Files.h"
#include "engine/base/Guard.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"

namespace engine::Settings {

namespace {

struct Store {
    std::map<std::string, int> ints;
    std::map<std::string, float> floats;
    std::map<std::string, std::string> strings;
    FIELDS(ints, floats, strings)
};

Store store;
std::filesystem::path storeFile;
bool isChanged = false;
std::error_code readFault, saveFault;

constexpr const char* kFormer = ".former";

std::filesystem::path Beside(std::filesystem::path file, const char* ending) { return file += ending; }

JsonResult Read(const std::filesystem::path& file) {
    store = {};
    const auto text = ReadSavedFile(file, readFault);
    JsonResult result = text ? ReadJson(*text, store) : JsonResult{"it can't be read"};
    if (!result) store = {};
    return result;
}

// A second name of what the next version replaces: nothing is written twice.
void KeepFormer() {
    const std::filesystem::path next = Beside(storeFile, ".next");
    std::error_code error;
    std::filesystem::remove(next, error);
    std::filesystem::create_hard_link(storeFile, next, error);
    if (!error) std::filesystem::rename(next, Beside(storeFile, kFormer), error);
}

template <class T> T Get(const std::map<std::string, T>& values, std::string_view key, T fallback) {
    auto found = values.find(std::string(key));
    return found == values.end() ? fallback : found->second;
}

template <class T> void Set(std::map<std::string, T>& values, std::string_view key, T value) {
    auto found = values.find(std::string(key));
    if (found != values.end() && found->second == value) return;
    Remove(key); // it may have been of another type
    values[std::string(key)] = std::move(value);
    isChanged = true;
}

}

void Open(const std::filesystem::path& file) {
    storeFile = file;
    isChanged = false;
    readFault = saveFault = {};
    std::error_code error;
    if (!std::filesystem::exists(file, error)) return void(store = {});
    const JsonResult result = Read(file);
    if (result) return;
    if (readFault) return LogError("The saved settings can't be read: ", readFault.message());
    const std::filesystem::path kept = Beside(file, ".damaged"), former = Beside(file, kFormer);
    std::filesystem::rename(file, kept, error);
    isChanged = bool(Read(former));
    if (isChanged) std::filesystem::create_hard_link(former, file, error); // should nothing be saved now
    LogError("The saved settings are damaged (", result.error, ") and ",
             isChanged ? "go back to their former state" : "start anew", ", the old file is ", kept.string());
}

// What was changed meanwhile counts.
static void ReadAfterFault() {
    Store changed = std::move(store);
    Open(storeFile);
    isChanged = true;
    changed.ints.merge(store.ints);
    changed.floats.merge(store.floats);
    changed.strings.merge(store.strings);
    store = std::move(changed);
}

bool Save() {
    if (!isChanged) return true;
    if (readFault) ReadAfterFault();
    if ((saveFault = readFault)) return false; // they may be whole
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
    std::string name(key);
    return store.ints.contains(name) || store.floats.contains(name) || store.strings.contains(name);
}

void Remove(std::string_view key) {
    std::string name(key);
    if (store.ints.erase(name) + store.floats.erase(name) + store.strings.erase(name)) isChanged = true;
}

void RemoveAll() {
    store = {};
    isChanged = true;
}

}
