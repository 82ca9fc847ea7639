#include <string>

#include "display/tree/actor.h"
#include "support/script_results.h"

namespace {

// The classes under short names, and a clip `mc` inside a clip `outer`.
void expect_with_geometry(std::initializer_list<ScriptResult> scripts)
{
    const std::string start =
        "g = flash.geom; function P(x, y) { return new g.Point(x, y); }"
        "function R(x, y, w, h) { return new g.Rectangle(x, y, w, h); }"
        "outer = createEmptyMovieClip('outer', 1); mc = outer.createEmptyMovieClip('mc', 1);";
    for (const ScriptResult& script : scripts) {
        QuietPlayer player(8);
        // There is no screen to fit the stage to.
        player.main_movie().local_matrix = player.main_movie().parent->world_matrix = {};
        player.run(start + script.source);
        EXPECT_EQ(player.text("r"), script.result) << script.source;
    }
}

}  // namespace

TEST(GeometryClasses, Point)
{
    expect_with_geometry({
        {"r = [new g.Point(), new g.Point(3), P(3, '4').length]",
         "(x=0, y=0),(x=3, y=undefined),5"},
        {"p = P(1, 2); r = [p.add(P(2, 2)).length, p.subtract(P(2, 2)), p.add({x: 1, y: 1}), "
         "p.equals(p.clone()), p.equals(1)]",
         "5,(x=-1, y=0),undefined,true,false"},
        {"p = P(3, 4); p.normalize(10); p.normalize(-1); p.offset(-1, 4); p.offset(1, '1'); r = "
         "[p, p.length]",
         "(x=5, y=12),13"},
        {"p = P(0, 0); p.normalize(1); p.x = '3'; p.y = 4; p.length = 1; r = [p.x + 1, p.length]",
         "4,5"},
        {"r = [g.Point.distance(P(1, 1), P(4, 5)), g.Point.distance(1), g.Point.interpolate(P(4, "
         "8), P(0, 0), 0.25), g.Point.polar(2, 0), g.Point.polar(-1, 0)]",
         "5,undefined,(x=1, y=2),(x=2, y=0),undefined"},
    });
}

TEST(GeometryClasses, Rectangle)
{
    expect_with_geometry({
        {"a = R(0, 0, 10, 10); r = [a.contains(0, 0), a.contains(10, 5), a.containsPoint(P(9, 9)), "
         "a.contains('1', 1), a.containsRectangle(a.clone()), a.containsRectangle(R(1, 1, 0, 1)), "
         "a.equals(a.clone())]",
         "true,false,true,undefined,true,false,true"},
        {"a = R(0, 0, 10, 10); r = [a.intersection(R(5, 6, 10, 10)), a.intersection(R(10, 0, 1, "
         "1)), a.intersects(R(10, 0, 1, 1)), a.intersects(R(9, 0, 5, 1)), a.intersects()]",
         "(x=5, y=6, w=5, h=4),(x=0, y=0, w=0, h=0),false,true,false"},
        {"r = [new g.Rectangle().union(R(1, 2, 3, 4)), R(1, 2, 3, 4).union(R(-1, 5, 1, 5))]",
         "(x=1, y=2, w=3, h=4),(x=-1, y=2, w=5, h=8)"},
        {"a = R(1, 2, 3, 4); a.inflate(1, 2); a.inflatePoint(P(1, 0)); a.offset(10, 0); "
         "a.offsetPoint(P(0, 20)); r = a.toString(2); a.setEmpty(); r += a.isEmpty()",
         "(x=9, y=20, w=7, h=8)true"},
        {"a = R(1, 2, 3, 4); r = [a.left, a.top, a.right, a.bottom, a.topLeft, a.bottomRight, "
         "a.size.length]",
         "1,2,4,6,(x=1, y=2),(x=4, y=6),5"},
        {"a = R(1, 2, 3, 4); a.left = 2; a.bottom = 10; a.width = '5'; r = '' + a; a.bottomRight = "
         "P(9, 9); r += a; a.size = P(100, 100); a.topLeft = P(20, 30); r += a",
         "(x=2, y=2, w=5, h=8)(x=2, y=2, w=7, h=7)(x=20, y=30, w=80, h=70)"},
    });
}

