// The two files that keep the player's secret key. One is enough; without any, PlayerKey.h decides.
#pragma once
#include <filesystem>
#include <string>

namespace game::KeyFiles {

// "KEY\n", so that players can put another device's key there.
std::filesystem::path File();
// "KEY\n\tCHECKSUM\n": the checksum tells which file is right when they differ. It lies with the progress of
// the player's own server: whoever deletes that and the other file begins anew.
std::filesystem::path Copy();

bool IsThere(const std::filesystem::path& file); // also one that can't be read
std::string FindKey();                           // empty when there is none, or none that is surely right
bool WriteKey(const std::string& key);           // where it is missing; false if neither file can be written
bool MoveDamagedAside();                         // both files; false if that fails

}
