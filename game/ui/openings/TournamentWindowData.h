#pragma once

namespace game {

struct TournamentWindowData {
    bool refreshProgress = false; // shows the step from the last stage
};

}
