/*
 * Runs a movie through a Java host object inside a JVM that this process starts itself. The first
 * use of java() creates the machine, and each player then holds one host by a global reference.
 * Methods look up the host's Java method by name and signature, call it, and turn a Java exception
 * into a C++ one. The picture is copied from Java only when asked for and kept until something may
 * have changed it. The sanitizer settings and the JNI entry at the top let the engine, linked into
 * the program, work beside Java.
 */
#include "support/players/movie_player.h"

#include <dlfcn.h>

#include <cstdarg>
#include <cstdlib>
#include <ostream>
#include <stdexcept>

#include "authoring/writers/movies/movie_writer.h"
#include "kernel/swf_player.h"
#include "support/temporary_folder.h"

extern "C" {

// The address checker leaves the signals of bad accesses to Java, which works with them. Nor does
// it look for what the libraries of Java keep for each thread: it guesses that place, and one
// search for leaks in twelve crashed there.
JNIEXPORT const char* __asan_default_options() { return "handle_segv=0:intercept_tls_get_addr=0"; }

// Blocks that only Java's own memory knows look lost. They are told by the functions of Java that
// took them; what the engine loses is reported.
JNIEXPORT const char* __lsan_default_options() { return "print_suppressions=0"; }
// A leak is passed over when a function or library in the stack of its allocation matches one of
// these patterns.
JNIEXPORT const char* __lsan_default_suppressions()
{
    return "leak:os::\nleak:Java_java_\nleak:Java_sun_\nleak:Java_jdk_\nleak:libz.so\n"
           "leak:libfontconfig.so\nleak:libharfbuzz.so\nleak:libfreetype.so\n";
}

// Java asks a program for this function before it looks for a library "KetuEngine" in a file.
JNIEXPORT jint JNICALL JNI_OnLoad_KetuEngine(JavaVM*, void*) { return JNI_VERSION_1_8; }

// Java finds the entries by their names. These two bring all of them into the program.
JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_destroy(JNIEnv*, jobject);
JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_fileClose(JNIEnv*, jobject, jint);
// Nothing reads this array. Taking the addresses makes the linker bring in the code that defines
// them, and the attribute keeps the array itself from being dropped.
[[gnu::used]] void* const needed_entries[] = {
    reinterpret_cast<void*>(Java_com_varkelo_tovira_KetuInterface_destroy),
    reinterpret_cast<void*>(Java_com_varkelo_tovira_KetuInterface_fileClose)};
}

