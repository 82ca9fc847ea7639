/*
 * Keeps the state of effectors between drawings: their size and offsets, the frame of a sprite
 * sheet, the waves of a ripple, and whether they play. A size comes first, since the offsets
 * follow from it, but the target is made only when ensure_effector_target is asked for it. Two
 * flags steer the rest: is_playing lets an effector take part in the picture, and is_running lets
 * J3_ProcessEffector move it on. A cache uses the second flag for having a picture instead.
 */
#include "j3/render/effector.h"

#include "j3/surface/render_target.h"

namespace {

// A texel_size of 0 also keeps J3_SetEffectorFBO away from the offsets, which the colour effect
// uses as shares.
struct EffectorTraits {
    J3TargetDepth depth;
    bool is_smooth;
    float texel_size;    // in pixels; 0 for a type whose offsets are no lengths
    float offset_size;   // in texels
    bool distorts_view;  // it draws where the scene does not
};

// By type.
constexpr EffectorTraits kTraits[] = {
    {J3TargetDepth::tested, false, 0, 0, false},       // none
    {J3TargetDepth::tested, false, 0, 0, false},       // colour
    {J3TargetDepth::unused, false, 1, 3.5f, true},     // water
    {J3TargetDepth::unused, true, 1.35f, 2.5f, true},  // blur
    {J3TargetDepth::tested, false, 0, 0, false},       // cache
    {J3TargetDepth::readable, false, 0, 0, true},      // depth
    {J3TargetDepth::unused, false, 1, 100, true},      // ripple
};

constexpr float kRippleCellsPerPixel = 0.25f;

const EffectorTraits& traits_of(const J3Effector& effector)
{
    // The type is the index, so the rows must keep the order of J3EffectorType, and a new type
    // needs a row at its place.
    return kTraits[size_t(effector.type)];
}

void reset_offsets(J3Effector& effector)
{
    // A direction counts pairs of texels, hence the 2, and points downwards, hence the minus. A
    // blur 270 pixels wide has a texel_u of 1.35 / 270 = 0.005, so it reaches 0.0125 as usual, and
    // 0.03 for a direction of x = 3.
    const auto& direction = effector.direction;
    const float usual = traits_of(effector).offset_size;
    effector.offset_x = (direction ? 2 * direction->x : usual) * effector.texel_u;
    effector.offset_y = -(direction ? 2 * direction->y : usual) * effector.texel_v;
}

void move_by_frames(J3Effector& effector, int32_t frames)
{
    const int64_t count = effector.frame_count;
    // Adding the count first keeps a step back from going negative: from frame 0 of 8, -1 gives 7.
    effector.current_frame = int32_t(remainder_of(count + effector.current_frame + frames, count));
    effector.elapsed = 0;
}

bool is_at_end(const J3Effector& effector)
{
    // Frame 7 of 8 is the end, and a sheet without frames is at its end from the start.
    return !effector.loops && effector.current_frame + 1 >= effector.frame_count;
}

void step_sprite_sheet(J3Effector& effector)
{
    // At the end both flags drop, so the effector leaves the picture, and the next play begins at
    // the first frame.
    if (is_at_end(effector)) {
        J3_StopEffector(effector);
        // With an interval of 1 the count reaches 1, then 2, so the frame moves at every second
        // step.
        effector.current_frame = effector.elapsed = 0;
    } else if (++effector.elapsed > effector.interval) {
        move_by_frames(effector, 1);
    }
}

bool step_ripple(J3Effector& effector)
{
    J3Ripple& ripple = effector.ripple;
    // The buffers come with the first size that J3_SetEffectorFBO accepts for them; until then
    // nothing moves.
    if (ripple.alpha_image.empty()) return false;

    const bool has_moved = J3_ProcessRippleEffector(ripple);
    if (has_moved) {
        J3_ApplyRippleEffector(ripple);
        const J3Pixels heights = {J3PixelFormat::alpha, ripple.grid_width, ripple.grid_height,
                                  ripple.alpha_image};
        if (!effector.sheet)
            effector.sheet = J3_CreateResTexture(effector.context, "RIPPLE_TEXTURE");
        // Without the sheet the ripple is drawn as a plain copy, and the next step that moves
        // makes a new one.
        if (!J3_SetTexImage(*effector.sheet->base, heights)) effector.sheet.reset();
    }
    // Here and not after the drawing, of which a tick may have none or several.
    J3_SwapRippleEffectorBuffer(ripple);
    return has_moved;
}

}  // namespace

Shared<J3Effector> J3_CreateEffector(J3Context& context, J3EffectorType type)
{
    Shared<J3Effector> effector = make_shared_value<J3Effector>(context, type);
    // The shares are now 0 of the tinted grey and 1 of the scene's own colour.
    if (type == J3EffectorType::colour) effector->offset_y = 1;
    return effector;
}

Shared<J3Effector> J3_CopyEffector(const J3Effector& original, const std::optional<J3Name>& name)
{
    Shared<J3Effector> copy = make_shared_value<J3Effector>(original);
    if (name) copy->name = *name;
    // Without a size the copy stays out of the drawing until J3_SetEffectorFBO gives it one.
    copy->width = copy->height = 0;
    copy->target.reset();
    if (copy->material) copy->material = J3_CopyMaterial(*original.material);
    if (copy->type == J3EffectorType::ripple) copy->sheet.reset();  // each step draws over it
    return copy;
}

