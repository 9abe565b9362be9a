// Remembers where the player has put the window: it comes back there with the next start, and when screens
// come or go. There is a place for each arrangement of screens.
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

    // ---- while the program runs
    Place Begin(); // where the window opens; once there is a display
    // To be called often: the player may move the window, and other screens may come. Then it is the window
    // manager's to look after; the game only moves it where it would be out of reach or too large.
    void Follow(Window& window);
    void End(Window& window); // before it closes

private:
    struct Kept {
        Screens screens;
        Place place; // for a maximised one, where it comes back to
        bool operator==(const Kept&) const = default;
        FIELDS(screens, place)
    };
    std::optional<Place> PlaceOf(Window& window) const;
    void FollowPlayer(Window& window, const Place& place);
    void FollowScreens(Window& window, const Kept& now);
    void Notice(const Place& place);

    std::filesystem::path file;
    std::vector<Kept> all; // the latest is the last

    std::optional<Kept> last;    // as Follow has found it the last time
    Kept known;                  // the same, once nothing moved any more
    std::optional<Place> before; // the game moves it back there when there is room; a new size ends that
};

}
