/*
 * Makes, activates, reuses and destroys offscreen targets, each with a texture for colour and a
 * renderbuffer for depth and stencil. Which target is active is held in two places, the
 * framebuffer and viewport of GL and the target in the context, and code that changes one has to
 * keep the other in step. Ids start at 1, so 0 is free for the surface or a framebuffer made
 * elsewhere. A destroyed target can wait among the spares for the next request of its size.
 * TargetScope saves both places and puts them back.
 */
#include "vg/image/targets.h"

#include <GLES2/gl2.h>
#include <GLES2/gl2ext.h>

#include <algorithm>

#include "vg/context.h"
#include "vg/gl/draw_state.h"
#include "vg/image/image.h"

namespace {

// Of a pixel.
constexpr int32_t kColourBytes = 4, kDepthBytes = 4;

void attach_to_framebuffer(GLuint depth_stencil)
{
    // Framebuffers of OpenGL ES 2 have no joint attachment point for both, so one buffer is
    // attached twice. Zero detaches.
    for (const GLenum attachment : {GL_DEPTH_ATTACHMENT, GL_STENCIL_ATTACHMENT})
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, depth_stencil);
}

GLuint make_depth_stencil(int32_t width, int32_t height)
{
    GLuint buffer = 0;
    glGenRenderbuffers(1, &buffer);
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8_OES, width, height);
    glBindRenderbuffer(GL_RENDERBUFFER, 0);
    return buffer;
}

bool is_framebuffer_complete()
{
    return glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
}

// Viewport and projection for the framebuffer that is bound.
void set_size(DrawTarget& target, int32_t width, int32_t height)
{
    target.width = width;
    target.height = height;
    target.projection = {};
    zvgMatrixOrtho(target.projection, 0, float(width), 0, float(height), -1, 1);
    glViewport(0, 0, width, height);
}

// A destroyed target of this size, or null.
Owned<VGFbo> take_spare(TargetList& list, int32_t width, int32_t height)
{
    const auto spare = std::ranges::find_if(list.spares, [&](const Owned<VGFbo>& target) {
        return target && target->width == width && target->height == height;
    });
    if (spare == list.spares.end()) return nullptr;
    Owned<VGFbo> target = std::move(*spare);
    // The constructor binds its framebuffer too, so the target is bound either way when it is
    // cleared.
    glBindFramebuffer(GL_FRAMEBUFFER, target->framebuffer);
    return target;
}

// The newest spares stay, as many as there are places and no more than two surfaces' worth.
void keep_spare(VGContext& context, Owned<VGFbo> target)
{
    auto& spares = context.targets.spares;
    // The oldest comes round to the last place and is replaced there: A B C D and a new E leave B
    // C D E.
    std::rotate(spares.begin(), spares.begin() + 1, spares.end());
    spares.back() = std::move(target);

    // Counts down from the newest. A surface of 1000 x 500 allows 1000000 pixels; with spares of
    // 400000 each, the third brings the rest to -200000 and goes, and so do the older ones, as the
    // rest only shrinks.
    int64_t pixels_left = int64_t{context.surface_width} * context.surface_height * 2;
    for (auto spare = spares.rbegin(); spare != spares.rend(); ++spare) {
        if (*spare) pixels_left -= int64_t{(*spare)->width} * (*spare)->height;
        if (pixels_left < 0) *spare = nullptr;
    }
}

void clear_framebuffer()
{
    reset_tests();
    glClearColor(0, 0, 0, 0);
    glClearStencil(0);
    // glClear leaves depth alone while its mask is closed, so it is opened for the clear and
    // closed afterwards.
    glDepthMask(GL_TRUE);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    glDepthMask(GL_FALSE);
}

}  // namespace

