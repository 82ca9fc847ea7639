#include "j3/surface/shader_texts.h"

const char kVertexPrelude[] = R"(
precision highp float;
#define IN_VERTEX_STAGE
#define HIGH highp
invariant gl_Position;  // shadows must land exactly on the depth that another program has left
attribute vec4 aVertex;
uniform mat4 uMVPMatrix;
)";

// On phones `mediump` has 16 bits, in which a vector longer than 255 cannot be normalised.
const char kFragmentPrelude[] = R"(
precision mediump float;
#ifdef GL_FRAGMENT_PRECISION_HIGH
#define HIGH highp
#else
#define HIGH mediump
#endif

// Where a flat picture of the surroundings shows a direction.
vec2 flat_surroundings(HIGH vec3 direction)
{
    vec3 t = normalize(direction);
    float m = 2.0 * (1.0 + abs(t.z));
    return vec2(t.x / m + 0.5, 0.5 - t.y / m);
}

// How much of a spot light arrives at this cosine. The two edges are equal for a cone of 0 degrees.
float soft_cone(HIGH vec2 edges, HIGH float cosine)
{
    return edges.y > edges.x ? smoothstep(edges.x, edges.y, cosine) : 0.0;
}
)";

// Switches: PROJECTOR, FOG, SKIN, REFLECT, FLAT_SURROUNDINGS, REFRACT, BUMP; COLOUR, or LIGHTS with
// their number, PER_PIXEL and SPOT; MASK.
const J3ShaderText kSurfaceText = {
    .shared = R"(
varying HIGH vec2 vTexCoord;
#ifdef PROJECTOR
varying HIGH vec4 vProjected;
#endif
#ifdef FOG
varying float vFog;
#endif
#ifdef REFLECT
varying HIGH vec3 vReflected;
#endif
#ifdef REFRACT
varying HIGH vec3 vRefracted;
#endif
#if defined(REFLECT) && defined(REFRACT)
varying float vFresnel;
#endif
#if defined(REFLECT) || defined(REFRACT)
#define SURROUNDINGS
uniform mediump vec2 uOffset;  // strength, refraction ratio
#endif

#ifdef PER_PIXEL
varying HIGH vec3 vToEye;
varying HIGH vec3 vToLight;
#ifdef BUMP
varying HIGH vec3 vToLightInWorld;
#else
varying vec3 vNormal;
#define vToLightInWorld vToLight
#endif
#elif defined(LIGHTS)
varying vec4 vColor;
varying vec3 vHighlight;
#endif

// Lighting belongs to one of the stages.
#if defined(LIGHTS) && defined(IN_VERTEX_STAGE) != defined(PER_PIXEL)
uniform float uNormalDir;
uniform vec3 uEmissionColor, uAmbientColor;
uniform vec4 uDiffuseColor;
uniform vec4 uSpecularColor;  // with the exponent
uniform vec3 uAmbientLight[LIGHTS], uDiffuseLight[LIGHTS], uSpecularLight[LIGHTS];
uniform HIGH vec2 uSpotCutOff[LIGHTS];
uniform HIGH vec3 uSpotDirection[LIGHTS];

vec3 highlight(vec3 light, HIGH vec3 normal, HIGH vec3 to_light, HIGH vec3 to_eye)
{
    HIGH float facing = max(dot(normal, normalize(to_light + to_eye)), 0.0);
    return uSpecularColor.rgb * light * pow(facing, uSpecularColor.a);
}
#endif
)",
    .vertex_stage = R"(
attribute vec3 aNormal;
attribute vec2 aTexCoord;
uniform mat4 uMMatrix, uTexMatrix, uTexCubeMatrix;
uniform vec3 uEyePos;
#ifdef LIGHTS
uniform vec3 uLightPos[LIGHTS];
#endif
#ifdef FOG
uniform vec3 uFogValues;  // the thickest fog, where it begins, where it is thickest
#endif
#ifdef SKIN
attribute vec4 aBIndex, aBWeight;
uniform mat4 uBMatrix[12];
#endif
#ifdef BUMP
attribute vec3 aTangent, aBinormal;
#endif

#if defined(LIGHTS) && !defined(PER_PIXEL)
void light_vertex(vec3 world, vec3 normal, vec3 to_eye)
{
    vec3 color = uEmissionColor;
    vHighlight = vec3(0.0);
    for (int i = 0; i < LIGHTS; ++i) {
        vec3 to_light = normalize(uLightPos[i] - world);
#ifdef SPOT
        // No product with 0: at the place of an unused light, `to_light` is not a number.
        if (uSpotCutOff[i].x <= 1.0 && dot(uSpotDirection[i], to_light) >= uSpotCutOff[i].x)
#endif
        {
            color += uAmbientColor * uAmbientLight[i] +
                     uDiffuseColor.rgb * uDiffuseLight[i] * max(dot(normal, to_light), 0.0);
            vHighlight += highlight(uSpecularLight[i], normal, to_light, to_eye);
        }
    }
    vColor = clamp(vec4(color, uDiffuseColor.a), 0.0, 1.0);
}
#endif

