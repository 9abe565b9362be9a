#include "server/store/Tuning.h"

#include "server/store/PackagedJson.h"

namespace game::server {

Tuning::Tuning(const std::filesystem::path& package)
    : game(ReadPackaged<GameConfiguration>(package / "GameConfiguration.json")),
      bowling(ReadPackaged<BowlingPlayDataConfiguration>(package / "BowlingPlayDataConfig.json")) {}

}
