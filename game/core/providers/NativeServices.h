// What a phone's system does for the game. A port brings its own; the desktop has none of it.
#pragma once
#include "game/core/log/GameLog.h"
#include "game/core/providers/Provided.h"

#include <cstdint>
#include <string>

namespace game {

struct LocalNotification {
    std::string title, text;
    std::int64_t fireTime = 0;       // seconds since 1970
    std::int64_t repeatInterval = 0; // seconds
};

class NativeServices : public Provided<NativeServices> {
public:
    virtual ~NativeServices() = default;
    // Lets the player send it to others; false where the device has no way to.
    virtual bool Share(const std::string& /*title*/, const std::string& /*text*/) { return false; }
    // Where players rate the game and find its newest version. Opening it fails where there is none.
    virtual bool HasStorePage() const { return false; }
    virtual bool OpenStorePage() {
        GameLog::LogWarning("This device has no store page");
        return false;
    }
    virtual void ClearAllNotifications() {}
    virtual void Notify(const LocalNotification&) {}
};

// ---- the names by which windows call the above
namespace NativeShare {
inline bool Share(const std::string& title, const std::string& text) {
    return NativeServices::Instance().Share(title, text);
}
}
namespace NativeComment {
inline bool IsThere() { return NativeServices::Instance().HasStorePage(); }
inline bool Comment() { return NativeServices::Instance().OpenStorePage(); }
}
namespace NativeNotification {
inline void ClearAllNotifications() { NativeServices::Instance().ClearAllNotifications(); }
inline void Notify(const LocalNotification& notification) { NativeServices::Instance().Notify(notification); }
}

}
