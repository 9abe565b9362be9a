// A part of a window that has code of its own, such as the page behind a tab. Its window calls InitView when
// it opens, the RefreshView that this page has when there is something new to show, and Dispose when it
// closes.
#pragma once
#include "common/records/CommonRecords.h"
#include "game/ui/framework/WindowBase.h"

namespace game {

class BaseView : public View {
public:
    virtual void InitView() {}
    virtual void RefreshView() {}
    virtual void RefreshView(const RewardItem&) {}
    virtual void RefreshView(const std::vector<int>& /*ids*/) {}
    virtual void Dispose() {}

    WindowBase& Parent() const; // the window around it
};

}
