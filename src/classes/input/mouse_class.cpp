// Mouse: the listeners of the pointer, and whether the platform shows a cursor for it.

#include "classes/input/input_classes.h"
#include "classes/input/listener_methods.h"
#include "display/tree/player_settings.h"

namespace {

void show(const MethodCall& call) { q5_vgMouseShow(bridge_of(call.engine), kMouseShown); }
void hide(const MethodCall& call) { q5_vgMouseShow(bridge_of(call.engine), kMouseHidden); }

constexpr ClassMethod kMethods[] = {
    {"addListener", method<add_listener<ListenerKind::mouse>>, 6},
    {"hide", method<hide>},
    {"removeListener", method<remove_listener<ListenerKind::mouse>>, 6},
    {"show", method<show>},
};

}  // namespace

const ClassRow mouse_row = {.type = ObjectType::mouse_class, .methods = kMethods};