void J3_SetEffectorFBO(J3Effector& effector, int32_t width, int32_t height)
{
    const EffectorTraits& traits = traits_of(effector);
    // The picture of a cache lies in the target, which goes now, so it must count as having none.
    if (effector.type == J3EffectorType::cache) effector.is_running = false;
    effector.target.reset();
    effector.width = width;
    effector.height = height;
    if (width < 1 || height < 1) return;

    if (traits.texel_size > 0) {
        effector.texel_u = traits.texel_size / float(width);
        effector.texel_v = traits.texel_size / float(height);
        reset_offsets(effector);
    }
    // The grid is made once. A later size keeps it, together with the waves that are on it.
    if (effector.type == J3EffectorType::ripple && effector.ripple.alpha_image.empty() &&
        is_texture_size(width, height)) {
        J3_CreateRippleEffectorBuffer(effector.ripple, width, height, kRippleCellsPerPixel);
    }
}

bool ensure_effector_target(J3Effector& effector)
{
    if (effector.target) return true;
    if (effector.width < 1 || effector.height < 1) return false;

    const EffectorTraits& traits = traits_of(effector);
    effector.target = make_target_texture(effector.context, effector.width, effector.height,
                                          {.depth = traits.depth});
    if (effector.target) {
        effector.target->is_smooth = traits.is_smooth;
    } else {
        // A new call of J3_SetEffectorFBO with a size lets it be tried again.
        effector.width = effector.height = 0;  // so that GL is not asked in every pass
    }
    return effector.target.has_value();
}

void set_blur_direction(J3Effector& effector, J3BlurDirection direction)
{
    if (effector.type != J3EffectorType::blur) return;
    // A second picture would choose another blur program and hide the direction, so it has to go.
    J3_ReleaseEffectorResource(effector);
    effector.direction = direction;
    reset_offsets(effector);
}

bool takes_sprite_sheet(const J3Effector& effector)
{
    return effector.type == J3EffectorType::water || effector.type == J3EffectorType::blur;
}

void J3_SetEffectorOffset(J3Effector& effector, int32_t columns, int32_t rows)
{
    if (!takes_sprite_sheet(effector)) return;
    // At least 1, because the size of a frame is found by dividing by these.
    effector.columns = std::max(columns, 1);
    effector.rows = std::max(rows, 1);
    effector.direction.reset();
    reset_offsets(effector);
}

bool J3_SetEffectorCurrentFrame(J3Effector& effector, int32_t frame)
{
    if (!takes_sprite_sheet(effector) || frame < 0 || frame >= effector.frame_count) return false;
    effector.current_frame = frame;
    effector.elapsed = 0;
    // Playing keeps the effector in the picture, while not running keeps J3_ProcessEffector from
    // moving the frame.
    effector.is_playing = true;
    effector.is_running = false;
    return true;
}

bool J3_SetEffectorNextFrame(J3Effector& effector)
{
    if (!takes_sprite_sheet(effector) || is_at_end(effector)) return false;
    move_by_frames(effector, 1);
    return true;
}

bool J3_SetEffectorPrevFrame(J3Effector& effector)
{
    // Only a looping sheet goes back from its first frame, to the last one.
    if (!takes_sprite_sheet(effector) || (!effector.loops && effector.current_frame < 1))
        return false;
    move_by_frames(effector, -1);
    return true;
}

bool J3_IsEffectorResourceLoaded(const J3Effector& effector)
{
    if (takes_sprite_sheet(effector)) return effector.sheet || effector.material;
    return effector.type == J3EffectorType::ripple;
}

void J3_ReleaseEffectorResource(J3Effector& effector)
{
    effector.material = nullptr;
    effector.sheet.reset();
}

void J3_PlayEffector(J3Effector& effector, bool loops, int32_t interval)
{
    effector.is_playing = true;
    effector.loops = loops;
    effector.interval = interval;
    // Water or blur without its second picture plays but does not run; once that is loaded,
    // another call sets it going. Other types except the ripple keep is_running as it was, since
    // for a cache it means something else.
    if (J3_IsEffectorResourceLoaded(effector)) {
        effector.elapsed = 0;
        effector.is_running = true;
    }
}

void J3_StopEffector(J3Effector& effector) { effector.is_playing = effector.is_running = false; }

bool J3_ProcessEffector(J3Effector& effector)
{
    if (!effector.is_playing || !effector.is_running) return false;
    if (effector.type == J3EffectorType::ripple) return step_ripple(effector);
    // A single frame looks the same after any step, so it reports no change.
    const bool is_still = effector.frame_count < 2;
    if (!takes_sprite_sheet(effector) || is_still) return false;
    step_sprite_sheet(effector);
    return true;
}

void outdate_cached_picture(J3Effector& effector)
{
    // A cache without a picture has nothing to outdate, and goes on waiting for one.
    if (effector.type != J3EffectorType::cache || !effector.is_running) return;
    effector.is_running = false;
    // If it loops, it now plays without a picture and so needs a new one; if not, it is stopped.
    effector.is_playing = effector.loops;
}

bool distorts_view(const J3Effector& effector)
{
    return effector.is_playing && traits_of(effector).distorts_view;
}
