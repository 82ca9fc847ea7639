#include "script/values/value.h"

#include "script/objects/script_object.h"

void ScriptValue::end(ScriptValueTag tag, uint32_t* record) noexcept
{
    if (tag == ScriptValueTag::string) {
        ScriptString::destroy(reinterpret_cast<StringRecord*>(record));
    } else {
        end_or_keep(*reinterpret_cast<MemberOwner*>(record));
    }
}
