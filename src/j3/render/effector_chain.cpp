/*
 * Passes the picture of a scene through its effectors. The scene belongs in the target of the
 * effector that J3_EffectorBegin gives; J3_EffectorEnd then draws each target into the next and
 * gives the last effector, which is still to be drawn with J3_RenderEffector. Both choose with
 * takes_part, so the list and the state of its effectors must stay the same between them. The way
 * a picture is drawn depends on the type and on whether there is a second picture.
 */
#include "j3/render/effector_chain.h"

#include <GLES2/gl2.h>

#include "j3/engine/gl_state.h"
#include "j3/render/full_screen_quad.h"
#include "j3/surface/render_target.h"
#include "j3/surface/shader.h"

namespace {

bool takes_part(const Shared<J3Effector>& effector)
{
    // Playing is asked first, so that an idle effector gets no target. One whose target fails is
    // left out, and its neighbours join up.
    return effector->is_playing && ensure_effector_target(*effector);
}

const J3Texture* second_picture_of(J3Effector& effector)
{
    // A material goes before a sheet, which is then not looked at.
    if (effector.material) return J3_GetMaterialTexture(*effector.material, J3Side::front);
    return effector.sheet ? &*effector.sheet : nullptr;
}

// From the view to the current frame of the second picture. The programs turn v over first, because
// files have their top row first; a material's texture is taken as it was drawn.
MATRIX4f second_matrix_of(const J3Effector& effector)
{
    MATRIX4f matrix;
    if (effector.material) {
        // Gives 1 - v, which undoes the turning over in the program: 0.25 becomes 0.75 there and
        // 0.25 again here.
        matrix[5] = -1;
        matrix[13] = 1;
    } else {
        const float width = 1 / float(effector.columns), height = 1 / float(effector.rows);
        matrix[0] = matrix[5] = 0;
        // When swapped, the view's v runs along the width of a frame and its u along the height;
        // the place of the frame in the sheet stays.
        matrix[effector.swaps_uv ? 4 : 0] = width;
        matrix[effector.swaps_uv ? 1 : 5] = height;
        // Frames run along the rows. With 4 columns and 2 rows, frame 6 is in column 2 of row 1,
        // so it starts at (0.5, 0.5) and measures 0.25 by 0.5.
        matrix[12] = float(remainder_of(effector.current_frame, effector.columns)) * width;
        matrix[13] = float(divide(effector.current_frame, effector.columns)) * height;
    }
    j3_MATRIX4f_Multiply(matrix, matrix, upright_place(effector.context.orientation));
    return matrix;
}

// The target holds the view as the screen turns or mirrors it, so the way to its neighbours turns
// too. That happens in pixels, because a quarter turn exchanges the sides.
void set_turned_offset(const J3Effector& effector)
{
    const MATRIX4f place = upright_place(effector.context.orientation);
    // An offset of 0.035 with a texel of 0.01 is 3.5 pixels; after a quarter turn these count
    // along the other side and are scaled by texel_v.
    const float right = effector.offset_x / effector.texel_u;
    const float up = effector.offset_y / effector.texel_v;
    set_uniform(*effector.context.shader, uOffset,
                (place[0] * right - place[1] * up) * effector.texel_u,
                (place[5] * up - place[4] * right) * effector.texel_v);
}

J3Program program_for(const J3Effector& effector, bool has_second_picture)
{
    switch (effector.type) {
        case J3EffectorType::colour:
            return J3Program::effector_color;
        case J3EffectorType::water:
            return has_second_picture ? J3Program::effector_water : J3Program::effector_none;
        case J3EffectorType::ripple:
            return has_second_picture ? J3Program::effector_ripple : J3Program::effector_none;
        case J3EffectorType::blur:
            if (has_second_picture) return J3Program::effector_motion_blur;
            // J3_SetEffectorFBO gives a blur offsets other than 0 unless its direction is zero, so
            // the plain blur is left for that case.
            return effector.offset_x != 0 || effector.offset_y != 0
                       ? J3Program::effector_direction_blur
                       : J3Program::effector_blur;
        default:
            return J3Program::effector_none;
    }
}

void draw_through_program(J3Effector& effector)
{
    J3Shader& shader = *effector.context.shader;
    const J3Texture* const second = second_picture_of(effector);
    const J3Program program = program_for(effector, second != nullptr);
    // The program comes before its uniforms, and without it nothing is drawn.
    if (!J3_SetShader(shader, program)) return;

    J3_ApplyTextureN(*effector.target, kSurfaceUnit);
    if (second) {
        const MATRIX4f matrix = second_matrix_of(effector);
        J3_ApplyTextureN(*second, kMaskUnit);
        set_uniform(shader, uTexMatrix, std::span(&matrix, 1));
    }
    // The offsets are 0 here, so this program gets the size of a texel instead.
    if (program == J3Program::effector_blur) {
        set_uniform(shader, uOffset, effector.texel_u, effector.texel_v);
    } else if (program == J3Program::effector_color) {
        // Shares and not lengths, so they must not turn with the screen.
        set_uniform(shader, uOffset, effector.offset_x, effector.offset_y);
    } else {
        set_turned_offset(effector);
    }
    set_uniform(shader, uColor, effector.colour);

    glEnable(GL_BLEND);
    draw_full_screen_quad(effector.context);
}

}  // namespace

J3Effector* J3_EffectorBegin(const ObjectList<J3Effector>& effectors)
{
    // Null when none takes part; the scene then needs no detour.
    const auto first = std::ranges::find_if(effectors, takes_part);
    return first == effectors.end() ? nullptr : first->get();
}

J3Effector* J3_EffectorEnd(const ObjectList<J3Effector>& effectors)
{
    J3Effector* last = nullptr;
    for (const Shared<J3Effector>& effector : effectors) {
        if (!takes_part(effector)) continue;
        // Drawing lags one behind: of A, B and C, A goes into B's target and B into C's, and C is
        // returned. A single effector is returned with nothing drawn.
        if (last) {
            const ActiveTarget target(*effector->target->base);
            // The drawing blends, so an old picture would show through.
            J3_ClearTextureFBO(false);
            J3_RenderEffector(*last);
        }
        last = effector.get();
    }
    return last;
}

void J3_RenderEffector(J3Effector& effector)
{
    // What was blended into a transparent target has its colours multiplied by its alpha.
    blend_premultiplied_alpha();
    if (effector.type == J3EffectorType::depth) {
        // This needs a target whose depth can be read, which the traits ask for with this type.
        J3_RenderTextureFromID(effector.context, J3_GetFBODepthTextureID(*effector.target));
    } else {
        draw_through_program(effector);
    }
    blend_straight_alpha();
}
