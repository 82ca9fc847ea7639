// What classes set up for a movie goes on when that is closed, if somebody else needs it, and only
// then.

#include <gtest/gtest.h>

#include <vector>

#include "movies/widgets/two_widgets.h"

namespace {

// Unloads a and leaves b at work. unloadMovie() empties a clip but leaves the clip itself in
// place, unlike removeMovieClip(), which other cases call when the clip has to go as well. The
// text ends with a whole function, so a case can add to it on both sides. Variables of the home go
// in front, as in "var jobs = []; " + kCloseA, because a widget that calls _level0.jobs.push()
// needs the list to be there. A function second() goes behind, and works on what first() has left:
// jobs[0].hurry() there calls a job whose movie is already closed.
const std::string kCloseA = kLoadBoth + "function first() { a.unloadMovie(); }";
// The opposite of kCloseA, for cases in which both widgets use the same thing and a must still
// have it when b is gone. With kTower both widgets run Tower.get().call(), but call() makes a Bell
// only while this.bell is empty, so there is one bell for two users. After b is closed, "bell, "
// is expected once: silence would mean that the service went with one of its users, and a second
// line that it was set up twice. The cases named after the first to need a service close b, too.
const std::string kCloseB = kLoadBoth + "function first() { b.unloadMovie(); }";

// It has one bell for all, from the first time on that somebody calls. A flash is for one clip, and
// so is a window, but the class still knows that when its clip is gone.
const std::string kTower = once("Bell", R"(
    Bell.prototype.hang = function () { setInterval(this, 'ring', 350); return this; };
    Bell.prototype.ring = function () { fscommand2('bell'); };)") +
                           once("Tower", R"(
    Tower.get = function () { return Tower.only || (Tower.only = new Tower()); };
    Tower.prototype.call = function (clip) { if (!this.bell) this.bell = new Bell().hang(); };
    Tower.prototype.flash = function (clip) {
        var flash = {on: function () { fscommand2('flash ' + this.label); }};
        flash.clip = clip;
        flash.label = clip.label;
        setInterval(flash, 'on', 350);
    };
    Tower.windows = [];
    Tower.open = function (clip) {
        var window = new Tower();
        window.clip = clip;
        window.label = clip.label;
        Tower.windows.push(window);
        setInterval(window, 'shine', 350);
    };
    Tower.paint = function () { for (var i in Tower.windows) Tower.windows[i].paint(); };
    Tower.prototype.paint = function () {};
    Tower.prototype.shine = function () { fscommand2('window ' + this.label); };)");

// A Slide is held by nobody but its own timer, as those who make one drop the result of new.
// Whether it goes on must thus follow from the clip that it moves and from who has started it. The
// cases differ in just that: a clip of the home moved for a widget that closes, a page whose
// content changes, and a page that is removed. The step counts in _x, which starts at 0, so "at 1,
// at 2, " shows two steps by a single mover. The constructor is assigned before the prototype gets
// its step, since a new function brings a new prototype.
const std::string kSlide = once("Slide", R"(
    _global.Slide = function (clip) { this.clip = clip; setInterval(this, 'step', 150); };
    Slide.prototype.step = function () { fscommand2('at ' + ++this.clip._x); };)");

// The only one of its kind remembers who has asked first.
const std::string kClock = once("Clock", R"(
    _global.Clock = function (clip) { this.first = clip; setInterval(this, 'tick', 150); };
    Clock.get = function (clip) { return Clock.only || (Clock.only = new Clock(clip)); };
    Clock.prototype.time = 0;
    Clock.prototype.tick = function () { this.time++; };)");

// One MovieClipLoader serves everybody, and each call adds a listener that is not taken off again.
// A loader tells all its listeners about each clip, so a listener of a closed widget would speak
// up for pictures of others. In the case that uses this, b loads its picture, b is closed, and
// then a loads one. With the listener of b still there the lines would be "picture for b, picture
// for b, picture for a, "; expected is one for each. The statement clip; does no work, but makes
// the function name the clip that it is for.
const std::string kLoader = once("Pictures", R"(
    Pictures.loader = new MovieClipLoader();
    Pictures.load = function (clip, label) {
        Pictures.loader.addListener(
            {onLoadInit: function () { clip; fscommand2('picture for ' + label); }});
        Pictures.loader.loadClip('a.swf', clip);
    };)");

// A job prints its name every 350 milliseconds. It knows the home through this.home in every case,
// so knowing the home cannot be what keeps it at work; the cases vary who knows the job.
// Job.named() passes no clip, which leaves this.clip undefined. hurry() is empty because the call
// itself is what counts: of the two jobs left to the home, "called" prints after jobs[0].hurry()
// and "left" does not. ask() ties the job to an XML object that waits for an answer, so that for a
// while this object may be the only one to hold it.
const std::string kJob = once("Job", R"(
    _global.Job = function (name, clip) {
        this.name = name;
        this.clip = clip;
        this.home = _level0;
        setInterval(this, 'work', 350);
    };
    Job.named = function (name) { return new Job(name); };
    Job.prototype.work = function () { fscommand2(this.name); };
    Job.prototype.hurry = function () {};
    Job.prototype.ask = function () {
        var xml = new XML();
        xml.job = this;
        xml.onLoad = function () {};
        xml.load('nothing.xml');
    };)");

// The timer starts when the class is defined, without a call from any movie, so there is no object
// and no clip that would tell for whom it works. The function reads _root.label anew at each turn,
// and the printed word therefore tells whose root it has. Both cases give the home the label
// 'home' and the widget the label 'widget'. In the first, nothing may be printed once the place is
// unloaded. In the second, which also names the class as its package, "home, " is expected and
// "widget, " would be wrong.
const std::string kDial =
    once("Dial", "setInterval(function () { fscommand2(_root.label); }, 350);");

// Helpers that stand between a timer and the one it works for. With set() the timer is started by
// code of Pace for an object that belongs to somebody else, so the starter says nothing about the
// owner. With call() the timer gets a plain function, and the object is found only among the
// variables which that function has kept. The cases expect the owner to decide in both ways:
// App.only ends with its widget though the home has brought Pace, and "step of a, " goes on though
// b, which has brought Pace as well, is closed.
const std::string kPace = once("Pace", R"(
    Pace.set = function (program) { setInterval(program, 'step', 350); };
    Pace.call = function (object, method) {
        return function () { method.call(object); };
    };)");

// Each entry gives the code of the home in outer, that of the two widgets in widget and
// other_widget, and the classes that go with either side. The field prints is the complete text
// expected, with a comma and a space behind each line; an empty one demands silence. Designated
// fields must keep the order in which TwoWidgets declares them, so package comes last and classes
// before outer_classes. Many names carry on the sentence of the entry before them, such as "and
// does not come back" or "so does", so a new entry should not be put between two that belong
// together.
std::vector<TwoWidgets> cases()
{
    // Neighbours often differ in a single point, and that point is the rule. A flash is known to
    // its timer alone, while a window also stands in Tower.windows; both still end with their
    // clip, so being in a list of the class does not count as being needed. A job in a list of the
    // home does go on. Three hundred cells that hold one another all end, so knowing each other is
    // not enough either. A pump that works on the home's model goes on, and takes with it the
    // gauge that shows it.
    return {
        {.behaviour = "a service that a shared object has made for the first to need it goes on",
         .outer = kCloseB,
         .widget = "Tower.get().call();",
         .prints = "bell, ",
         .other_widget = "Tower.get().call();",
         .outer_classes = kTower},
        {.behaviour = "what is for one clip ends with that, though others know its object",
         .outer = kCloseB,
         .widget = "label = 'of a'; Tower.get().flash(this); Tower.open(this);",
         .prints = "icon of b, flash of a, window of a, ",
         .other_widget = "label = 'of b'; Tower.get().flash(this); Tower.open(this); "
                         "Tower.get().flash(attachMovie('icon', 'icon', 1));",
         .outer_classes = kTower},
        {.behaviour = "and does not come back when all such objects are called",
         .outer = kOpenAnew,
         .widget = "label = 'of a'; Tower.open(this); Tower.paint();",
         .prints = "window of a, ",
         .outer_classes = kTower},
        {.behaviour = "nor is it kept by what the movie's own code has set up",
         .outer = kCloseA,
         .widget = "var boat = {}; Key.addListener(boat); Harbour.guard(boat);",
         .prints = "",
         .outer_classes = once("Harbour", R"(
             Harbour.guard = function (boat) { setInterval(Harbour.look, 350, boat); };
             Harbour.look = function (boat) { fscommand2('boat'); };)")},
        {.behaviour = "what calls a function of a closed movie ends with that",
         .outer = kCloseA,
         .widget = "Beat.add(function () { fscommand2('beat'); });",
         .prints = "",
         .outer_classes = once("Beat", R"(
             Beat.add = function (hear) { setInterval(Beat.tell, 350, {hear: hear}); };
             Beat.tell = function (beat) { beat.hear(); };)")},
        {.behaviour = "so does an object that nobody else knows, though it knows the home",
         .outer = kCloseA,
         .widget = "new Glow(_level0);",
         .prints = "",
         .outer_classes = once("Glow", R"(
             _global.Glow = function (home) {
                 this.home = home;
                 this.classes = _global;
                 setInterval(this, 'step', 350);
             };
             Glow.prototype.step = function () { fscommand2('glow'); };)")},
        {.behaviour = "so do three hundred that know one another",
         .outer = kCloseA,
         .widget = R"(var cells = [];
                      for (var i = 0; i < 300; i++) new Cell(cells, createEmptyMovieClip(i, i));)",
         .prints = "",
         .outer_classes = once("Cell", R"(
             _global.Cell = function (cells, clip) {
                 this.cells = cells;
                 this.clip = clip;
                 cells.push(this);
                 setInterval(this, 'grow', 350);
             };
             Cell.prototype.grow = function () { fscommand2('cell'); };)")},
        {.behaviour = "what has joined a closed widget to another one goes on for that",
         .outer = kLoadBoth + "function first() { Link.all[0].to = b; a.unloadMovie(); }",
         .widget = "Link.join(this);",
         .prints = "link to b, ",
         .outer_classes = once("Link", R"(
             Link.all = [];
             Link.join = function (from) {
                 var link = new Link();
                 link.from = from;
                 Link.all.push(link);
                 setInterval(link, 'step', 350);
             };
             Link.prototype.step = function () { fscommand2('link to ' + this.to._name); };)")},
        {.behaviour = "what a closed movie has left to the home rests until that calls it",
         .outer = "var jobs; " + kCloseA + "function second() { jobs[0].hurry(); }",
         .widget = "_level0.jobs = [new Job('called', this), new Job('left', this)];",
         .prints = "called, ",
         .outer_classes = kJob},
        {.behaviour = "what the home has let go of ends with the next movie",
         .outer = "var jobs = {}; " + kLoadBoth +
                  "function first() { a.unloadMovie(); jobs.job.hurry(); } "
                  "function second() { delete jobs.job; b.unloadMovie(); }",
         .widget = "(_level0.jobs.job = new Job('done')).jobs = _level0.jobs;",
         .prints = "",
         .outer_classes = kJob},
        {.behaviour = "but not what only an answer has held that was on its way",
         .outer = "var jobs = {}; " + kLoadWidget +
                  "function first() { place.job.ask(); place.loadMovie('b.swf'); } "
                  "function second() { place.unloadMovie(); }",
         .widget = "var job = new Job('done'); job.jobs = _level0.jobs;",
         .prints = "done, ",
         .outer_classes = kJob},
        {.behaviour = "a removed page keeps nothing at work",
         .outer = "var page; " + kCloseA,
         .widget = "_level0.page = createEmptyMovieClip('page', 1); page.job = Job.named('job');",
         .prints = "",
         .outer_classes = kJob},
        {.behaviour = "what goes on needs those that it works with",
         .outer = "var model = {}; " + kCloseA,
         .widget = "Pump.begin(_level0.model);",
         .prints = "pump, gauge, ",
         .outer_classes = once("Pump", R"(
             Pump.begin = function (model) {
                 var pump = new Pump(), gauge = new Pump();
                 gauge.pump = pump;
                 setInterval(pump, 'run', 350, model);
                 setInterval(gauge, 'show', 350);
             };
             Pump.prototype.run = function (model) { fscommand2('pump'); };
             Pump.prototype.show = function () { fscommand2('gauge'); };)")},
        {.behaviour = "a service goes on that stands in a list",
         .outer = "var jobs = []; " + kCloseA,
         .widget = "_level0.jobs.push(Job.named('job'));",
         .prints = "job, ",
         .outer_classes = kJob},
        {.behaviour = "so does what another movie has at work",
         .outer = kLoadBoth + "function first() { a.help(b.begin()); a.unloadMovie(); }",
         .widget = "function help(job) { var help = new Job('help'); help.job = job; }",
         .prints = "job, help, ",
         .other_widget = "function begin() { return new Job('job'); }",
         .outer_classes = kJob},
        {.behaviour = "a function needs the variables that it names, wherever that is",
         .outer = "var model = {}; " + kLoadWidget + "function first() { place.unloadMovie(); }",
         .widget = "Beat.begin(_level0.model, this);",
         .prints = "beat, ",
         .classes = once("Beat", R"(
             Beat.begin = function (model, clip) {
                 var beats = 0;
                 setInterval(function () {
                     if (beats > 9) {
                         beats = 0;
                     } else {
                         var count = function () { model.clip = ++beats; };
                         count();
                     }
                     fscommand2('beat');
                 }, 350);
                 var name = function () { return clip._name; };
             };)")},
        {.behaviour = "what a class begins by itself rests while nobody has the class",
         .outer = kLoadWidget + "var label = 'home'; function first() { place.unloadMovie(); }",
         .widget = "var label = 'widget';",
         .prints = "",
         .classes = kDial},
        {.behaviour = "and works for the home",
         .outer = "var label = 'home'; " + kOpenAnew,
         .widget = "var label = 'widget';",
         .prints = "home, ",
         .classes = kDial,
         .package = "Dial"},
        {.behaviour =
             "the home fades a page out, changes it, and fades it in by one step after another",
         .outer = kLoadWidget + "function first() { new Fade(place); } "
                                "function second() { place.loadMovie('b.swf'); }",
         .widget = "",
         .prints = "fade, fade, fade, fade, ",
         .other_widget = "setTimeout(function () { _level0.place.loadMovie('a.swf'); }, 150);",
         .outer_classes = once("Fade", R"(
             _global.Fade = function (page) { this.page = page; this.wait(); };
             Fade.prototype.wait = function () { setTimeout(this, 'step', 50); };
             Fade.prototype.step = function () { fscommand2('fade'); this.wait(); };)")},
        {.behaviour = "a service goes on that remembers who has asked first",
         .outer = kLoadBoth +
                  "function first() { b.removeMovieClip(); } function second() { a.show(); }",
         .widget = R"(Clock.get(this);
                      function show() {
                          setTimeout(function () { fscommand2(Clock.get().time > 1); }, 350);
                      })",
         .prints = "true, ",
         .other_widget = "Clock.get(this);",
         .classes = kClock},
        {.behaviour = "so does what a movie only reads that has the class, too",
         .outer = kCloseB + "function second() { a.show(); }",
         .widget = R"(function show() {
                          setTimeout(function () { fscommand2(Clock.only.time > 1); }, 350);
                      })",
         .prints = "true, ",
         .other_widget = "Clock.get(this);",
         .classes = kClock,
         .package = "Clock"},
        {.behaviour = "a listener that nobody keeps hears for all",
         .outer = kCloseB,
         .widget = "Keys.open();",
         .prints = "key, ",
         .other_widget = "Keys.open();",
         .classes = once("Keys", R"(
             Keys.open = function () {
                 if (Keys.is_open) return;
                 Keys.is_open = true;
                 Key.addListener({onKeyDown: function () { fscommand2('key'); }});
             };)")},
        {.behaviour = "a service still hears the host when the first to need it is gone",
         .outer = kCloseB,
         .widget = "Ear.open();",
         .prints = "heard, ",
         .other_widget = "Ear.open();",
         .outer_classes = once("Ear", R"(
             Ear.open = function () {
                 if (!Ear.only) ExtendedEvents.Second.addListener(Ear.only = new Ear());
             };
             Ear.prototype.onEvent = function () { fscommand2('heard'); };)")},
        {.behaviour = "what moves a clip of the home for a widget goes on without that",
         .outer = "createEmptyMovieClip('dialog', 9);" + kCloseA,
         .widget = "new Slide(_parent.dialog);",
         .prints = "at 1, at 2, ",
         .outer_classes = kSlide},
        {.behaviour = "the home moves a page on whose content changes meanwhile",
         .outer = kLoadWidget + "function first() { new Slide(place); } "
                                "function second() { place.loadMovie('b.swf'); }",
         .widget = "",
         .prints = "at 1, at 2, ",
         .outer_classes = kSlide},
        {.behaviour = "also when the page has asked an object of the home for that",
         .outer = "var pager = new Pager(); " + kLoadWidget +
                  "function first() { place.leave(); } "
                  "function second() { place.loadMovie('b.swf'); }",
         .widget = "function leave() { _level0.pager.change(this); }",
         .prints = "at 1, at 2, ",
         .outer_classes = kSlide + once("Pager", R"(
             Pager.prototype.change = function (page) { new Slide(page); };)")},
        {.behaviour = "but not one that it has removed",
         .outer = kLoadWidget + "function first() { new Slide(place); } "
                                "function second() { place.removeMovieClip(); }",
         .widget = "",
         .prints = "",
         .outer_classes = kSlide},
        {.behaviour = "nor what it does to the page as a whole",
         .outer = kLoadWidget + "function first() { Shake.begin(place); } "
                                "function second() { place.removeMovieClip(); }",
         .widget = "",
         .prints = "",
         .outer_classes = once("Shake", R"(
             Shake.begin = function (page) { setInterval(Shake.step, 350, page); };
             Shake.step = function (page) { fscommand2('shake'); };)")},
        {.behaviour =
             "a program ends that only its own class knows, though the home's has helped it",
         .outer = kLoadWidget + "function first() { place.unloadMovie(); }",
         .widget = "App.main();",
         .prints = "",
         .classes = once("App", R"(
             App.main = function () { App.only = new App(); Pace.set(App.only); };
             App.prototype.step = function () { fscommand2('step'); };)"),
         .outer_classes = kPace},
        {.behaviour = "and so does one that the home has started",
         .outer = kLoadWidget + "function first() { place.app.start(); } "
                                "function second() { place.unloadMovie(); }",
         .widget = "var app = new App();",
         .prints = "",
         .outer_classes = kPace + once("App", R"(
             App.prototype.start = function () {
                 setInterval(Pace.call(this, this.step), 350);
             };
             App.prototype.step = function () { fscommand2('step'); };)")},
        {.behaviour = "a program does not end with the movie that has brought a helper of it",
         .outer = kCloseB,
         .widget = "App.main(this);",
         .prints = "step of a, ",
         .other_widget = "App.main(this);",
         .classes = kPace,
         .outer_classes = once("App", R"(
             App.main = function (clip) {
                 var app = new App();
                 app.clip = clip;
                 setInterval(Pace.call(app, app.step), 350);
             };
             App.prototype.step = function () { fscommand2('step of ' + this.clip._name); };)")},
        {.behaviour = "a widget may ask the home to show another one in its place",
         .outer = kLoadWidget,
         .widget = "Pages.change(this);",
         .prints = "door, page, ",
         .outer_classes = once("Pages", R"(
             _global.Pages = function (name, page) {
                 this.name = name;
                 this.page = page;
                 setInterval(this, 'move', 150);
             };
             Pages.prototype.move = function () { fscommand2(this.name); };
             Pages.change = function (page) {
                 setTimeout(function () {
                     page.unloadMovie();
                     new Pages('door', page);
                     var loader = new MovieClipLoader();
                     loader.addListener({onLoadInit: function () { new Pages('page', page); }});
                     loader.loadClip('b.swf', page);
                 }, 50);
             };)")},
        {.behaviour = "delayed calls are all made, though another movie asks for the same",
         .outer = kLoadBoth + "function first() { b.unloadMovie(); a.add(); }",
         .widget = "function add() { Queue.add('of a'); }",
         .prints = "of b, of a, ",
         .other_widget = "Queue.add('of b');",
         .classes = once("Queue", R"(
             Queue.names = [];
             Queue.add = function (name) { Queue.names.push(name); setTimeout(Queue.next, 350); };
             Queue.next = function () { fscommand2(Queue.names.shift()); };)")},
        {.behaviour = "a program that is loaded over itself keeps its pace",
         .outer = kLoadWidget + "function first() { place.loadMovie('a.swf'); }",
         .widget = "App.get().begin(this);",
         .prints = "tick, tick, ",
         .classes = once("App", R"(
             App.get = function () { return App.only || (App.only = new App()); };
             App.prototype.begin = function (clip) {
                 this.clip = clip;
                 this.pace = {app: this, step: function () { this.app.tick(); }};
                 setInterval(this.pace, 'step', 150);
             };
             App.prototype.tick = function () { fscommand2('tick'); };)")},
        {.behaviour = "what stops at its next turn does not go on beside its successor",
         .outer = kOpenAnew,
         .widget = "Poll.begin(); onUnload = function () { Poll.is_on = false; };",
         .prints = "poll, poll, ",
         .classes = once("Poll", R"(
             Poll.begin = function () { Poll.is_on = true; setTimeout(Poll.next, 150); };
             Poll.next = function () {
                 if (!Poll.is_on) return;
                 fscommand2('poll');
                 setTimeout(Poll.next, 150);
             };)")},
        {.behaviour = "code that was looked at before it has run does the same",
         .outer = kCloseB,
         .widget = "",
         .prints = "3 and 5, ",
         .other_widget = "Scale.weigh();",
         .outer_classes = once("Scale", R"(
             Scale.weigh = function () {
                 var box = {x: 0}, x = 0;
                 setTimeout(function () {
                     with (box) { x = 3; }
                     x = 5;
                     fscommand2(box.x + ' and ' + x);
                 }, 350);
             };)")},
        {.behaviour = "a shared loader tells nobody who is gone",
         .outer = kCloseB + "function second() { a.load(); }",
         .widget = R"(function load() { Pictures.load(createEmptyMovieClip('picture', 1), 'a'); })",
         .prints = "picture for b, picture for a, ",
         .other_widget = "Pictures.load(createEmptyMovieClip('picture', 1), 'b');",
         .classes = kLoader},
        {.behaviour = "a class may load a picture for a movie that is just closed",
         .outer = "createEmptyMovieClip('frame', 9);" + kLoadWidget +
                  "function first() { place.loadMovie('b.swf'); }",
         .widget = "onUnload = function () { Frame.fill(); };",
         .prints = "shown, ",
         .other_widget = "if (_name == 'frame') fscommand2('shown');",
         .outer_classes = once("Frame", R"(
             Frame.fill = function () { _level0.frame.loadMovie('b.swf'); };)")},
        {.behaviour = "what loads again after each answer goes on for others",
         .outer = kCloseB + "function second() { _level0.heard = 0; } "
                            "setTimeout(function () { fscommand2(_level0.heard > 2); }, 350);",
         .widget = "Feed.listen(function () { _level0.heard++; });",
         .prints = "true, ",
         .other_widget = "Feed.listen(function () { _level0.heard++; });",
         .classes = once("Feed", R"(
             Feed.prototype = new XML();
             Feed.listeners = [];
             Feed.listen = function (listener) {
                 if (Feed.listeners.push(listener) == 1) Feed.ask();
             };
             Feed.ask = function () { (new Feed()).load('nothing.xml'); };
             Feed.prototype.onLoad = function () {
                 for (var i in Feed.listeners) Feed.listeners[i]();
                 Feed.ask();
             };)")},
        {.behaviour = "what loads again after each answer ends with its movie",
         .outer = kCloseA + "function second() { _level0.loads = 0; } "
                            "setTimeout(function () { fscommand2(_level0.loads < 2); }, 350);",
         .widget = "new News(this).load();",
         .prints = "true, ",
         .outer_classes = once("News", R"(
             _global.News = function (clip) { this.clip = clip; };
             News.prototype.load = function () {
                 var news = this, xml = new XML();
                 xml.onLoad = function () { _level0.loads++; news.load(); };
                 xml.load('nothing.xml');
             };)")},
    };
}

// In several cases the number of lines is the proof. Queue.next() takes one name from the list at
// each turn, so "of b, of a, " needs two turns; if the delayed call of b were dropped or merged
// with the equal one of a, the second name would stay in the list. Poll is switched off on unload
// and on again by its successor, before the old delayed call has had its turn. That call would
// then find is_on true and go on beside the new one, giving four lines in place of "poll, poll, ".
TEST(WorkOfClasses, LastsAsLongAsSomebodyNeedsIt)
{
    // The cases run in the order of the list, and each is handed over whole, as its scripts,
    // classes and expected lines make sense only together. The periods in the scripts fit the time
    // for which lines are counted: one of 350 milliseconds is expected to print once, one of 150
    // twice. Whoever changes a period, or adds a case with another one, has to work out the number
    // of lines again. Cases that would otherwise depend on an exact count print a comparison
    // instead, such as heard > 2 or loads < 2, and expect "true, ".
    for (const TwoWidgets& home : cases()) expect_prints(home);
}

}  // namespace
