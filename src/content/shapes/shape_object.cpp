#include "content/shapes/shape_object.h"

namespace {

bool add_path(ShapeManager& manager, Shared<VectorPath> path, uint32_t style)
{
    if (!path) return false;
    manager.entries.push_back({std::move(path), style});
    return true;
}

}  // namespace

uint32_t add_style(SubShape& sub_shape, StyleLook look)
{
    sub_shape.styles.push_back({std::move(look), {}});
    return uint32_t(sub_shape.styles.size() - 1);
}

bool add_fill_path(SubShape& sub_shape, Shared<VectorPath> path, uint32_t style)
{
    return add_path(sub_shape.fill_paths, std::move(path), style);
}

bool add_stroke_path(SubShape& sub_shape, Shared<VectorPath> path, uint32_t style)
{
    return add_path(sub_shape.stroke_paths, std::move(path), style);
}

ShapeObject copy_shape(const ShapeObject& shape)
{
    ShapeObject copy;
    copy.type = shape.type;
    copy.bounds = shape.bounds;
    copy.sub_shapes.resize(shape.sub_shapes.size());
    for (size_t i = 0; i < shape.sub_shapes.size(); ++i) {
        const SubShape& from = shape.sub_shapes[i];
        SubShape& to = copy.sub_shapes[i];
        to.fill_paths = from.fill_paths;
        to.stroke_paths = from.stroke_paths;
        to.styles.reserve(from.styles.size());
        for (const StyleRecord& style : from.styles) add_style(to, style.look);
    }
    return copy;
}
