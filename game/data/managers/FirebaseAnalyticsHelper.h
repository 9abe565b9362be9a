// What players pay, watch and come back for. Events with "user" in their name are told once for each
// installation.
#pragma once

namespace game {

struct IdentifierData;

class FirebaseAnalyticsHelper {
public:
    static void OnPay(const IdentifierData* identifier); // null: nothing
    static void OnShowVideo();                           // up to its reward
    static void OnLogin();
};

}
