#include "script/values/value.h"

#include "script/objects/script_object.h"

void ScriptValue::end() noexcept
{
    if (is_string()) {
        ScriptString::destroy(&string_.record());
    } else {
        end_or_keep(*owner_);
    }
}
