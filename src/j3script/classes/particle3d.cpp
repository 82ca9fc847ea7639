// The class Particle3D: an emitter. It shows nothing before it has particles and a material.
//
// Most settings mark nothing: they show in the next step, and that reports its own change.

#include "j3/render/particle_system.h"
#include "j3/scene/bound_volume.h"
#include "j3/scene/placement.h"
#include "j3script/classes/class_rows.h"
#include "j3script/objects/class_parts.h"

namespace {

Shared<J3ParticleSys> J3i_Particle3D_Create(CallArguments& arguments)
{
    Shared<J3ParticleSys> system = J3_CreateParticleSys(arguments.context());
    system->name = arguments.new_name("particle");
    return system;
}

ScriptValue J3i_Particle3D_Clone(J3ParticleSys& system, CallArguments& arguments)
{
    // The owner of the copy is a temporary that lasts until the wrapper has been made.
    return wrapper_of(arguments.engine,
                      J3_CopyParticleSys(system, arguments.new_name("particle")).get());
}

// ---- The emitter

template <VECTOR3 J3ParticleSys::*field>
void set_vector(J3ParticleSys& system, CallArguments& arguments)
{
    // One function for every vector field, chosen by the template argument. It assigns and marks
    // nothing.
    system.*field = arguments.vector();
}

template <VECTOR3 J3ParticleSys::*field, Axis axis>
double get_component(J3ParticleSys& system, CallArguments&)
{
    // The operators work from left to right: first the vector is picked out of the system, then
    // one axis out of the vector. Scripts get the fixed-point value as a double.
    return convert_fixed_to_double(system.*field.*axis);
}

void J3i_Particle3D_SetSize(J3ParticleSys& system, CallArguments& arguments)
{
    // Two statements, because width has to be read before height.
    system.width = arguments.fixed();
    system.height = arguments.fixed();
}

void J3i_Particle3D_SetVisible(J3ParticleSys& system, CallArguments& arguments)
{
    system.is_visible = arguments.boolean(true);
    // Showing and processing are separate. A call with false alone hides the particles but leaves
    // processing on; to stop both, a script passes false twice. Without arguments both are on.
    system.is_processing = arguments.boolean(true);
}

// ---- Its particles

bool J3i_Particle3D_SetParticles(J3ParticleSys& system, CallArguments& arguments)
{
    const int32_t count = arguments.integer(100);
    const VFIXED half_width = arguments.fixed(2 * kFixedOne);
    // Without arguments this makes 100 particles with both measures at 2. The last one may be read
    // inside the call, as no other read is left there to compete with it.
    J3_InitializeParticleSys(system, count, half_width, arguments.fixed(2 * kFixedOne));
    // Marked here and not left to the next step, because the set of particles itself has been
    // replaced.
    mark_changed(system);
    return true;
}

void J3i_Particle3D_SetParticleRotation(J3ParticleSys& system, CallArguments& arguments)
{
    // Three angles in one vector, one for each axis, handed on separately.
    const VECTOR3 angles = arguments.vector();
    J3_SetParticleSysParticleRotation(system, angles.x, angles.y, angles.z);
}

void J3i_Particle3D_SetBillboard(J3ParticleSys& system, CallArguments& arguments)
{
    system.is_billboard = arguments.is_not_false();
}

void J3i_Particle3D_SetFade(J3ParticleSys& system, CallArguments& arguments)
{
    // The fade in is read first. Each of the two has its own default of 5, so a script may give
    // the first alone.
    const int32_t fade_in = arguments.integer(5);
    J3_SetParticleSysFade(system, fade_in, arguments.integer(5));
}

void J3i_Particle3D_SetAge(J3ParticleSys& system, CallArguments& arguments)
{
    const int32_t minimum = arguments.integer();
    // Only the second number has a default written here, 30. A script that gives one number sets
    // the minimum and keeps 30 for the other.
    J3_SetParticleSysAge(system, minimum, arguments.integer(30));
}

void J3i_Particle3D_SetSpeed(J3ParticleSys& system, CallArguments& arguments)
{
    // Without an argument the speed goes back to 1 in fixed point.
    system.speed = arguments.fixed(kFixedOne);
}

void J3i_Particle3D_SetVariation(J3ParticleSys& system, CallArguments& arguments)
{
    system.variation = arguments.fixed();
}

void J3i_Particle3D_SetTumble(J3ParticleSys& system, CallArguments& arguments)
{
    system.tumble_rate = arguments.fixed();
    // Without an axis the particles tumble about the diagonal, where x, y and z count equally. The
    // rate comes before the axis in the arguments.
    system.tumble_axis = arguments.vector({kFixedOne, kFixedOne, kFixedOne});
}

void J3i_Particle3D_SetRandom(J3ParticleSys& system, CallArguments& arguments)
{
    // A call without arguments leaves the setting as it is. The number of arguments is asked
    // first, since reading a flag that is not there would still give an answer.
    if (arguments.size() > 0) system.is_random = arguments.is_not_false();
}

// ---- How they are drawn

void give_material(J3ParticleSys& system, J3Material* material)
{
    // Compared by address. Giving the same material again, or null when there is none, marks
    // nothing.
    if (system.material.get() == material) return;
    J3_SetParticleSysMaterial(system, material);
    mark_changed(system);
}

ScriptValue J3i_Particle3D_SetMaterial(J3ParticleSys& system, CallArguments& arguments)
{
    const auto material = arguments.material_or_null();
    // Empty means that the argument was neither a material nor null, and the old material stays.
    // Null itself passes and takes the material away.
    if (!material) return {};
    give_material(system, *material);
    return wrapper_of(arguments.engine, *material);
}

J3Material* J3i_Particle3D_GetMaterial(J3ParticleSys& system, CallArguments&)
{
    return system.material.get();
}

bool J3i_Particle3D_RemoveMaterial(J3ParticleSys& system, CallArguments&)
{
    // Removing where there is nothing gives false, unlike the method of the same name in Model3D,
    // which gives true in any case.
    if (!system.material) return false;
    give_material(system, nullptr);
    return true;
}

void limit_to(J3ParticleSys& system, const WindowRect& area)
{
    // The four numbers are separate fields of the system, so each goes through change for itself.
    change(system, system.scissor_x, area.x);
    change(system, system.scissor_y, area.y);
    change(system, system.scissor_width, area.width);
    change(system, system.scissor_height, area.height);
}

void J3i_Particle3D_SetRect(J3ParticleSys& system, CallArguments& arguments)
{
    // One unit wide and high, from -1 to 0 both ways, so it ends where the screen begins and lets
    // nothing through. It has to differ from the empty rectangle that clearRect writes, or a
    // rectangle without an area would be the same as no limit.
    constexpr WindowRect beyond_the_edge = {-1, -1, 1, 1};
    limit_to(system, area_of_screen(arguments, NegativeSize::is_zero).value_or(beyond_the_edge));
}

// The empty braces set position and size to 0, in the same fields that setRect fills.
void J3i_Particle3D_ClearRect(J3ParticleSys& system, CallArguments&) { limit_to(system, {}); }

// Scripts find these methods by the exact spelling, and setBillBoard has a second capital here
// that the method of Model3D lacks. getProcess reads the flag that the second argument of
// setVisible sets.
constexpr ClassMethod kMethods[] = {
    method_3d<J3i_Particle3D_Clone>("clone"),
    method_3d<name_of<J3ParticleSys>>("getName"),
    method_3d<name_of<J3ParticleSys>>("toString"),

    method_3d<J3i_Particle3D_SetSize>("setSize"),
    method_3d<set_vector<&J3ParticleSys::rotation>>("setRotation"),
    method_3d<get_component<&J3ParticleSys::rotation, &VECTOR3::x>>("getRotationX"),
    method_3d<get_component<&J3ParticleSys::rotation, &VECTOR3::y>>("getRotationY"),
    method_3d<get_component<&J3ParticleSys::rotation, &VECTOR3::z>>("getRotationZ"),
    method_3d<set_vector<&J3ParticleSys::position>>("setPos"),
    method_3d<get_component<&J3ParticleSys::position, &VECTOR3::x>>("getX"),
    method_3d<get_component<&J3ParticleSys::position, &VECTOR3::y>>("getY"),
    method_3d<get_component<&J3ParticleSys::position, &VECTOR3::z>>("getZ"),
    method_3d<J3i_Particle3D_SetVisible>("setVisible"),
    method_3d<field_of<J3ParticleSys, &J3ParticleSys::is_visible>>("getVisible"),
    method_3d<field_of<J3ParticleSys, &J3ParticleSys::is_processing>>("getProcess"),

    method_3d<J3i_Particle3D_SetParticles>("setParticles"),
    method_3d<J3i_Particle3D_SetParticleRotation>("setParticleRotation"),
    method_3d<J3i_Particle3D_SetBillboard>("setBillBoard"),
    method_3d<field_of<J3ParticleSys, &J3ParticleSys::is_billboard>>("getBillBoard"),
    method_3d<J3i_Particle3D_SetFade>("setFade"),
    method_3d<J3i_Particle3D_SetAge>("setAge"),
    method_3d<J3i_Particle3D_SetSpeed>("setSpeed"),
    method_3d<J3i_Particle3D_SetVariation>("setVariation"),
    method_3d<J3i_Particle3D_SetTumble>("setTumble"),
    method_3d<J3i_Particle3D_SetRandom>("setRandom"),

    method_3d<J3i_Particle3D_SetMaterial>("setMaterial"),
    method_3d<J3i_Particle3D_GetMaterial>("getMaterial"),
    method_3d<J3i_Particle3D_RemoveMaterial>("removeMaterial"),
    method_3d<J3i_Particle3D_SetRect>("setRect"),
    method_3d<J3i_Particle3D_ClearRect>("clearRect"),
};

}  // namespace

// Joins the class's type, its maker and its table of methods. The row is the one thing here that
// has a name outside this file.
constinit const ClassRow particle_3d_row =
    row_3d<J3i_Particle3D_Create>(ObjectType::particle_3d, kMethods);