// Memory is counted in 64 bits at 8 bytes a pixel, so 512 x 512 comes to 2097152. The texture has
// no defined content until clear_framebuffer has run.
VGFbo::VGFbo(int32_t width, int32_t height)
    : width(width), height(height), memory(int64_t{width} * height * (kColourBytes + kDepthBytes))
{
    glGenTextures(1, &texture);
    bind_texture(0, texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    zvgTextureSetFilterGL();
    bind_texture(0, 0);

    depth_stencil = make_depth_stencil(width, height);
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    attach_to_framebuffer(depth_stencil);
}

VGFbo::~VGFbo()
{
    glDeleteFramebuffers(1, &framebuffer);
    glDeleteRenderbuffers(1, &depth_stencil);
    glDeleteTextures(1, &texture);
}

VGFbo* find_target(const TargetList& list, VGFboId id)
{
    const auto found = std::ranges::find(list.targets, id, [](const auto& t) { return t->id; });
    return found == list.targets.end() ? nullptr : found->get();
}

const VGFbo* find_source(const VGContext& context, VGFboId id)
{
    // OpenGL leaves the result undefined when a texture is read while it is drawn into.
    return id == context.target.id ? nullptr : find_target(context.targets, id);
}

void bind_surface(VGContext& context)
{
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    context.target.id = 0;
    context.target.is_offscreen = false;
    set_size(context.target, context.surface_width, context.surface_height);
}

VGFboId ovgCreateFboZKI(int32_t width, int32_t height)
{
    return in_context([&](VGContext& context) -> VGFboId {
        if (width < 1 || height < 1 || !fits_texture(width, height)) return 0;

        // Building or taking a target binds its framebuffer; the scope returns to the former one
        // on each way out. It is declared first, so that it ends after a target that failed is
        // deleted.
        const TargetScope scope;
        TargetList& list = context.targets;
        make_room(list.targets, 1);
        Owned<VGFbo> target = take_spare(list, width, height);
        if (!target) {
            target = make_owned<VGFbo>(width, height);
            check_gl_memory();
            if (!is_framebuffer_complete()) return 0;
        }
        clear_framebuffer();
        // A reused spare gets a new id too, so the id it had before finds nothing.
        target->id = ++list.last_id;
        list.targets.push_back(std::move(target));
        return list.last_id;
    });
}

void ovgDestroyFboZKI(VGFboId id)
{
    in_context([&](VGContext& context) {
        TargetList& list = context.targets;
        const auto found = std::ranges::find(list.targets, id, [](const auto& t) { return t->id; });
        if (found == list.targets.end()) return;
        // Otherwise the context would go on naming a target that has left the list.
        if (context.mask == id) context.mask = 0;
        if (context.target.id == id) bind_surface(context);
        Owned<VGFbo> target = std::move(*found);
        list.targets.erase(found);
        keep_spare(context, std::move(target));
    });
}

void ovgActivateFboZKI(VGFboId id)
{
    in_context([&](VGContext& context) {
        if (const VGFbo* const target = find_target(context.targets, id)) {
            glBindFramebuffer(GL_FRAMEBUFFER, target->framebuffer);
            context.target.id = id;
            set_size(context.target, target->width, target->height);
        }
        // Happens for an unknown id as well, which leaves framebuffer, id and size as they were.
        context.target.is_offscreen = true;
    });
}

// Takes any id, and ovgMaskCheckZKI then answers 1 for one that is not 0, whether or not it names
// a target.
void ovgSetMaskHandleZKI(VGFboId id)
{
    in_context([&](VGContext& context) { context.mask = id; });
}

TargetScope::TargetScope()
{
    if (!g_q5_context) return;
    is_active_ = true;
    target_ = g_q5_context->target;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &framebuffer_);
    glGetIntegerv(GL_VIEWPORT, viewport_);
}

TargetScope::~TargetScope() { put_back(); }

// The other scope is left inactive, so the state is put back once and not twice.
TargetScope::TargetScope(TargetScope&& other) noexcept
    : is_active_(std::exchange(other.is_active_, false)),
      target_(other.target_),
      framebuffer_(other.framebuffer_)
{
    std::ranges::copy(other.viewport_, viewport_);
}

TargetScope& TargetScope::operator=(TargetScope&& other) noexcept
{
    if (this == &other) return *this;
    put_back();
    is_active_ = std::exchange(other.is_active_, false);
    target_ = other.target_;
    framebuffer_ = other.framebuffer_;
    std::ranges::copy(other.viewport_, viewport_);
    return *this;
}

void TargetScope::put_back()
{
    if (!std::exchange(is_active_, false) || !g_q5_context) return;

    // A destroyed target may live on as a spare, and GL would still know its framebuffer, so an id
    // is sought in the list. GL is asked only about framebuffers without an id.
    const bool is_gone = target_.id != 0
                             ? !find_target(g_q5_context->targets, target_.id)
                             : framebuffer_ != 0 && !glIsFramebuffer(GLuint(framebuffer_));
    if (is_gone) {
        bind_surface(*g_q5_context);
        return;
    }
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(framebuffer_));
    glViewport(viewport_[0], viewport_[1], viewport_[2], viewport_[3]);
    g_q5_context->target = target_;
}

bool attach_depth_stencil(int32_t width, int32_t height)
{
    GLint framebuffer = 0, type = GL_NONE;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &framebuffer);
    if (framebuffer == 0 || width < 1 || height < 1) return false;
    glGetFramebufferAttachmentParameteriv(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT,
                                          GL_FRAMEBUFFER_ATTACHMENT_OBJECT_TYPE, &type);
    if (type != GL_NONE) return true;

    // The framebuffer keeps the buffer when its name is deleted, but not while it is bound itself.
    const GLuint buffer = make_depth_stencil(width, height);
    attach_to_framebuffer(buffer);
    const bool is_complete = is_framebuffer_complete();
    if (!is_complete) attach_to_framebuffer(0);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glDeleteRenderbuffers(1, &buffer);
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(framebuffer));
    return is_complete;
}

// Describes a framebuffer that the caller has bound: the binding stays as it is, and id 0 with
// is_offscreen marks it as not from the list.
void set_target_size(int32_t width, int32_t height)
{
    if (!g_q5_context) return;
    g_q5_context->target.id = 0;
    g_q5_context->target.is_offscreen = true;
    set_size(g_q5_context->target, width, height);
}

// The id is ignored, and the surface follows even if another target was active before.
void ovgDeactivateFboZKI(VGFboId)
{
    in_context([](VGContext& context) { bind_surface(context); });
}

int32_t ovgMaskCheckZKI()
{
    return in_context([](VGContext& context) { return int32_t{context.mask != 0}; });
}

void vgSurface2FboZKI(VGFboId id, int32_t x, int32_t y)
{
    in_context([&](VGContext& context) {
        // The active target is allowed here, as its pixels pass through memory first.
        const VGFbo* const target = find_target(context.targets, id);
        if (!target) return;
        const Vector<uint8_t> pixels = read_framebuffer(x, y, target->width, target->height);
        bind_texture(0, target->texture);
        // Rows have no gaps. An alignment of 8 would take a row of 3 pixels, 12 bytes, for 16.
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, target->width, target->height, GL_RGBA,
                        GL_UNSIGNED_BYTE, pixels.data());
        bind_texture(0, 0);
    });
}
