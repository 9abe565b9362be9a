// The game's log, in the terminal and in a file. If the first part is a text, it is the line's tag:
// Log("State", "Push", name) writes "[State] Push name", and Log("Ready") writes "[Ready] ".
#pragma once
#include "engine/base/Log.h"
#include "engine/base/Text.h"

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace game {

enum class ELogType { Error, Assert, Warning, Log, Exception }; // filterLogType goes by this order

class GameLog {
public:
    template <class... P> static void Log(const P&... parts) { Write(ELogType::Log, parts...); }
    template <class... P> static void LogWarning(const P&... parts) { Write(ELogType::Warning, parts...); }
    template <class... P> static void LogError(const P&... parts) { Write(ELogType::Error, parts...); }
    static void LogException(const std::exception& error);

    // With the placeholders of engine::Format.
    template <class... A> static void LogFormat(std::string_view format, const A&... arguments) {
        WriteFormat(ELogType::Log, format, arguments...);
    }
    template <class... A> static void LogWarningFormat(std::string_view format, const A&... arguments) {
        WriteFormat(ELogType::Warning, format, arguments...);
    }
    template <class... A> static void LogErrorFormat(std::string_view format, const A&... arguments) {
        WriteFormat(ELogType::Error, format, arguments...);
    }

    // Logs the message when the condition is false. The caller goes on all the same.
    static void Assert(bool condition, std::string_view message = "Assertion failed") {
        if (!condition && NoteAndFilter(ELogType::Assert)) WriteLine(ELogType::Assert, std::string(message));
    }

    // What the filter lets pass of the lines above. Exceptions always pass, unless `logEnabled` is false.
    //     Exception: nothing else      Error: errors              Assert: also failed asserts
    //     Warning: also warnings       Log: all
    static inline std::atomic<bool> logEnabled = true;
    static inline std::atomic<ELogType> filterLogType = ELogType::Log;
    static bool IsLogTypeAllowed(ELogType type);

    // True once an error was logged, even if the filter held it back (failed asserts only count if it
    // didn't). The makers' log window clears it.
    static inline std::atomic<bool> isError = false;

    // From now on, what passes the filter and all that the engine logs begins with thread and time, and goes
    // into this file too. It starts empty. When it has 8 MB, it is renamed to log-before.txt, and a new one
    // begins. An empty path ends that.
    static void SetFile(const std::filesystem::path& file);
    // The file's lines that no earlier call has given. Those of a renamed file can't be had any more.
    static std::vector<std::string> GetLogContent();

private:
    using Part = std::optional<std::string>; // empty for null pointers and empty optionals: "[NULL],"
    static Part ToPart(std::nullptr_t) { return {}; }
    static Part ToPart(const char* text) { return text ? Part(text) : Part(); }
    static Part ToPart(bool value) { return value ? "True" : "False"; }
    template <class T> static Part ToPart(const std::optional<T>& value) {
        return value ? ToPart(*value) : Part();
    }
    template <class T> static Part ToPart(const T& value) {
        if constexpr (std::is_enum_v<T>) {
            return std::to_string(int(value));
        } else {
            return engine::Concat(value);
        }
    }

    template <class First, class... P>
    static void Write(ELogType type, const First& first, const P&... parts) {
        if (!NoteAndFilter(type)) return;
        if constexpr (std::is_convertible_v<const First&, std::string_view>) {
            WriteLine(type, "[" + std::string(first) + "] " + Join({ToPart(parts)...}));
        } else {
            WriteLine(type, Join({ToPart(first), ToPart(parts)...}));
        }
    }
    template <class... A>
    static void WriteFormat(ELogType type, std::string_view format, const A&... arguments) {
        if (NoteAndFilter(type)) WriteLine(type, engine::Format(format, arguments...));
    }
    static bool NoteAndFilter(ELogType type); // sets isError; true if the filter lets the line pass
    static std::string Join(const std::vector<Part>& parts);
    static void WriteLine(ELogType type, const std::string& line); // without asking the filter
};

}
