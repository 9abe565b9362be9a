#include "engine/base/Fields.h"

#include "engine/math/Curve.h"

namespace engine {

namespace {
struct Parts {
    std::initializer_list<std::pair<const char*, float*>> all;
    void VisitFields(FieldVisitor& visitor) {
        for (auto [name, value] : all) visitor(name, *value);
    }
};
}

void FieldVisitor::operator()(const char* name, Vec2& v) {
    Parts parts{{{"x", &v.x}, {"y", &v.y}}};
    (*this)(name, parts);
}
void FieldVisitor::operator()(const char* name, Vec3& v) {
    Parts parts{{{"x", &v.x}, {"y", &v.y}, {"z", &v.z}}};
    (*this)(name, parts);
}
void FieldVisitor::operator()(const char* name, Vec4& v) {
    Parts parts{{{"x", &v.x}, {"y", &v.y}, {"z", &v.z}, {"w", &v.w}}};
    (*this)(name, parts);
}
void FieldVisitor::operator()(const char* name, Quat& v) {
    Parts parts{{{"x", &v.x}, {"y", &v.y}, {"z", &v.z}, {"w", &v.w}}};
    (*this)(name, parts);
}
void FieldVisitor::operator()(const char* name, Color& v) {
    Parts parts{{{"r", &v.r}, {"g", &v.g}, {"b", &v.b}, {"a", &v.a}}};
    (*this)(name, parts);
}

void FieldVisitor::operator()(const char* name, Curve& curve) { (*this)(name, curve.keys); }

void FieldVisitor::Choice(const char* name, std::int32_t& value, std::span<const char* const>) {
    (*this)(name, value);
}

void FieldVisitor::Reference(const char*, EntityId&, FindOnObject) {}

}
