// The built-in classes join the script engine here. Each defines its row in its own file, and a
// header of its folder declares it.

#include "classes/bitmap/bitmap_data_class.h"
#include "classes/bitmap/perspective_filter.h"
#include "classes/core/core_classes.h"
#include "classes/geometry/geometry_classes.h"
#include "classes/host/extended_events.h"
#include "classes/host/external_interface.h"
#include "classes/input/input_classes.h"
#include "classes/loading/loading_classes.h"
#include "classes/text/text_classes.h"
#include "classes/xml/xml_classes.h"
#include "script/class_table.h"
#include "script/upward_calls.h"

namespace {

constexpr const ClassRow* kRows[] = {
    // core/
    &array_row,
    &array_class_row,
    &boolean_row,
    &date_row,
    &date_class_row,
    &error_row,
    &math_row,
    &number_row,
    &string_row,
    &string_class_row,

    // geometry/
    &color_row,
    &color_transform_row,
    &matrix_row,
    &point_row,
    &rectangle_row,
    &transform_row,

    // input/
    &ime_row,
    &key_row,
    &mouse_row,
    &selection_row,
    &stage_row,
    &system_row,

    // xml/
    &xml_row,
    &xml_class_row,
    &xml_node_row,
    &xml_attributes_row,

    // loading/
    &load_vars_row,
    &movie_clip_loader_row,
    &sound_row,
    &xml_socket_row,

    // host/
    &extended_event_channel_row,
    &extended_events_row,
    &external_interface_row,

    // bitmap/
    &bitmap_data_row,
    &bitmap_data_class_row,
    &perspective_filter_row,

    // text/
    &text_field_row,
    &text_field_class_row,
    &text_format_row,
    &text_snapshot_row,
};

}  // namespace

void add_built_in_classes(ClassTable& classes)
{
    for (const ClassRow* const row : kRows) classes.add(*row);
}
