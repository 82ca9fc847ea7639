#include "script/values/value.h"

#include "script/objects/script_object.h"

void ScriptValue::end(ScriptValueTag tag, uint32_t* references) noexcept
{
    void* const record = references;
    if (tag == ScriptValueTag::string) {
        ScriptString::destroy(static_cast<StringRecord*>(record));
    } else {
        ::end(*static_cast<MemberOwner*>(record));
    }
}
