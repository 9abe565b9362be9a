// What the game remembers on this device between runs: numbers and texts by key. Main thread.
#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace engine::Settings {

// Reads the settings. A damaged file is kept beside it as "….damaged", and its last but one version counts;
// if that is damaged too, there are none. A file that can't be read stays, and Save reads it first.
void Open(const std::filesystem::path& file);
// Writes the changes to the disk. False when that fails: SaveFault says why.
bool Save();
std::error_code SaveFault(); // of the last Save; none when it has worked

// A key that is missing, or holds another type, gives the fallback.
int GetInt(std::string_view key, int fallback = 0);
float GetFloat(std::string_view key, float fallback = 0);
std::string GetString(std::string_view key, std::string_view fallback = {});

void SetInt(std::string_view key, int value);
void SetFloat(std::string_view key, float value);
void SetString(std::string_view key, std::string_view value);

bool Has(std::string_view key);
std::vector<std::string> Keys();
void Remove(std::string_view key);
void RemoveAll(); // for tests and tools, whose file can be read

}
