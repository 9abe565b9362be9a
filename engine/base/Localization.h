// The game's texts by term, in every language. A term may also name what a language needs instead of a text,
// such as its font material. Main thread.
#pragma once
#include "engine/base/Event.h"

#include <string>
#include <string_view>
#include <vector>

namespace engine::Localization {

// Loads a sheet of texts, whose format TextSheet::Read describes. Earlier terms that it lacks are kept.
// Returns what is wrong with the sheet, if anything; then nothing changes.
std::string Import(std::string_view sheet, char separator = '\t');
void Clear(); // tells nobody, as new texts follow

// In the current language, or the first one that has it. A missing term gives itself and is logged once;
// before the first sheet, all are missing. Valid until the next Import or Clear.
const std::string& Get(const std::string& term);
bool Has(const std::string& term);
std::string Letters(); // all that the texts of the current language are written with, each once

std::vector<std::string> Languages();
const std::string& Language();
std::string LanguageCode();              // of the current one, as its column says: "zh-Hant"
void SetLanguage(std::string_view name); // also before texts are loaded
std::string DeviceLanguage();            // the sheet's language that suits this device best

extern Event<> changed; // another language, or new texts

}
