// The class PerspectiveFilter: four Points, onto which a clip that has the filter is bent.

#pragma once

struct ClassRow;

extern const ClassRow perspective_filter_row;
