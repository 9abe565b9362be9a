// What opens as the player gets on. The device remembers what it has opened; the server may switch all of it
// off, and then everything is open.
#pragma once
#include "common/tables/MatchTables.h"
#include "game/core/service/Singleton.h"

namespace game {

class UserFeatureManager : public Singleton<UserFeatureManager> {
public:
    bool IsUnlocked(Features feature) const;
    bool IsUnlocked(std::initializer_list<Features> any) const {
        return std::ranges::any_of(any, [this](Features each) { return IsUnlocked(each); });
    }
    // Opens it if the player has come far enough. `first` tells whether that has happened just now.
    bool TryToUnlock(Features feature, bool* first = nullptr);
    int GetUnlockElo(Features feature) const;        // the rating that it asks for
    int MatchesToUnlock(Features feature) const;     // that are still missing
    std::string HowToUnlock(Features feature) const; // in words

    bool GetFeature(Features feature) const; // as the device remembers
    void MarkFeature(Features feature, bool open);
    void ResetOnLogin(); // forgets what the server doesn't know of

private:
    static bool IsThere(Features feature); // here at all
};

}
