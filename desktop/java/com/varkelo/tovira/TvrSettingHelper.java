package com.varkelo.tovira;

public final class TvrSettingHelper {
    /** What OpenGL ES calls itself on this thread. */
    public static native String getRendererName();
}
