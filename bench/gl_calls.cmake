# The library behind gl_calls.h: for each function of GL's header, one that counts and passes on.

find_file(GLES_HEADER GLES2/gl2.h REQUIRED)
file(STRINGS ${GLES_HEADER} declarations REGEX "^GL_APICALL ")

set(source "#include <GLES2/gl2.h>\n\n#include \"gl_calls.h\"\n")
foreach(declaration IN LISTS declarations)
    string(REGEX MATCH "^GL_APICALL (.*)GL_APIENTRY (gl[A-Za-z0-9]+) \\((.*)\\)" head "${declaration}")
    set(name ${CMAKE_MATCH_2})
    set(parameters "${CMAKE_MATCH_3}")
    string(REGEX REPLACE "^void$|[^,]*[ *]" "" arguments "${parameters}")
    string(APPEND source "
${head}
{
    static GlFunction function(\"${name}\");
    const GlCall call(function);
    return reinterpret_cast<decltype(&${name})>(function.address)(${arguments});
}
")
endforeach()
file(CONFIGURE OUTPUT gl_functions.cpp CONTENT "${source}" @ONLY)

add_library(ketu_gl_calls OBJECT gl_calls.cpp ${CMAKE_CURRENT_BINARY_DIR}/gl_functions.cpp)
target_include_directories(ketu_gl_calls PRIVATE ${CMAKE_CURRENT_SOURCE_DIR})
# No call goes to GL's library any more, but it must be loaded.
target_link_options(ketu_gl_calls INTERFACE -Wl,--no-as-needed)
