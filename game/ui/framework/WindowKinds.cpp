#include "game/ui/framework/WindowKinds.h"

#include "common/GameConstDefine.h"
#include "engine/canvas/RectTransform.h"
#include "engine/scene/Layout.h"
#include "game/core/log/GameLog.h"
#include "game/ui/framework/WindowBase.h"

#include <map>

using namespace engine;

namespace game::Windows {

// Made when first asked for, as in EWindow.cpp.
static std::map<EWindow, Kind>& Kinds() {
    static std::map<EWindow, Kind> kinds;
    return kinds;
}

const Kind& KindOf(EWindow id) {
    static const Kind kUnknown;
    const auto found = Kinds().find(id);
    return found == Kinds().end() ? kUnknown : found->second;
}

std::optional<EWindow> IdOf(const ComponentType& type) {
    for (const auto& [id, kind] : Kinds())
        if (kind.type == &type) return id;
    return {};
}

Kind Register(EWindow id, Kind kind) { return std::exchange(Kinds()[id], kind); }

void FillSample(EWindow id) {
    const Kind& kind = KindOf(id);
    if (kind.behind) FillSample(*kind.behind);
    if (kind.fillSample) kind.fillSample();
}

// Some layouts have the window's class already, since they set its fields.
static WindowBase& WindowOn(Object& object, const ComponentType& type) {
    auto* window = object.Get<WindowBase>();
    return window ? *window : static_cast<WindowBase&>(object.Add(type));
}

WindowBase* Load(EWindow id, Object& parent) {
    const ComponentType* type = KindOf(id).type;
    if (!type) {
        GameLog::LogError(GameConstDefine::UI_WINDOW_LOG_TAG, NameOf(id), "has no class");
        return nullptr;
    }
    const char* path = GetString(id);
    if (!path) { // a page of the lobby, which only holds other windows
        Object& page = Object::Create(NameOf(id), &parent, false);
        RectTransform::Of(page).StretchToParent();
        return &WindowOn(page, *type);
    }
    const std::string layout = Concat(GameConstDefine::WINDOW_PATH, path);
    Object* object = Layout::Exists(layout) ? Instantiate(layout, &parent, false) : nullptr;
    if (!object) {
        GameLog::LogError(Concat("Load window resource error path: ", layout));
        return nullptr;
    }
    return &WindowOn(*object, *type);
}

std::vector<std::string> MissingParts(const WindowBase& window) {
    std::vector<std::string> missing;
    for (const View* view : window.Owner().AllInChildren<View>())
        for (const std::string& part : view->MissingParts())
            missing.push_back(Concat(view->Type().name, ": ", part));
    return missing;
}

}
