// Two clips as the sides of a turning cube. One unit of the scene is one pixel at the depth 0.

function Cube(clip, width, height) {
    this.clip = clip;
    this.width = width;
    this.height = height;
    this.scene = new Scene3D();
    this.scene.setMovieClip(clip, width, height);
    this.sides = [this.addSide(), this.addSide()];

    var fieldOfView = 30;  // degrees, from left to right
    var camera = new Camera3D("eye", fieldOfView);
    camera.setLocalPos(0, 0, width / 2 / Math.tan(fieldOfView / 2 * Math.PI / 180));
    camera.setLookAt(0, 0, 0);
    this.scene.addCamera(camera);
    this.scene.activateCamera("eye");
    this.hide();
}

Cube.prototype.addSide = function () {
    var side = {material: new Material3D(), model: new Model3D()};
    side.material.setOneSide(true);
    side.model.makePlane(side.material, this.width, this.height);
    side.model.setLocalPosZ(this.width / 2);  // from the axis about which it turns
    this.scene.addModel(side.model);
    return side;
};

// The clips become textures once for a whole turn, not in each frame.
Cube.prototype.show = function (front, right) {
    this.sides[0].material.draw(this.width, this.height, front);
    this.sides[1].material.draw(this.width, this.height, right);
    this.clip._visible = true;
};

Cube.prototype.hide = function () {
    this.clip._visible = false;
};

Cube.prototype.isShown = function () {
    return this.clip._visible;
};

// share: 0 shows the front, 1 the right side. The cube backs away so that its edge stays in view.
Cube.prototype.turnTo = function (share) {
    var angle = share * Math.PI / 2;
    var nearestEdge = this.width / 2 * (Math.cos(angle) + Math.sin(angle));
    for (var i = 0; i < 2; i++) {
        this.sides[i].model.setRotateY((i - share) * 90);
        this.sides[i].model.setPosZ(-nearestEdge);
    }
};