#ifdef SURROUNDINGS
void look_around(vec3 incident, vec3 normal)
{
    float cosine = -dot(incident, normal);
#ifdef REFLECT
    vReflected = (uTexCubeMatrix * vec4(reflect(incident, normal), 1.0)).xyz;
#endif
#ifdef REFRACT
    float ratio = uOffset.y;
    float k = 1.0 - ratio * ratio * (1.0 - cosine * cosine);
    vec3 refracted = ratio * incident + (ratio * cosine - sqrt(abs(k))) * normal;
    vRefracted = (uTexCubeMatrix * vec4(refracted, 1.0)).xyz;
#endif
#if defined(REFLECT) && defined(REFRACT)
    vFresnel = 0.1 + 2.0 * (1.0 - cosine) * (1.0 - cosine);
#endif
}
#endif

void main()
{
#ifdef SKIN
    mat4 to_world = uBMatrix[int(aBIndex.x)] * aBWeight.x + uBMatrix[int(aBIndex.y)] * aBWeight.y +
                    uBMatrix[int(aBIndex.z)] * aBWeight.z + uBMatrix[int(aBIndex.w)] * aBWeight.w;
    if (aBWeight == vec4(0.0)) to_world = mat4(1.0);
    vec3 world = (to_world * aVertex).xyz;
    gl_Position = uMVPMatrix * vec4(world, 1.0);
#else
    mat4 to_world = uMMatrix;
    vec3 world = (to_world * aVertex).xyz;
    gl_Position = uMVPMatrix * aVertex;
#endif
    vTexCoord = (uTexMatrix * vec4(aTexCoord, 1.0, 1.0)).xy;

#ifdef PROJECTOR
    vProjected = uTexCubeMatrix * aVertex;
#endif
#ifdef FOG
    float left = uFogValues.z - distance(world, uEyePos), depth = uFogValues.z - uFogValues.y;
    float clear = depth == 0.0 ? step(0.0, left) : clamp(left / depth, 0.0, 1.0);
    vFog = (1.0 - clear) * uFogValues.x;
#endif

#if defined(LIGHTS) || defined(SURROUNDINGS)
    vec3 normal = normalize((to_world * vec4(aNormal, 0.0)).xyz);
    vec3 to_eye = uEyePos - world;
#endif
#ifdef SURROUNDINGS
    look_around(-normalize(to_eye), normal);
#endif
#if defined(BUMP)
    mat3 along_surface = mat3(normalize((to_world * vec4(aTangent, 0.0)).xyz),
                              normalize((to_world * vec4(aBinormal, 0.0)).xyz), normal);
    vToLightInWorld = uLightPos[0] - world;
    vToLight = normalize(vToLightInWorld) * along_surface;
    vToEye = normalize(to_eye) * along_surface;
#elif defined(PER_PIXEL)
    vNormal = normal;
    vToLight = uLightPos[0] - world;
    vToEye = to_eye;
#elif defined(LIGHTS)
    light_vertex(world, normal * uNormalDir, normalize(to_eye));
#endif
}
)",
    .fragment_stage = R"(
uniform sampler2D uTexID0, uTexID1;
uniform vec4 uColor, uFogColor;
uniform float uPremultiplied;
#if defined(BUMP) || defined(FLAT_SURROUNDINGS)
uniform sampler2D uTexID3;
#else
uniform samplerCube uTexID3;
#endif

#ifdef PER_PIXEL
vec4 light_pixel(out vec3 shine)
{
#ifdef BUMP
    vec3 normal = normalize(texture2D(uTexID3, vTexCoord).xyz - 0.5) * uNormalDir;
#else
    vec3 normal = normalize(vNormal) * uNormalDir;
#endif
    HIGH vec3 to_light = normalize(vToLight);
    vec3 color = uAmbientColor * uAmbientLight[0] +
                 uDiffuseColor.rgb * uDiffuseLight[0] * dot(normal, to_light);
    shine = highlight(uSpecularLight[0], normal, to_light, normalize(vToEye));
#ifdef SPOT
    float part = soft_cone(uSpotCutOff[0], dot(uSpotDirection[0], normalize(vToLightInWorld)));
    color *= part;
    if (part <= 0.0) shine = vec3(0.0);
#endif
    return vec4(uEmissionColor + color, uDiffuseColor.a);
}
#endif

