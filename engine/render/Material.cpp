#include "engine/render/Material.h"
#include "engine/base/Fields.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"

namespace engine {

static float Material::* Find(const Material& material, std::string_view name) {
    static constexpr std::pair<std::string_view, float Material::*> kFloats[] = {
        {"_Smoothness", &Material::smoothness},
        {"_Metallic", &Material::metallic},
        {"_DissolvePercentage", &Material::dissolve}};
    if (!material.unlit)
        for (auto& [known, member] : kFloats)
            if (known == name) return member;
    return nullptr;
}

static float Material::* Need(const Material& material, std::string_view name) {
    float Material::* member = Find(material, name);
    if (!member) throw Fault(Concat("the material has no number ", name));
    return member;
}

static void NeedTint(std::string_view name) {
    if (name != "_Tint") throw Fault(Concat("the material has no colour ", name));
}

bool Material::HasFloat(std::string_view name) const { return Find(*this, name); }
float Material::GetFloat(std::string_view name) const { return this->*Need(*this, name); }
void Material::SetFloat(std::string_view name, float value) { this->*Need(*this, name) = value; }

void Material::SetColor(std::string_view name, const Color& value) {
    NeedTint(name);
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