namespace {

constexpr char kHostClass[] = "com/varkelo/tovira/TestHost";

JNIEnv* start_java()
{
    // Java unloads this library after use, and what it still holds would look lost.
    dlopen("libfontconfig.so.1", RTLD_NOW | RTLD_NODELETE);

    // JavaVMOption wants a char* that can be written to, hence arrays in place of pointers to
    // literals. The macros are string literals that join the option's name at compile time.
    char classes[] = "-Djava.class.path=" KETU_TEST_CLASSES;
    char libraries[] = "-Djava.library.path=" KETU_DESKTOP_LIBRARIES;
    char headless[] = "-Djava.awt.headless=true";
    // Makes Java leave signals such as SIGINT and SIGTERM alone.
    char few_signals[] = "-Xrs";
    char crash_report[] = "-XX:+ErrorFileToStderr";
    JavaVMOption options[] = {{classes, nullptr},
                              {libraries, nullptr},
                              {headless, nullptr},
                              {few_signals, nullptr},
                              {crash_report, nullptr}};
    // JNI_FALSE makes Java refuse to start over an option it does not know, in place of ignoring
    // it.
    JavaVMInitArgs arguments = {JNI_VERSION_1_8, jint(std::size(options)), options, JNI_FALSE};
    JavaVM* machine = nullptr;
    JNIEnv* java = nullptr;
    if (JNI_CreateJavaVM(&machine, reinterpret_cast<void**>(&java), &arguments) != JNI_OK) {
        throw std::runtime_error("Java does not start");
    }
    return java;
}

JNIEnv* java()
{
    // Made once, at the first call. A JNIEnv is valid only on its own thread, so the thread that
    // comes here first must do all later work with Java. If the start throws, the next call tries
    // again.
    static JNIEnv* const java = start_java();
    return java;
}

// What Java has thrown ends the test.
void check_java()
{
    // Few JNI functions may be called while an exception is pending, so it is printed and cleared
    // before the throw; the clean-up that follows uses Java again.
    if (!java()->ExceptionCheck()) return;
    java()->ExceptionDescribe();
    java()->ExceptionClear();
    throw std::runtime_error("Java has thrown an exception");
}

// Java objects made in a scope go with it.
struct JavaScope {
    // This thread never returns into Java, which would otherwise free its local references, so
    // without a frame they would pile up until the process ends. The 64 is the room that is
    // reserved.
    JavaScope() { java()->PushLocalFrame(64); }
    ~JavaScope() { java()->PopLocalFrame(nullptr); }
};

jmethodID method(const char* name, const char* signature)
{
    // A wrong name or signature makes Java throw, which check_java turns into a C++ exception
    // before the null id can be used. The reference to the class is left to the caller's
    // JavaScope.
    const jmethodID id = java()->GetMethodID(java()->FindClass(kHostClass), name, signature);
    check_java();
    return id;
}

jint int_of(jobject host, const char* name)
{
    const JavaScope scope;
    const jint value = java()->CallIntMethod(host, method(name, "()I"));
    check_java();
    return value;
}

// Java converts texts itself, so that tests can let the engine's memory fail.

jstring java_text(const std::string& utf8)
{
    // NewStringUTF expects Java's modified UTF-8, which differs for zero and for characters above
    // U+FFFF. The text therefore goes over as bytes for Java to decode, and only the plain name of
    // the encoding takes the short way.
    const jbyteArray bytes = java()->NewByteArray(jsize(utf8.size()));
    java()->SetByteArrayRegion(bytes, 0, jsize(utf8.size()),
                               reinterpret_cast<const jbyte*>(utf8.data()));
    const jclass type = java()->FindClass("java/lang/String");
    const jmethodID make = java()->GetMethodID(type, "<init>", "([BLjava/lang/String;)V");
    return static_cast<jstring>(
        java()->NewObject(type, make, bytes, java()->NewStringUTF("UTF-8")));
}

std::string text_of(jobject text)
{
    const jmethodID get_bytes = java()->GetMethodID(java()->FindClass("java/lang/String"),
                                                    "getBytes", "(Ljava/lang/String;)[B");
    const auto bytes = static_cast<jbyteArray>(
        java()->CallObjectMethod(text, get_bytes, java()->NewStringUTF("UTF-8")));
    std::string utf8(size_t(java()->GetArrayLength(bytes)), '\0');
    java()->GetByteArrayRegion(bytes, 0, jsize(utf8.size()), reinterpret_cast<jbyte*>(utf8.data()));
    return utf8;
}

HostCommand command_of(jobjectArray texts)
{
    // The first element is the name, so the array must have at least one; the rest are arguments
    // in their order.
    HostCommand command = {text_of(java()->GetObjectArrayElement(texts, 0)), {}};
    for (jsize i = 1; i < java()->GetArrayLength(texts); ++i) {
        command.arguments.push_back(text_of(java()->GetObjectArrayElement(texts, i)));
    }
    return command;
}

}  // namespace

std::ostream& operator<<(std::ostream& out, const HostCommand& command)
{
    out << command.name << '(';
    for (const std::string& argument : command.arguments) {
        // Compares addresses, not texts, so that a later argument equal to the first still gets
        // its comma: f(a, a).
        out << (&argument == &command.arguments.front() ? "" : ", ") << argument;
    }
    return out << ')';
}

HostWork work_of_host()
{
    const JavaScope scope;
    const jclass type = java()->FindClass(kHostClass);
    // Both fields are static in the Java class, which is why the figures run on across players.
    return {java()->GetStaticIntField(type, java()->GetStaticFieldID(type, "calls", "I")),
            java()->GetStaticDoubleField(type, java()->GetStaticFieldID(type, "seconds", "D"))};
}

