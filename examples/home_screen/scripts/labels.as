// Texts in the fonts of the device, which has the letters of all languages.

// look: x, y, width, size, and if wanted align and color. Whole pixels keep the letters sharp.
function addLabel(parent, look) {
    var depth = parent.getNextHighestDepth();
    var label = parent.createTextField("label" + depth, depth, look.x, look.y, look.width,
                                       look.size * 1.5 + 4);
    var format = new TextFormat("_sans", look.size, look.color || 0xFFFFFF);
    format.align = look.align || "left";
    label.setNewTextFormat(format);
    label.selectable = false;
    return label;
}
