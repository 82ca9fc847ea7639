#include "vg/gl/program_sources.h"

namespace {

// ---- Vertex stages: a place in one texture (vT0) or in two (vT1)

constexpr char kColored[] = R"(
uniform mat4 myMVMatrix;
attribute vec2 myVertex;
attribute vec4 colAttr;
varying vec4 vColor;
void main()
{
    gl_Position = myMVMatrix * vec4(myVertex, 0.0, 1.0);
    vColor = colAttr;
}
)";

constexpr char kColoredAndTextured[] = R"(
uniform mat4 myMVMatrix;
uniform mat4 myTexMatrix;
attribute vec2 myVertex;
attribute vec4 colAttr;
attribute vec2 texAttr0;
varying vec4 vColor;
varying vec2 vT0;
void main()
{
    gl_Position = myMVMatrix * vec4(myVertex, 0.0, 1.0);
    vColor = colAttr;
    vT0 = (myTexMatrix * vec4(texAttr0, 0.0, 1.0)).xy;
}
)";

constexpr char kTextured[] = R"(
uniform mat4 myMVMatrix;
uniform mat4 myTexMatrix;
attribute vec2 myVertex;
attribute vec2 texAttr0;
varying vec2 vT0;
void main()
{
    gl_Position = myMVMatrix * vec4(myVertex, 0.0, 1.0);
    vT0 = (myTexMatrix * vec4(texAttr0, 0.0, 1.0)).xy;
}
)";

// The second texture, such as a mask, is found by the position: a ramp has texture coordinates of
// its own.
constexpr char kTwiceTextured[] = R"(
uniform mat4 myMVMatrix;
uniform mat4 myTexMatrix;
uniform mat4 myTexM;
attribute vec2 myVertex;
attribute vec2 texAttr0;
varying vec2 vT0;
varying vec2 vT1;
void main()
{
    gl_Position = myMVMatrix * vec4(myVertex, 0.0, 1.0);
    vT0 = (myTexMatrix * vec4(texAttr0, 0.0, 1.0)).xy;
    vT1 = (myTexM * vec4(myVertex, 0.0, 1.0)).xy;
}
)";

// ---- Fragment stages
//
// A mask multiplies premultiplied colours whole. Of straight ones it multiplies only the alpha,
// because blending multiplies the colour by that.

constexpr char kBasic[] = R"(
varying vec4 vColor;
void main()
{
    gl_FragColor = vColor;
}
)";

constexpr char kBasicMask[] = R"(
uniform sampler2D image_0;
varying vec4 vColor;
varying HIGH vec2 vT0;
void main()
{
    gl_FragColor = vec4(vColor.rgb, vColor.a * texture2D(image_0, vT0).a);
}
)";

constexpr char kBasicImage[] = R"(
uniform sampler2D image_0;
varying HIGH vec2 vT0;
void main()
{
    gl_FragColor = TEXEL(image_0, vT0);
}
)";

constexpr char kBasicImageSrcAlpha[] = R"(
uniform sampler2D image_0;
uniform sampler2D image_1;
varying HIGH vec2 vT0;
varying HIGH vec2 vT1;
void main()
{
    vec4 color = texture2D(image_1, vT1);
    gl_FragColor = vec4(color.rgb, color.a * texture2D(image_0, vT0).a);
}
)";

constexpr char kBasicImageMask[] = R"(
uniform sampler2D image_0;
uniform sampler2D image_1;
uniform float premultiplied;
varying HIGH vec2 vT0;
varying HIGH vec2 vT1;
void main()
{
    vec4 color = TEXEL(image_0, vT0);
    float mask = texture2D(image_1, vT1).a;
    gl_FragColor = vec4(color.rgb * mix(1.0, mask, premultiplied), color.a * mask);
}
)";

constexpr char kBasicImageFboMask[] = R"(
uniform sampler2D image_0;
uniform sampler2D image_1;
varying HIGH vec2 vT0;
varying HIGH vec2 vT1;
void main()
{
    gl_FragColor = texture2D(image_0, vT0) * texture2D(image_1, vT1).a;
}
)";

constexpr char kBasicImageGradientMask[] = R"(
uniform sampler2D image_0;
uniform sampler2D image_1;
varying HIGH vec2 vT0;
varying HIGH vec2 vT1;
void main()
{
    vec4 color = texture2D(image_0, vT0);
    gl_FragColor = vec4(color.rgb, color.a * texture2D(image_1, vT1).a);
}
)";

constexpr char kBlurEffect[] = R"(
uniform sampler2D image_0;
uniform float Pixel_x;
uniform float Pixel_y;
uniform mat4 myImgFMatrix;
varying HIGH vec2 vT0;
void main()
{
    vec4 sum = texture2D(image_0, vT0 + vec2(-Pixel_x, -Pixel_y)) +
               texture2D(image_0, vT0 + vec2(Pixel_x, -Pixel_y)) +
               texture2D(image_0, vT0 + vec2(-Pixel_x, Pixel_y)) +
               texture2D(image_0, vT0 + vec2(Pixel_x, Pixel_y));
    gl_FragColor = myImgFMatrix * (sum / 4.0);
}
)";

