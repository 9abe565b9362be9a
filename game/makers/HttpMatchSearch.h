#pragma once

namespace game {

// Looks over HTTP for an opponent on the ladder, and plays the match so too.
void SearchHttpMatch();

}
