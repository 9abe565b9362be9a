#include "engine/render/Material.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"

namespace engine {

static float Material::*Find(Material::Shading shading, std::string_view name) {
    static constexpr std::pair<std::string_view, float Material::*> kFloats[] = {
        {"_Smoothness", &Material::smoothness},
        {"_Metallic", &Material::metallic},
        {"_DissolvePercentage", &Material::dissolve}};
    if (shading != Material::Shading::Unlit)
        for (auto& [known, member] : kFloats)
            if (known == name) return member;
    return nullptr;
}

static float Material::*Need(Material::Shading shading, std::string_view name) {
    float Material::*member = Find(shading, name);
    if (!member) throw Fault(Concat("the material has no number ", name));
    return member;
}

static void NeedTint(std::string_view name) {
    if (name != "_Tint") throw Fault(Concat("the material has no colour ", name));
}

bool Material::HasColor(std::string_view name) const { return name == "_Tint"; }
bool Material::HasFloat(std::string_view name) const { return Find(shading, name); }
float Material::GetFloat(std::string_view name) const { return this->*Need(shading, name); }
void Material::SetFloat(std::string_view name, float value) { this->*Need(shading, name) = value; }

Color Material::GetColor(std::string_view name) const {
    NeedTint(name);
    return tint;
}

void Material::SetColor(std::string_view name, const Color& value) {
    NeedTint(name);
    tint = value;
}

}
