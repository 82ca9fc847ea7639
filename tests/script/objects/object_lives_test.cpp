#include <gtest/gtest.h>

#include "script/objects/script_function.h"
#include "script/objects/script_object.h"
#include "script/values/known_names.h"

namespace {

ScriptValue make_object(ScriptHeap& heap) { return make_bare_object(heap, ObjectType::plain, 7); }

ScriptValue make_function(ScriptHeap& heap)
{
    return make_owned<ScriptFunction>(heap, uint8_t(7)).release();
}

size_t count_living(const ScriptHeap& heap)
{
    size_t count = 0;
    for (const MemberOwner* owner = heap.first; owner; owner = owner->next) ++count;
    return count;
}

TEST(ObjectLives, TheLastOwnerEndsAnObject)
{
    ScriptHeap heap(nullptr);
    ScriptValue holder = make_object(heap);
    vhash& members = holder.object()->members;
    vhash_set(members, "a", make_object(heap));
    EXPECT_EQ(count_living(heap), 2u);

    vhash_set(members, "a", vhash_get(members, "a")->value);
    EXPECT_EQ(vhash_get(members, "a")->value.object()->references, 1u);

    vhash_delete(members, *vhash_get(members, "a"));
    EXPECT_EQ(count_living(heap), 1u);
    holder = {};
    EXPECT_EQ(count_living(heap), 0u);
}

// Each link is the last owner of the next one.
TEST(ObjectLives, LongChainsEndWithoutRecursion)
{
    constexpr int kLinks = 100000;
    ScriptHeap heap(nullptr);
    ScriptValue objects;
    ScriptValue functions;
    for (int i = 0; i < kLinks; ++i) {
        ScriptValue object = make_object(heap);
        vhash_set(object.object()->members, "next", std::move(objects));
        objects = std::move(object);

        ScriptValue function = make_function(heap);
        function.function()->scope = make_shared_value<ClosureScope>(uint8_t(7));
        vhash_set(function.function()->scope->variables, "next", std::move(functions));
        functions = std::move(function);
    }
    objects = {};
    functions = {};
    EXPECT_EQ(count_living(heap), 0u);

    auto scope = make_shared_value<ClosureScope>(uint8_t(7));
    for (int i = 0; i < kLinks; ++i) {
        auto inner = make_shared_value<ClosureScope>(uint8_t(7));
        inner->enclosing = std::move(scope);
        scope = std::move(inner);
    }
}

TEST(ObjectLives, RingsEndWithTheirHeap)
{
    const size_t blocks = live_block_count();
    ScriptValue survivor;
    {
        ScriptHeap heap(nullptr);
        const ScriptValue first = make_object(heap);
        const ScriptValue second = make_function(heap);
        vhash_set(first.object()->members, "other", second);
        second.function()->scope = make_shared_value<ClosureScope>(uint8_t(7));
        vhash_set(second.function()->scope->variables, "other", first);
        vhash_set(first.object()->members, "self", first);
        survivor = make_object(heap);
        vhash_set(survivor.object()->members, "ring", first);
    }
    EXPECT_EQ(survivor.object()->members.size(), 0u) << "held from outside, but empty";
    survivor = {};
    EXPECT_EQ(live_block_count(), blocks);
}

TEST(ObjectLives, PrototypeRingsEndAWalk)
{
    ScriptHeap heap(nullptr);
    const ScriptValue object = make_object(heap);
    set_prototype(*object.object(), object);
    int32_t steps = 0;
    for (const ScriptObject& link : prototype_chain(object.object())) {
        EXPECT_EQ(&link, object.object());
        ++steps;
    }
    EXPECT_EQ(steps, 256);

    const ScriptValue function = make_function(heap);
    const ScriptValue other = make_function(heap);
    vhash_set(object.object()->members, names::constructor, function);
    vhash_set(function.function()->members, names::prototype, object);
    EXPECT_TRUE(q5_isInstanceOf(*function.function(), *function.function()));
    EXPECT_FALSE(q5_isInstanceOf(*function.function(), *other.function()));
}

}  // namespace