constexpr char kDisplacementMap[] = R"(
uniform sampler2D image_0;
uniform sampler2D image_1;
uniform int TexWidth;
uniform int TexHeight;
varying HIGH vec2 vT0;
void main()
{
    float distance = (texture2D(image_1, vT0).r - 0.5) * 10.0;
    gl_FragColor =
        texture2D(image_0, vT0 + distance / vec2(float(TexWidth), float(TexHeight)));
}
)";

constexpr char kOutFocus[] = R"(
uniform sampler2D image_0;
uniform sampler2D image_1;
uniform float Pixel_x;
uniform float Pixel_y;
varying HIGH vec2 vT0;
void main()
{
    vec4 map = texture2D(image_1, vT0);
    vec2 blur = vec2(Pixel_x, Pixel_y) * (map.r + map.g + map.b);
    vec4 sum = texture2D(image_0, vT0 + vec2(-blur.x, -blur.y)) +
               texture2D(image_0, vT0 + vec2(blur.x, -blur.y)) +
               texture2D(image_0, vT0 + vec2(-blur.x, blur.y)) +
               texture2D(image_0, vT0 + vec2(blur.x, blur.y));
    gl_FragColor = sum / 4.0;
}
)";

// The matrix works on straight colours. Transparent pixels stay transparent in premultiplied
// images. Matrices of content only scale channels, so the side that they are multiplied from does
// not show.
constexpr char kColorMatrix[] = R"(
uniform sampler2D image_0;
uniform mat4 myImgFMatrix;
uniform vec4 myImgFAdd;
uniform float premultiplied;
varying HIGH vec2 vT0;
void main()
{
    vec4 color = TEXEL(image_0, vT0);
    if (premultiplied > 0.5 && color.a > 0.0) color.rgb /= color.a;
    color = clamp(color * myImgFMatrix + myImgFAdd, 0.0, 1.0);
    if (premultiplied > 0.5) color.rgb *= color.a;
    gl_FragColor = color;
}
)";

constexpr char kColorMatrixMask[] = R"(
uniform sampler2D image_0;
uniform sampler2D image_1;
uniform mat4 myImgFMatrix;
uniform vec4 myImgFAdd;
uniform float premultiplied;
varying HIGH vec2 vT0;
varying HIGH vec2 vT1;
void main()
{
    vec4 color = TEXEL(image_0, vT0);
    if (premultiplied > 0.5 && color.a > 0.0) color.rgb /= color.a;
    color = clamp(myImgFMatrix * color + myImgFAdd, 0.0, 1.0);
    color.a *= texture2D(image_1, vT1).a;
    if (premultiplied > 0.5) color.rgb *= color.a;
    gl_FragColor = color;
}
)";

}  // namespace

// On phones `mediump` has 16 bits: enough for colours, but not to find a pixel in a texture as
// large as the screen, or in the hundredth repetition of a small one.
const char kFragmentPrecision[] = R"(
precision mediump float;
#ifdef GL_FRAGMENT_PRECISION_HIGH
#define HIGH highp
#else
#define HIGH mediump
#endif
)";

// Of the smaller copies GL takes the one whose texels come nearest to a pixel in size. With the
// bias they are never larger than that, which would blur the picture. Where the edge of an image
// goes on around it, the last bias leads back to the image itself: in the copies a clear edge has
// taken in some colour.
const std::array<const char*, kTexelSearchCount> kTexelDefinitions = {
    "#define TEXEL(image, place) texture2D(image, place)\n",
    "#define TEXEL(image, place) texture2D(image, fract(place))\n",
    "#define TEXEL(image, place) texture2D(image, 1.0 - abs(mod(place, 2.0) - 1.0))\n",
    "#define TEXEL(image, place) texture2D(image, place, -0.5)\n",
    "#define TEXEL(image, place) "
    "texture2D(image, place, place == clamp(place, 0.0, 1.0) ? -0.5 : -16.0)\n",
};

const std::array<ProgramSource, kProgramCount> shader_list = {{
    {"basic", kColored, kBasic},
    {"basicmask", kColoredAndTextured, kBasicMask},
    {"basicimage", kTextured, kBasicImage},
    {"basicimagesrcalpha", kTwiceTextured, kBasicImageSrcAlpha},
    {"basicimagemask", kTwiceTextured, kBasicImageMask},
    {"basicimagefbomask", kTwiceTextured, kBasicImageFboMask},
    {"basicimagegradientmask", kTwiceTextured, kBasicImageGradientMask},
    {"blureffect", kTextured, kBlurEffect},
    {"displacementmap", kTextured, kDisplacementMap},
    {"outfocus", kTextured, kOutFocus},
    {"colormatrix", kTextured, kColorMatrix},
    {"colormatrixmask", kTwiceTextured, kColorMatrixMask},
}};
