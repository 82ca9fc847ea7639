// Choices that look random and follow from a seed alone, the same on every machine.

#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <iterator>
#include <random>

class Dice {
public:
    explicit Dice(uint32_t seed) : random_(seed) {}

    uint32_t roll() { return uint32_t(random_()); }
    // From 0 to below `count`.
    int below(int count) { return int(roll() % uint32_t(count)); }
    int between(int lowest, int highest) { return lowest + below(highest - lowest + 1); }
    bool one_in(int count) { return below(count) == 0; }

    template <class Choices>
    const auto& one_of(const Choices& choices)
    {
        return std::data(choices)[size_t(below(int(std::size(choices))))];
    }
    template <class Choice>
    Choice one_of(std::initializer_list<Choice> choices)
    {
        return std::data(choices)[size_t(below(int(choices.size())))];
    }

private:
    std::mt19937 random_;
};
