// Popups that nobody has asked for, such as offers (UIManager::OfferNext). They open in the first moment in
// which the lobby lies open: no finger can be on its way yet to what they cover.
#pragma once
#include "engine/scene/Component.h"

#include <deque>
#include <functional>

namespace game {

class UIManager;
class WindowBase;

// In the layout of a popup that asks only once: closing it is an answer, and a touch beside it does nothing.
class AsksOnce final : public engine::Component {};

class UnaskedPopups final : public engine::Component { // on the object that holds all popups
public:
    using Open = std::function<void(UIManager&)>;

    // In which visit of the lobby it may open: only in the one that is under way or comes next, or in any.
    enum class When { ThisArrival, AnyArrival };
    void Add(When when, Open open) { waiting.push_back({when, std::move(open)}); }
    void OpenNow(const Open& open);
    bool IsFree() const; // see UIManager

    // ---- called by UIManager
    void HearTouches(); // each frame, before OpenNext: a touch beside such a popup closes it
    void OpenNext();    // each frame without an open menu: whoever closes one hasn't just come there
    void Drop() { waiting.clear(); }
    void Forget();                                             // somebody else signs in
    static void SetUnasked(WindowBase& popup, bool isUnasked); // if so, its buttons wait until it is noticed

private:
    // The first fifth of a second in which the lobby lies open. A touch ends it. Another one begins once the
    // lobby was covered.
    class FirstMoment {
    public:
        bool IsNow() const { return stage == Stage::Now; }
        bool IsOver() const { return stage == Stage::Over; }
        void Update(bool isOpen); // each frame
        // Whether the player is only passing: then the next moment is over as it begins.
        void SetPassing(bool isPassing) { isNextOver = isPassing; }

    private:
        enum class Stage { Covered, Now, Over } stage{};
        int frames = 0;   // for which the lobby has been open,
        double since = 0; // and since when, in real time
        bool isNextOver = false;
    };
    struct Entry {
        When when;
        Open open;
    };
    bool IsLobbyOpen() const;

    FirstMoment firstMoment;
    std::deque<Entry> waiting;
    double touchedAt = 0; // in real time
};

}
