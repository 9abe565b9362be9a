// A page of a window that has code of its own, such as one behind a tab. Its window tells it what to do.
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

    WindowBase& Parent() const;
};

}
