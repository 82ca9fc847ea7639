#include "support/hostile/hostile_script.h"

#include <algorithm>
#include <map>
#include <string_view>

#include "authoring/compiler/script_code.h"
#include "authoring/compiler/script_compiler.h"

namespace {

// What scripts are made of. A letter in front of a colon names what stands behind it; a `$` with
// that letter stands for any of these, which are separated by two spaces or a new line. The first
// of them ends there, and is taken when a text grows too deep.
constexpr std::string_view kGrammar = R"(
Statements
s:
$v = $e;  var $v = $e;  $c.$m = $e;  ($e)[$e] = $e;  delete $v;  delete $c.$m;  delete ($e)[$e];
$s $s $s  $s $s $s $s
if ($e) { $s } else { $s }
for (var i = 0; i < $k; i++) { $s }
for (var $v in $e) { $s }
with ($e) { $s }
try { $s throw $e; } catch (e) { $s }
try { $s } finally { $s }
tellTarget ($e) { $s }
function $v(p, q) { $s return $e; }
$c.$h = $f;  $c.$h = $f;  $c.onEnterFrame = $f;
$c.gotoAndPlay($l);  $c.gotoAndStop($l);  gotoAndPlay($l);  gotoAndStop($l);  call($l);
$c.play(); $c.nextFrame();  stop(); $c.prevFrame();
$v = $c.attachMovie($y, $t, $n, $e);  $v = $c.attachMovie($y, $t, $n);
$v = $c.duplicateMovieClip($t, $n, $e);  duplicateMovieClip($e, $t, $n);
$v = $c.createEmptyMovieClip($t, $n);
$c.removeMovieClip();  removeMovieClip($e);
$c.swapDepths($n);  $c.swapDepths($e);
setProperty($e, $n, $e);  $c._x += $n; $c._rotation = $n;  $c._width = $n; $c._xscale = $n;
Object.registerClass($y, $f);
($e).addProperty($t, $f, $f);  ($e).addProperty($t, $f, null);
($e).__proto__ = $e;  $v.prototype = $e;  $v.prototype.$m = $f;  $v.__resolve = $f;
__extends($e, $e);  __implements($e, 1, $e);
super.$m($e);  super($e);  ($f).apply($e, $e);  ($f).call($e, $e);
for (var i = 0; i < 12; i++) { $v += $v; }
for (var i = 0; i < 50; i++) { $v[i] = $e; }
for (var i = 0; i < 50; i++) { $v = [$v]; }
for (var i = 0; i < 50; i++) { $v = {a: $v, b: $v}; }
function $v(p) { return $v(p + 1); }
fscommand2($t, $e);  updateAfterEvent();
$v = $j;  $v = $j; $v.$u($e, $e);  $v = $j; $v.$W = $e;  $c.attachBitmap($b, $n);
$v = $b; $c.attachBitmap($v, $n); $v.$X($e, $e, $n); $v.$X($b, $r, $p, $n, $n, $n, $n);
$c.$i = $f;  $c.$i = $f;  $c.onPress = $f; $c.hitArea = $c;
$c.startDrag($e);  $c.startDrag($e, $n, $n, $n, $n);  $c.stopDrag();
Selection.setFocus($c);  Selection.setFocus($e); Selection.setSelection($n, $n);
$v = setInterval($f, $k, $e);  setTimeout($e, $t, $n);  clearInterval($n);
$L.addListener({$i: $f});  $L.addListener($e);  $L.removeListener($e);
Stage.scaleMode = "noScale"; Stage.align = "br";
$c.createTextField($t, $n, $n, $n, $n, $n);  createTextField("a", $n, 5, 5, 60, 40); a.text = $w; $z $z $z
$z  $z $z $z
$c.setMask($c);  $c.setMask($e);  $c.cacheAsBitmap = true; $c.$R = $n;  $c.$R = $n; $c.$R = $U;
$c.scrollRect = new flash.geom.Rectangle($U, $U, $U, $U);
$c.filters = [new PerspectiveFilter($P, $P, $P, $P)];
with ($c) { $D $D $D lineTo($U, $U); curveTo($U, $U, $U, $U); $D }
$c.attachBitmap($B, $n);  ($B).draw($c);  ($B).draw($e, new flash.geom.Matrix($n, $n, $n, $n, $U, $U));
($B).dispose();  fscommand2("gles_getscreen", $B, $P, $e);

What is done to text fields, their properties, and their texts
z:
a.text = $w;  a.$x = $e;  a.$x = $n;  a.$x = true;  b.$x = $n;  $v = a.$x;  $v = b.$x;  b.htmlText = $w;
a.setTextFormat($n, $n, $g);  a.setTextFormat($g);  b.setNewTextFormat($g);  a.variable = $t;
a.replaceText($n, $n, $w);  b.replaceSel($w);  a.addListener($e);  $c.removeTextField();
($g).getTextExtent($w, $n);  Selection.setFocus(a); Selection.setSelection($n, $n);
g:
new TextFormat("Blocks", $n)  b.getTextFormat($n)
new TextFormat($t, $n, $n, $e, $e, $e, $t, $t, "right", $n, $n, $n, $n)
x:
text  htmlText  html  autoSize  wordWrap  multiline  password  embedFonts  border  background  scroll
hscroll  maxscroll  bottomScroll  textWidth  textHeight  textColor  maxChars  type  _width  _height
_xscale  _yscale  _x
w:
"a b"  "ab ab ab ab ab ab ab ab\n\n가 "  "<b>a <font size='900'>b</b><br>é</p><"  $t  $w + $w

Drawing, bitmaps, points and turns
D:
beginFill($n, $U);  lineStyle($U, $n, $U);  moveTo($U, $U);  lineTo($U, $U);  endFill();  clear();
beginBitmapFill($B, $e);
beginGradientFill("radial", [$n, $n], [$U, $U], [$U, $U], {matrixType: "box", w: $U, h: $U, r: $n});
B:
_global.bitmap  (_global.bitmap = new flash.display.BitmapData($k, 40, $e, $n))  $e
P:
new flash.geom.Point($U, $U)  $e
R:
_rotationxz  _rotationyz  _rotateaxis  _xrotation  _yrotation  _xaxis  _yaxis  _rotationorder
U:
30  0  5  60  90  -20  $n

Expressions
e:
$v  $n  $t  $c  $v  $c.$m  $f  ($e)[$e]  ($e).$m  ($e $o $e)  !$v  typeof $v  ($e ? $e : $e)
[$e, $e]  {a: $e, b: $e}  new Array($n)  new Object()  new $v($e)  new $c.$m($e)
$v($e, $e)  $c.$m($e)  ($e).$m($e)  ($e instanceof $e)  __cast($e, $e)
null  undefined  true  super  arguments  this
String($e)  Number($e)  Boolean($e)  Array($e, $e)  int($e)  ord($e)  chr($n)  random($n)
parseInt($e, $n)  parseInt($e)  parseFloat($e)  isNaN($e)  isFinite($e)  escape($e)  unescape($e)
eval($t)  getProperty($e, $n)  targetPath($e)  length($e)  ($e).toString($n)  ($e).valueOf()
$c.getDepth()  $c.getNextHighestDepth()  $c.getInstanceAtDepth($n)  $c.getSWFVersion()
Selection.getFocus()  $c.getBounds($e)  $c.hitTest($e)  $c.hitTest($n, $n)
$c.globalToLocal({x: $n, y: $n})  $c.localToGlobal({x: $n, y: $n})
$j  ($j).$u($e)  ($j).$u($e, $e, $e)  ($j).$W  $v.$u($e, $n)  Math.$u($e, $e)

Objects of built-in classes, their methods and their members
j:
$v  [$e, $e]  $t  $b  $r  $p  new Date($n, $n)  new Color($e)  $c.transform  $c.getTextSnapshot()
new XML("<a k='1'>b<c/></a>")  new XML($e)  new XML("<a><b/></a>").firstChild  new String($e)
new flash.geom.Matrix($n, $n, $n, $n)  new flash.geom.ColorTransform($n, $n, $n, $n, $n, $n, $n, $n)
b:
$v  new flash.display.BitmapData($k, 7)  new flash.display.BitmapData($n, $k, $e, $n)
r:
$v  new flash.geom.Rectangle($n, $n, $n, $n)
p:
$v  new flash.geom.Point($n, $n)
u:
push  pop  shift  unshift  splice  slice  concat  join  reverse  sort  sortOn  split  substr  charAt
lastIndexOf  setMonth  setRGB  setTransform  appendChild  insertBefore  removeNode  cloneNode
parseXML  clone  invert  union  offset  getText  pow  $X
X:
draw  dispose  fillRect  floodFill  scroll  setPixel  copyPixels  copyChannel  merge  hitTest
W:
length  firstChild  parentNode  childNodes  attributes  nodeName  xmlDecl  matrix  colorTransform
pixelBounds  topLeft  rgb  x

Functions, clips, handlers of events and of input, who takes listeners, frames, and symbols
f:
$v  function() { $s }  function(p, q) { $s return $e; }
c:
this  _root  _parent  a  b  _root.a  _root.b.a  this[$t]  eval($t)
h:
onLoad  onUnload  onEnterFrame  onData
i:
onPress  onRelease  onReleaseOutside  onRollOver  onRollOut  onDragOver  onDragOut  onMouseDown
onMouseMove  onMouseUp  onKeyDown  onKeyUp  onSetFocus  onKillFocus  onIMEComposition
L:
Key  Mouse  Selection  System.IME
l:
"start"  1  2  3  $n  "/a:2"  $e
y:
"one"  "two"  "three"  $t

Names of variables and of members
v:
a  b  d  p  q  arguments
m:
a  b  p  length  prototype  __proto__  constructor  __constructor__  __resolve  toString  valueOf
call  apply  hasOwnProperty  onEnterFrame  _name  _parent  _root  _lockroot  _target  _url
_x  _y  _width  _height  _xscale  _yscale  _rotation  _alpha  _visible  _xmouse  _currentframe
_totalframes  _droptarget  _quality  _highquality  _focusrect  enabled  hitArea  useHandCursor
trackAsMenu  tabEnabled  tabIndex  tabChildren  focusEnabled  cacheAsBitmap  opaqueBackground
scrollRect  transform  filters  _xrotation  _rotationxz

Numbers, small ones, texts and operators
n:
1  0  2  3  7  -1  16384  -16384  -16385  100  1048575  2147483647  -2147483648  4294967296
0.5  1e300  (0 / 0)  (1 / 0)
k:
2  3  5
t:
"a"  "b"  ""  "start"  "_root.a"  "/a/b:d"  "../a"  "a.b.d"  "_level0"  "this"  "_parent"  "://..:."
"instance1"  "__proto__"  "length"  "12"  "0x1F"  "-1e5"  "é%20%"  "onEnterFrame"
o:
+  -  *  /  %  ==  ===  <  >  &&  ||  &  |  ^  <<  >>  >>>
)";

