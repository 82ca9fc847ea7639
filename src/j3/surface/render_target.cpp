/*
 * Gives a texture a framebuffer, so that draws can go into its picture. J3_BindTextureFBO builds
 * picture, depth memory and framebuffer together and hands the target to the base only when all of
 * them exist. Activation then keeps the earlier destination in the target itself, and deactivation
 * drops that to go back, so the two come in pairs around the draws.
 */
#include "j3/surface/render_target.h"

#include <GLES2/gl2.h>

#include <cstdio>

#include "j3/engine/gl_state.h"
#include "kernel/log.h"

namespace {

constexpr int32_t kDepthBytes = 4;  // of a pixel, at most

GLName attach_depth_texture(int32_t width, int32_t height)
{
    GLName texture = GLName::new_texture();
    glBindTexture(GL_TEXTURE_2D, texture.get());
    for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) {
        glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
    }
    for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) {
        glTexParameteri(GL_TEXTURE_2D, filter, GL_NEAREST);
    }
    // The null pointer reserves memory without filling it; J3_BindTextureFBO clears it afterwards.
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT, width, height, 0, GL_DEPTH_COMPONENT,
                 GL_UNSIGNED_SHORT, nullptr);
    glBindTexture(GL_TEXTURE_2D, 0);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, texture.get(), 0);
    return texture;
}

// Leaves the new framebuffer bound.
bool make_framebuffer(J3RenderTarget& target, const J3TextureBase& base)
{
    target.framebuffer = GLName::new_framebuffer();
    glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer.get());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, base.gl_texture, 0);
    if (target.depth == J3TargetDepth::readable) {
        target.depth_texture = attach_depth_texture(base.width, base.height);
    } else if (!attach_depth_stencil(base.width, base.height)) {
        return false;
    }
    // The status is asked only when no call before it, from the blank picture on, has left a GL
    // error.
    return glGetError() == GL_NO_ERROR &&
           glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
}

}  // namespace

J3Texture J3_CreateFBOTexture(J3Context& context)
{
    static int32_t count = 0;
    char name[40];
    std::snprintf(name, sizeof name, "||PREDEFINED_J3_FBO_%010d", ++count);
    return J3_CreateResTexture(context, name);
}

bool J3_BindTextureFBO(J3TextureBase& base, int32_t width, int32_t height, J3TargetKind kind)
{
    if (base.target && base.width == width && base.height == height && base.format == kind.format &&
        base.target->depth == kind.depth) {
        return true;
    }
    // The old target goes first, so its memory is free before the new one is made, and each early
    // return below leaves the base without a target.
    base.target = nullptr;
    Owned<J3RenderTarget> target = make_owned<J3RenderTarget>();
    target->depth = kind.depth;
    // Widened before multiplying, so that large sizes do not overflow 32 bits; 1024 by 512 counts
    // as 2097152 bytes.
    target->depth_memory = TextureMemory(int64_t{width} * height * kDepthBytes);
    if (!make_blank_picture(base, kind.format, width, height)) return false;

    // make_framebuffer leaves its framebuffer bound; the end of this scope sends draws back to
    // where they went.
    const TargetScope scope;
    if (!make_framebuffer(*target, base)) {
        log_line(LogLevel::warning, kLogTag, "GL has no 3D target of %d by %d", width, height);
        return false;
    }
    J3_ClearTextureFBO(false);
    base.target = std::move(target);
    return true;
}

std::optional<J3Texture> make_target_texture(J3Context& context, int32_t width, int32_t height,
                                             J3TargetKind kind)
{
    J3Texture texture = J3_CreateFBOTexture(context);
    if (!J3_BindTextureFBO(*texture.base, width, height, kind)) return {};
    return texture;
}

bool J3_ActivateTextureFBO(J3TextureBase& base)
{
    J3RenderTarget* const target = base.target.get();
    if (!target) return false;

    // A second activation in a row must keep the first destination, or deactivation would lead
    // back into this target.
    if (!target->before) target->before.emplace();
    glBindFramebuffer(GL_FRAMEBUFFER, target->framebuffer.get());
    set_target_size(base.width, base.height);
    glDisable(GL_SCISSOR_TEST);
    if (target->depth != J3TargetDepth::unused) J3_EnableDepthTest();
    return true;
}

void J3_DeactivateTextureFBO(J3TextureBase& base)
{
    if (!base.target) return;
    if (base.target->depth != J3TargetDepth::unused) J3_DisableDepthTest();
    // Destroying the scope is what restores the earlier destination.
    base.target->before.reset();
}

void J3_ClearTextureFBO(bool opaque)
{
    const float level = opaque ? 1 : 0;
    // GL confines clears to the scissor rectangle, which would leave the rest of the target as it
    // was.
    glDisable(GL_SCISSOR_TEST);
    glClearColor(level, level, level, level);
    glClearStencil(0);
    clear_buffers(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

uint32_t J3_GetFBODepthTextureID(const J3Texture& texture)
{
    return texture.base->target ? texture.base->target->depth_texture.get() : 0;
}
