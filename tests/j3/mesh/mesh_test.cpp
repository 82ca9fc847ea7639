#include "j3/mesh/mesh.h"

#include "j3/mesh/mesh_deform.h"
#include "j3/mesh/page_mesh.h"
#include "j3/mesh/primitive_meshes.h"
#include "j3/scene/frame_animation.h"
#include "support/scene_values.h"

namespace {

TEST(PrimitiveMeshes, TrianglesFaceTheWayOfTheirNormalsAndOutwards)
{
    const J3Mesh box = J3_CreateBoxMesh(fixed(2), fixed(4), fixed(6));
    EXPECT_EQ(box.base->positions[0], vector3(-1, -2, -3));
    EXPECT_EQ(box.base->positions[6], vector3(1, 2, 3));
    EXPECT_EQ(J3_GetNumMeshIndice(box), 12u);

    const J3Mesh face = J3_CreateCubeMesh(fixed(2), fixed(4), fixed(6), BoxFace::plus_x);
    EXPECT_EQ(face.name, "||PREDEFINED_J3_CUBE_MESH_3");
    for (const J3Mesh& mesh : {box, face, J3_CreatePlaneMesh(fixed(2), fixed(2))}) {
        const J3MeshBase& base = *mesh.base;
        for (size_t i = 0; i < base.indices.size(); i += 3) {
            const auto corner = [&](size_t k) { return base.positions[base.indices[i + k]]; };
            VECTOR3 front;
            J3_VECTOR3_CalcNormalVector(front, corner(0), corner(1), corner(2));
            EXPECT_EQ(front, base.normals[base.indices[i]]) << mesh.name.view() << i;
            EXPECT_GE(J3_VECTOR3_DotProduct(front, corner(0)), 0) << mesh.name.view() << i;
        }
    }
}

TEST(PageMesh, TurnsInTheRoomThatItHasAndSoDoesItsCopy)
{
    J3Context context;
    const Shared<J3Model> model = J3_CreateModel(context);
    J3_MakePage(*model, nullptr, nullptr, fixed(200), fixed(140));
    const Shared<J3Model> copy = J3_CopyModel(*model);
    const Vector<J3Mesh>& meshes = model->root->meshes;
    ASSERT_EQ(J3_GetNumMeshVertices(meshes[0]), 4u);
    const auto rooms = [&] {
        std::vector<const void*> places;
        for (const J3Mesh& mesh : meshes) {
            const J3PageBuffer& page = *mesh.base->page;
            places.insert(places.end(), {mesh.base->positions.data(), page.strip.data(),
                                         page.shadows.drop.data(), page.shadows.self.data()});
        }
        return places;
    };
    const auto rooms_at_first = rooms();

    for (int x = -90; x < 60; x += 10) {
        turn_page(x % 20 ? *model : *copy, PageTurn::point, 95, -65, x, -20);
        J3_AnimateMeshes(*model->root, {}, false);
        EXPECT_GT(model->root->bound->box.maximum.z, fixed(20));
        EXPECT_EQ(meshes[1].base->positions.size(), 2 * meshes[0].base->page->shadows.drop.size());
        EXPECT_EQ(meshes[2].base->positions.size(), 2 * meshes[0].base->page->shadows.self.size());
        EXPECT_EQ(meshes[0].base->normals.size(), meshes[0].base->positions.size());
        EXPECT_EQ(rooms(), rooms_at_first);
    }

    const Vector<VECTOR3> turned = meshes[0].base->positions;
    turn_page(*model, PageTurn::edge, 0, 0, 900, 0);
    EXPECT_EQ(meshes[0].base->positions, turned);
}

TEST(MeshDeform, MorphTargetsAreMixedByTheirWeights)
{
    const struct {
        bool relative;
        uint32_t own_count;
        Vector<VFIXED> own;
        FilePoint expected;
    } cases[] = {
        {false, 0, {}, {4, 2, 4}},  // a quarter of each and half of the base
        {true, 0, {}, {8, 2, 4}},
        {false, 2, {fixed(0.5), fixed(0.5)}, {0, 4, 8}},
        {false, 1, {fixed(1)}, {0, 8, 0}},                   // fewer weights than targets
        {false, 3, {0, fixed(0.5), fixed(0.5)}, {4, 0, 8}},  // and more
        {false, 2, {}, {8, 0, 0}},                           // none has been set yet
    };
    for (const auto& c : cases) {
        J3Mesh mesh = J3_CreateMesh("");
        mesh.base->positions = mesh.base->normals = {vector3(8, 0, 0)};
        const Vector<VECTOR3> targets = {vector3(0, 8, 0), vector3(0, 0, 16)};
        mesh.base->morph = {c.relative, {fixed(0.25), fixed(0.25)}, targets, targets};
        mesh.morph_weight_count = c.own_count;
        mesh.morph_weights = c.own;

        deform_mesh(mesh, true);
        EXPECT_TRUE(is_near(shown_vertices(mesh).positions[0], c.expected, 0));
        EXPECT_TRUE(is_near(shown_vertices(mesh).normals[0], c.expected, 0));
        deform_mesh(mesh, false);
        EXPECT_EQ(shown_vertices(mesh).normals[0], vector3(8, 0, 0));
    }
}

TEST(MeshDeform, BonesOfAnyModelCarryTheMorphedVertices)
{
    J3Context context;
    FileMesh skin = triangle();
    skin.bones = {{"arm", moved_by({-4, 0, 0})}, {"missing", moved_by({0, 0, 2})}};
    skin.influences = {{{0, 0.5}, {1, 0.5}}, {{0, 1}}};  // the third vertex has none
    skin.morph_targets = {
        {1, {{0, 0, 0}, {6, 0, 0}, {9, 9, 9}}, {{1, 0, 0}, {1, 0, 0}, {1, 0, 0}}}};
    ObjectList<J3Model> models = {
        model_of(context, {.root = {.matrix = moved_by({99, 0, 0}), .meshes = {skin}}}),
        model_of(context, {.root = {.name = "arm", .matrix = moved_by({4, 0, 0})}})};
    J3_SetRotateZ(J3_SetFrameTransform(*models[1]->root), fixed(90));
    J3_TransformModel(*models[1]);

    J3Frame& frame = *models[0]->root;
    J3_AnimateMeshes(frame, models, true);
    const ShownVertices bent = shown_vertices(frame.meshes[0]);
    EXPECT_TRUE(is_near(bent.positions[0], {2, -2, 1}));
    EXPECT_TRUE(is_near(bent.positions[1], {4, 2, 0}));
    EXPECT_TRUE(is_near(bent.positions[2], {0, 4, 0}));
    EXPECT_TRUE(is_near(bent.normals[1], {0, 1, 0}));
    EXPECT_TRUE(is_near(frame.bound->box.minimum, {0, -2, 0}));
    EXPECT_EQ(frame.meshes[0].base->positions[1], vector3(4, 0, 0));

    models.pop_back();
    J3_AnimateMeshes(frame, models, true);
    EXPECT_TRUE(is_near(shown_vertices(frame.meshes[0]).positions[1], {2, 0, 0}));
}

TEST(MeshDeform, EachModelOfAFileAndEachCopyFollowsItsOwnBones)
{
    J3Context context;
    FileMesh skin = triangle();
    skin.bones = {{"arm", moved_by({})}};
    skin.influences.assign(3, {{0, 1}});
    const FileModel file = {
        .root = {.name = "root", .meshes = {skin}, .children = {{.name = "arm"}}}};
    ObjectList<J3Model> models = {model_of(context, file), model_of(context, file)};
    models.push_back(J3_CopyModel(*models[0]));

    for (const double step : {1, 2}) {
        double way = 0;
        for (const Shared<J3Model>& model : models) move_to(*model, {way += step, 0, 0});
        for (const Shared<J3Model>& model : models) J3_TransformModel(*model);
        for (const Shared<J3Model>& model : models) J3_AnimateModel(*model, models, false);
        way = 0;
        for (const Shared<J3Model>& model : models) {
            EXPECT_TRUE(
                is_near(shown_vertices(model->root->meshes[0]).positions[0], {way += step, 0, 0}));
        }
    }
}

}  // namespace
