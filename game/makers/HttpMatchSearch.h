// The older way to a match, over HTTP in place of the match server's socket. Players no longer meet it;
// makers try it from the log window.
#pragma once

namespace game {

// Searches for an opponent on the ladder behind a popup with "cancel", and begins the match when one is
// found. Does nothing before the sign-in and during a play.
void SearchHttpMatch();

}