using Grammar = std::map<char, std::vector<std::string_view>>;

Grammar read_grammar()
{
    Grammar grammar;
    char letter = 0;
    for (std::string_view rest = kGrammar; !rest.empty();) {
        const std::string_view line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        if (line.empty()) letter = 0;  // a headline follows
        if (line.size() == 2 && line[1] == ':') {
            letter = line[0];
        } else if (letter) {
            for (size_t begin = 0, end = 0; end != line.npos; begin = end + 2) {
                end = line.find("  ", begin);
                grammar[letter].push_back(line.substr(begin, end - begin));
            }
        }
    }
    return grammar;
}

std::string fill_in(Dice& dice, char letter, int room)
{
    static const Grammar grammar = read_grammar();
    const std::vector<std::string_view>& patterns = grammar.at(letter);
    const std::string_view pattern = room > 0 ? dice.one_of(patterns) : patterns.front();
    std::string text;
    for (size_t i = 0; i < pattern.size(); ++i) {
        if (pattern[i] == '$') {
            text += fill_in(dice, pattern[++i], room - 1);
        } else {
            text += pattern[i];
        }
    }
    return text;
}

void damage(Dice& dice, ActionBytes& code)
{
    for (int changes = dice.between(1, 6); changes > 0 && !code.empty(); --changes) {
        const auto place = code.begin() + dice.below(int(code.size()));
        switch (dice.below(3)) {
            case 0:
                *place = uint8_t(dice.roll());
                break;
            case 1:
                code.erase(place);
                break;
            default:
                code.insert(place, uint8_t(dice.roll()));
        }
    }
}

