#include <gtest/gtest.h>

#include "authoring/compiler/script_compiler.h"
#include "classes/loading/loading_player.h"
#include "support/hostile/failing_memory.h"
#include "support/loopback_server.h"

#ifdef KETU_FAILING_ALLOCATIONS

namespace {

TEST(Loading, NothingIsLeftBehindWhenMemoryEnds)
{
    const std::string movie = file_of(one_frame("n = 1;", {.signature = "CWS"}));
    size_t blocks = 0;
    bool has_failed = true;
    for (int64_t succeeding = -1; has_failed; ++succeeding) {
        {
            LoopbackServer server;
            server.start();
            LoadingPlayer player;
            player.serve("http://h/m", movie);
            player.run(
                "function hear() {} function hearing(o) {"
                "o.onLoad = o.onLoadInit = o.onConnect = o.onXML = hear; return o; }"
                "port = " +
                std::to_string(server.port()));
            const std::vector<uint8_t> loads = compile_script(R"(
                hearing(new MovieClipLoader()).loadClip('http://h/m', 1);
                hearing(new LoadVars()).load('http://h/m');
                hearing(new Sound()).loadSound('http://h/m', true);
                hearing(new XMLSocket()).connect('127.0.0.1', port);)",
                                                              8);

            fail_allocations_after(succeeding);
            try {
                if (player.run_actions(loads) == 1) {
                    server.accept_peer();
                    server.send(std::string_view("<a_message_that_needs_memory/>", 31));
                    player.tick();
                }
            } catch (const std::bad_alloc&) {
            }
            has_failed = succeeding < 0 || is_memory_used_up();
            fail_allocations_after(-1);
        }
        if (succeeding < 0) blocks = live_block_count();
        ASSERT_EQ(live_block_count(), blocks) << "after " << succeeding << " allocations";
    }
}

}  // namespace

#endif
