// What the engine pays for memory, for a call of the host and for reading from a file.

#include <cstdlib>
#include <random>
#include <vector>

#include "authoring/writers/movies/movie_writer.h"
#include "base/small_block_pool.h"
#include "host/device.h"
#include "kernel/porting_layer.h"
#include "kernel/streams/content_stream.h"
#include "ratio.h"
#include "support/players/movie_player.h"
#include "support/temporary_folder.h"

namespace {

// Of 4096 blocks that are alive, one after the other is freed and replaced by one of another size.
class Churn {
public:
    // The generator keeps its default seed, so each run of the benchmark replays the same 400,000
    // steps. `largest_size` has to fit in 16 bits, because the sizes are stored that way.
    explicit Churn(uint32_t largest_size) : steps_(400'000)
    {
        std::mt19937 random;
        for (Step& step : steps_) {
            // The remainder plus one gives sizes from 1 to `largest_size`, so a block of zero
            // bytes is never asked for.
            step = {uint16_t(random() % kAlive), uint16_t(random() % largest_size + 1)};
        }
    }

    // All places begin as null, so `free` must accept null: it gets one whenever a place is used
    // for the first time.
    void run(void* (*allocate)(size_t), void (*free)(void*)) const
    {
        std::vector<void*> blocks(kAlive);
        for (const Step& step : steps_) {
            free(blocks[step.place]);
            benchmark::DoNotOptimize(blocks[step.place] = allocate(step.size));
        }
        // What is still alive goes back here, so that the next turn begins without blocks of this
        // one.
        for (void* const block : blocks) free(block);
    }

private:
    static constexpr size_t kAlive = 4096;
    struct Step {
        uint16_t place, size;
    };
    std::vector<Step> steps_;
};

void compare_blocks(benchmark::State& state, uint32_t largest_size, double goal)
{
    SmallBlockPool pool(0x700000 / 5);
    // The pool is a local of this function, so the earlier support must be back in place before
    // the function returns.
    const MemorySupport earlier = set_memory_support({.small_blocks = &pool});
    const Churn churn(largest_size);
    compare(state, {.work = [&] { churn.run(q5a_knlMalloc, q5a_knlFree); },
                    .against = [&] { churn.run(std::malloc, std::free); },
                    .goal = goal});
    set_memory_support(earlier);
}

void small_blocks(benchmark::State& state) { compare_blocks(state, 32, 0.6); }
RATIO_BENCHMARK(small_blocks);

// With sizes up to 256 the engine may take 15 percent longer than malloc, while for blocks up to
// 32 bytes it must get by with 0.6 of the time.
void small_blocks_among_larger_ones(benchmark::State& state) { compare_blocks(state, 256, 1.15); }
RATIO_BENCHMARK(small_blocks_among_larger_ones);

void stream_bits(benchmark::State& state)
{
    std::vector<uint8_t> bytes(1 << 20);
    std::ranges::generate(bytes, std::mt19937());
    const TemporaryFolder folder;
    const std::string path = folder.path / "bits";
    write_file(path, bytes);
    const auto file = q5a_cisCreateFromFile(path, 0), memory = q5a_cisCreateFromMemory(bytes, 0);

    // As edges are: two flags, a count, and two numbers of so many bits.
    const auto read = [](ContentInputStream& stream) {
        // Each turn goes back to the start, so both streams decode the same bits every time.
        q5a_cisSeek(stream, 0);
        // The count is 2 to 17, on average 9.5, so an edge takes about 2 + 4 + 2 * 9.5 = 25 bits.
        // 300,000 edges need some 940,000 bytes, which the 1,048,576 random ones cover. More edges
        // need more bytes.
        for (int edge = 0; edge < 300'000; ++edge) {
            q5a_cisGetUBits(stream, 2);
            const uint32_t count = q5a_cisGetUBits(stream, 4) + 2;
            benchmark::DoNotOptimize(q5a_cisGetSBits(stream, count));
            benchmark::DoNotOptimize(q5a_cisGetSBits(stream, count));
        }
    };
    compare(state, {.work = [&] { read(*file); }, .against = [&] { read(*memory); }, .goal = 1.3});
}
RATIO_BENCHMARK(stream_bits);

void host_callback(benchmark::State& state)
{
    constexpr int calls = 50'000;
    const MoviePlayer player{MovieWriter().finish()};
    JNIEnv* const java = device().environment;
    jobject const host = device().host.object;
    // The method is looked up once, outside the timing, so that the bare side pays for the JNI
    // calls alone.
    const jmethodID id =
        java->GetMethodID(java->GetObjectClass(host), "callback_GetTimezone", "()I");
    const auto through_engine = [] {
        for (int i = 0; i < calls; ++i) q5wa_knlGetTimezone(device());
    };
    const auto bare = [&] {
        for (int i = 0; i < calls; ++i) java->CallIntMethod(host, id);
    };
    compare(state, {.work = through_engine, .against = bare, .goal = 1.4});
}
RATIO_BENCHMARK(host_callback);

}  // namespace