void push_anything(Dice& dice, ScriptCode& code)
{
    constexpr const char* texts[] = {"a", "b", "_root", "this", "", "/a:b", "one", "onEnterFrame"};
    switch (dice.below(8)) {
        case 0:
            return code.push_null();
        case 1:
            return code.push_undefined();
        case 2:
            return code.push_boolean(dice.one_in(2));
        case 3:
            return code.push_register(dice.below(6));
        case 4:
        case 5:
            return code.push_number(dice.between(-2, 5));
        default:
            return code.push_text(dice.one_of(texts));
    }
}

ActionBytes random_actions(Dice& dice)
{
    ConstantTexts constants;
    ScriptCode code(constants);
    for (int count = dice.between(5, 150); count > 0; --count) {
        while (!dice.one_in(3)) push_anything(dice, code);
        const auto opcode =
            uint8_t(dice.one_in(5) ? dice.between(0x80, 0x9F) : dice.between(4, 0x69));
        if (opcode < 0x80) {
            code.action(opcode);
            continue;
        }
        ActionBytes data(size_t(dice.below(12)));
        for (uint8_t& byte : data) byte = uint8_t(dice.one_in(3) ? dice.roll() : dice.below(4));
        code.action(opcode, data);
    }
    ActionBytes pool;
    append_word(pool, constants.texts.size());
    for (const std::string& text : constants.texts) append_text(pool, text);
    ScriptCode whole(constants);
    whole.action(kConstantPool, pool);
    whole.append(code.bytes);
    return whole.bytes;
}

}  // namespace

std::string hostile_source(Dice& dice)
{
    std::string source;
    for (int count = dice.between(1, 6); count > 0; --count) source += fill_in(dice, 's', 5) + "\n";
    return source;
}

std::vector<uint8_t> hostile_actions(Dice& dice, int swf_version)
{
    if (dice.one_in(6)) return random_actions(dice);
    ActionBytes code = compile_script(hostile_source(dice), swf_version);
    if (dice.one_in(5)) damage(dice, code);
    return code;
}
