package android.view;

/** Stands in for the system's class, with the fields that native code reads. */
public class View {
    record AttachInfo(IWindowSession mSession) {}

    private AttachInfo mAttachInfo;

    public void attach(IWindowSession session) {
        mAttachInfo = new AttachInfo(session);
    }
}
