// The turning page of page_curl.h and its two shadows as meshes. Each is one triangle strip, and
// has room for any turn. Their normals stay those of the flat page.

#pragma once

#include "j3/mesh/mesh.h"

struct PageMeshes {
    J3Mesh page, drop_shadow, self_shadow;
};

// A flat page, and shadows without vertices.
PageMeshes J3_CreatePageMesh(VFIXED width, VFIXED height);

// The geometry of a page or a shadow for a copy, which turns by itself.
Shared<J3MeshBase> copy_page_base(const J3MeshBase& original);

// Turns the page by two points in its own units. Points that make no fold leave it as it is.
// These three do nothing to meshes that are not of a page.
void J3_MakePageMesh(J3Mesh& page, PageTurn mode, int32_t ax, int32_t ay, int32_t bx, int32_t by);

// Make a shadow follow the last turn.
void J3_MakePageDropShadowMesh(J3Mesh& shadow, const J3Mesh& page);
void J3_MakePageSelfShadowMesh(J3Mesh& shadow, const J3Mesh& page);
