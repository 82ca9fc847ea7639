#include "classes/method_arguments.h"

#include "script/script_engine.h"

bool MethodArguments::to_boolean(ScriptEngine& engine, size_t i) const
{
    return convert_variable_to_program_boolean((*this)[i], running_swf_version(engine));
}

ScriptString MethodArguments::to_text(ScriptEngine& engine, size_t i) const
{
    return convert_variable_to_string(engine, (*this)[i]);
}
