package com.varkelo.tovira;

public final class Utilities {
    /** The memory of the machine in bytes, or -1. */
    public static native long getTotalMemory();
}
