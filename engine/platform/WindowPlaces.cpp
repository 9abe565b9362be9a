#include "engine/platform/WindowPlaces.h"

#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"

namespace engine {

namespace {

// Room for the window's frame, whose size nobody knows before there is one.
constexpr float kWithoutFrame = 0.92f;             // of a screen's height: some air is left, too
constexpr int kFrameSides = 16, kFrameHeight = 36; // pixels on both sides together; most frames have less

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
    return std::ranges::any_of(screens, [&](auto& screen) { return IsSeenOn(screen, place); });
}

// Some of it can be seen, and all of it has room there.
bool IsInReach(const Window::Place& place, const WindowPlaces::Screens& screens) {
    return std::ranges::any_of(screens, [&](auto& screen) {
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
    Window::Place place; // begins with the game's shape
    Scale(place, screen, std::numeric_limits<float>::max());
    place.x = screen.x + (screen.width - place.width) / 2;
    place.y = screen.y + std::max(screen.height - place.height - kFrameHeight, 0) / 2;
    return place;
}

// The nearest one that is wholly on a screen. There is at least one screen.
Window::Place Fit(Window::Place place, const WindowPlaces::Screens& screens) {
    auto screen = std::ranges::find_if(screens, [&](auto& each) { return HoldsMiddleOf(place, each); });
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
    if (fault) file.clear(); // it may be whole, so it stays; a damaged one doesn't
    if (!text) return;
    if (const JsonResult read = ReadJson(*text, all); !read) LogWarning(file.string(), ": ", read.error);
    std::erase_if(all, [](auto& each) { return !IsSeen(each.place, each.screens); });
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
    std::erase_if(all, [&](auto& each) { return each.screens == now; });
    all.push_back({now, place});
    if (all.size() > kMost) all.erase(all.begin());
    if (!file.empty()) WriteFile(file, WriteReadableJson(all), Sync::Later);
}

Window::Place WindowPlaces::Begin() {
    const Screens screens = Window::Screens();
    known = {screens, On(screens)};
    last = known;
    return known.place;
}

// Nothing while the window manager has it. A maximised one keeps the place to which it comes back.
std::optional<Window::Place> WindowPlaces::PlaceOf(Window& window) const {
    std::optional<Place> place = window.CurrentPlace();
    if (!place || !place->isMaximized) return place;
    place = known.place;
    place->isMaximized = true;
    return place;
}

void WindowPlaces::Follow(Window& window) {
    const auto place = PlaceOf(window);
    if (!place) return last.reset();
    const Kept now{Window::Screens(), *place};
    // The window manager has its own work with new screens, which come with their panels one by one.
    const bool isAtRest = now == last;
    last = now;
    if (!isAtRest || now.screens.empty()) return;
    if (now.screens == known.screens)
        FollowPlayer(window, now.place);
    else
        FollowScreens(window, now);
}

void WindowPlaces::FollowPlayer(Window& window, const Place& place) {
    // A maximised one may become small again where a screen was that has gone meanwhile.
    const bool isLost = known.place.isMaximized && !place.isMaximized && !IsSeen(place, known.screens);
    const Place found = isLost ? Fit(place, known.screens) : place;
    if (isLost) window.SetPlace(found);
    Notice(found);
}

void WindowPlaces::FollowScreens(Window& window, const Kept& now) {
    known.screens = now.screens;
    const bool isAsLarge = IsAsLarge(now.place, known.place);
    if (!isAsLarge) before.reset();
    if (now.place.isMaximized || (!before && IsInReach(now.place, now.screens))) {
        known.place = now.place;
        return;
    }
    // When it only stands elsewhere, the window manager has moved it, not the player.
    const Place wanted = before.value_or(isAsLarge ? known.place : now.place);
    const bool hasRoom = IsInReach(wanted, now.screens);
    window.SetPlace(hasRoom ? wanted : Fit(wanted, now.screens));
    before = hasRoom ? std::nullopt : std::optional(wanted);
    known.place = window.CurrentPlace().value_or(known.place); // it may not get as small
}

// Keeps what the player has chosen, but not where the game itself has moved the window.
void WindowPlaces::Notice(const Place& place) {
    if (place == known.place) return;
    if (!IsAsLarge(place, known.place)) before.reset();
    known.place = place;
    if (!before) Keep(known.screens, place);
}

void WindowPlaces::End(Window& window) {
    const auto place = PlaceOf(window);
    if (place && Window::Screens() == known.screens) Notice(*place);
}

}
