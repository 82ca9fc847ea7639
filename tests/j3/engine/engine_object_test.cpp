#include "j3/engine/engine_object.h"

#include <gtest/gtest.h>

#include "j3/engine/object_list.h"
#include "j3/surface/material.h"

namespace {

TEST(Link, ReadsAsNoneOnceItsTargetHasGone)
{
    const Owned<J3Context> context = J3_CreateJ3();
    Shared<J3Material> first = J3_CreateMaterial(*context);
    const Shared<J3Material> copy = J3_CopyMaterial(*first);

    // Links are copied, moved and ended in the middle of their chains.
    std::vector<Link<J3Material>> links;
    for (int i = 0; i < 20; ++i) links.emplace_back(i % 2 == 0 ? first.get() : copy.get());
    links.erase(links.begin() + 4, links.begin() + 8);
    std::ranges::reverse(links);

    // The last owner knows it by its base only.
    Shared<J3ObjectHeader> wrapper = std::move(first);
    EXPECT_EQ(links[1].get(), wrapper.get());
    wrapper = nullptr;

    for (size_t i = 0; i < links.size(); ++i) {
        EXPECT_EQ(links[i].get(), i % 2 == 0 ? copy.get() : nullptr) << i;
    }
}

TEST(ObjectNames, LongOnesAreCutBetweenCharactersAndStillFound)
{
    const std::string start(41, 'x');
    EXPECT_EQ(J3Name((start + "abc").c_str()).view(), start + "ab");
    EXPECT_EQ(J3Name((start + "\xC3\xA4!").c_str()).view(), start + "\xC3\xA4");
    EXPECT_EQ(J3Name((start + "\xEA\xB0\x80").c_str()).view(), start);

    const Owned<J3Context> context = J3_CreateJ3();
    ObjectList<J3Material> list;
    for (int i = 0; i < 2; ++i) {
        J3_AddObject(list, J3_CreateMaterial(*context));
        list.front()->name = (start + "long").c_str();
    }
    const J3Material* const newest = list.front().get();
    EXPECT_EQ(J3_FindObject(list, (start + "long").c_str()), newest);
    EXPECT_EQ(J3_FindObject(list, (start + "LONG").c_str()), nullptr);
    EXPECT_TRUE(J3_DeleteObject(list, *newest));
    EXPECT_FALSE(J3_DeleteObject(list, *J3_CreateMaterial(*context)));
    EXPECT_EQ(list.size(), 1u);
}

}  // namespace
