/*
 * Gives the visits that a format needn't write itself: vectors, quaternions and colours become
 * records of floats, passed through the derived visitor's own Enter, float visit and Leave.
 */
#include "engine/base/Fields.h"

#include "engine/math/Curve.h"

namespace engine {

void FieldVisitor::VisitParts(const char* name, std::initializer_list<std::pair<const char*, float*>> parts) {
    // A refused Enter has begun nothing, so Leave must not follow, and the parts keep their
    // values.
    if (!Enter(name)) return;
    for (const auto& [part, value] : parts) (*this)(part, *value);
    Leave();
}

void FieldVisitor::operator()(const char* name, Vec2& v) { VisitParts(name, {{"x", &v.x}, {"y", &v.y}}); }
void FieldVisitor::operator()(const char* name, Vec3& v) {
    VisitParts(name, {{"x", &v.x}, {"y", &v.y}, {"z", &v.z}});
}
void FieldVisitor::operator()(const char* name, Vec4& v) {
    VisitParts(name, {{"x", &v.x}, {"y", &v.y}, {"z", &v.z}, {"w", &v.w}});
}
void FieldVisitor::operator()(const char* name, Quat& v) {
    VisitParts(name, {{"x", &v.x}, {"y", &v.y}, {"z", &v.z}, {"w", &v.w}});
}
void FieldVisitor::operator()(const char* name, Color& v) {
    VisitParts(name, {{"r", &v.r}, {"g", &v.g}, {"b", &v.b}, {"a", &v.a}});
}

void FieldVisitor::operator()(const char* name, Curve& curve) { (*this)(name, curve.keys); }

// Without the names, the enum goes through the visit of a plain number.
void FieldVisitor::Choice(const char* name, std::int32_t& value, std::span<const char* const>) {
    (*this)(name, value);
}

// The id stays as it was, so the visit of the Handle keeps its target.
void FieldVisitor::Reference(const char*, EntityId&, FindOnObject) {}

}
