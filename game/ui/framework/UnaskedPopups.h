// Popups that nobody has asked for, such as offers. They open in the first moment in which the lobby lies
// open: then, no hand can be on its way yet to what they cover. UIManager is where others ask for one.
#pragma once
#include "engine/scene/Component.h"

#include <deque>
#include <functional>

namespace game {

class UIManager;
class WindowBase;

// In a popup that asks once: leaving it is an answer, so that no touch beside it does.
class AsksOnce final : public engine::Component {};

class UnaskedPopups final : public engine::Component { // on the object that holds all popups
public:
    using Open = std::function<void(UIManager&)>;
    enum class When { ThisArrival, AnyArrival }; // in the lobby
    void Add(When when, Open open) { waiting.push_back({when, std::move(open)}); }
    void OpenNow(const Open& open);
    bool IsFree() const;

    // ---- what UIManager tells it
    void HearTouches(); // each frame: one beside such a popup closes it
    void OpenNext();    // each frame without an open menu: whoever closes one hasn't just come
    void Drop() { waiting.clear(); }
    void Forget(); // somebody else signs in
    static void SetUnasked(WindowBase& popup, bool isUnasked);

private:
    class FirstMoment {
    public:
        bool IsNow(bool isOpen); // asked in each frame
        bool IsOver() const { return frames > 0 && isOver; }
        void Pass(bool passes) { isPassed = passes; } // the next one: the player is going on

    private:
        int frames = 0;
        double since = 0;
        bool isOver = false, isPassed = false;
    };
    struct Entry {
        When when;
        Open open;
    };
    bool IsLobbyOpen() const;

    FirstMoment firstMoment;
    std::deque<Entry> waiting;
    double touchedAt = 0;
};

}
