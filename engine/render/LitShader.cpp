#include "engine/render/LitShader.h"
#include "engine/base/Concat.h"
#include "engine/math/Vectors.h"
#include "engine/render/Environment.h"
#include "engine/render/Material.h"
#include "engine/render/ShaderParts.h"

namespace engine {

namespace {

// GpuMesh.cpp fills the attributes by their numbers.
constexpr const char* kLitVertexShader = R"(
layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec3 aNormal;
layout(location = 2) in vec2 aUv;
layout(location = 3) in vec4 aRowX; // of the matrix that leads to its place
layout(location = 4) in vec4 aRowY;
layout(location = 5) in vec4 aRowZ;
layout(location = 6) in uvec4 aOccluders;
uniform mat4 uToClip, uToShadow;
uniform vec4 uTextureArea; // scale, offset
out vec3 vPosition, vNormal, vShadow, vLocal;
out vec2 vUv;
flat out uvec4 vOccluders;
void main() {
    mat4 model = transpose(mat4(aRowX, aRowY, aRowZ, vec4(0.0, 0.0, 0.0, 1.0)));
    vec4 position = model * vec4(aPosition, 1.0);
    vec3 x = model[0].xyz, y = model[1].xyz, z = model[2].xyz;
    vec3 yz = cross(y, z);
    vNormal = (yz * aNormal.x + cross(z, x) * aNormal.y + cross(x, y) * aNormal.z) * sign(dot(x, yz));
    vPosition = position.xyz;
    vLocal = aPosition;
    vOccluders = aOccluders;
    vUv = aUv * uTextureArea.xy + uTextureArea.zw;
    vShadow = (uToShadow * position).xyz * 0.5 + 0.5;
    gl_Position = uToClip * position;
    gl_Position.y = -gl_Position.y; // pictures start with the top row
})";

// A hall made of formulas serves as what glossy things reflect: strip lamps with parallax, the neighbours'
// lanes below, dusk beyond the pins. Roughness blurs it.
constexpr const char* kHall = R"(
uniform vec3 uCenter, uLamps, uWalls, uCeiling, uDusk;
uniform float uLampHeight;
const float kLampsAside = 1.1, kLampGap = 2.6, kLampHalfWidth = 0.14, kLampHalfLength = 0.95;
const float kLaneHalfWidth = 0.53;
vec3 Hall(vec3 from, vec3 way, float rough) {
    vec3 light = mix(uWalls, uCeiling, smoothstep(-0.3, 0.9, way.y));
    light += uDusk * smoothstep(0.1, 1.0, way.z) * exp(-abs(way.y - 0.12) * mix(9.0, 2.0, rough));
    vec3 p = from - uCenter;
    if (way.y > 0.02) {
        vec3 reach = way * ((uLampHeight - p.y) / way.y), hit = p + reach;
        float blur = 0.05 + rough * 1.2;
        float aside = abs(abs(hit.x) - kLampsAside), ahead = abs(mod(hit.z, kLampGap) - kLampGap / 2.0);
        float across = smoothstep(kLampHalfWidth + blur, kLampHalfWidth - blur * 0.6, aside);
        float along = smoothstep(kLampHalfLength + blur, kLampHalfLength - blur, ahead);
        light += uLamps * across * along * exp(-0.035 * dot(reach.xz, reach.xz)) * (0.14 / (0.14 + 0.5 * blur));
    } else if (way.y < -0.02) {
        vec3 reach = way * (-max(p.y, 0.1) / way.y), hit = p + reach;
        float lane = smoothstep(kLaneHalfWidth + rough, kLaneHalfWidth - rough, abs(hit.x));
        lane *= exp(-0.08 * dot(reach.xz, reach.xz));
        lane *= smoothstep(0.02, 0.5, -way.y);
        light = mix(light, vec3(0.34, 0.2, 0.1), lane);
    }
    return light;
})";

// Follows kHall and kFilmCurve, and uses what they declare. The numbers are those of LitProgram.
static_assert(LitProgram::kOccluders == 256 && LitProgram::Mirroring == 1 && LitProgram::Unlit == 2);
constexpr const char* kLitFragmentShader = R"(
in vec3 vPosition, vNormal, vShadow, vLocal;
in vec2 vUv;
flat in uvec4 vOccluders; // numbers of those near, a byte each; 0 ends them
out vec4 oColor;
layout(std140) uniform Occluders { vec4 uOccluders[256]; }; // spheres that keep ambient light away
uniform sampler2D uPicture, uMirror;
uniform sampler2DShadow uShadowMap;
uniform vec3 uEye, uToSun, uSun, uAbove, uBelow;
uniform vec3 uSpots;
uniform float uSpotGap;
uniform vec4 uTint;
uniform vec4 uSurface; // roughness, metal, dissolved part, glow
uniform vec2 uTargetSize, uShadowBlur;
uniform int uKind;
uniform bool uBlends, uScreen, uHasMirror;