#ifdef SURROUNDINGS
vec3 surroundings()
{
#if defined(FLAT_SURROUNDINGS)
    return texture2D(uTexID3, flat_surroundings(vReflected)).rgb;
#elif defined(REFLECT) && defined(REFRACT)
    return mix(textureCube(uTexID3, vRefracted).rgb, textureCube(uTexID3, vReflected).rgb, vFresnel);
#elif defined(REFLECT)
    return textureCube(uTexID3, vReflected).rgb;
#else
    return textureCube(uTexID3, vRefracted).rgb;
#endif
}
#endif

void main()
{
#ifdef PROJECTOR
    vec4 color = texture2DProj(uTexID0, vProjected);
#else
    vec4 color = texture2D(uTexID0, vTexCoord);
#endif
    if (uPremultiplied * color.a > 0.0) color.rgb /= color.a;

    vec3 shine = vec3(0.0);
#if defined(PER_PIXEL)
    color *= light_pixel(shine);
#elif defined(LIGHTS)
    color *= vColor;
    shine = vHighlight;
#elif defined(COLOUR)
    color *= uColor;
#endif

#ifdef SURROUNDINGS
    color.rgb = mix(color.rgb, surroundings(), uOffset.x);
#endif
    color.rgb += shine;
#ifdef FOG
    color.rgb = mix(color.rgb, uFogColor.rgb, vFog);
#endif
#ifdef MASK
    color.a *= texture2D(uTexID1, vTexCoord).a;
#endif
    gl_FragColor = color;
}
)",
};

// Switch: FULL_SCREEN.
const J3ShaderText kColourText = {
    .shared = "",
    .vertex_stage = R"(
void main()
{
#ifdef FULL_SCREEN
    gl_Position = aVertex;
#else
    gl_Position = uMVPMatrix * aVertex;
#endif
}
)",
    .fragment_stage = R"(
uniform vec4 uColor;
void main() { gl_FragColor = uColor; }
)",
};

// Switch: FLAT_SURROUNDINGS.
const J3ShaderText kSkyText = {
    .shared = "varying HIGH vec3 vDirection;\n",
    .vertex_stage = R"(
attribute vec3 aTexCoord;
uniform mat4 uTexCubeMatrix;
void main()
{
    gl_Position = uMVPMatrix * aVertex;
    vDirection = (uTexCubeMatrix * vec4(aTexCoord, 1.0)).xyz;
}
)",
    .fragment_stage = R"(
#ifdef FLAT_SURROUNDINGS
uniform sampler2D uTexID0;
void main() { gl_FragColor = texture2D(uTexID0, flat_surroundings(vDirection)); }
#else
uniform samplerCube uTexID0;
void main() { gl_FragColor = textureCube(uTexID0, vDirection); }
#endif
)",
};

const J3ShaderText kDepthText = {
    .shared = "varying HIGH vec2 vDepth;\n",
    .vertex_stage = R"(
void main()
{
    gl_Position = uMVPMatrix * aVertex;
    vDepth = gl_Position.zw;
}
)",
    .fragment_stage = "void main() { gl_FragColor = vec4(vec3(vDepth.x / vDepth.y), 1.0); }\n",
};

// Switches: EXPONENTIAL, SPOT, PER_PIXEL.
const J3ShaderText kShadowText = {
    .shared = R"(
varying HIGH vec4 vSeenFromLight;
#if defined(PER_PIXEL)
varying HIGH vec3 vToLight;
#elif defined(SPOT)
varying float vInCone;
#endif
#if defined(SPOT) && defined(IN_VERTEX_STAGE) != defined(PER_PIXEL)
uniform HIGH vec2 uSpotCutOff;
uniform HIGH vec3 uSpotDirection;
#endif
)",
    .vertex_stage = R"(
uniform mat4 uMMatrix, uLPMatrix, uLVMatrix;
uniform vec3 uLightPos;
void main()
{
    gl_Position = uMVPMatrix * aVertex;
    vec4 world = uMMatrix * aVertex;
    vSeenFromLight = uLPMatrix * (uLVMatrix * world);
#if defined(PER_PIXEL)
    vToLight = uLightPos - world.xyz;
#elif defined(SPOT)
    vInCone = step(uSpotCutOff.x, dot(uSpotDirection, normalize(uLightPos - world.xyz)));
#endif
}
)",
    .fragment_stage = R"(
uniform sampler2D uTexID2;
uniform vec4 uShadowColor;
uniform HIGH float uDepthBias, uDarkening, uPixelSize;

HIGH float depth_at(HIGH vec2 place) { return texture2D(uTexID2, place).x; }

