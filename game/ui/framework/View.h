// Behaviour of a part of the interface: a window, or a cell, panel or list inside one. It names the widgets
// that it works with, and says what to do when they are used; where they lie is the layout's business.
//
//     class ClubWindow final : public WindowBase {
//         Part<Text> title{this, "title"};
//         Part<Button> join{this, "join", &ClubWindow::OnJoin};
//
// Parts are looked for below the view's object, but not inside other views there. "join/icon" is the icon
// inside it, "." the view's own object.
#pragma once
#include "engine/scene/Object.h"
#include "game/core/util/Need.h"

namespace game {

class View : public engine::Component {
public:
    virtual void OnCreate() {} // once, before the first use
    void OnAwake() final;      // connects the parts with their reactions, then calls OnCreate

    // What the layout lacks: `Button "join"`.
    std::vector<std::string> MissingParts() const;

protected:
    enum Need { Needed, Optional }; // whether a layout may lack it

    // A widget by name; or, where its object has none, the first one inside: the Text of a button. It can be
    // used as a pointer. One that is missing throws then, so that only those that are Optional are checked
    // before.
    template <class T = engine::Object> class Part {
    public:
        Part(View* view, const char* path, Need need = Needed) : view(view), path(path) {
            view->parts.push_back({.path = path,
                                   .type = typeid(T),
                                   .isOptional = need == Optional,
                                   .isThere = [this] { return Get() != nullptr; },
                                   .connect = {}});
        }
        // `react`, which the view may have from a class that it derives from, is called at each click or
        // change.
        template <class V, class B, class R, class... A>
        Part(V* view, const char* path, R (B::*react)(A...), Need need = Needed) : Part(view, path, need) {
            PartInfo& added = static_cast<View*>(view)->parts.back();
            added.connect = [this, owner = static_cast<B*>(view), react] {
                T* widget = Get();
                if (!widget) return;
                if constexpr (requires { widget->clicked; }) {
                    widget->clicked.Connect(owner, react);
                } else {
                    widget->changed.Connect(owner, react);
                }
            };
        }
        Part(const Part&) = delete; // the view refers to it

        T* Get() const {
            if (!found) found = view->template FindPart<T>(path);
            return found.Get();
        }
        T* operator->() const { return &**this; }
        T& operator*() const {
            if (T* widget = Get()) return *widget;
            view->ThrowMissing(path, typeid(T));
        }
        explicit operator bool() const { return Get() != nullptr; }

    private:
        View* view;
        const char* path;
        mutable engine::Handle<T> found;
    };

private:
    struct PartInfo {
        const char* path;
        const std::type_info& type;
        bool isOptional;
        std::function<bool()> isThere;
        std::function<void()> connect; // with its reaction, if it has one
    };

    engine::Object* FindPartObject(std::string_view path) const;
    template <class T> T* FindPart(const char* path) const {
        engine::Object* object = FindPartObject(path);
        if constexpr (std::is_same_v<T, engine::Object>) {
            return object;
        } else {
            return object ? object->GetInChildren<T>(true) : nullptr;
        }
    }
    [[noreturn]] void ThrowMissing(const char* path, const std::type_info& type) const;

    std::vector<PartInfo> parts;
};

}
