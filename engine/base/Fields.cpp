#include "engine/base/Fields.h"

#include "engine/math/Curve.h"

namespace engine {

void FieldVisitor::operator()(const char* name, Vec2& v) {
    if (!Enter(name)) return;
    (*this)("x", v.x);
    (*this)("y", v.y);
    Leave();
}

void FieldVisitor::operator()(const char* name, Vec3& v) {
    if (!Enter(name)) return;
    (*this)("x", v.x);
    (*this)("y", v.y);
    (*this)("z", v.z);
    Leave();
}

void FieldVisitor::operator()(const char* name, Vec4& v) {
    if (!Enter(name)) return;
    (*this)("x", v.x);
    (*this)("y", v.y);
    (*this)("z", v.z);
    (*this)("w", v.w);
    Leave();
}

void FieldVisitor::operator()(const char* name, Quat& v) {
    if (!Enter(name)) return;
    (*this)("x", v.x);
    (*this)("y", v.y);
    (*this)("z", v.z);
    (*this)("w", v.w);
    Leave();
}

void FieldVisitor::operator()(const char* name, Color& v) {
    if (!Enter(name)) return;
    (*this)("r", v.r);
    (*this)("g", v.g);
    (*this)("b", v.b);
    (*this)("a", v.a);
    Leave();
}

void FieldVisitor::operator()(const char* name, Curve& curve) { (*this)(name, curve.keys); }

void FieldVisitor::Choice(const char* name, std::int32_t& value, std::span<const char* const>) {
    (*this)(name, value);
}

void FieldVisitor::Reference(const char*, EntityId&, FindOnObject) {}

}
