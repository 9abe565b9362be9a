// The program around the game: its window, the loop of frames, and how it ends.
#pragma once
#include <filesystem>
#include <functional>
#include <string>

namespace engine {

struct ProgramOptions {
    std::string title;
    std::filesystem::path placeFile = {}; // remembers where the player has put the window
    // Asked when the program is to end: false lets it go on until it quits by itself. When the player closes
    // it, there is time for a question, else only for what has to be sent.
    std::function<bool(bool byPlayer)> mayClose = [](bool) { return true; };
    // Whether it has to go on while the window is minimised. Otherwise it stands still.
    std::function<bool()> goesOnUnseen = [] { return false; };
};

// Opens the window, calls `start` and runs frames until the player closes it or QuitProgram is called. Gives
// the exit code; without graphics it says why on stderr.
int RunProgram(const ProgramOptions& options, const std::function<void()>& start);
// A frame of so many seconds. What the hands did meanwhile is gone through step by step, as if each had been
// a frame, and only the last one is drawn: a slow machine plays like a fast one.
void RunFrames(float realSeconds, bool draw = true);
void QuitProgram(bool quit = true); // false, for tests: as if nobody had asked
bool IsProgramQuitting();
void FailProgram(const std::string& why); // while it runs: tells the player, then quits with exit code 1
// Once all is saved: whatever still hangs, such as a sound server, keeps the process for 5 seconds at most.
void EndWhateverHangs(int exitCode);

// ---- on the desktop

// When the player does something else, the desktop's task bar marks the window until they come back.
void CallPlayer();
// False, and nothing is opened, when it isn't an http or https address.
bool OpenInBrowser(const std::string& url);

}
