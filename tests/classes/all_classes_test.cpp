// What holds for every built-in class. The methods and members are taken from the class table, so
// that new ones are tried as well.

#include <string>
#include <vector>

#include "authoring/compiler/script_compiler.h"
#include "script/class_table.h"
#include "script/objects/array_access.h"
#include "script/objects/variables.h"
#include "script/script_engine.h"
#include "support/hostile/dice.h"
#include "support/hostile/failing_memory.h"
#include "support/script_results.h"
#include "support/vector_canvas.h"

namespace {

// The Array `v`: objects of all classes, some of them spoiled, and plain values to the extremes.
constexpr const char* kValues = R"(
    g = flash.geom; d = flash.display;
    mc = createEmptyMovieClip("mc", 1); gone = createEmptyMovieClip("gone", 2);
    createTextField("field", 3, 0, 0, 50, 20); createTextField("goneField", 4, 0, 0, 50, 20);
    xml = new XML("<a xmlns:p='u' k='1'>text<p:b/><c/></a>");
    endless = [1]; endless.length = 2e9; ring = [1]; ring.push(ring);
    disposed = new d.BitmapData(2, 2); disposed.dispose();
    bitmap = new d.BitmapData(9, 7); area = new g.Rectangle(1, 1, 5, 5); point = new g.Point(2, 1);
    scene = new Scene3D(mc); material = new Material3D(); model = scene.addModel(new Model3D("a"));
    material.attachBitmap(bitmap); model.makePage(material, material, 9, 9);
    v = [undefined, null, true, 0, 1, 2, -1, 8, 0.5, 2147483647, -2147483648, 4294967296, 1e300,
         NaN, Infinity, "", "a", "<", "가", "12", "mc", "<a><b/></a>", {}, function () { return 1; },
         [3, [], "x", {x: 1}], endless, ring, new String("가a"), new Number(3), new Boolean(), new Error(),
         new Date(1e300), new Date(0), point, new g.Point(-3e9, NaN), area,
         new g.Rectangle(-32768, 32767, 65535, -1), new g.Rectangle(-3, -3, 65535, 65535),
         new g.Matrix(), new g.Matrix(1e30, 0, 0, 0, -1e30), new g.ColorTransform(-1e9, 300, 1, 1, 1e9, 0, 0, 0),
         mc, gone, field, goneField, new Color(mc), new Color(gone), mc.transform, gone.transform,
         xml, xml.firstChild, xml.firstChild.firstChild, xml.firstChild.attributes,
         bitmap, disposed, new d.BitmapData(1, 3, false), getTextSnapshot(), new TextFormat("a", 1e9),
         new PerspectiveFilter(point, point, point, 1), new LoadVars(), new Sound(), new MovieClipLoader(),
         scene, new Scene3D(gone), scene.addCamera(new Camera3D()), scene.addLight(new Light3D()), model,
         new Model3D(), material, new TextMaterial3D("a", 9, 9), new TextMaterial3D(), new Channel3D(),
         new Particle3D(), new Effector3D(), new ColorEffector3D(), new WaterEffector3D(), new BlurEffector3D(),
         _global, Math.abs];
    gone.removeMovieClip(); goneField.removeTextField();
)";

std::string any_value(Dice& dice, uint32_t count)
{
    return "v[" + std::to_string(dice.below(int(count))) + "]";
}

// Some lists begin as those of BitmapData must, or its methods would never get far.
std::string any_arguments(Dice& dice, uint32_t count)
{
    std::string list = dice.one_of({"", "", "", "bitmap, area, point", "area", "point"});
    for (int more = dice.below(6); more > 0; --more) {
        list += (list.empty() ? "" : ", ") + any_value(dice, count);
    }
    return list;
}

