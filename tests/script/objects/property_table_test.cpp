#include "script/objects/property_table.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <string>
#include <utility>
#include <vector>

#include "display/input/clip_events.h"
#include "script/objects/method_names.h"
#include "support/hostile/failing_memory.h"

namespace {

std::vector<std::string> names_in(const vhash& table)
{
    std::vector<std::string> names;
    for (const ScriptVariable& variable : table.variables) {
        if (!variable.is_deleted()) names.emplace_back(variable.name.string().view());
    }
    return names;
}

TEST(PropertyTable, CaseCountsFromVersion7On)
{
    for (const int version : {6, 7}) {
        vhash table{uint8_t(version)};
        for (int i = 0; i < 20; ++i) vhash_set(table, "filler" + std::to_string(i), i);
        vhash_set(table, "Foo", 1);
        vhash_set(table, "fOO", 2);
        EXPECT_EQ(table.size(), version == 6 ? 21u : 22u);
        EXPECT_EQ(vhash_get(table, "Foo")->value.number(), version == 6 ? 2 : 1);
        EXPECT_EQ(vhash_get(table, "FOO") != nullptr, version == 6);
        EXPECT_NE(vhash_get(table, "FOO", NameRule::any_case), nullptr);
    }
}

// Against a plain list, through all sizes, with and without an index.
TEST(PropertyTable, KeepsTheOrderThroughChanges)
{
    std::mt19937 random(7);
    vhash table;
    std::vector<std::pair<std::string, double>> expected;
    for (int step = 0; step < 30000; ++step) {
        const int range = step < 10000 ? 6 : 400;
        const int key = int(random() % uint32_t(range));
        std::string name = key % 3 == 0 ? std::to_string(key) : "v" + std::to_string(key);
        if (key % 7 == 0 && !expected.empty()) name = expected.back().first;
        const auto place =
            std::ranges::find(expected, name, &std::pair<std::string, double>::first);
        ScriptVariable* const variable = vhash_get(table, name);
        ASSERT_EQ(variable != nullptr, place != expected.end()) << name;
        if (variable) {
            ASSERT_EQ(variable->value.number(), place->second) << name;
        }

        if (random() % 3 == 0 && variable) {
            vhash_delete(table, *variable);
            expected.erase(place);
        } else {
            vhash_set(table, name, step);
            if (variable) {
                place->second = step;
            } else {
                expected.emplace_back(name, step);
            }
        }
        ASSERT_EQ(table.size(), expected.size());
    }
    std::vector<std::string> names;
    for (const auto& [name, value] : expected) names.push_back(name);
    EXPECT_EQ(names_in(table), names);

    vhash_delete_all(table);
    EXPECT_EQ(table.size(), 0u);
    EXPECT_EQ(vhash_get(table, "v1"), nullptr);
    vhash_set(table, "v1", 1);
    EXPECT_EQ(vhash_get(table, "v1")->value.number(), 1);
}

TEST(PropertyTable, StaysWholeWithoutMemory)
{
    std::vector<ScriptName> names;
    for (int i = 0; i < 60; ++i) names.emplace_back("member" + std::to_string(i));
    with_each_allocation_failing([&] {
        vhash table;
        size_t added = 0;
        const auto expect_all = [&] {
            for (size_t i = 0; i < added; ++i) {
                const ScriptVariable* const variable = vhash_get(table, names[i]);
                ASSERT_EQ(variable != nullptr, i % 4 != 0) << names[i].string().view();
            }
        };
        try {
            for (const ScriptName& name : names) {
                vhash_put_first(table, name, 1);
                if (added++ % 4 == 0) vhash_delete(table, *vhash_get(table, name));
            }
        } catch (const std::bad_alloc&) {
            expect_all();
            throw;
        }
        expect_all();
    });
}

TEST(PropertyTable, NoticesEventHandlers)
{
    const auto known = q5_initEventListenerTable();
    vhash table;
    vhash_set(table, "onPress", 1);
    vhash_set(table, "onEnterFrame", 1);
    vhash_set(table, "onpress", 1);
    EXPECT_EQ(table.clip_events, ClipEventFlags::press | ClipEventFlags::enter_frame);
    vhash_delete(table, *vhash_get(table, "onPress"));
    EXPECT_EQ(table.clip_events, uint32_t(ClipEventFlags::enter_frame));
}

TEST(MethodNames, FindNumbersByName)
{
    zvm3_vhash map;
    for (uint32_t i = 1; i <= 500; ++i) map.put("method" + std::to_string(i), i);
    map.put("nothing", 0);
    map.put("method7", 9000);
    for (uint32_t i = 1; i <= 500; ++i) {
        EXPECT_EQ(map.get("method" + std::to_string(i)), i == 7 ? 9000 : i);
    }
    EXPECT_EQ(map.get("nothing"), 0u);
    EXPECT_EQ(map.get("METHOD8"), 0u);
    EXPECT_EQ(map.get("METHOD8", NameRule::any_case), 8u);

    EXPECT_EQ(map.remove("method8"), 8u);
    EXPECT_EQ(map.get("method8"), 0u);
    EXPECT_EQ(map.get("method9"), 9u);
    EXPECT_EQ(map.values().size(), 499u);
}

}  // namespace
