// Leads new players: by a spotlight on one control, a bubble that says what it is for, and the next steps.
//
// Windows lead some (GuideManager): they set the stages below, and move the spotlight. Others run by
// themselves as their windows open (GuideProxyManager).
#pragma once
#include <string>
#include <vector>

namespace engine {
class Object;
class RectTransform;
}

namespace game {

struct EquipItem;
class WindowBase;

// Guides that run by themselves. The lobby begins them, and the ball page BallChangePos.
enum class EGuideProxyType { None, BallUpgrade, FragmentCompound, BallChangePos, ClubOpened, FriendOpened };

// A window that these lead through. GetGuideType must be public.
class IGuide {
public:
    virtual ~IGuide() = default;
    // Turns to what the step is about, and returns it; null if nothing is left to do there.
    virtual engine::RectTransform* GetGuideItem(EGuideProxyType type, int step) = 0;
    virtual std::vector<EGuideProxyType> GetGuideType() = 0;        // those that come here
    virtual std::vector<std::string> GetDescParams() { return {}; } // keys of texts, for its {0}
};

// Where the bubble lies: below its target, or above it. The others tell of news in the lobby.
enum class EFrameType { Up, Down, CustomCLub, CustomFriend };

class GuideManager {
public:
    static bool guiding(); // any guide, the tutorial too: popups and the back key wait

    // ---- guides that windows lead: which are under way, and how far
    static inline bool guidingTutorial = false; // from the sign-in to the first match
    static inline bool guidingOpenCard = false; // the cards after a match won
    static inline bool guidingChest = false;    // the free chest: from the lobby to the shop
    static inline bool guidingEquip = false, guidingEquipPin = false; // a better ball, and other pins
    static inline int guideEquipStage = 0, guideOpenCardStage = 0, guideTutorialStage = 0,
                      guideEquipPinStage = 0;

    enum { GUIDE_TUTORIAL_CORE_PLAY = 1, GUIDE_TUTORIAL_CLICK_BALL, GUIDE_TUTORIAL_PVP };
    enum { GUIDE_OPEN_CARD_1 = 1, GUIDE_OPEN_CARD_2 };
    enum EEquipStage {
        GUIDE_EQUIP_TO_PAGE = 1,
        GUIDE_EQUIP_CHOOSE_BALL,
        GUIDE_EQUIP_GOTO_LEVELUP,
        GUIDE_EQUIP_CHOOSE_FUSE,
        GUIDE_EXP_BUTTON,
        GUIDE_EQUIP_RESET_ATTR,
        GUIDE_EQUIP_LEVELUP,
        GUIDE_EXIT_LEVELUP
    };
    enum EEquipPinStage {
        GUIDE_EQUIP_PIN_START = 1,
        GUIDE_EQUIP_PIN_TOGGLE,
        GUIDE_EQUIP_PIN_CHOOSE_PIN,
        GUIDE_EQUIP_PIN_USE
    };

    static void StartGuideEquip();
    static void FinishGuideEquip(bool syncServer);
    static void StartGuidePVP() { guidingTutorial = true; }
    static bool guidingPVP() { return guidingTutorial && guideTutorialStage == GUIDE_TUTORIAL_PVP; }
    static void FinishGuidePVP();
    static void StartGuideOpenChest() { guidingChest = true; }
    static void FinishGuideOpenChest() { guidingChest = false; }
    static void StartGuideOpenCard() { guidingOpenCard = true; }
    static void FinishGuideOpenCard();
    static void StartGuideEquipPin();
    static void FinishGuideEquipPin();
    static void Reset(); // for whoever signs in next

    // ---- what is seen (GuideOverlay)
    // The spotlight: only this control takes touches; others raise OnClickGuideMask. Nothing for null.
    static void GuideRect(engine::RectTransform* target, bool transparent = false);
    static void MaskCenter(); // the control takes none either
    static void HideGuide();
    // Shows a control once more, in front of the mask, until the caller destroys it.
    static engine::Object* CopyTransform(engine::RectTransform& control);
    // The bubble. Nothing for null.
    static void SetGuidePop(EFrameType type, engine::RectTransform* target, const std::string& term,
                            const std::vector<std::string>& parameters = {});
    static void SetGuidePopToggle(bool on); // false hides it, and the spotlight too; true does nothing
};

class GuideProxyManager {
public:
    static inline EGuideProxyType CurrentType = EGuideProxyType::None;
    static inline bool IsGuideSocialClub = false, IsGuideSocialFriend = false; // just unlocked

    static void SetGuide(WindowBase& window, int step);     // begins the first one that is due, if any is
    static void StartUpGuide(WindowBase& window, int step); // of the current one; each step is shown once

    // Whether these are due.
    static bool IsGuideUpgradeBall();
    static bool IsGuideFragmentCompound();
    static bool IsGuideBallChangePos();
    static const EquipItem* GetBallUpgradeGuideItem(); // the ball that can be upgraded, or null
};

}
