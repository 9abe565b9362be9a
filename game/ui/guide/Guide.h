// The guide that leads new players. It isn't there yet: nothing runs, and nothing is shown.
#pragma once
#include <string>
#include <vector>

namespace engine {
class RectTransform;
}

namespace game {

class WindowBase;

enum class EGuideProxyType { None, BallUpgrade, FragmentCompound, BallChangePos, ClubOpened, FriendOpened };

// A window that the guide points into.
class IGuide {
public:
    virtual ~IGuide() = default;
    virtual engine::RectTransform* GetGuideItem(EGuideProxyType type, int step) = 0;
    virtual std::vector<EGuideProxyType> GetGuideType() = 0;
    virtual std::vector<std::string> GetDescParams() { return {}; }
};

class GuideManager {
public:
    static inline bool guiding = false;         // any guide, the tutorial too
    static inline bool guidingTutorial = false; // the first play
    static inline bool guidingChest = false;
    static void StartGuideOpenChest() { guidingChest = true; }
    static void FinishGuideOpenChest() { guidingChest = false; }
    static inline int guideTutorialStage = 0;
    static void SetGuidePopToggle(bool) {} // off hides the guide
};

class GuideProxyManager {
public:
    static inline EGuideProxyType CurrentType = EGuideProxyType::None;
    static inline bool IsGuideSocialClub = false, IsGuideSocialFriend = false; // just unlocked
    static void SetGuide(WindowBase&, int /*step*/) {} // the first one that is due
    static void StartUpGuide(WindowBase&, int /*step*/) {}
    static bool IsGuideUpgradeBall() { return false; } // is due
    static bool IsGuideFragmentCompound() { return false; }
};

}
