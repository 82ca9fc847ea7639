// The classes XML and XMLNode, and the attributes of a node.

#pragma once

#include "script/class_table.h"

extern const ClassRow xml_row;
extern const ClassRow xml_class_row;
extern const ClassRow xml_node_row;
extern const ClassRow xml_attributes_row;
