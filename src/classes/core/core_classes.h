// The classes of the language itself.

#pragma once

#include "script/class_table.h"

extern const ClassRow array_row;
extern const ClassRow array_class_row;
extern const ClassRow boolean_row;
extern const ClassRow date_row;
extern const ClassRow date_class_row;
extern const ClassRow error_row;
extern const ClassRow math_row;
extern const ClassRow number_row;
extern const ClassRow string_row;
extern const ClassRow string_class_row;
