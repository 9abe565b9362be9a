#include "engine/platform/WindowPlaces.h"

#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"

namespace engine {

namespace {

constexpr float kWithoutFrame = 0.92f; // of a screen's height
constexpr int kFrameSides = 16;        // pixels, left and right together; most frames have less
constexpr int kFrameHeight = 36;       // above and below together

bool HoldsMiddleOf(const Window::Place& place, const Window::Area& screen) {
    const int x = place.x + place.width / 2 - screen.x, y = place.y + place.height / 2 - screen.y;
    return x >= 0 && y >= 0 && x < screen.width && y < screen.height;
}

// Enough to take hold of it.
bool IsSeenOn(const Window::Area& screen, const Window::Place& place) {
    constexpr int kLeast = 50; // pixels, in each direction
    const int left = std::max(place.x, screen.x), top = std::max(place.y, screen.y);
    const int right = std::min(place.x + place.width, screen.x + screen.width);
    const int bottom = std::min(place.y + place.height, screen.y + screen.height);
    return right - left >= kLeast && bottom - top >= kLeast;
}

bool IsSeen(const Window::Place& place, const WindowPlaces::Screens& screens) {
    return std::ranges::any_of(screens, [&](const Window::Area& screen) { return IsSeenOn(screen, place); });
}

// Some of it can be seen, and all of it has room there.
bool IsInReach(const Window::Place& place, const WindowPlaces::Screens& screens) {
    return std::ranges::any_of(screens, [&](const Window::Area& screen) {
        return place.width <= screen.width && place.height <= screen.height && IsSeenOn(screen, place);
    });
}

bool IsAsLarge(const Window::Place& one, const Window::Place& other) {
    return one.width == other.width && one.height == other.height;
}

// Makes it as large as the screen allows, in the same shape, but no larger than `most` times what it is.
void Scale(Window::Place& place, const Window::Area& screen, float most) {
    const float scale = std::min({most, float(screen.width) / float(place.width),
                                  float(screen.height) * kWithoutFrame / float(place.height)});
    place.width = int(std::lround(float(place.width) * scale));
    place.height = int(std::lround(float(place.height) * scale));
}

// In the middle of the screen, and as large as fits.
Window::Place FirstPlace(const Window::Area& screen) {
    Window::Place place;
    Scale(place, screen, std::numeric_limits<float>::max());
    place.x = screen.x + (screen.width - place.width) / 2;
    place.y = screen.y + std::max(screen.height - place.height - kFrameHeight, 0) / 2;
    return place;
}

// The nearest one that is wholly on a screen. There is at least one screen.
Window::Place Fit(Window::Place place, const WindowPlaces::Screens& screens) {
    auto screen =
        std::ranges::find_if(screens, [&](const Window::Area& each) { return HoldsMiddleOf(place, each); });
    if (screen == screens.end()) screen = screens.begin();
    Scale(place, *screen, 1);
    place.x =
        std::clamp(place.x, screen->x, screen->x + std::max(screen->width - place.width - kFrameSides, 0));
    const int room = int(float(screen->height) * kWithoutFrame) - place.height;
    place.y = std::clamp(place.y, screen->y, screen->y + std::max(room, 0));
    return place;
}

}

WindowPlaces::WindowPlaces(std::filesystem::path given) : file(std::move(given)) {
    std::error_code fault;
    const auto text = ReadSavedFile(file, fault);
    if (fault) file.clear(); // what can't be read isn't overwritten either
    if (!text) return;
    if (const JsonResult read = ReadJson(*text, all); !read) LogWarning(file.string(), ": ", read.error);
    std::erase_if(all, [](const Kept& each) { return !IsSeen(each.place, each.screens); });
}

Window::Place WindowPlaces::On(const Screens& now) const {
    const auto kept = std::ranges::find(all, now, &Kept::screens);
    if (kept != all.end()) return kept->place;
    if (now.empty()) return {};
    return all.empty() ? FirstPlace(now.front()) : Fit(all.back().place, now);
}

void WindowPlaces::Keep(const Screens& now, const Place& place) {
    constexpr std::size_t kMost = 20;
    if (!IsSeen(place, now)) return; // the next start would show nothing
    std::erase_if(all, [&](const Kept& each) { return each.screens == now; });
    all.push_back({now, place});
    if (all.size() > kMost) all.erase(all.begin());
    if (!file.empty()) WriteFile(file, WriteReadableJson(all), Sync::Later);
}

Window::Place WindowPlaces::Begin() {
    screens = Window::Screens();
    known = On(screens);
    last = {known, screens};
    return known;
}

// Nothing while the window manager has it. A maximised one keeps the place to which it comes back.
std::optional<Window::Place> WindowPlaces::PlaceOf(Window& window) const {
    std::optional<Place> place = window.CurrentPlace();
    if (!place || !place->isMaximized) return place;
    place = known;
    place->isMaximized = true;
    return place;
}

void WindowPlaces::Follow(Window& window) {
    const std::optional<Place> place = PlaceOf(window);
    const Screens now = Window::Screens();
    // The window manager has its own work with new screens, which come with their panels one by one.
    const bool isAtRest = place == last.place && now == last.screens;
    last = {place, now};
    if (!place || !isAtRest || now.empty()) return;
    if (now == screens)
        FollowPlayer(window, *place);
    else
        FollowScreens(window, *place, now);
}

void WindowPlaces::FollowPlayer(Window& window, const Place& place) {
    // A maximised one may become small again where a screen was that has gone meanwhile.
    const bool isLost = known.isMaximized && !place.isMaximized && !IsSeen(place, screens);
    const Place found = isLost ? Fit(place, screens) : place;
    if (isLost) window.SetPlace(found);
    Notice(found);
}

void WindowPlaces::FollowScreens(Window& window, const Place& place, const Screens& now) {
    screens = now;
    if (!IsAsLarge(place, known)) before.reset();
    if (place.isMaximized || (!before && IsInReach(place, screens))) {
        known = place;
        return;
    }
    const Place wanted = before.value_or(IsAsLarge(place, known) ? known : place);
    const bool hasRoom = IsInReach(wanted, screens);
    window.SetPlace(hasRoom ? wanted : Fit(wanted, screens));
    before = hasRoom ? std::nullopt : std::optional(wanted);
    known = window.CurrentPlace().value_or(known); // it may not get as small
}

// Keeps what the player has chosen, but not where the game itself has moved the window.
void WindowPlaces::Notice(const Place& place) {
    if (place == known) return;
    if (!IsAsLarge(place, known)) before.reset();
    known = place;
    if (!before) Keep(screens, known);
}

void WindowPlaces::End(Window& window) {
    const std::optional<Place> place = PlaceOf(window);
    if (place && Window::Screens() == screens) Notice(*place);
}

}
