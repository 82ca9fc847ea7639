/*
 * Builds the tables for the fixed code lengths of Deflate at the first call and hands out the same
 * ones ever after.
 */
#include "content/inflate/fixed_codes.h"

#include <algorithm>

namespace {

CodeTables make_tables()
{
    std::array<uint8_t, kLiteralSymbols> literals;
    std::fill_n(literals.begin(), 144, 8);
    std::fill(literals.begin() + 144, literals.begin() + 256, 9);
    std::fill(literals.begin() + 256, literals.begin() + 280, 7);
    // This includes 286 and 287, which mean nothing but take codes: the codes of 9 bits count on
    // from theirs.
    std::fill(literals.begin() + 280, literals.end(), 8);
    std::array<uint8_t, kDistanceSymbols> distances;
    distances.fill(5);

    CodeTables tables;
    build_code_tables(tables, literals, distances);
    return tables;
}

}  // namespace

const CodeTables& fixed_code_tables()
{
    static const CodeTables tables = make_tables();
    return tables;
}
