#include "game/core/log/GameLog.h"

#include "engine/base/TypeName.h"
#include "game/core/log/PlayersTerminal.h"
#include "game/core/util/Extensions.h"

#include <ctime>
#include <fstream>
#include <mutex>
#include <unistd.h>

namespace game {

namespace {

std::mutex mutex;
constexpr std::streamoff kMostBytes = 8 << 20;
constexpr std::size_t kMostEarly = 100'000;

std::fstream file;
std::filesystem::path filePath;
std::streamoff readPosition = 0;
bool isForPlayers = false;
std::string early; // written before there is a file

bool OpenFile() {
    file.close();
    file.clear();
    readPosition = 0;
    file.open(filePath, std::ios::in | std::ios::out | std::ios::trunc);
    return bool(file);
}

// What came last counts most: a full file makes room for the next.
void KeepLimit() {
    if (file.tellp() < kMostBytes) return;
    std::error_code none;
    std::filesystem::rename(filePath, filePath.parent_path() / "log-before.txt", none);
    OpenFile();
}

// "12345:1:2024/03/05|14:07:09 "
std::string Prefix() {
    static std::atomic<int> threads = 0;
    thread_local const int number = ++threads;
    std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    char time[32];
    std::strftime(time, sizeof time, "%Y/%m/%d|%H:%M:%S ", &local);
    return engine::Concat(gettid(), ':', number, ':', time);
}

// Servers can cause errors without end.
void TellPlayer(const std::string& line) {
    constexpr int kMostLines = 20; // a second
    static std::time_t second = 0;
    static int lines = 0;
    const std::time_t now = std::time(nullptr);
    if (std::exchange(second, now) != now) lines = 0;
    if (++lines <= kMostLines) std::fputs(line.c_str(), stderr);
    if (lines == kMostLines + 1) std::fputs("There are more errors in log.txt.\n", stderr);
}

// The engine's lines pass no filter on their way to the file, but players' terminals stay quiet.
void WriteToFile(engine::LogLevel level, const std::string& text) {
    constexpr ELogType kinds[] = {ELogType::Log, ELogType::Warning, ELogType::Error};
    std::string line = Prefix() + text + "\n";
    if (level == engine::LogLevel::Error) GameLog::isError = true;
    std::lock_guard lock(mutex);
    if (GameLog::filterLogType == ELogType::Error && level == engine::LogLevel::Error)
        TellPlayer(line);
    else if (level == engine::LogLevel::Error || GameLog::IsLogTypeAllowed(kinds[int(level)]))
        std::fputs(line.c_str(), stderr);
    if (!file.is_open()) {
        if (early.size() < kMostEarly) early += line;
        return;
    }
    file.clear(); // the disk was full, and may have room again
    file.seekp(0, std::ios::end);
    file << line << std::flush;
    KeepLimit();
}

}

void UsePlayersTerminal() {
    isForPlayers = true;
    GameLog::filterLogType = ELogType::Error;
    engine::SetLogSink(WriteToFile);
}

void GameLog::SetFile(const std::filesystem::path& path) {
    std::unique_lock lock(mutex);
    filePath = path;
    if (path.empty())
        file.close();
    else if (OpenFile())
        file << std::exchange(early, {}) << std::flush;
    const bool isLost = !path.empty() && !file.is_open();
    lock.unlock();
    if (isLost) engine::LogError("The log can't be written to ", path.string());
    engine::SetLogSink(isForPlayers || !path.empty() ? engine::LogSink(WriteToFile) : nullptr);
}

std::vector<std::string> GameLog::GetLogContent() {
    std::lock_guard lock(mutex);
    std::vector<std::string> lines;
    file.clear();
    file.seekg(readPosition);
    for (std::string line; std::getline(file, line);) {
        readPosition += std::streamoff(line.size() + 1);
        lines.push_back(std::move(line));
    }
    file.clear();
    return lines;
}

bool GameLog::IsLogTypeAllowed(ELogType type) {
    ELogType filter = filterLogType;
    return logEnabled && (type == ELogType::Exception || (filter != ELogType::Exception && type <= filter));
}

bool GameLog::Passes(ELogType type) {
    if (type == ELogType::Error) isError = true;
    return IsLogTypeAllowed(type);
}

std::string GameLog::Join(const std::vector<Part>& parts) { return ToLongString(parts, " "); }

void GameLog::WriteLine(ELogType type, const std::string& line) {
    if (!IsLogTypeAllowed(type)) return;
    engine::WriteLog(type == ELogType::Log       ? engine::LogLevel::Info
                     : type == ELogType::Warning ? engine::LogLevel::Warning
                                                 : engine::LogLevel::Error,
                     line);
}

void GameLog::LogException(const std::exception& error) {
    isError = true;
    WriteLine(ELogType::Exception, engine::TypeName(typeid(error)) + ": " + error.what());
}

}