MoviePlayer::MoviePlayer(std::span<const uint8_t> movie, ScreenSize size) : size_(size)
{
    // Lives until open has returned, so the file is there during the launch and the first ticks.
    const TemporaryFolder folder;
    const std::string path = folder.path / "movie.swf";
    write_file(path, {movie.begin(), movie.end()});
    open(path, size);
}

MoviePlayer::MoviePlayer(const std::string& path, ScreenSize size) : size_(size)
{
    open(path, size);
}

MoviePlayer::~MoviePlayer()
{
    // Goes through host_, so it must come before the reference is deleted.
    destroy();
    java()->DeleteGlobalRef(host_);
}

void MoviePlayer::open(const std::string& path, ScreenSize size)
{
    const JavaScope scope;
    const jclass type = java()->FindClass(kHostClass);
    check_java();
    jobject const host =
        java()->NewObject(type, method("<init>", "(II)V"), size.width, size.height);
    check_java();
    // The local reference ends with the scope above; the global one keeps the host alive for the
    // player's life.
    host_ = java()->NewGlobalRef(host);
    java()->CallVoidMethod(host_, method("open", "(Ljava/lang/String;I)V"), text(path), 0);
    check_java();
    if (is_playing()) tick();
}

// The arguments pass through C varargs unchecked: they must match the signature in number and
// type, with jstring for texts.
int MoviePlayer::call(const char* name, const char* signature, ...)
{
    const JavaScope scope;
    va_list arguments;
    va_start(arguments, signature);
    const jint result = java()->CallIntMethodV(host_, method(name, signature), arguments);
    va_end(arguments);
    check_java();
    // Any call may change what the screen shows, so the next picture() reads it again.
    picture_.clear();
    return result;
}

jstring MoviePlayer::text(const std::string& utf8) { return java_text(utf8); }

int MoviePlayer::launch(const std::string& path, int width, int height)
{
    // The text is made before call opens its own scope, so it needs this one to be freed.
    const JavaScope scope;
    return call("launch", "(Ljava/lang/String;II)I", text(path), width, height);
}

int MoviePlayer::launchwithtype(const std::string& path, int width, int height, int type)
{
    const JavaScope scope;
    return call("launchwithtype", "(Ljava/lang/String;III)I", text(path), width, height, type);
}

int MoviePlayer::destroy() { return call("destroy", "()I"); }

int MoviePlayer::handlePlayerEvent(HostEventCode code, int a, int b, int c)
{
    return call("handlePlayerEvent", "(IIII)I", int(code), a, b, c);
}

int MoviePlayer::eventQueueDeleteAll() { return call("eventQueueDeleteAll", "()I"); }

int MoviePlayer::setFlashVar(const std::string& name, const std::string& value)
{
    const JavaScope scope;
    return call("setFlashVar", "(Ljava/lang/String;Ljava/lang/String;)I", text(name), text(value));
}

int MoviePlayer::setFlashVarEx(const std::string& name, const std::string& value, int separator)
{
    const JavaScope scope;
    return call("setFlashVarEx", "(Ljava/lang/String;Ljava/lang/String;I)I", text(name),
                text(value), separator);
}

int MoviePlayer::externalInterface() { return call("externalInterface", "()I"); }

int MoviePlayer::resizeFrame(int width, int height)
{
    return call("resizeFrame", "(II)I", width, height);
}

int MoviePlayer::setFullupdateMode(int mode) { return call("setFullupdateMode", "(I)I", mode); }

int MoviePlayer::setBackgroundColor(int red, int green, int blue, int alpha)
{
    return call("setBackgroundColor", "(IIII)I", red, green, blue, alpha);
}

int MoviePlayer::setBackgroundColorAlpha(int alpha)
{
    return call("setBackgroundColorAlpha", "(I)I", alpha);
}

bool MoviePlayer::is_playing() const { return next_delay() >= 0; }

int MoviePlayer::next_delay() const { return int_of(host_, "nextDelay"); }

int MoviePlayer::shown_frames() const { return int_of(host_, "shownFrames"); }

void MoviePlayer::tick(int count)
{
    const JavaScope scope;
    const jmethodID tick = method("tick", "()V");
    // Asks before every tick, so a movie that ends after 4 of 10 ticks just stops there without an
    // error. Callers that need all ticks must check is_playing afterwards.
    for (int i = 0; i < count && is_playing(); ++i) {
        java()->CallVoidMethod(host_, tick);
        check_java();
    }
    picture_.clear();
}