float Sunlit() {
    if (any(greaterThan(abs(vShadow.xy - 0.5), vec2(0.5)))) return 1.0;
    float lit = 0.0, depth = min(vShadow.z, 0.9999);
    for (int i = 15; i >= 0; i--) { // a spiral over the unit disc, from its rim
        float turn = float(i) * 2.39996, reach = sqrt((float(i) + 0.5) / 16.0);
        lit += texture(uShadowMap, vec3(vShadow.xy + reach * uShadowBlur * vec2(cos(turn), sin(turn)), depth));
        if (i == 11 && (lit == 0.0 || lit == 5.0)) return lit / 5.0; // all five on the rim agree
    }
    return lit / 16.0;
}

// Lamps in rows throw cones straight down; a point is lit by the nearest.
vec3 Spotlit(vec3 normal) {
    vec3 way = uCenter - vPosition;
    way.xz -= floor(way.xz / uSpotGap + 0.5) * uSpotGap;
    way.y += uLampHeight;
    way = normalize(way);
    float cone = smoothstep(0.9, 1.0, way.y);
    return uSpots * cone * max(dot(normal, way), 0.0);
}

vec3 MirrorAt(vec2 uv) {
    vec3 light = textureLod(uMirror, uv, 1.7).rgb;
    return min(uScreen ? light * light : Unfold(light), 2.0); // small lamps in a glossy ball would sparkle
}

// Long soft streaks towards the viewer, as in oiled wood.
vec3 Mirrored(vec2 grain) {
    vec2 shape = vec2(0.5625 * uTargetSize.y / uTargetSize.x, 1.0); // as wide as in an upright window
    vec2 uv = gl_FragCoord.xy / uTargetSize + grain * shape;
    // A shift from pixel to pixel hides the steps between the samples.
    float shift = fract(52.98 * fract(dot(gl_FragCoord.xy, vec2(0.0671, 0.00584))));
    vec3 light = vec3(0.0);
    for (int i = 0; i < 8; i++) {
        float along = (float(i) + shift) / 8.0 - 0.35, across = fract(float(i) * 0.618) - 0.5;
        light += MirrorAt(uv + vec2(across * 0.012, -along * 0.045) * shape);
    }
    return light / 8.0;
}

float Noise(vec3 p) {
    vec3 cell = floor(p), t = smoothstep(0.0, 1.0, p - cell);
    vec4 n = vec4(0.0, 57.0, 113.0, 170.0) + dot(cell, vec3(1.0, 57.0, 113.0));
    vec4 a = fract(sin(n) * 43758.5), b = fract(sin(n + 1.0) * 43758.5);
    vec4 x = mix(a, b, t.x);
    return mix(mix(x.x, x.y, t.y), mix(x.z, x.w, t.y), t.z);
}

// How much ambient light the things nearby leave.
float Open(vec3 normal) {
    float open = 1.0;
    // The first byte is the number of the next one; then all of them move on by one.
    for (uvec4 left = vOccluders; left.x != 0u; left = left >> 8u | uvec4(left.yzw, 0u) << 24u) {
        vec4 occluder = uOccluders[left.x & 255u];
        vec3 way = occluder.xyz - vPosition;
        float distance = length(way), size = occluder.w / distance;
        open *= 1.0 - clamp(dot(normal, way) / distance, 0.0, 1.0) * min(1.0, size * size);
    }
    return open;
}

// What a rough surface throws back of the sun, by the usual formula (GGX, with the shadows of Smith). Here nl
// is the cosine between n and l: n is the normal, l the way to the sun, v to the viewer, h between both.
float Shine(float rough, float nl, float nv, float nh) {
    float a = rough * rough, spread = nh * nh * (a * a - 1.0) + 1.0, k = a * 0.5;
    return a * a / (3.14159 * spread * spread) * 0.25 / ((nv * (1.0 - k) + k) * (nl * (1.0 - k) + k));
}

void Show(vec3 light, float alpha) {
    oColor = vec4((uScreen ? Film(light) : Fold(light)) * alpha, alpha * (1.0 - uSurface.w));
}

