// Which parts of the game, such as clubs and tournaments, are open to the player. They open one after
// another, with the player's matches, days and rating, unless the server has switched that off: then all
// are open.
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
    // Opens the feature if the player has come far enough. True if it is open now. `first` gets whether
    // this call has opened it.
    bool TryToUnlock(Features feature, bool* first = nullptr);
    int GetUnlockElo(Features feature) const;        // the rating that opens it
    int MatchesToUnlock(Features feature) const;     // how many matches are still missing
    std::string HowToUnlock(Features feature) const; // for the player to read

    // ---- What the device remembers as open. Windows ask IsUnlocked, which heeds the server too.
    bool GetFeature(Features feature) const;
    void MarkFeature(Features feature, bool open);
    void ResetOnLogin(); // after a sign-in, only those stay open that the server knows as open
};

}
