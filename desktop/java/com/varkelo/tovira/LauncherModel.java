package com.varkelo.tovira;

public final class LauncherModel {
    /** The local time as twelve digits. */
    public static native String DateFormatyyyyMMddHHmm(long milliseconds);
}
