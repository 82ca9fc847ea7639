#include "authoring/writers/movies/morph_writer.h"
#include "authoring/writers/movies/picture_writer.h"
#include "content/bare_movie.h"
#include "content/shapes/curve_operations.h"
#include "content/shapes/morph_blend.h"
#include "display/render/actor_shapes.h"

namespace {

using MorphShapes = WithVectorContext;

ShapePart line_through(const Outline& points)
{
    return {.lines = {{0}}, .edges = {{points, 0, 0, 1}}};
}

TEST_F(MorphShapes, EdgesArePairedWhateverTheirKindAndNumber)
{
    const ShapePart two_lines = line_through({{0, 0}, {10, 0}, {10, 10}});
    const ShapePart one_curve = line_through({{0, 0}, {20, 0, {{5, -10}}}});
    MovieWriter writer;
    const int shrinking = define_morph(writer, two_lines, one_curve);
    const int growing = define_morph(writer, one_curve, two_lines, 2);
    writer.place({.character = shrinking});
    writer.show_frame();
    writer.place({.ratio = 65535});
    writer.show_frame();
    BareMovie movie(writer);
    ASSERT_EQ(movie.read_frame(), 1);
    EXPECT_EQ(movie.get<MorphPayload>(growing)->end_curves.size(), 1u);

    const auto morph = movie.get<MorphPayload>(shrinking);
    const auto curves = q5_actorPoolBuildMorphEdge(*morph, 32768, {.tx = 1000});
    ASSERT_EQ(curves.size(), 2u);
    EXPECT_FALSE(curves[0].is_straight);
    EXPECT_EQ(curves[0].control, (vspoint{1160, -160}));
    EXPECT_EQ(curves[1].start, (vspoint{1480, 0}));
    EXPECT_EQ(curves[1].end, (vspoint{1480, 160})) << "on its way to the end of the only curve";

    ShapeObject shape;
    q5_vgBuildIntermediateShape(*morph, 40000, shape);
    EXPECT_EQ(std::get<StrokeLook>(shape.sub_shapes[0].styles[0].look).width, 0);

    // An actor knows its size before it is drawn.
    EXPECT_EQ(movie.pool.root->first_child->own_bounds, (vsrect{0, 0, 320, 320}));
    ASSERT_EQ(movie.read_frame(), 1);
    EXPECT_EQ(movie.pool.root->first_child->own_bounds, (vsrect{0, -320, 639, 0}));
}

TEST_F(MorphShapes, PicturesAreReadOnlyForThoseThatAreShown)
{
    MovieWriter writer;
    const int picture = define_picture(writer, plain_picture(8, 8, 0xFF5A5A5A));
    const ShapePart part = filled({.picture = picture}, rectangle(0, 0, 8, 8));
    const int morph = define_morph(writer, part, part);
    writer.place({.character = morph});
    writer.show_frame();
    BareMovie movie(writer);
    ASSERT_EQ(movie.read_frame(), 1);
    EXPECT_TRUE(movie.get<MorphPayload>(morph));
    EXPECT_FALSE(q5_cacheCheckResource(*movie.cache, picture, 0));

    q5_actorPoolMakeMorphObject(movie.pool, *movie.pool.root->first_child);
    EXPECT_TRUE(q5_cacheCheckResource(*movie.cache, picture, 0));
}

TEST_F(MorphShapes, CurvesAreCutIntoPiecesThatRunDownwards)
{
    ShapeDescription description = describe_rectangle(SolidFill{}, 10, 20);
    EXPECT_EQ(q5_vgPathBounds(*q5_vgPatchObjectShape(description), 100),
              (vsrect{0, 80 * 32, 320, 3200}));

    CurveSet& set = description.sets.front();
    set.curves[0] = {false, {0, 0}, {160, -200}, {320, 0}};
    const auto pieces = q5_vgFillCurves(set);
    ASSERT_EQ(pieces.size(), 4u);
    EXPECT_EQ(q5_actorPoolGetNumverOfCurves(set), 5u);
    EXPECT_EQ(pieces[0].curve.start, (vspoint{160, -100}));
    EXPECT_TRUE(pieces[0].is_reversed && !pieces[1].is_reversed && pieces[3].is_reversed);

    set.runs = {{.end = 2, .line = 1}, {.end = 3}, {.end = 4, .line = 0}};
    SubShape lines;
    lines.styles.resize(3);
    q5_vgCreateMorphStrokeVGPath(q5_vgStrokeCurves(set), 1, lines);
    ASSERT_EQ(lines.stroke_paths.entries.size(), 2u);
    EXPECT_EQ(lines.stroke_paths.entries[0].style, 2u);
}

}  // namespace
