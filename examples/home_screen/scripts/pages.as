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
var finger = {isDown: false, isDragging: false, startX: 0, startPosition: 0, flick: null};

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

finger.onMouseDown = function () {
    this.isDown = true;
    this.isDragging = false;
    this.startX = _xmouse;
};

finger.onMouseMove = function () {
    if (!this.isDown) return;
    if (!this.isDragging) {
        if (Math.abs(_xmouse - this.startX) < DRAG_START) return;
        this.isDragging = true;
        this.startPosition = position;
        onEnterFrame = null;
        releaseIcon();
    }
    // Beyond the first and the last page it is hard to pull.
    var wanted = this.startPosition + (this.startX - _xmouse) / PAGE_WIDTH;
    var allowed = clamp(wanted, 0, pages.length - 1);
    showPosition(allowed + (wanted - allowed) / 4);
};

// The host's word on a touch comes just before onMouseUp. Its values are texts.
finger.onEvent = function (gesture, direction) {
    this.flick = gesture == FLICK ? direction : null;
};

finger.onMouseUp = function () {
    this.isDown = false;
    if (!this.isDragging) return;
    if (this.flick == LEFT) turnToPage(Math.ceil(position));
    else if (this.flick == RIGHT) turnToPage(Math.floor(position));
    else turnToPage(Math.round(position));
};

Mouse.addListener(finger);
ExtendedEvents.TouchEvent.addListener(finger);
