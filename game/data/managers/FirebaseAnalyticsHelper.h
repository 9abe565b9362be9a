// Tells the makers' analytics (EventAnalytics) what players pay and watch, and on how many days they come
// back.
#pragma once

namespace game {

struct IdentifierData;

class FirebaseAnalyticsHelper {
public:
    static void OnPay(const IdentifierData* identifier); // the product that was bought; null is ignored
    static void OnShowVideo();                           // the player has earned a video's reward
    static void OnLogin();
};

}
