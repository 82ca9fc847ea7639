// Writes JPEG data with the installed library.

#pragma once

#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <vector>

// It needs what <cstdio> declares.
#include <jpeglib.h>

using Bytes = std::vector<uint8_t>;

// The samples must hold height rows of width times the number of components: 1 for grey, 4 for
// CMYK, otherwise 3. An RGB picture of 10 by 2 needs 60 bytes.
struct JpegSource {
    uint32_t width = 1;
    uint32_t height = 1;
    J_COLOR_SPACE colours = JCS_RGB;  // of the samples
    Bytes samples = {};               // packed rows
};

struct JpegOptions {
    int quality = 90;
    int horizontal_sampling = 1;  // how many pixels share a colour
    int vertical_sampling = 1;
    bool is_progressive = false;
    // Without them the data can be read only together with tables made at the same quality.
    bool has_tables = true;
    bool has_app14_marker = false;
    bool stores_ycck = false;  // for inks
};

namespace jpeg_writer {

// Runs one compression and returns what it wrote.
template <class Write>
Bytes write(const JpegSource& source, const JpegOptions& options, Write rows_or_tables)
{
    jpeg_compress_struct library;
    jpeg_error_mgr errors;
    // Must be set before the library is created, which may already report errors. The standard
    // handler ends the program on a fatal one.
    library.err = jpeg_std_error(&errors);
    jpeg_create_compress(&library);
    unsigned char* memory = nullptr;
    unsigned long size = 0;
    jpeg_mem_dest(&library, &memory, &size);

    library.image_width = source.width;
    library.image_height = source.height;
    library.in_color_space = source.colours;
    library.input_components =
        source.colours == JCS_GRAYSCALE ? 1 : (source.colours == JCS_CMYK ? 4 : 3);
    // Reads the colour space and sets all parameters anew, so the input is described before it and
    // the options are applied after it.
    jpeg_set_defaults(&library);
    if (options.stores_ycck) jpeg_set_colorspace(&library, JCS_YCCK);
    jpeg_set_quality(&library, options.quality, TRUE);
    if (options.is_progressive) jpeg_simple_progression(&library);
    // For RGB input the default is 2 by 2 for brightness and 1 by 1 for the two colour components.
    // Setting the first to 1 by 1 keeps colour at full resolution; 2 by 2 shares it among four
    // pixels.
    library.comp_info[0].h_samp_factor = options.horizontal_sampling;
    library.comp_info[0].v_samp_factor = options.vertical_sampling;
    // Set after the colour space, since choosing one also sets this field.
    library.write_Adobe_marker = options.has_app14_marker;
    rows_or_tables(library);

    // The pointer and size are final only once the compression has finished. The buffer is not
    // released with the library, so it is copied and then freed here.
    const Bytes result(memory, memory + size);
    jpeg_destroy_compress(&library);
    std::free(memory);
    return result;
}

}  // namespace jpeg_writer

inline Bytes write_jpeg(const JpegSource& source, const JpegOptions& options = {})
{
    return jpeg_writer::write(source, options, [&](jpeg_compress_struct& library) {
        // Marks the tables as already written. jpeg_start_compress must get false as well, or it
        // would mark them for writing again.
        if (!options.has_tables) jpeg_suppress_tables(&library, TRUE);
        jpeg_start_compress(&library, options.has_tables);
        const size_t row_size = source.width * size_t(library.input_components);
        for (size_t y = 0; y < source.height; ++y) {
            JSAMPROW row = const_cast<JSAMPROW>(&source.samples[y * row_size]);
            jpeg_write_scanlines(&library, &row, 1);
        }
        jpeg_finish_compress(&library);
    });
}

// The tables alone, as movies keep them for several pictures.
inline Bytes write_jpeg_tables(const JpegSource& source, const JpegOptions& options = {})
{
    // Only the parameters matter here; the samples are not read.
    return jpeg_writer::write(source, options,
                              [](jpeg_compress_struct& library) { jpeg_write_tables(&library); });
}
