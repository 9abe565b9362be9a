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

bool isPlayersTerminal = false; // set once, at the start of the program

std::mutex logMutex; // guards all that follows
std::fstream logFile;
std::filesystem::path logPath;
std::streamoff readPosition = 0; // how far GetLogContent has read
std::string linesBeforeFile;     // written before there is a file: the next one begins with them

// ---- the file

bool OpenEmptyFile() {
    logFile.close();
    logFile.clear();
    readPosition = 0;
    logFile.open(logPath, std::ios::in | std::ios::out | std::ios::trunc);
    return bool(logFile);
}

// False when the file can't be written. Without a path, there is none from now on.
bool SwitchFile(const std::filesystem::path& path) {
    std::lock_guard lock(logMutex);
    logPath = path;
    if (path.empty()) {
        logFile.close();
        return true;
    }
    if (!OpenEmptyFile()) return false;
    logFile << linesBeforeFile << std::flush;
    linesBeforeFile.clear();
    return true;
}

// The newest lines count most: a full file makes room for them.
void StartAnewWhenFull() {
    constexpr std::streamoff kFullBytes = 8 << 20;
    if (logFile.tellp() < kFullBytes) return;
    std::error_code none; // the file starts anew also if its lines are lost by that
    std::filesystem::rename(logPath, logPath.parent_path() / "log-before.txt", none);
    OpenEmptyFile();
}

void WriteToFile(const std::string& line) {
    constexpr std::size_t kMostBytesBeforeFile = 100'000;
    if (!logFile.is_open()) {
        if (linesBeforeFile.size() < kMostBytesBeforeFile) linesBeforeFile += line;
        return;
    }
    logFile.clear(); // the disk was perhaps full, and may have room again
    logFile.seekp(0, std::ios::end);
    logFile << line << std::flush;
    StartAnewWhenFull();
}

// ---- the terminal

// Servers can cause errors without end, of which the player needs only the first. `logMutex` guards this too.
void PrintLimited(const std::string& line) {
    constexpr int kMostLinesPerSecond = 20;
    static std::time_t second = 0;
    static int linesInSecond = 0;
    const std::time_t now = std::time(nullptr);
    if (now != second) {
        second = now;
        linesInSecond = 0;
    }
    linesInSecond++;
    if (linesInSecond <= kMostLinesPerSecond) std::fputs(line.c_str(), stderr);
    if (linesInSecond == kMostLinesPerSecond + 1) std::fputs("There are more errors in log.txt.\n", stderr);
}

void PrintInTerminal(engine::LogLevel level, const std::string& line) {
    const bool isError = level == engine::LogLevel::Error;
    const ELogType type = level == engine::LogLevel::Warning ? ELogType::Warning : ELogType::Log;
    if (isError && GameLog::filterLogType == ELogType::Error) // as for players: the terminal is to be quiet
        PrintLimited(line);
    else if (isError || GameLog::IsLogTypeAllowed(type))
        std::fputs(line.c_str(), stderr);
}

// ---- both

// "12345:1:2024/03/05|14:07:09 ": this thread's number by the system, its number by us from 1 on, the time.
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

// Every line of the engine comes here, and those of GameLog that its filter lets pass. The engine's are only
// filtered for the terminal: the file has them all.
void WriteEverywhere(engine::LogLevel level, const std::string& text) {
    const std::string line = Prefix() + text + "\n";
    if (level == engine::LogLevel::Error) GameLog::isError = true;
    std::lock_guard lock(logMutex);
    PrintInTerminal(level, line);
    WriteToFile(line);
}

engine::LogLevel LevelOf(ELogType type) {
    if (type == ELogType::Log) return engine::LogLevel::Info;
    if (type == ELogType::Warning) return engine::LogLevel::Warning;
    return engine::LogLevel::Error;
}

}

void UsePlayersTerminal() {
    isPlayersTerminal = true;
    GameLog::filterLogType = ELogType::Error;
    engine::SetLogSink(WriteEverywhere);
}

void GameLog::SetFile(const std::filesystem::path& path) {
    if (!SwitchFile(path)) engine::LogError("The log can't be written to ", path.string());
    const bool isOurs = isPlayersTerminal || !path.empty();
    engine::SetLogSink(isOurs ? engine::LogSink(WriteEverywhere) : nullptr);
}

std::vector<std::string> GameLog::GetLogContent() {
    std::lock_guard lock(logMutex);
    std::vector<std::string> lines;
    logFile.clear();
    logFile.seekg(readPosition);
    for (std::string line; std::getline(logFile, line);) {
        readPosition += std::streamoff(line.size() + 1);
        lines.push_back(std::move(line));
    }
    logFile.clear();
    return lines;
}

bool GameLog::IsLogTypeAllowed(ELogType type) {
    const ELogType filter = filterLogType;
    if (!logEnabled) return false;
    return type == ELogType::Exception || (filter != ELogType::Exception && type <= filter);
}

bool GameLog::NoteAndFilter(ELogType type) {
    if (type == ELogType::Error || type == ELogType::Exception) isError = true;
    return IsLogTypeAllowed(type);
}

std::string GameLog::Join(const std::vector<Part>& parts) { return ToLongString(parts, " "); }

void GameLog::WriteLine(ELogType type, const std::string& line) { engine::WriteLog(LevelOf(type), line); }

void GameLog::LogException(const std::exception& error) {
    if (!NoteAndFilter(ELogType::Exception)) return;
    WriteLine(ELogType::Exception, engine::TypeName(typeid(error)) + ": " + error.what());
}

}
