// Turns the records of throws (common/lane) into bytes and back: for the opponent, for the server, and for
// the strikes that the tutorial shows.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace game {

class PlaybackData;
class ThrowData;
class TutorialStrikeData;

namespace GameUtil {

// An object graph (see ObjectGraph.h), compressed. Any thread may do this while nobody changes the record.
std::string PackThrowData(const PlaybackData& record);
std::string PackThrowData(const ThrowData& record);

// T: PlaybackData or ThrowData. Nothing for empty bytes. Nothing, with an error in the log, when it isn't a
// sound record: others may have sent it.
template <class T> std::optional<T> UnpackThrowData(std::string_view bytes);

// To an object graph that isn't compressed, and back. These come with the game, so a bad one is a Fault.
std::string GetStrikeData(const TutorialStrikeData& record);
TutorialStrikeData GetStrikeData(std::string_view bytes);

}

}
