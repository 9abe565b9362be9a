#include "engine/render/Material.h"
#include "engine/base/Fields.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"

namespace engine {

// Null when the material has no such number.
static float Material::* FindFloat(const Material& material, std::string_view name) {
    static constexpr std::pair<std::string_view, float Material::*> kFloats[] = {
        {"_Smoothness", &Material::smoothness},
        {"_Metallic", &Material::metallic},
        {"_DissolvePercentage", &Material::dissolve}};
    if (material.unlit) return nullptr;
    for (const auto& [known, member] : kFloats)
        if (known == name) return member;
    return nullptr;
}

static float Material::* NeedFloat(const Material& material, std::string_view name) {
    float Material::* member = FindFloat(material, name);
    if (!member) throw Fault(Concat("the material has no number ", name));
    return member;
}

bool Material::HasFloat(std::string_view name) const { return FindFloat(*this, name); }
float Material::GetFloat(std::string_view name) const { return this->*NeedFloat(*this, name); }
void Material::SetFloat(std::string_view name, float value) { this->*NeedFloat(*this, name) = value; }

void Material::SetColor(std::string_view name, const Color& value) {
    if (name != "_Tint") throw Fault(Concat("the material has no colour ", name));
    tint = value;
}

void Material::VisitFields(FieldVisitor& visitor) {
    visitor("texture", textureName);
    visitor("textureScale", textureScale);
    visitor("textureOffset", textureOffset);
    visitor("unlit", unlit);
    visitor("mirrors", mirrors);
    visitor("renderQueue", renderQueue);
    visitor("tint", tint);
    visitor("smoothness", smoothness);
    visitor("metallic", metallic);
    visitor("dissolve", dissolve);
    visitor("glow", glow);
}

}
