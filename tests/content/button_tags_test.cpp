#include "authoring/writers/movies/button_writer.h"
#include "content/bare_movie.h"
#include "content/characters/button_payload.h"

namespace {

TEST(ButtonTags, BothFormsGiveTheirLooksAndActions)
{
    MovieWriter writer;
    const int old_form = define_button(
        writer, {.looks = {{.character = 7, .has_effects = true}, {.character = 8, .depth = 3}},
                 .actions = {{.script = "play();"}},
                 .form = 1});
    const int silent = define_button(writer, {.looks = {{.character = 7}}, .form = 1});
    const int new_form = define_button(
        writer,
        {.looks = {{.character = 7, .states = ButtonLook::over, .alpha = 0.5, .has_effects = true},
                   {.states = 0, .has_effects = true},
                   {.character = 9, .states = ButtonLook::hit_area, .place = {.x = 10}}},
         .actions = {{.on = ButtonAction::press | ButtonAction::roll_out, .script = "a = 1;"},
                     {.key = 13, .script = "b = 2;"}},
         .track_as_menu = true});
    BareMovie movie(writer);
    ASSERT_EQ(movie.read_frame(), 1);

    const auto first = movie.get<ButtonPayload>(old_form);
    ASSERT_EQ(first->records.size(), 2u);
    EXPECT_EQ(first->records[0].states, 15);
    EXPECT_EQ(first->records[1].character_id, 8);
    EXPECT_EQ(first->records[1].depth, 3);
    EXPECT_EQ(first->actions.all_event_flags, ClipEventFlags::release);
    EXPECT_TRUE(movie.get<ButtonPayload>(silent)->actions.entries.empty());

    const auto second = movie.get<ButtonPayload>(new_form);
    EXPECT_TRUE(second->track_as_menu);
    ASSERT_EQ(second->records.size(), 3u);
    EXPECT_EQ(second->records[0].color_transform.alpha_multiplier, 128);
    EXPECT_EQ(second->records[1].states, 0);
    EXPECT_EQ(second->records[2].character_id, 9);
    EXPECT_EQ(second->records[2].matrix.tx, 320);
    const auto& actions = second->actions.entries;
    ASSERT_EQ(actions.size(), 2u);
    EXPECT_EQ(actions[0].event_flags, ClipEventFlags::press | ClipEventFlags::roll_out);
    EXPECT_EQ(actions[1].event_flags, ClipEventFlags::key_press);
    EXPECT_EQ(actions[1].key_code, 13);
}

TEST(ButtonTags, ColoursAndSoundsOutlastCompaction)
{
    MovieWriter writer;
    const int sound = define_sound(
        writer, {.compression = 2, .rate_index = 1, .sample_count = 70000, .data = {1, 2, 3}});
    const int button = define_button(writer, {.looks = {{7}, {8}, {9}}, .form = 1});
    define_button_colors(writer, button, {0x110000, 0x220000});
    define_button_colors(writer, button, {0x330000, 0x330000, 0x330000});
    define_button_sounds(writer, button,
                         {{{},
                           {.sound = sound, .in_point = 5, .envelope = {10, 20}},
                           {},
                           {.sound = sound, .loops = 3}}});
    BareMovie movie(writer);
    ASSERT_EQ(movie.read_frame(), 1);
    q5_cacheCompact(*movie.cache);
    ASSERT_FALSE(q5_cacheCheckResource(*movie.cache, uint16_t(button), 0));

    const auto payload = movie.get<ButtonPayload>(button);
    const auto& colours = *payload->color_transforms;
    ASSERT_EQ(colours.size(), 3u);
    EXPECT_EQ(colours[0].red_addition, 0x11);
    EXPECT_EQ(colours[2].red_addition, 0x22) << "the last one given";
    const auto& sounds = payload->sounds->transitions;
    EXPECT_EQ(sounds[0].sound_id, 0);
    EXPECT_EQ(sounds[1].info.in_point, 5u);
    ASSERT_EQ(sounds[1].info.envelope.size(), 2u);
    EXPECT_EQ(sounds[1].info.envelope[1].position, 100u);
    EXPECT_EQ(sounds[1].info.envelope[1].right_level, 20);
    EXPECT_EQ(sounds[3].info.loop_count, 3);

    const auto played = movie.get<SoundPayload>(sounds[3].sound_id);
    EXPECT_EQ(played->format.compression, 2);
    EXPECT_EQ(played->format.rate_index, 1);
    EXPECT_EQ(played->format.sample_count, 70000u);
    EXPECT_EQ(played->data, (Vector<uint8_t>{1, 2, 3}));
}

}  // namespace
