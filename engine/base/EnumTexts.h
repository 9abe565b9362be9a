// An enum and the text that each member stands for, from one table of rows:
//
//     #define GAME_STATES(ROW) ROW(Running, "GameRunningState") ROW(Paused, "GamePausedState")
//     ENUM_WITH_TEXTS(EGameState, GAME_STATES)
//
// makes EGameState::Running and GetString(EGameState::Running).
#pragma once
#include <stdexcept>
#include <string>

#define ENUM_MEMBER(name, text) name,
#define ENUM_TEXT(name, text) text,
#define ENUM_WITH_TEXTS(Enum, ROWS)                                                                          \
    enum class Enum { ROWS(ENUM_MEMBER) };                                                                   \
    inline const std::string& GetString(Enum value) {                                                        \
        static const std::string texts[] = {ROWS(ENUM_TEXT)};                                                \
        if (std::size_t(value) >= std::size(texts)) throw std::out_of_range(#Enum);                          \
        return texts[std::size_t(value)];                                                                    \
    }
