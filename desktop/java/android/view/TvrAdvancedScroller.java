package android.view;

/** A view that needs what the system keeps to itself. */
public class TvrAdvancedScroller extends View {
    /** The session of its window; null while it has no window. */
    public native Object nativegetsession();
}