TEST(GeometryClasses, Matrix)
{
    expect_with_geometry({
        {"m = new g.Matrix(); m.tx = 5; m.a = '2'; r = m.transformPoint(P(1, 0));", "(x=7, y=0)"},
        {"m = new g.Matrix(1, 2, 3, 4, 5, 6); m.concat(new g.Matrix(2, 1, 0, 3, 10, 20)); r = "
         "m.clone()",
         "(a=2, b=7, c=6, d=15, tx=20, ty=43)"},
        {"m = new g.Matrix(1); m.createBox(2, 3); r = ''; for (k in m) r = k + r;", "acbdtxty"},
        {"m = new g.Matrix(1, 2, 3, 4, 5, 6); m.invert(); z = new g.Matrix(0); z.invert(); r = [m, "
         "z]",
         "(a=-2, b=1, c=1.5, d=-0.5, tx=1, ty=-2),(a=1, b=0, c=0, d=1, tx=0, ty=0)"},
        {"m = new g.Matrix(); m.translate(1, 2); m.scale(2, 3); r = [m.transformPoint(P(1, 1)), "
         "m.deltaTransformPoint(P(1, 1))];"
         "m.rotate(Math.acos(0)); r.push(Math.round(m.b), Math.round(m.c), Math.round(m.tx), "
         "Math.round(m.ty))",
         "(x=4, y=9),(x=2, y=3),2,-3,-6,2"},
        {"m = new g.Matrix(); m.createBox(2, 3, 'x', 4, 5); r = '' + m; "
         "m.createGradientBox(1638.4, 3276.8, 0, 1); r += m",
         "(a=2, b=0, c=0, d=3, tx=0, ty=0)(a=1, b=0, c=0, d=2, tx=820.2, ty=1638.4)"},
    });
}

TEST(GeometryClasses, Colours)
{
    expect_with_geometry({
        {"c = new g.ColorTransform(2, 1, 1, 1, 10, 0, 0, 0); c.concat(new g.ColorTransform(3, 1, "
         "1, 1, 5, 1, 2, 0)); r = [c.redMultiplier, c.redOffset, c.rgb]",
         "6,20,1310978"},
        {"c = new g.ColorTransform(2, 2, 2); c.rgb = 0x010203; c.alphaOffset = '4'; r = c",
         "(redMultiplier=0, greenMultiplier=0, blueMultiplier=0, alphaMultiplier=1, redOffset=1, "
         "greenOffset=2, blueOffset=3, alphaOffset=4)"},
        {"c = new Color('outer.mc'); c.setRGB(0xFF8000); t = new Color(mc).getTransform(); r = "
         "[c.getRGB(), t.ra, t.gb, t.aa]",
         "16744448,0,128,100"},
        {"c = new Color(mc); c.setTransform({ra: 33, ga: -50, ba: null, bb: '-300', aa: 50}); t = "
         "c.getTransform(); r = [t.ra, t.ga, t.ba, t.bb, mc._alpha, c.getRGB()]",
         "32,-50,100,-300,50,0"},
        {"c = new Color(mc); c.setTransform({ra: 99999, ga: -99999, aa: -5}); t = "
         "c.getTransform(); r = [t.ra, t.ga, mc._alpha]",
         "12799,-12800,0"},
        {"c = new Color('none'); c.setRGB(1); r = c.getRGB()", "undefined"},
    });
}

TEST(GeometryClasses, TransformOfAClip)
{
    expect_with_geometry({
        {"outer._x = 10; mc.transform.matrix = new g.Matrix(2, 0, 0, 2, 1.5, 0); t = new "
         "g.Transform(mc); r = [mc._xscale, mc._x, t.matrix, t.concatenatedMatrix.tx, "
         "t.pixelBounds]",
         "200,1.5,(a=2, b=0, c=0, d=2, tx=1.5, ty=0),11.5,(x=0, y=0, w=0, h=0)"},
        {"mc._x = 3; mc.createTextField('t', 1, 10, 20, 100, 40); r = mc.transform.pixelBounds;",
         "(x=13, y=20, w=100, h=40)"},
        {"outer._alpha = 50; mc.transform.colorTransform = new g.ColorTransform(2, -1, 1, 0.5, "
         "300, 300, 0, 0); c = mc.transform.colorTransform;"
         "r = [c.redMultiplier, c.greenMultiplier, c.redOffset, c.greenOffset, "
         "mc.transform.concatenatedColorTransform.alphaMultiplier]",
         "2,-1,255,300,0.25"},
        {"mc.transform.colorTransform = new g.ColorTransform(200, 1, 1, 1.5, 0, 0, 0, 0); "
         "outer.transform.colorTransform = new g.ColorTransform(200, 1, 1, -0.5, 0, 0, 0, 0); "
         "r = [mc._alpha, outer._alpha, "
         "mc.transform.concatenatedColorTransform.redMultiplier > 127]",
         "100,0,true"},
    });

    QuietPlayer player(8);
    player.run(
        "t = createEmptyMovieClip('mc', 1).transform; c = new Color(mc); mc.removeMovieClip();");
    player.tick();
    player.run(
        "createEmptyMovieClip('other', 1); t.matrix = new flash.geom.Matrix(2, 0, 0, 2, 0, 0); "
        "c.setRGB(1); r = [t.matrix, c.getRGB(), other._xscale];");
    EXPECT_EQ(player.text("r"), "undefined,undefined,100");
}
