// A part of a window that has code of its own, such as the page behind a tab. Its window calls these
// functions when it wants; each page defines those that it needs.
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
