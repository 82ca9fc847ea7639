/*
 * Checks how transforms build up from a single placement to frames in a tree, how frames are found
 * by name and copied, and how bounding volumes are measured and projected to pixels. Models come
 * from file descriptions through model_of() or from the J3_Make calls. J3_TransformModel() carries
 * a model's placement down its tree before combined positions are read.
 */
#include "j3/scene/frame.h"

#include "j3/scene/frame_animation.h"
#include "support/scene_values.h"

namespace {

VECTOR3 mapped(const MATRIX4& matrix, VECTOR3 point)
{
    J3_VECTOR3_Transform4x3(point, matrix, point);
    return point;
}

TEST(Placement, StepsComeFirstThenScaleRotationAndPosition)
{
    J3Transform placement;
    J3_SetPosZ(placement, fixed(7));
    J3_SetRotateZ(placement, fixed(90));
    J3_SetScaleX(placement, fixed(2));
    // Later steps act on the point first: x = 1 becomes 1 * 5 + 3 = 8, the scale makes it 16, the
    // quarter turn takes (16, 1) to (-1, 16), and z = 7 is added. The Set calls above come in the
    // reverse of the order in which they act.
    J3_MulTranslate(placement, fixed(3), 0, 0);
    J3_MulScale(placement, fixed(5), fixed(1), fixed(1));
    EXPECT_TRUE(is_near(mapped(placement.composed, vector3(1, 1, 0)), {-1, 16, 7}));
    EXPECT_EQ(J3_GetLocalPosX(&placement), fixed(3));
    EXPECT_NEAR(J3_GetY(&placement), fixed(6), 16);

    // Clears the steps but keeps what the Set calls stored.
    J3_SetIdentity(placement);
    EXPECT_TRUE(is_near(mapped(placement.composed, vector3(1, 1, 0)), {-1, 2, 7}));
}

TEST(Frame, IsPlacedByItselfItsParentsAndTheModel)
{
    J3Context context;
    const FileFrame arm = {.name = "arm", .matrix = moved_by({0, 2, 0})};
    const auto model =
        model_of(context, {.root = {.matrix = moved_by({1, 0, 0}), .children = {arm}}});
    J3_SetScaleX(J3_SetModelTransform(*model), fixed(10));
    J3_SetRotateZ(J3_SetFrameTransform(*model->root), fixed(90));
    J3Frame& frame = *find_frame(*model, "arm");
    // The arm's (0, 2, 0) is turned to (-2, 0, 0) by the root's rotation, moved to (-1, 0, 0) by
    // its matrix and stretched to -10 by the model.
    ASSERT_TRUE(J3_TransformModel(*model));
    EXPECT_TRUE(is_near(J3_GetCombinedPos(frame), {-10, 0, 0}));

    // Moves 3 units along the direction (8, 0, 0), whose length does not count. The combined
    // position is up to date at once, and a transform changes nothing.
    J3_SetTranslate(frame, fixed(3), fixed(8), 0, 0);
    EXPECT_TRUE(is_near(J3_GetCombinedPos(frame), {-10, 3, 0}));
    J3_TransformModel(*model);
    EXPECT_TRUE(is_near(J3_GetCombinedPos(frame), {-10, 3, 0}));
}

TEST(Frame, FirstOfItsNameIsFoundWhileTheTreeChanges)
{
    J3Context context;
    const Shared<J3Model> model = J3_CreateModel(context);
    EXPECT_EQ(find_frame(*model, "root"), nullptr);
    J3_MakeCube(*model, {}, kFixedOne, kFixedOne, kFixedOne);
    J3Frame* const root = model->root.get();
    J3Frame& face1 = *root->children[1];
    J3Frame* const face4 = root->children[4].get();
    EXPECT_EQ(J3_FindFrame(root, "face4"), face4);

    // The search goes down into face1 before it reaches face4, so the deeper frame with the same
    // name wins.
    J3Frame& nearer = J3_AddFrame(*model, &face1, "face4");
    EXPECT_EQ(J3_FindFrame(root, "face4"), &nearer);
    EXPECT_EQ(J3_FindFrame(&face1, "face0"), nullptr);
    J3_SetFrameName(nearer, "other");
    EXPECT_EQ(J3_FindFrame(root, "face4"), face4);
    // Takes the whole branch, so face1 and nearer must not be used after this.
    J3_DeleteChild(*root, face1);
    EXPECT_EQ(J3_FindFrame(root, "other"), nullptr);
    J3_MakeBox(*model, nullptr, kFixedOne, kFixedOne, kFixedOne);
    EXPECT_EQ(find_frame(*model, "face4"), nullptr);
}

TEST(Model, CopySharesGeometryAndNothingElse)
{
    J3Context context;
    // A model with no frames yet gives a null copy.
    EXPECT_FALSE(J3_CopyModel(*J3_CreateModel(context)));

    const auto model = model_of(context, {"original",
                                          {.meshes = {triangle(), ball(1, 2, 2)},
                                           .children = {{.name = "a"}, {.name = "b"}}}});
    J3_SetPosX(J3_SetModelTransform(*model), fixed(5));
    J3_SetMeshMaterial(model->root->meshes[1], nullptr);
    const auto copy = J3_CopyModel(*model, "copy");
    J3_SetPosX(J3_SetModelTransform(*model), fixed(6));

    EXPECT_EQ(copy->name, "copy");
    EXPECT_EQ(J3_GetPosX(copy->placement.get()), fixed(5));
    EXPECT_EQ(copy->root->children[0]->name, model->root->children[0]->name);
    EXPECT_EQ(find_frame(*copy, "a")->model, copy.get());
    // The copy has its meshes in reverse order, so copied[1] is compared with meshes[0].
    const Vector<J3Mesh>&meshes = model->root->meshes, &copied = copy->root->meshes;
    EXPECT_EQ(copied[1].base, meshes[0].base);
    EXPECT_TRUE(copied[1].material && copied[1].material != meshes[0].material);
    EXPECT_FALSE(copied[0].material);
}

TEST(BoundVolume, HoldsAllMeshesOfItsFrameWhenNoneIsStoredOrOneBends)
{
    J3Context context;
    FileMesh bending = triangle();
    bending.morph_targets = {{1, {{0, 0, 0}, {20, 0, 0}, {0, 4, 0}}}};
    // The ball reaches 3 each way and the triangle 4 in x and y. In the second pass a bound is
    // stored, but the morph target stretches x to 20, so it must be measured again.
    for (const bool bends : {false, true}) {
        const auto model = model_of(
            context,
            {.root = {.meshes = {ball(3), bends ? bending : triangle()}, .stores_bound = bends}});
        J3_AnimateMeshes(*model->root, {}, false);
        EXPECT_TRUE(is_near(model->root->bound->box.minimum, {-3, -3, -3}));
        EXPECT_TRUE(is_near(model->root->bound->box.maximum, {bends ? 20.0 : 4.0, 4, 3}));
    }
}

TEST(BoundVolume, CoversWhatTheCameraSeesOfIt)
{
    MATRIX4 projection;
    j3_MATRIX4_Frustum(projection, fixed(-1), fixed(1), fixed(-1), fixed(1), fixed(1), fixed(100));
    // The 4 by 4 square at depth 10 covers a fifth of the view each way: 20 by 10 of 100 by 50
    // pixels, from (50, 40). The rectangle starts one pixel earlier and is 3 larger each way,
    // which gives 49, 39, 23, 13.
    const struct {
        FilePoint place;
        double depth;
        WindowRect pixels;
    } cases[] = {
        {{0, 0, -10}, 0, {49, 39, 23, 13}},
        {{10, 0, -10}, 0, {99, 39, 13, 13}},  // cut by the right edge
        {{13, 0, -10}, 0, {}},
        {{0, 0, -200}, 0, {}},
        {{0, 0, 10}, 0, {}},                // behind the camera
        {{0, 0, -2}, 3, {9, 19, 103, 53}},  // through the near plane
        {{0, 0, 0}, 0, {9, 19, 103, 53}},   // in the plane of the camera
    };
    for (const auto& c : cases) {
        J3BoundModel bound;
        J3_MakeBoundModelForStaticMesh(bound, fixed(4), fixed(4), fixed(c.depth));
        MATRIX4 world;
        j3_OP_SetTranslatev(world, fixed(c.place));
        J3_ProjectionBoundModel(bound, projection, {}, &world, nullptr);
        const WindowRect pixels = J3_ProjectRect({10, 20, 100, 50}, J3_GetBoundModelRect(bound));
        EXPECT_EQ((std::array{pixels.x, pixels.y, pixels.width, pixels.height}),
                  (std::array{c.pixels.x, c.pixels.y, c.pixels.width, c.pixels.height}));
        EXPECT_EQ(bound.is_visible, c.pixels.width > 0);
    }
}

}  // namespace
