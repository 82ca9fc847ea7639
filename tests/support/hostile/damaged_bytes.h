// Gives a reader what it must survive: a sample cut at any place, with changed bytes, and noise.
//
// The reader gets each text in a block of exactly its size, so that the checkers see every step
// beyond it. The same bytes come in each run.

#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <random>
#include <span>
#include <string_view>
#include <vector>

template <class Reader>
void read_damaged(std::span<const uint8_t> sample, Reader read, int rounds = 1000)
{
    std::mt19937 random(20);
    const auto give = [&](const std::vector<uint8_t>& bytes) {
        const std::vector<uint8_t> exact(bytes.begin(), bytes.end());
        read(std::span<const uint8_t>(exact));
    };

    const size_t cut_step = std::max<size_t>(1, sample.size() / size_t(rounds));
    for (size_t size = 0; size < sample.size(); size += cut_step) {
        give({sample.begin(), sample.begin() + ptrdiff_t(size)});
    }
    for (int round = 0; round < rounds; ++round) {
        std::vector<uint8_t> changed(sample.begin(), sample.end());
        for (uint32_t changes = 1 + random() % 4; changes > 0 && !changed.empty(); --changes) {
            changed[random() % changed.size()] = uint8_t(random());
        }
        give(changed);
    }
    for (int round = 0; round < rounds; ++round) {
        std::vector<uint8_t> noise(random() % 200);
        for (uint8_t& byte : noise) byte = uint8_t(random());
        give(noise);
    }
}

template <class Reader>
void read_damaged(std::string_view sample, Reader read, int rounds = 1000)
{
    read_damaged(
        std::span(reinterpret_cast<const uint8_t*>(sample.data()), sample.size()),
        [&](std::span<const uint8_t> bytes) {
            read(std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
        },
        rounds);
}