// Statements about the object `s`.
std::vector<std::string> any_uses(Dice& dice, const ClassRow& row, uint32_t count)
{
    std::vector<std::string> uses = {"'' + s; for (k in s) s[k];"};
    for (int round = 0; round < 12; ++round) {
        for (const ClassMethod& method : row.methods) {
            const std::string name = method.name;
            const bool needs_network = name == "connect" || name == "send";
            if (!needs_network)
                uses.push_back("s." + name + "(" + any_arguments(dice, count) + ");");
        }
        for (const ComputedMember& member : row.members) {
            const std::string name = std::string("s.") + member.name;
            uses.push_back(name + "; " + name + " = " + any_value(dice, count) + ";");
        }
    }
    return uses;
}

std::vector<ObjectType> types_with_a_row()
{
    QuietPlayer player(8);
    std::vector<ObjectType> types;
    for (uint32_t number = 0; number <= uint32_t(ObjectType::controller_3d); ++number) {
        const auto type = ObjectType(number);
        if (class_table_of(player.engine()).find(type)) types.push_back(type);
    }
    return types;
}

}  // namespace

TEST(AllClasses, UnfitArgumentsEndNoScript)
{
    const VectorCanvas canvas;
    Dice dice(1);
    for (const ObjectType type : types_with_a_row()) {
        const auto number = uint32_t(type);
        if (type == ObjectType::movie_clip) continue;  // the hostile movies see to these
        QuietPlayer player(dice.one_of({6, 8}));
        const ClassRow* const row = class_table_of(player.engine()).find(type);
        ASSERT_EQ(player.run(kValues), 1);
        player.tick();

        // All of the class, and one that no constructor has seen.
        Vector<ScriptValue> subjects = get_elements(*player.value("v").object());
        const auto count = uint32_t(subjects.size());
        std::erase_if(subjects, [&](const ScriptValue& value) {
            return !value.is_object() || value.object()->type != type;
        });
        subjects.push_back(make_new_script_object(player.engine(), type));
        for (const ScriptValue& subject : subjects) {
            set_variable_in_sprite(player.main_movie(), "s", subject);
            for (const std::string& use : any_uses(dice, *row, count)) {
                ASSERT_EQ(player.run("r = 0; " + use + " r = 1;"), 1) << number << ": " << use;
                ASSERT_EQ(player.text("r"), "1") << number << ": " << use;
            }
        }
    }
}

#ifdef KETU_FAILING_ALLOCATIONS
TEST(AllClasses, LackOfMemoryLeavesNothingBehind)
{
    const VectorCanvas canvas;
    const auto script = compile_script(R"(
        a = "c,b,a longer than a small text".split(",").concat([2, 1]).sort(); a.splice(1, 1, {n: 1});
        a.sortOn("n"); a.unshift(a.join().toUpperCase() + new Date(0));
        x = new XML("<p:a xmlns:p='u' k='1'>text<b/></p:a>"); c = x.cloneNode(true).firstChild;
        c.nodeName = "renamed"; c.attributes.xmlns = "v"; x.firstChild.appendChild(c);
        x.firstChild.insertBefore(x.createTextNode("t"), c); x.parseXML(x.toString());
        r = new flash.geom.Rectangle(0, 0, 3, 3); b = new flash.display.BitmapData(4, 4).clone();
        b.copyChannel(b, r, r.size, 1, 2); b.floodFill(0, 0, 1); transform.matrix.toString();
        new Color(this).getTransform(); getTextSnapshot();
    )",
                                       8);
    for (int64_t succeeding = 0, result = -1; result != 1; ++succeeding) {
        const size_t blocks = live_block_count();
        {
            QuietPlayer player(8);
            fail_allocations_after(succeeding);
            try {
                result = player.run_actions(script);
            } catch (const std::bad_alloc&) {
            }
            fail_allocations_after(-1);
            ASSERT_EQ(player.run("'' + a + x + c + x.firstChild.childNodes; b.getPixel(3, 3);"), 1);
        }
        // The vector library keeps the places of its handles.
        ASSERT_LE(live_block_count(), blocks + 1) << "after " << succeeding << " allocations";
    }
}
#endif
