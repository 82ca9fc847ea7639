// The codes of blocks that bring none of their own. Their tables are built once for the process.

#pragma once

#include "content/inflate/huffman_tables.h"

const CodeTables& fixed_code_tables();
