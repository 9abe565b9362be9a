// Where the player has put the window: it comes back there, for each arrangement of screens.
#pragma once
#include "engine/render/Window.h"

#include <filesystem>
#include <optional>

namespace engine {

class WindowPlaces {
public:
    using Place = Window::Place;
    using Screens = std::vector<Window::Area>; // without panels; the first is the main one

    // Kept in this file. Without one, nothing is.
    explicit WindowPlaces(std::filesystem::path file);

    Place On(const Screens& screens) const; // as it was left there, or else as large as fits
    void Keep(const Screens& screens, const Place& place);

    Place Begin(); // once there is a display
    // Call it often: the player may move it, and other screens may come. Windows are the window manager's to
    // look after then; the game only moves its own where it would be out of reach or too large.
    void Follow(Window& window);
    void End(Window& window);

private:
    struct Kept {
        Screens screens;
        Place place;
        FIELDS(screens, place)
    };
    std::optional<Place> Look(Window& window) const;
    void Notice(const Place& place);

    std::filesystem::path file;
    std::vector<Kept> all; // the latest is the last
    Screens screens;       // on which `known` is, and the place to come back to underneath a maximised window
    Place known;
    std::optional<Place> before; // the game has moved it from there, and moves it back when there is room
    Screens lastScreens;         // as of the last look
    std::optional<Place> last;
};

}
