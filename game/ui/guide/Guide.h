// Leads new players: a spotlight on one control, a bubble that says what it is for, and the steps that are
// due.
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

enum class EGuideProxyType { None, BallUpgrade, FragmentCompound, BallChangePos, ClubOpened, FriendOpened };

// A window that the guide points into. GetGuideType must be public.
class IGuide {
public:
    virtual ~IGuide() = default;
    virtual engine::RectTransform* GetGuideItem(EGuideProxyType type, int step) = 0;
    virtual std::vector<EGuideProxyType> GetGuideType() = 0;
    virtual std::vector<std::string> GetDescParams() { return {}; } // terms in the step's text
};

enum class EFrameType { Up, Down, CustomCLub, CustomFriend }; // below its target; above it; news of the lobby

// What is shown, and the guides that windows lead by hand: they set stages and move the spotlight.
class GuideManager {
public:
    static bool guiding(); // any guide, the tutorial too: popups and the back key wait
    static inline bool guidingEquip = false, guidingOpenCard = false, guidingChest = false,
                       guidingTutorial = false, guidingEquipPin = false;
    static inline int guideEquipStage = 0, guideOpenCardStage = 0, guideTutorialStage = 0,
                      guideEquipPinStage = 0;

    enum { GUIDE_TUTORIAL_CORE_PLAY = 1, GUIDE_TUTORIAL_CLICK_BALL, GUIDE_TUTORIAL_PVP };
    enum { GUIDE_OPEN_CARD_1 = 1, GUIDE_OPEN_CARD_2 };
    enum {
        GUIDE_EQUIP_TO_PAGE = 1,
        GUIDE_EQUIP_CHOOSE_BALL,
        GUIDE_EQUIP_GOTO_LEVELUP,
        GUIDE_EQUIP_CHOOSE_FUSE,
        GUIDE_EXP_BUTTON,
        GUIDE_EQUIP_RESET_ATTR,
        GUIDE_EQUIP_LEVELUP,
        GUIDE_EXIT_LEVELUP
    };
    enum {
        GUIDE_EQUIP_PIN_START = 1,
        GUIDE_EQUIP_PIN_TOGGLE,
        GUIDE_EQUIP_PIN_CHOOSE_PIN,
        GUIDE_EQUIP_PIN_USE
    };

    static void StartGuideEquip();
    static void FinishGuideEquip(bool syncServer);
    static void StartGuidePVP() { guidingTutorial = true; } // the first play, up to the first match
    static bool guidingPVP() { return guidingTutorial && guideTutorialStage == GUIDE_TUTORIAL_PVP; }
    static void FinishGuidePVP();
    static void StartGuideOpenChest() { guidingChest = true; }
    static void FinishGuideOpenChest() { guidingChest = false; }
    static void StartGuideOpenCard() { guidingOpenCard = true; }
    static void FinishGuideOpenCard();
    static void StartGuideEquipPin();
    static void FinishGuideEquipPin();
    static void Reset(); // for whoever signs in next

    // Only the control takes touches; those beside it raise OnClickGuideMask. Nothing for null.
    static void GuideRect(engine::RectTransform* target, bool transparent = false);
    static void MaskCenter(); // the control takes none either
    static void HideGuide();
    // Shows a control once more, in front of the mask. Whoever asked for it takes it away.
    static engine::Object* CopyTransform(engine::RectTransform& control);
    static void SetGuidePop(EFrameType type, engine::RectTransform* target, const std::string& term,
                            const std::vector<std::string>& parameters = {});
    static void SetGuidePopToggle(bool on); // off hides the spotlight too
};

// The guides that run by themselves, step by step, as the windows with their controls open.
class GuideProxyManager {
public:
    static inline EGuideProxyType CurrentType = EGuideProxyType::None;
    static inline bool IsGuideSocialClub = false, IsGuideSocialFriend = false; // just unlocked

    static void SetGuide(WindowBase& window, int step);     // of the first one that is due
    static void StartUpGuide(WindowBase& window, int step); // each step is shown once in a run
    static bool IsGuideUpgradeBall();                       // is due
    static const EquipItem* GetBallUpgradeGuideItem();      // or null
    static bool IsGuideFragmentCompound();
    static bool IsGuideBallChangePos();
};

}
