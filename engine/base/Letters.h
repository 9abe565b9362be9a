// What the texts of the current language are written with.
#pragma once
#include <string>

namespace engine::Localization {

std::string Letters(); // each once

}
