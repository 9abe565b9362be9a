// Throw records as bytes: for the opponent, for the server and for the tutorial's stored strikes.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace game {

class PlaybackData;
class ThrowData;
class TutorialStrikeData;

namespace GameUtil {

// An object graph, compressed. May run on any thread with a record that nobody changes meanwhile.
std::string PackThrowData(const PlaybackData& record);
std::string PackThrowData(const ThrowData& record);

// For PlaybackData and ThrowData. Nothing for empty bytes, and for whatever isn't a sound record: that is
// logged.
template <class T> std::optional<T> UnpackThrowData(std::string_view bytes);

// The graph alone. Reading what isn't one is a Fault.
std::string GetStrikeData(const TutorialStrikeData& record);
TutorialStrikeData GetStrikeData(std::string_view bytes);

}

}
