/*
 * Gives a page and its two shadows their meshes, each with a page buffer that its mesh base owns.
 * A turn works out a strip in the page's buffer and then copies it into the vertex arrays of the
 * mesh. The shadows do not follow by themselves: their two calls read the edges that the last turn
 * left in the page, so they come after it.
 */
#include "j3/mesh/page_mesh.h"

namespace {

Shared<J3MeshBase> strip_base(Owned<J3PageBuffer> block)
{
    auto base = make_shared_value<J3MeshBase>();
    // One capacity sizes all three arrays, so a strip that fits the block fits them too. It has to
    // be read before the block is moved away.
    const size_t room = block->strip.capacity();
    base->positions.reserve(room);
    base->normals.reserve(room);
    base->texture_coordinates.reserve(room);
    base->page = std::move(block);
    return base;
}

void set_strip(J3MeshBase& base, std::span<const PageVertex> strip)
{
    // No indices, because the vertices already come in strip order.
    J3_CreateMeshBaseBuffer(base, strip.size(), 0);
    for (size_t i = 0; i < strip.size(); ++i) {
        base.positions[i] = strip[i].position;
        base.normals[i] = {0, 0, kFixedOne};
        base.texture_coordinates[i] = {strip[i].u, strip[i].v};
    }
}

const J3PageBuffer* sheet_of(const J3Mesh& mesh)
{
    // A shadow has a block as well, so the flag and not the pointer alone tells a page.
    const J3PageBuffer* const block = mesh.base->page.get();
    return block && block->casts_shadows ? block : nullptr;
}

void set_shadow(J3MeshBase& shadow, std::span<const PageShadowPoint> points)
{
    if (shadow.page) set_strip(shadow, page_shadow_strip(*shadow.page, points));
}

}  // namespace

PageMeshes J3_CreatePageMesh(VFIXED width, VFIXED height)
{
    J3Mesh page = {.name = "||PREDEFINED_J3_PAGE_MESH",
                   .base = strip_base(make_owned<J3PageBuffer>(width, height))};
    // The strip runs left above, left below, right above, right below. A width of 2.0 puts x at
    // 1.0, and v is 0 along the upper edge.
    const VFIXED x = width >> 1, y = height >> 1;
    const PageVertex flat[] = {{{-x, y, 0}, 0, 0},
                               {{-x, -y, 0}, 0, kFixedOne},
                               {{x, y, 0}, kFixedOne, 0},
                               {{x, -y, 0}, kFixedOne, kFixedOne}};
    set_strip(*page.base, flat);

    const auto shadow = [](const J3Name& name) {
        return J3Mesh{.name = name, .base = strip_base(make_owned<J3PageBuffer>())};
    };
    return {std::move(page), shadow("||PREDEFINED_J3_PAGE_DROP_SHADOW_MESH"),
            shadow("||PREDEFINED_J3_PAGE_SELF_SHADOW_MESH")};
}

Shared<J3MeshBase> copy_page_base(const J3MeshBase& original)
{
    // The original must have a page block, as it is dereferenced here.
    Shared<J3MeshBase> copy = strip_base(make_owned<J3PageBuffer>(*original.page));
    J3_SetDynamicMeshBuffer(*copy, original.positions, original.normals,
                            original.texture_coordinates, {});
    return copy;
}

void J3_MakePageMesh(J3Mesh& page, PageTurn mode, int32_t ax, int32_t ay, int32_t bx, int32_t by)
{
    if (!sheet_of(page)) return;
    const auto strip = curl_page(*page.base->page, mode, ax, ay, bx, by);
    if (!strip.empty()) set_strip(*page.base, strip);
}

void J3_MakePageDropShadowMesh(J3Mesh& shadow, const J3Mesh& page)
{
    if (const J3PageBuffer* sheet = sheet_of(page)) set_shadow(*shadow.base, sheet->shadows.drop);
}

void J3_MakePageSelfShadowMesh(J3Mesh& shadow, const J3Mesh& page)
{
    if (const J3PageBuffer* sheet = sheet_of(page)) set_shadow(*shadow.base, sheet->shadows.self);
}
