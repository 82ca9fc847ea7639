// The icons. apps.xml says which there are and where; their pictures come from the host. The host
// hears "Launch" when one is touched, and sends "AppsChanged" when the list should be read again.

var COLUMNS = 4, COLUMN_WIDTH = 108, ROW_HEIGHT = 120, ICON_SIZE = 88;

var dock;
var pressedIcon;

function pressIcon() {
    pressedIcon = this;
    this.attachMovie("halo", "halo", 0);
    this.picture._alpha = 70;
}

function releaseIcon() {
    if (!pressedIcon) return;
    pressedIcon.halo.removeMovieClip();
    pressedIcon.picture._alpha = 100;
    pressedIcon = null;
}

function launchApp() {
    // A finger that has begun to drag the page has let go of its icon.
    if (pressedIcon == this) fscommand2("Launch", this.app.icon, this.app.label);
    releaseIcon();
}

function addIcon(parent, index, app) {
    var icon = parent.createEmptyMovieClip("icon" + index, index);
    icon._x = 78 + index % COLUMNS * COLUMN_WIDTH;
    icon._y = 60 + Math.floor(index / COLUMNS) * ROW_HEIGHT;
    icon.app = app;
    icon.onPress = pressIcon;
    icon.onRelease = launchApp;
    icon.onDragOut = icon.onReleaseOutside = releaseIcon;

    var picture = icon.createEmptyMovieClip("picture", 1);
    picture._x = picture._y = -ICON_SIZE / 2;
    picture.loadMovie("memmovie://Allprograms_icon_" + app.icon + "_0");
    return icon;
}

function fillDock(apps) {
    dock = createEmptyMovieClip("dock", getNextHighestDepth());
    dock._y = 672;
    for (var i = 0; i < apps.length; i++) addIcon(dock, i, apps[i].attributes);
}

function fillPage(apps) {
    var page = addPage();
    for (var i = 0; i < apps.length; i++) {
        var icon = addIcon(page, i, apps[i].attributes);
        var label = addLabel(icon, {x: -52, y: 40, width: 104, size: 16, align: "center"});
        label.text = icon.app.label;
    }
}

var appList = new XML();
appList.ignoreWhite = true;

appList.onLoad = function (isLoaded) {
    if (!isLoaded) return;
    releaseIcon();
    removePages();
    dock.removeMovieClip();
    for (var group = this.firstChild.firstChild; group; group = group.nextSibling) {
        if (group.nodeName == "dock") fillDock(group.childNodes);
        else fillPage(group.childNodes);
    }
    turnToPage(currentPage);
};

function loadApps() {
    appList.load("apps.xml");
}

ExtendedEvents.AppsChanged.addListener({onEvent: loadApps});
loadApps();
stop();