void MoviePlayer::touch_down(int x, int y, int time) { touch(1, x, y, time); }
void MoviePlayer::touch_up(int x, int y, int time) { touch(2, x, y, time); }
void MoviePlayer::touch_move(int x, int y, int time) { touch(3, x, y, time); }

void MoviePlayer::touch(int type, int x, int y, int time)
{
    call("handlePlayerEventTime", "(IIIII)I", int(HostEventCode::pointer), type, x, y, time);
}

void MoviePlayer::key_down(int virtual_key, int character)
{
    key(HostEventCode::key_down, virtual_key, character);
}
void MoviePlayer::key_up(int virtual_key, int character)
{
    key(HostEventCode::key_up, virtual_key, character);
}

void MoviePlayer::key(HostEventCode code, int virtual_key, int character)
{
    // The key sits above the low eight bits: key 65 with character 97 gives 65 * 256 + 97 = 16737.
    // A character above 255 would run into the key's bits.
    handlePlayerEvent(code, virtual_key << 8 | character);
}

void MoviePlayer::resize(ScreenSize size)
{
    const JavaScope scope;
    java()->CallVoidMethod(host_, method("resize", "(II)V"), size.width, size.height);
    check_java();
    // Kept in step with the surface because pixel() uses the width as the length of a row. It
    // changes only once Java has accepted the new size.
    size_ = size;
    picture_.clear();
}

void MoviePlayer::change_surface(ScreenSize size)
{
    call("changeSurface", "(II)I", size.width, size.height);
    size_ = size;
}

void MoviePlayer::send_event(const std::vector<std::string>& texts)
{
    const JavaScope scope;
    const auto count = jsize(texts.size());
    const jobjectArray array =
        java()->NewObjectArray(count, java()->FindClass("java/lang/String"), nullptr);
    for (jsize i = 0; i < count; ++i) {
        java()->SetObjectArrayElement(array, i, text(texts[size_t(i)]));
    }
    // The count includes the name: {"AppsChanged"} is sent with 1.
    call("sendExtendedEvent", "([Ljava/lang/String;I)I", array, count);
}

Pixel MoviePlayer::pixel(int x, int y)
{
    // With a width of 200, point (5, 3) is element 605. Only an index outside the whole picture
    // throws; an x of 200 would read the start of the next row. A value of 0xFF102030 gives red
    // 16, green 32, blue 48 and alpha 255.
    const uint32_t pixel = picture().at(size_t(y) * size_t(size_.width) + size_t(x));
    return {.red = int(pixel >> 16 & 255),
            .green = int(pixel >> 8 & 255),
            .blue = int(pixel & 255),
            .alpha = int(pixel >> 24)};
}

const std::vector<uint32_t>& MoviePlayer::picture()
{
    // The reference handed out stays the same vector, but later calls and ticks empty it, so a
    // picture to compare with must be copied.
    if (!picture_.empty()) return picture_;
    const JavaScope scope;
    const auto pixels =
        static_cast<jintArray>(java()->CallObjectMethod(host_, method("pixels", "()[I")));
    check_java();
    picture_.resize(size_t(java()->GetArrayLength(pixels)));
    java()->GetIntArrayRegion(pixels, 0, jsize(picture_.size()),
                              reinterpret_cast<jint*>(picture_.data()));
    return picture_;
}

std::vector<HostCommand> MoviePlayer::commands() const
{
    const JavaScope scope;
    const auto calls = static_cast<jobjectArray>(
        java()->CallObjectMethod(host_, method("commands", "()[[Ljava/lang/String;")));
    check_java();
    std::vector<HostCommand> commands;
    for (jsize i = 0; i < java()->GetArrayLength(calls); ++i) {
        // Frees the texts of each command before the next, so a long list does not pile up
        // references; the outer scope keeps the list itself.
        const JavaScope command_scope;
        commands.push_back(
            command_of(static_cast<jobjectArray>(java()->GetObjectArrayElement(calls, i))));
    }
    return commands;
}