#ifdef EXPONENTIAL
// Four samples are averaged as exponentials.
float light_at(HIGH vec2 place, HIGH float depth)
{
    HIGH vec2 a = vec2(2.25, -1.125) * uPixelSize, b = vec2(1.125, 2.25) * uPixelSize;
    HIGH vec4 taps = vec4(depth_at(place - a), depth_at(place + a), depth_at(place + b),
                          depth_at(place - b));
    HIGH float mean = taps.x + log(dot(exp(taps - taps.x), vec4(0.25)));
    return exp(min(uDarkening * (mean - depth), 0.0));
}
#else
float light_at(HIGH vec2 place, HIGH float depth) { return step(depth, depth_at(place)); }
#endif

void main()
{
    HIGH vec3 seen = vSeenFromLight.xyz / vSeenFromLight.w;
    float light = light_at(seen.xy * 0.5 + 0.5, seen.z - uDepthBias);

    // The map knows nothing of what lies beside or behind the light's view.
    if (max(abs(vSeenFromLight.x), abs(vSeenFromLight.y)) >= vSeenFromLight.w) light = 1.0;

#if defined(PER_PIXEL)
    float in_cone = soft_cone(uSpotCutOff, dot(uSpotDirection, normalize(vToLight)));
#elif defined(SPOT)
    float in_cone = vInCone;
#else
    float in_cone = 1.0;
#endif

#if !defined(EXPONENTIAL)
    gl_FragColor = uShadowColor * (1.0 - light) * in_cone;
#elif defined(SPOT)
    gl_FragColor = vec4(uShadowColor.rgb, uShadowColor.a * (1.0 - light)) * in_cone;
#else
    gl_FragColor = vec4(vec3(light), 1.0);
#endif
}
)",
};

const J3ShaderText kParticleText = {
    .shared = "varying HIGH vec2 vTexCoord;\nvarying vec4 vColor;\n",
    .vertex_stage = R"(
attribute vec2 aTexCoord;
attribute vec4 aColorArray;
uniform mat4 uTexMatrix;
void main()
{
    gl_Position = uMVPMatrix * aVertex;
    vTexCoord = (uTexMatrix * vec4(aTexCoord, 1.0, 1.0)).xy;
    vColor = aColorArray;
}
)",
    .fragment_stage = R"(
uniform sampler2D uTexID0;
uniform float uPremultiplied;
void main()
{
    vec4 color = texture2D(uTexID0, vTexCoord);
    if (uPremultiplied * color.a > 0.0) color.rgb /= color.a;
    gl_FragColor = vColor * color;
}
)",
};

// Switches: one of COLOUR, WATER, BLUR, MOTION_BLUR, DIRECTION_BLUR and RIPPLE, or none.
const J3ShaderText kEffectorText = {
    .shared = "varying HIGH vec2 vTexCoord, vSecondCoord;\n",
    .vertex_stage = R"(
attribute vec2 aTexCoord;
uniform mat4 uTexMatrix;
void main()
{
    gl_Position = aVertex;
    vTexCoord = aTexCoord;
    vSecondCoord = (uTexMatrix * vec4(aTexCoord.x, 1.0 - aTexCoord.y, 1.0, 1.0)).xy;
}
)",
    .fragment_stage = R"(
uniform sampler2D uTexID0, uTexID1;
uniform vec4 uColor;
uniform HIGH vec2 uOffset;

vec4 scene(HIGH vec2 shift) { return texture2D(uTexID0, vTexCoord + shift); }

vec4 trail(HIGH vec2 shift)
{
    return 0.4 * scene(vec2(0.0)) + 0.3 * scene(shift) + 0.2 * scene(2.0 * shift) +
           0.1 * scene(3.0 * shift);
}

void main()
{
#if defined(COLOUR)
    vec4 base = scene(vec2(0.0));
    float grey = dot(base.rgb, vec3(0.299, 0.587, 0.114));
    gl_FragColor = vec4(grey * uOffset.x * uColor.rgb + uOffset.y * base.rgb, base.a * uColor.a);
#elif defined(WATER)
    vec4 wave = texture2D(uTexID1, vSecondCoord);
    vec4 base = scene((wave.xy - 0.5) * uOffset);
    gl_FragColor = vec4(2.0 * wave.z * base.rgb, base.a);
#elif defined(BLUR)
    HIGH vec2 across = vec2(uOffset.x, -uOffset.y);
    gl_FragColor = 0.25 * (scene(uOffset) + scene(-uOffset) + scene(across) + scene(-across));
#elif defined(MOTION_BLUR)
    gl_FragColor = trail((texture2D(uTexID1, vSecondCoord).xy - 0.5) * uOffset);
#elif defined(DIRECTION_BLUR)
    gl_FragColor = trail(uOffset);
#elif defined(RIPPLE)
    float height = texture2D(uTexID1, vSecondCoord).a;
    vec4 base = scene((height - 0.5) * uOffset);
    gl_FragColor = vec4(base.rgb * max(2.0 * height, 1.0), base.a);
#else
    gl_FragColor = scene(vec2(0.0));
#endif
}
)",
};
