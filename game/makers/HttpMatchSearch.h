// The older way to a match, over HTTP and not by a socket. Only makers still use it, from the log window.
#pragma once

namespace game {

// Searches for an opponent on the ladder behind a popup with "cancel", and begins the match when one is
// found. Does nothing before the sign-in and during a play.
void SearchHttpMatch();

}