void main() {
    vec4 paint = texture(uPicture, vUv);
    float alpha = uBlends ? paint.a * uTint.a : 1.0;
    vec3 albedo = paint.rgb / max(paint.a, 0.004) * uTint.rgb;
    albedo *= albedo; // the cheap way from screen colours to light
    if (uKind == 2) {
        Show(albedo, alpha);
        return;
    }

    vec3 ember = vec3(0.0);
#ifdef DISSOLVES
    float left = Noise(vLocal * 40.0) * 0.7 + Noise(vLocal * 90.0) * 0.3 + 0.001 - uSurface.z;
    if (left < 0.0) discard;
    ember = vec3(6.0, 2.2, 0.5) * smoothstep(0.06, 0.0, left);
#endif

    vec3 toEye = normalize(uEye - vPosition), normal = normalize(vNormal), middle = normalize(uToSun + toEye);
    float rough = uSurface.x, metal = uSurface.y;
    // Rounding takes some beyond 1, and the power of a negative number is a white dot.
    float nv = clamp(dot(normal, toEye), 0.001, 1.0), nl = max(dot(normal, uToSun), 0.0);
    float nh = max(dot(normal, middle), 0.0), vh = clamp(dot(toEye, middle), 0.0, 1.0);
    vec3 base = mix(vec3(0.05), albedo, metal);
    vec3 gloss = base + (1.0 - base) * pow(1.0 - vh, 5.0);
    vec3 mirror = base + (max(vec3(1.0 - rough), base) - base) * pow(1.0 - nv, 5.0);
    float sunlit = nl > 0.0 ? nl * Sunlit() : 0.0, open = Open(normal);
    vec3 ambient = mix(uBelow, uAbove, normal.y * 0.5 + 0.5) * open;
    vec3 light = (1.0 - metal) * albedo * (ambient + Spotlit(normal) * open + uSun * sunlit / 3.14159 * (1.0 - gloss));
    light += uSun * sunlit * Shine(rough, nl, nv, nh) * gloss;

    if (uKind == 1 && uHasMirror) {
        mirror = min(mirror * 1.35, vec3(0.75));
        light = light * (1.0 - mirror) + Mirrored((paint.rg - 0.7) * 0.006) * mirror;
    } else {
        light += Hall(vPosition, reflect(-toEye, normal), rough) * mix(open, 1.0, 0.4) * mirror;
    }
    Show(light + ember, alpha);
})";

constexpr const char* kShadowVertexShader = R"(
layout(location = 0) in vec3 aPosition;
layout(location = 3) in vec4 aRowX;
layout(location = 4) in vec4 aRowY;
layout(location = 5) in vec4 aRowZ;
uniform mat4 uToClip;
void main() {
    vec4 position = vec4(aPosition, 1.0);
    gl_Position = uToClip * vec4(dot(aRowX, position), dot(aRowY, position), dot(aRowZ, position), 1.0);
})";

constexpr const char* kHallFragmentShader = R"(
in vec2 vUv;
out vec4 oColor;
uniform vec3 uEye, uRight, uUp, uForward;
uniform bool uScreen;
void main() {
    vec3 way = normalize(uForward + uRight * (vUv.x * 2.0 - 1.0) + uUp * (1.0 - vUv.y * 2.0));
    vec3 light = Hall(uEye, way, 0.02) * 0.55;
    oColor = vec4(uScreen ? Film(light) : Fold(light), 1.0);
})";

void SetColor(GLint uniform, const Color& c) { glUniform3f(uniform, c.r, c.g, c.b); }

}

HallUniforms::HallUniforms(const gl::Program& program)
    : center(program["uCenter"]), lampHeight(program["uLampHeight"]), lamps(program["uLamps"]),
      walls(program["uWalls"]), ceiling(program["uCeiling"]), dusk(program["uDusk"]) {}

void HallUniforms::Set(const Environment& e) const {
    glUniform3f(center, e.center.x, e.center.y, e.center.z);
    glUniform1f(lampHeight, e.lampHeight);
    SetColor(lamps, e.lamps);
    SetColor(walls, e.walls);
    SetColor(ceiling, e.ceiling);
    SetColor(dusk, e.dusk);
}

LitProgram::LitProgram(const char* defines)
    : program(kLitVertexShader, Concat(defines, kHall, kFilmCurve, kLitFragmentShader).c_str()) {
    program.Use();
    glUniform1i(program["uPicture"], kPictureUnit);
    glUniform1i(program["uShadowMap"], kShadowUnit);
    glUniform1i(program["uMirror"], kMirrorUnit);
    program.BindBlock("Occluders", kOccluderBlock);
}

namespace { // two types, as gl::Shared keeps one object of each
struct SolidProgram : LitProgram {
    SolidProgram() : LitProgram("") {}
};
struct DissolvingProgram : LitProgram {
    DissolvingProgram() : LitProgram("#define DISSOLVES\n") {}
};
}

const LitProgram& LitProgram::For(const Material& material) {
    if (material.dissolve > 0 && !material.unlit) return gl::Shared<DissolvingProgram>();
    return gl::Shared<SolidProgram>();
}

ShadowProgram::ShadowProgram() : program(kShadowVertexShader, "void main() {}") {}

HallProgram::HallProgram() : program(kWholeTarget, Concat(kHall, kFilmCurve, kHallFragmentShader).c_str()) {}

}
