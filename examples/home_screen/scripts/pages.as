// The pages follow the finger, and glide to rest when it lifts. The first turn slides; the second
// one is that of a cube.

var PAGE_WIDTH = 480, PAGE_HEIGHT = 388, PAGE_TOP = 250;
var CUBE_PAGE = 1;      // the cube turns between this page and the next
var DRAG_START = 12;    // pixels that a finger may slip and still press an icon
var EASING = 0.28;      // of the remaining way, in each frame
var FLICK = "3", RIGHT = "0", LEFT = "1";

var strip = createEmptyMovieClip("strip", getNextHighestDepth());
var cubeView = createEmptyMovieClip("cubeView", getNextHighestDepth());
var dots = createEmptyMovieClip("dots", getNextHighestDepth());
strip._y = cubeView._y = PAGE_TOP;
dots._y = 658;

var cube = new Cube(cubeView, PAGE_WIDTH, PAGE_HEIGHT);
var pages = [];
var currentPage = 0;
var position = 0;       // in pages: 0.5 is halfway between the first two
var touch = null;       // what is known of it, while a finger is down

function addPage() {
    var index = pages.length;
    var page = strip.attachMovie("page", "page" + index, index, {_x: index * PAGE_WIDTH});
    page.dot = dots.attachMovie("dot", "dot" + index, index, {_x: index * 20});
    dots._x = PAGE_WIDTH / 2 - index * 10;
    pages.push(page);
    return page;
}

function removePages() {
    while (pages.length > 0) {
        var page = pages.pop();
        page.dot.removeMovieClip();
        page.removeMovieClip();
    }
    cube.hide();
}

function clamp(value, least, most) {
    return Math.max(least, Math.min(value, most));
}

function showPosition(newPosition) {
    position = newPosition;
    wallpaper._x = -Math.round(clamp(position, 0, 2) * 40);
    for (var i = 0; i < pages.length; i++) {
        pages[i].dot._alpha = 100 - 65 * Math.min(Math.abs(position - i), 1);
    }

    var turn = position - CUBE_PAGE;
    var isTurning = turn > 0 && turn < 1 && pages.length > CUBE_PAGE + 1;
    if (isTurning) {
        if (!cube.isShown()) cube.show(pages[CUBE_PAGE], pages[CUBE_PAGE + 1]);
        cube.turnTo(turn);
    } else {
        cube.hide();
        strip._x = -Math.round(position * PAGE_WIDTH);
    }
    strip._visible = !isTurning;
}

function glide() {
    var way = currentPage - position;
    if (Math.abs(way) * PAGE_WIDTH > 1) {
        showPosition(position + way * EASING);
    } else {
        showPosition(currentPage);
        onEnterFrame = null;  // at rest no script runs
    }
}

function turnToPage(index) {
    currentPage = clamp(index, 0, pages.length - 1);
    onEnterFrame = glide;
}

var finger = {};

finger.onMouseDown = function () {
    touch = {startX: _xmouse, startPosition: 0, isDragging: false, flick: null};
};

finger.onMouseMove = function () {
    if (!touch) return;
    if (!touch.isDragging) {
        if (Math.abs(_xmouse - touch.startX) < DRAG_START) return;
        touch.isDragging = true;
        touch.startPosition = position;
        onEnterFrame = null;
        releaseIcon();
    }
    // Beyond the first and the last page it is hard to pull.
    var wanted = touch.startPosition + (touch.startX - _xmouse) / PAGE_WIDTH;
    var allowed = clamp(wanted, 0, pages.length - 1);
    showPosition(allowed + (wanted - allowed) / 4);
};

// The host's word on a touch comes just before onMouseUp, or too late. Its values are texts.
finger.onEvent = function (gesture, direction) {
    if (gesture == FLICK) touch.flick = direction;
};

// A touch that the system takes away can end without that word, or without having begun.
finger.onMouseUp = function () {
    var ended = touch;
    touch = null;
    if (!ended.isDragging) return;
    if (ended.flick == LEFT) turnToPage(Math.ceil(position));
    else if (ended.flick == RIGHT) turnToPage(Math.floor(position));
    else turnToPage(Math.round(position));
};

Mouse.addListener(finger);
ExtendedEvents.TouchEvent.addListener(finger);
