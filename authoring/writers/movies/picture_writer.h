// Pictures for test movies.
//
//     const int picture = define_picture(movie, {2, 1, {0xFFFF0000, 0xFF0000FF}});
//     movie.define_shape_parts({filled({.picture = picture}, rectangle(0, 0, 2, 1))}, 3);

#pragma once

#include "authoring/writers/movies/movie_writer.h"

struct PictureSource {
    int width = 1, height = 1;
    std::vector<uint32_t> pixels = {};  // 0xAARRGGBB, premultiplied, from the top row on
};

// All of one colour.
PictureSource plain_picture(int width, int height, uint32_t color);

enum class LosslessForm { indexed, rgb15, rgb, indexed_with_alpha, argb };

// The indexed forms take 256 colours at most.
int define_picture(MovieWriter& movie, const PictureSource& picture,
                   LosslessForm form = LosslessForm::argb);

// JPEG data that is whole, that follows the movie's tables, or that comes with a byte of alpha for
// each pixel.
int define_jpeg(MovieWriter& movie, const std::vector<uint8_t>& data);
void define_jpeg_tables(MovieWriter& movie, const std::vector<uint8_t>& tables);
int define_jpeg_behind_tables(MovieWriter& movie, const std::vector<uint8_t>& data);
int define_jpeg_with_alpha(MovieWriter& movie, const std::vector<uint8_t>& data,
                           const std::vector<uint8_t>& alpha);

// A file "WR", as the host makes them.
std::vector<uint8_t> raw_picture_file(const PictureSource& picture);
