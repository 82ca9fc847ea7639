#include "support/holdings.h"

#include <jvmti.h>

#include <algorithm>

#include "content/library/resource_cache.h"
#include "host/device.h"
#include "kernel/swf_player.h"
#include "support/gl_objects.h"
#include "support/open_files.h"

namespace {

struct Figure {
    const char* name;
    int64_t Holdings::*value;
    double tolerance;  // texts have their sizes, and those of a clock change; Java compiles on the
                       // side
};

constexpr Figure kFigures[] = {
    {"blocks", &Holdings::blocks, 1.005},
    {"heap bytes", &Holdings::heap_bytes, 1.01},
    {"GPU bytes", &Holdings::gpu_bytes, 1.01},
    {"GL objects", &Holdings::gl_objects, 1},
    {"files", &Holdings::open_files, 1},
    {"Java references", &Holdings::java_references, 1.03},
};

jvmtiEnv* open_java_tools()
{
    JavaVM* machine = nullptr;
    device().environment->GetJavaVM(&machine);
    jvmtiEnv* tools = nullptr;
    machine->GetEnv(reinterpret_cast<void**>(&tools), JVMTI_VERSION_1_2);
    jvmtiCapabilities wanted = {};
    wanted.can_tag_objects = 1;
    tools->AddCapabilities(&wanted);
    return tools;
}

// The global ones, of the engine and of Java's own libraries. Local ones end with each call.
int64_t count_java_references()
{
    static jvmtiEnv* const tools = open_java_tools();
    jvmtiHeapCallbacks callbacks = {};
    callbacks.heap_reference_callback = [](jvmtiHeapReferenceKind kind,
                                           const jvmtiHeapReferenceInfo*, jlong, jlong, jlong,
                                           jlong*, jlong*, jint, void* count) -> jint {
        *static_cast<int64_t*>(count) += kind == JVMTI_HEAP_REFERENCE_JNI_GLOBAL;
        return 0;  // what they refer to is of no interest
    };
    int64_t count = 0;
    tools->FollowReferences(0, nullptr, nullptr, &callbacks, &count);
    return count;
}

}  // namespace

Holdings present_holdings()
{
    return {
        .blocks = int64_t(live_block_count()),
        .heap_bytes = int64_t(heap_memory_in_use()),
        .gpu_bytes = device().player->player->cache->vmemory,
        .gl_objects = count_gl_objects(),
        .open_files = count_open_files(),
        .java_references = count_java_references(),
    };
}

Holdings least_of(const Holdings& a, const Holdings& b)
{
    Holdings least;
    for (const Figure& figure : kFigures) {
        least.*figure.value = std::min(a.*figure.value, b.*figure.value);
    }
    return least;
}

std::string describe(const Holdings& holdings)
{
    std::string text;
    for (const Figure& figure : kFigures) {
        text +=
            (text.empty() ? "" : ", ") + std::to_string(holdings.*figure.value) + " " + figure.name;
    }
    return text;
}

std::string what_has_grown(const Holdings& early, const Holdings& late)
{
    std::string names;
    for (const Figure& figure : kFigures) {
        if (double(late.*figure.value) > double(early.*figure.value) * figure.tolerance) {
            names += std::string(" ") + figure.name;
        }
    }
    return names;
}
