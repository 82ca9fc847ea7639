package android.view;

/** Stands in for the system's interface: a process's line to the window manager. */
public interface IWindowSession {}
